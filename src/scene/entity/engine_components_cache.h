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

  /// Adds to the drawing order of every renderer. Only the first call counts, until the model goes back.
  void SetRendererAddSortingOrder(int sortingOrder);
  bool bIsSeting = false;  // that call has come

  static void Describe();
};

}  // namespace velmora
