#pragma once

#include <string>

#include "base/value.h"
#include "host/routine.h"
#include "host/script/instance.h"

namespace velmora::Game::Login {

/// Leads the player into the world: opens the configuration database, starts the modules, finds a server, logs in with
/// the account that the publisher gives, and shows its characters. All this is one routine, which lasts as long as he
/// plays. Whatever goes wrong, a notice says so; its button ends all that still waits, and begins anew.
class LoginModule : public host::Instance {
 public:
  void OnStateChange();
  void Dispose();

  /// The publisher has logged the player in.
  void GetServerConfig();
  void OnPublisherFailure(int code, std::string text);
  /// Out of the world, or out of a login that came to nothing: a new login begins at once.
  void ReturnToLogin();
  /// A notice that waits for the player. It ends nothing.
  static void ShowMessage(std::string text);
  /// `hintType`: an `EnumConnectHintType`.
  void OnConnectionHint(int hintType, std::string reason);
  // What the server says unasked.
  void OnKick(Value message);
  void OnInitData(Value message);
  /// The player's settings. They are as the game comes: the screen locks itself.
  bool GetSettingData(int setting);

  static void Describe();

  /// The way back from every failure, also in the world: ends the connection and tells the player why, unless he reads
  /// that already. The notice leads to `ReturnToLogin`.
  static void Fail(const std::string& reason);

 private:
  void Register(bool on);
  void Begin();

  static inline RoutineId way_ = 0;  // into the world; also for `Fail`
};

}  // namespace velmora::Game::Login
