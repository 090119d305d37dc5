#pragma once

#include <cstdint>
#include <map>
#include <utility>
#include <vector>

#include "base/tracked.h"
#include "host/math.h"

namespace velmora {

namespace host {
class Collider;
class Material;
class Node;
class Renderer;
}  // namespace host
class EngineComponentsCache;

/// A model as it came, in all that its entity may change. It goes back like that, for the next one who gets it.
class ModelRecord {
 public:
  // To be called before each change of that kind: what was noted first counts.
  void NoteRenderers(EngineComponentsCache& model);
  void NoteLayers(const Ref<host::Node>& model);
  void NoteColliders(const host::Node& model);
  /// One that is handed out, to be hidden or resized.
  void NotePart(const Ref<host::Node>& part);
  /// Parts of it have been removed: nobody else can use it.
  void Break() { isWhole = false; }

  /// Puts everything back and forgets it. False for a broken model.
  bool PutBack();

 private:
  struct Look {
    Ref<host::Renderer> renderer;
    std::vector<Ref<host::Material>> materials;
    bool castsShadows;
    int order;
  };
  struct Part {
    Ref<host::Node> node;
    bool isOn;
    Vec3 scale;
  };

  std::map<uint64_t, Look> renderers;  // by their ids
  Ref<EngineComponentsCache> ordered;  // has them, and knows whether it has moved their orders
  std::vector<std::pair<Ref<host::Node>, int>> layers;
  std::vector<std::pair<Ref<host::Collider>, bool>> colliders;
  std::vector<Part> parts;
  bool isWhole = true;
};

}  // namespace velmora
