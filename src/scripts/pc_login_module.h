#pragma once

#include <string>

#include "host/script/instance.h"
#include "host/tree/node.h"
#include "platform/login/win_login.h"

namespace velmora::Game::Login {

/// The login without the publisher's SDK, of a player at a PC or a developer: shows the form, logs in with what he
/// fills in, and goes on to the servers.
class PcLoginModule : public host::Instance {
 public:
  void Start();
  void Dispose();
  void ShowForm();
  void OnScene(std::string name, Ref<host::Object> scene);

  static void Describe();

 private:
  void Open();
  void OnConfirm();
  static Routine LogIn(Ref<WinLogin> login);

  Ref<WinLogin> login_;  // from the first time on
  RoutineId work_ = 0;
};

}  // namespace velmora::Game::Login
