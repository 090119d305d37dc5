#pragma once

#include <utility>
#include <vector>

#include "host/draw/renderers.h"
#include "host/tree/node.h"

namespace velmora {

/// A box over x and z; while the hero is inside, one can see through the meshes below this object.
class TransparentArea : public host::Component {
 public:
  void UpdateTransparent(const Ref<host::Node>& hero);
  bool IsInArea(Vec3 position) const;
  void ToTransparent();
  void ToSolid();

  Vec3 offset, size;  // of the box, from the object's place
  bool isTransparent = false;

  void Start() override;
  static void Describe();

 private:
  using Materials = std::vector<Ref<host::Material>>;
  struct Look {
    Ref<host::Renderer> renderer;
    Materials solid, transparent;
  };
  void Show(bool transparent);

  std::vector<Look> looks_;
};

}  // namespace velmora
