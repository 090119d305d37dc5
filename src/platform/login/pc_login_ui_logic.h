#pragma once

#include <memory>
#include <string>

#include "ui/frames/ui_logic_base.h"
#include "ui/widgets/game_button.h"

namespace velmora {

/// The form that asks a player at a PC for his name and password, and remembers them: the password in the system's
/// protected store only.
class PCLoginUILogic : public Game::UI::UILogicBase {
 public:
  void OnInit() override;
  void OnShow(const Value& param) override;
  void SetErrorCode(const std::string& text);

 private:
  void OnClickSure(Ref<host::Node> go);

  std::shared_ptr<Game::UI::GameInputField> nameField_, passwordField_;
  std::shared_ptr<Game::UI::GameButton> confirmButton_;
  std::shared_ptr<Game::UI::GameLabel> errorLabel_;
};

}  // namespace velmora
