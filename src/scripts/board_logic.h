#pragma once

#include <memory>

#include "base/value.h"
#include "host/script/instance.h"
#include "ui/lists/game_ui_container.h"

namespace velmora::Game::UI {

/// A notice board. It is opened with its notices: a text, one a line.
class BoardLogic : public host::Instance {
 public:
  void OnInit();
  void OnShow(Value notices);
  static void Describe();

 private:
  std::shared_ptr<GameTile> list_;
};

}  // namespace velmora::Game::UI
