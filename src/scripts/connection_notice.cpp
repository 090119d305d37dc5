#include "scripts/connection_notice.h"

#include "app/common/game_state.h"
#include "base/describe.h"
#include "core/hub.h"
#include "net/net_mod.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/frames/ui_logic_fact.h"
#include "ui/widgets/event_trigger_listener.h"

namespace velmora::Game::UI {

void ConnectionNotice::OnInit() {
  Base<UILogicBase>().OnInit();
  login_->AddClickCallBack(While(this, [this](const Ref<host::Node>&) {
    const bool plays = GameState::CurrentState == States::NORMAL && Functions::Net::IsConnected.SafeInvoke();
    plays ? Base<UILogicBase>().CloseFrame() : Functions::Net::ReturnToLogin.SafeInvoke();  // which closes it, too
  }));
}

void ConnectionNotice::OnShow(Value param) {
  Base<UILogicBase>().OnShow(param);
  Tell(param);
}

void ConnectionNotice::Tell(const Value& param) {
  const auto hint = param.Array();
  if (!hint) return Show(param.To<std::string>(), true);
  switch (hint->items.at(0).To<int>()) {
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
      .Field("login", &ConnectionNotice::login_, UIController{"Login", ""});
}

}  // namespace velmora::Game::UI
