#include "scripts/board_logic.h"

#include "base/describe.h"
#include "base/text/split.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/frames/ui_logic_fact.h"
#include "ui/widgets/game_text.h"

namespace velmora::Game::UI {

void BoardLogic::OnInit() {
  auto& self = Base<UILogicBase>();
  self.OnInit();
  self.SetCloseBtnID("Close");
}

void BoardLogic::OnShow(Value notices) {
  Base<UILogicBase>().OnShow(notices);
  const auto text = notices.To<std::string>();
  const std::vector<std::string_view> lines = Split(text, "\n");
  const int count = static_cast<int>(lines.size());
  list_->EnsureSize<GameLabel>(count);
  for (int i = 0; i < count; ++i) {
    const auto line = list_->GetChild<GameLabel>(i);
    if (line) line->Text(std::string(lines[static_cast<size_t>(i)]));  // none without a template
  }
}

void BoardLogic::Describe() {
  velmora::Describe<BoardLogic>("Game.UI.BoardLogic")
      .Script()
      .Extends<UILogicBase>()
      .Note(UILogicHandler{"UI-Board.prefab"})
      .Field("list", &BoardLogic::list_, UIController{"Scroll/List", ""});
}

}  // namespace velmora::Game::UI
