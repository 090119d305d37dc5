#pragma once

#include <memory>
#include <string>

#include "base/value.h"
#include "host/script/instance.h"
#include "ui/widgets/game_button.h"

namespace velmora::Game::UI {

/// Tells how the connection is while the player cannot play: it is being made, is lost, or the server has ended it.
/// From the last two a button leads back to the login.
class ConnectionNotice : public host::Instance {
 public:
  void OnInit();
  /// The server's words, or what the reconnect panel is opened with: a kind of hint and a reason.
  void OnShow(Value param);
  void OnHint(int hintType, std::string reason);
  static void Describe();

 private:
  void Show(const std::string& text, bool over);

  std::shared_ptr<GameLabel> text_;
  std::shared_ptr<GameButton> login_;
};

}  // namespace velmora::Game::UI
