/*
 * The three alerts of the loading screen: each finds its labels and buttons in OnInit, which must
 * run before a text is set. Quitting is shared by all of them; retrying and confirming hide the
 * alert and then go on.
 */
#include "ui_content/loading_alerts.h"

#include "app/common/game_config.h"
#include "app/entry_url.h"
#include "core/texts/locale_mod.h"
#include "host/app/app.h"

namespace velmora {

using namespace Game::UI;

namespace {

void QuitGame(Ref<host::Node>) {
  host::App::Current().Quit();
}

}  // namespace

void NetErrorAlert::OnInit() {
  GameUIComponent::OnInit();
  lbContent = Make<GameLabel>("Text");
  btnRetry = Make<GameButton>("BtnRetry");
  btnCancel = Make<GameButton>("BtnCancel");
  btnRetry->AddClickCallBack(While(this, [this](const Ref<host::Node>&) {
    Visible(false);
    Game::EntryUrlClass::Instance->VettoRetryConnectEntryURL();
  }));
  btnCancel->AddClickCallBack(Bind<&QuitGame>());
}

void CDNBundleMapAlert::OnInit() {
  GameUIComponent::OnInit();
  btnConfirm = Make<GameButton>("Button-QueRen");
  lbText = Make<GameLabel>("Text");
  btnConfirm->AddClickCallBack(Bind<&QuitGame>());
}

void CDNBundleMapAlert::SetCDNInfo(int cdnCode) {
  // Codes other than -2, -1 and -10 get the general text: 5, for instance, shows 717041.
  const char* text = cdnCode == -2 ? "717040" : cdnCode == -1 ? "717039" : cdnCode == -10 ? "780005" : "717041";
  lbText->Text(GameConfig::GetStr(text));
}

void CDNUpdateResAlert::OnInit() {
  GameUIComponent::OnInit();
  btnConfirm = Make<GameButton>("Button-QueRen");
  btnCancel = Make<GameButton>("Button-QuXiao");
  lbText = Make<GameLabel>("Text");
  btnConfirm->AddClickCallBack(Bind<&CDNUpdateResAlert::Confirm>(this));
  btnCancel->AddClickCallBack(Bind<&QuitGame>());
}

// Keeps the action and its data until Confirm, so it has to be called before the alert is shown.
// The first number isn't used.
void CDNUpdateResAlert::SetUIInfo(int, int size, Delegate<void(Value)> act, Value data) {
  confirmAction_ = std::move(act);
  confirmData_ = std::move(data);
  lbText->Text(Format(GameConfig::GetStr("780002"), LocaleMod::BytesChange(size)));
}

void CDNUpdateResAlert::Confirm(Ref<host::Node>) {
  // Hidden before the action runs, so this call can't close something the action has just opened.
  Visible(false);
  confirmAction_(confirmData_);
}

}  // namespace velmora
