#pragma once

namespace velmora::Game {

struct ModuleFact {
  static inline bool IsOpenAutoQuest = false;  // for the scripts

  /// Registers the native modules, behind those of the scripts. Starts none.
  static void VettoCreateModules();
};

}  // namespace velmora::Game
