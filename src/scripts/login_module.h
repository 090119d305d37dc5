#pragma once

#include <string>

#include "base/value.h"
#include "host/assets/bundle.h"
#include "host/routine.h"
#include "host/script/instance.h"

namespace velmora::Game::Login {

/// Leads the player into the world: opens the configuration database, starts the modules, finds a server, logs in with
/// the account that the publisher gives, and shows its characters.
class LoginModule : public host::Instance {
 public:
  void Start();
  void Update();
  void OnStateChange();

  void OnConfigBundle(std::string name, Ref<host::Bundle> bundle);
  /// The publisher has logged the player in.
  void GetServerConfig();
  /// Out of the world: with the account that is logged in, a new login begins at once.
  void ReturnToLogin();
  void OnConnect();
  // Answers of the server.
  void OnLoginResult(Value message);
  void OnCharacters(Value message);
  void OnCharacterLogin(Value message);
  void OnInitData(Value message);
  /// The player's settings. They are as the game comes: the screen locks itself.
  static bool GetSettingData(int setting);

  static void Describe();

 private:
  static Routine FindServer(std::string account);

  bool waitsForDatabase_ = false;
  std::string account_;
};

}  // namespace velmora::Game::Login
