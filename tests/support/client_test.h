#pragma once

#include <string>

#include "app/common/game_state.h"
#include "support/host_test.h"

namespace velmora::Game {

/// The whole client, and a player who reads notices and presses their button. `SampleWorld` is the world around it.
class ClientTest : public HostTest {
 protected:
  ClientTest();
  bool Reaches(States state);

  /// With all who are there, and nothing between him and them.
  static bool IsInTheWorld();
  /// For longer than the login waits for anything.
  bool StaysInTheWorld();
  /// What the notice says that leads to a new login; empty when none comes. `seconds`: a frame.
  std::string Notice(float seconds = 1 / 32.f);
  /// Empty when none is open.
  static std::string OpenNotice();
  /// Presses the notice's button.
  void LogInAgain();
};

}  // namespace velmora::Game
