#pragma once

#include <vector>

#include "host/tree/component.h"

namespace velmora {

namespace host {
class Animation;
class Renderer;
}  // namespace host

/// Stands on the root of a model with lists of what entities look for in it.
class EngineComponentsCache : public host::Component {
 public:
  std::vector<Ref<host::Renderer>> renderers;
  std::vector<Ref<host::Animation>> animations;
  std::vector<Ref<host::Node>> bindPoints;

  /// Adds to the order of every renderer, once for each owner of the object.
  void SetRendererAddSortingOrder(int sortingOrder);
  bool bIsSeting = false;  // it has

  static void Describe();
};

}  // namespace velmora
