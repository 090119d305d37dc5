#pragma once

#include <limits>
#include <string>

#include "base/value.h"
#include "host/assets/bundle.h"
#include "host/routine.h"
#include "host/script/instance.h"
#include "protocol/msg_base.h"

namespace velmora::Game::Login {

/// Leads the player into the world: opens the configuration database, starts the modules, finds a server, logs in with
/// the account that the publisher gives, and shows its characters. Whatever goes wrong on the way ends in a notice that
/// says so, and its button begins anew from there.
class LoginModule : public host::Instance {
 public:
  void Start();
  void Update();
  void OnStateChange();
  void Dispose();

  void OnConfigBundle(std::string name, Ref<host::Bundle> bundle);
  /// The publisher has logged the player in.
  void GetServerConfig();
  /// Out of the world, or out of a login that came to nothing: a new login begins at once.
  void ReturnToLogin();
  /// A notice that waits for the player.
  static void ShowMessage(std::string text);
  /// `hintType`: an `EnumConnectHintType`.
  static void OnConnectionHint(int hintType, std::string reason);
  void OnConnect();
  // What the server says.
  static void OnKick(Value message);
  void OnQueue(Value message);
  void OnLoginResult(Value message);
  void OnCharacters(Value message);
  void OnCharacterCreated(Value message);
  void OnCharacterLogin(Value message);
  void OnInitData(Value message);
  /// The player's settings. They are as the game comes: the screen locks itself.
  static bool GetSettingData(int setting);

  static void Describe();

  /// The way back from every failure: ends the connection and tells the player why. The notice leads to
  /// `ReturnToLogin`.
  static void Fail(const std::string& reason);

 private:
  void Register(bool on);
  void OpenDatabase();
  void Begin();
  static Routine FindServer(std::string account);
  /// Sends the next step of the login; its answer must come in time.
  void Ask(std::shared_ptr<MsgUtils::msg_base> request);

  static constexpr float never = std::numeric_limits<float>::infinity();
  float databaseDue_ = never, answerDue_ = never;  // real times
  bool waitsForDatabase_ = false;
  bool hasCreated_ = false;  // a character, on this connection
  std::string account_;
  RoutineId search_ = 0;  // for a server
};

}  // namespace velmora::Game::Login
