#include "scripts/login_logic.h"

#include "app/common/game_const.h"
#include "base/describe.h"
#include "core/hub.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "host/device/preferences.h"
#include "protocol/msg/login.h"
#include "scripts/script.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/frames/ui_logic_fact.h"

namespace velmora::Game::UI {

namespace {

constexpr float longestWait = 3;  // seconds

}  // namespace

void CharacterItem::Show(const std::string& name, int level) {
  name_->Text(Format("{0} ({1})", name, level));
}

void CharacterItem::Describe() {
  velmora::Describe<CharacterItem>("Game.UI.CharacterItem")
      .Script()
      .Extends<GameUIComponent>()
      .Field("name", &CharacterItem::name_, UIController{"Name", ""});
}

void LoginLogic::OnInit() {
  auto& self = Base<UILogicBase>();
  self.OnInit();
  self.NeedUpdateByFrame = true;
}

void LoginLogic::OnShow(Value characters) {
  Base<UILogicBase>().OnShow(characters);
  Present(characters);
}

void LoginLogic::Present(const Value& characters) {
  const auto list = characters.Shared<msg::SCQueryCharactersResult>();
  first_ = list->characters.at(0).id;
  waitsUntil_ = host::Time().Real() + longestWait;
  host::Safely(Events::Loading::OnLoginUIInited);
  host::Safely(Events::Loading::OnLoginBGLoaded);  // the loading screen goes
  const int count = static_cast<int>(list->characters.size());
  title_->Text(Format("Characters: {0} :)", count));
  const std::vector<CharacterItem*> items = Children<CharacterItem>(list_, count);
  for (size_t i = 0; i < items.size(); ++i) {
    const msg::DCharacter& character = list->characters[i];
    items[i] ? items[i]->Show(character.name, character.level)
             : D::error("UI-Login, List has no template for its children");
  }
  model_->ModelSn("hero");
  model_->SetRotation(180, 0);
  model_->Load();
}

void LoginLogic::Update() {
  Base<UILogicBase>().Update();
  const bool stands = model_->Actor() && model_->Actor()->GameObject();
  if (first_ && (stands || host::Time().Real() > waitsUntil_)) Choose(*std::exchange(first_, std::nullopt));
}

void LoginLogic::Choose(int64_t character) {
  const auto login = std::make_shared<msg::CSCharacterLogin>();
  login->humanId = character;
  host::Prefs().Set(GameConst::LOGIN_ROLE, std::to_string(character));
  Functions::Net::Send.SafeInvoke(login);
}

void LoginLogic::Describe() {
  velmora::Describe<LoginLogic>("Game.UI.LoginLogic")
      .Script()
      .Extends<UILogicBase>()
      .Note(UILogicHandler{"UI-Login.prefab"})
      .Field("list", &LoginLogic::list_, UIController{"List", ""})
      .Field("title", &LoginLogic::title_, UIController{"Title", ""})
      .Field("model", &LoginLogic::model_, UIController{"Model", ""});
}

}  // namespace velmora::Game::UI
