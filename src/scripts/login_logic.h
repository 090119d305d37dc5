#pragma once

#include <memory>
#include <optional>

#include "base/value.h"
#include "host/script/instance.h"
#include "ui/lists/game_ui_container.h"
#include "ui/widgets/game_text.h"
#include "ui_content/game_actor_avatar.h"

namespace velmora::Game::UI {

/// One character in the list of the login screen.
class CharacterItem : public host::Instance {
 public:
  void Show(const std::string& name, int level);
  static void Describe();

 private:
  std::shared_ptr<GameLabel> name_;
};

/// The login screen: shows the account's characters, from the list that the server sent, and takes the first one as
/// soon as its model stands there, or when it doesn't come.
class LoginLogic : public host::Instance {
 public:
  void OnInit();
  void OnShow(Value characters);
  void OnShowRefresh(Value characters) { Present(characters); }  // while it still fades out
  void Update();
  static void Describe();

 private:
  void Present(const Value& characters);
  static void Choose(int64_t character);

  std::shared_ptr<GameTile> list_;
  std::shared_ptr<GameLabel> title_;
  std::shared_ptr<GameActorAvatar> model_;
  std::optional<int64_t> first_;  // until it is chosen
  float waitsUntil_ = 0;          // real time
};

}  // namespace velmora::Game::UI
