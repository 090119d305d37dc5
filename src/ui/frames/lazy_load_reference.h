#pragma once

#include <vector>

#include "host/tree/node.h"

namespace velmora::Game::UI {

/// Stands on a frame's root object and names the objects whose pictures the frame waits for before it shows itself.
class LazyLoadReference : public host::Component {
 public:
  bool EffectLoadOver = true;  // whoever loads the frame's effects clears it until they are there
  std::vector<Ref<host::Node>> Refs;

  static void Describe();
};

}  // namespace velmora::Game::UI
