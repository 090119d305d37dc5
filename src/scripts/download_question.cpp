#include "scripts/download_question.h"

#include "base/describe.h"
#include "base/text/format.h"
#include "ui/frames/ui_def.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/frames/ui_logic_fact.h"
#include "ui_content/loading_alerts.h"

namespace velmora::Game::UI {

void DownloadQuestion::OnInit() {
  auto& self = Base<UILogicBase>();
  self.OnInit();
  alert_ = self.Make<CDNUpdateResAlert>("Alert");
}

void DownloadQuestion::OnShow(Value question) {
  Base<UILogicBase>().OnShow(question);
  Ask(question);
}

void DownloadQuestion::Ask(const Value& question) {
  const ValueList& parts = *question.List();
  const auto bytes = NumberIn<int>(parts.at(1).To<std::string>());
  const auto agreed = [this, answer = parts.at(2).To<Delegate<void(Value)>>()](const Value& data) {
    Base<UILogicBase>().CloseFrame();
    answer(data);
  };
  alert_->SetUIInfo(0, bytes, While(this, agreed), parts.at(3));
  alert_->Visible(true);
}

void DownloadQuestion::Describe() {
  velmora::Describe<DownloadQuestion>("Game.UI.DownloadQuestion")
      .Script()
      .Extends<UILogicBase>()
      .Note(UILogicHandler{UIDef::UI_CDNUpdateResPanel});
}

}  // namespace velmora::Game::UI
