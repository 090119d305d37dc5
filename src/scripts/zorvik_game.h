#pragma once

#include "app/common/game_state.h"
#include "base/value.h"
#include "host/script/instance.h"

namespace velmora::Game {

/// Where the program enters the scripts.
class ZorvikGame : public host::Instance {
 public:
  /// Registers the modules with the program's module manager: every loaded script class that is one, in the assembly's
  /// order, and then the native ones that the game uses.
  static void Initialize(Value modules);
  static void EnterState(States state);
  static void ModuleStart();
  static void DisposeModule() {}
  static void Describe();
};

}  // namespace velmora::Game
