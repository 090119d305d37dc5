#pragma once

namespace velmora::Game {

enum class States {
  INIT = 0,  // start-up, before configuration and engine are up
  PRELOAD = 1,
  LOGIN = 2,
  SWITCHACCOUNT = 3,
  CREATEROLE = 4,
  SELECTROLE = 5,
  SWITCHROLES = 6,
  NORMAL = 7,  // in the world
  DISCONNECT = 8,
};

struct GameState {
  static inline States LastState = States::INIT;
  static inline States CurrentState = States::INIT;

  /// At the start of the next frame every module decides anew whether it is enabled. Always true.
  static bool EnterState(States state);
};

}  // namespace velmora::Game
