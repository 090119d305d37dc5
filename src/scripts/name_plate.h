#pragma once

#include <memory>

#include "host/script/instance.h"
#include "protocol/msg/stage.h"
#include "ui/widgets/game_progress_bar.h"
#include "ui/widgets/game_text.h"

namespace velmora::Game::UI {

/// The name over somebody's head, with a bar for his health.
class NamePlate : public host::Instance {
 public:
  /// Hangs one over the body, in place of the one that he has.
  static void HangOver(const Ref<host::Node>& body, const msg::DStageObject& who);

  void OnInit();
  static void Describe();

 private:
  void Show(const Ref<host::Node>& body, const msg::DStageObject& who);

  std::shared_ptr<GameLabel> name_;
  std::shared_ptr<GameProgressBar> health_;
};

}  // namespace velmora::Game::UI
