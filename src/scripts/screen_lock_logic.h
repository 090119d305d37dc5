#pragma once

#include "host/script/instance.h"

namespace velmora::Game::UI {

/// Lies over everything while nobody plays, until the first touch.
class ScreenLockLogic : public host::Instance {
 public:
  void OnInit();
  static void Describe();
};

}  // namespace velmora::Game::UI
