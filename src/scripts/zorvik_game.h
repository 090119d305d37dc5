#pragma once

#include "app/game_state.h"
#include "base/value.h"
#include "host/script/instance.h"

namespace velmora::Game {

/// Where the program enters the scripts.
class ZorvikGame : public host::Instance {
 public:
  /// Registers the modules of the scripts with the program's module manager.
  static void Initialize(Value modules);
  static void EnterState(States state);
  static void ModuleStart();
  static void DisposeModule() {}
  static void Describe();
};

}  // namespace velmora::Game
