#include "scripts/connection_notice.h"

#include "base/describe.h"
#include "core/hub.h"
#include "net/net_mod.h"
#include "scripts/script.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/frames/ui_logic_fact.h"
#include "ui/widgets/event_trigger_listener.h"

namespace velmora::Game::UI {

void ConnectionNotice::OnInit() {
  Base<UILogicBase>().OnInit();
  login_->AddClickCallBack(EventTriggerListener::VoidDelegate::While(this, [this](const Ref<host::Node>&) {
    Base<UILogicBase>().CloseFrame();
    Functions::Common::ReturnLoginConfirm.SafeInvoke();
  }));
  Functions::Common::UpdateRecconectUIInfo += Callback<Delegate<void(int, std::string)>>(*this, "OnHint");
}

void ConnectionNotice::OnShow(Value param) {
  Base<UILogicBase>().OnShow(param);
  if (const auto hint = param.Array()) return OnHint(hint->items.at(0).To<int>(), hint->items.at(1).To<std::string>());
  Show(param.To<std::string>(), true);
}

void ConnectionNotice::OnHint(int hintType, std::string) {
  switch (hintType) {
    case EnumConnectHintType::Connecting:
      return Show("Connecting", false);
    case EnumConnectHintType::WaitDealMessage:
      return Show("Catching up with the world", false);
    default:
      return Show("The connection is lost", true);
  }
}

void ConnectionNotice::Show(const std::string& text, bool over) {
  text_->Text(text);
  login_->Visible(over);
}

void ConnectionNotice::Describe() {
  velmora::Describe<ConnectionNotice>("Game.UI.ConnectionNotice")
      .Script()
      .Extends<UILogicBase>()
      .Note(UILogicHandler{"UI-Reconnect.prefab"})
      .Note(UILogicHandler{"UI-KickPanel.prefab"})
      .Field("text", &ConnectionNotice::text_, UIController{"Text", ""})
      .Field("login", &ConnectionNotice::login_, UIController{"Login", ""})
      .Method("OnInit", &ConnectionNotice::OnInit)
      .Method("OnShow", &ConnectionNotice::OnShow)
      .Method("OnHint", &ConnectionNotice::OnHint);
}

}  // namespace velmora::Game::UI
