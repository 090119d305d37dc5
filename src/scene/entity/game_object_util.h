#pragma once

#include <string_view>
#include <vector>

#include "host/math.h"
#include "host/tree/node.h"

namespace velmora {

/// Searches and settings over a scene object with all that is below it, inactive ones included. Without an object they
/// find and do nothing.
struct GameObjectUtil {
  /// The first one of that name, the object itself included, an object before its children.
  static Ref<host::Node> GetGameObjectByName(const Ref<host::Node>& obj, std::string_view name);
  /// The same, but "self" is the object itself.
  static Ref<host::Node> GetBindPoint(const Ref<host::Node>& obj, std::string_view name);
  /// The object and all below it, an object before its children.
  static std::vector<Ref<host::Node>> GetAllGameObjects(const Ref<host::Node>& obj, bool inactiveToo = true);
  /// Objects on the layers of lighting, shadows and effects keep them unless `enforceSet`; those below them don't.
  static void SetLayer(const Ref<host::Node>& obj, int layer, bool enforceSet = false);
  /// Around all its meshes, with the centre seen from the object's place.
  static Box GetGameObjectBounds(const Ref<host::Node>& obj);
};

}  // namespace velmora
