#pragma once

#include <memory>
#include <string>

#include "base/value.h"
#include "host/script/instance.h"
#include "ui/widgets/game_button.h"

namespace velmora::Game::UI {

/// Tells the player what keeps him from playing: the connection is being made or is lost, or the server has refused him
/// or ended his game. Wherever he has to do something, there is a button that begins a new login, or closes the notice
/// when he plays on.
class ConnectionNotice : public host::Instance {
 public:
  void OnInit();
  /// A text, or what the reconnect panel is opened with: a kind of hint and a reason.
  void OnShow(Value param);
  void OnShowRefresh(Value param) { Tell(param); }
  static void Describe();

 private:
  void Tell(const Value& param);
  void Show(const std::string& text, bool over);

  std::shared_ptr<GameLabel> text_;
  std::shared_ptr<GameButton> login_;
};

}  // namespace velmora::Game::UI
