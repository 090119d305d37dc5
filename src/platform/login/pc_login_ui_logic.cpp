#include "platform/login/pc_login_ui_logic.h"

#include "host/device/preferences.h"
#include "host/device/secrets.h"

namespace velmora {

using namespace Game::UI;

namespace {

constexpr const char* nameKey = "TBNAMEKEY";
constexpr const char* passwordKey = "TBPASSKEY";

}  // namespace

void PCLoginUILogic::OnInit() {
  UILogicBase::OnInit();
  tbName = Make<GameInputField>("InputField-name");
  tbPass = Make<GameInputField>("InputField-pass");
  errorCodeLbl = Make<GameLabel>("ErrorCode");
  btn = Make<GameButton>("Button-QueRen");
  btn->PlaySound = false;
  btn->AddClickCallBack(Bind<&PCLoginUILogic::OnClickSure>(this));
  if (host::Prefs().Has(nameKey)) tbName->Text(host::Prefs().Text(nameKey));
  if (const auto password = host::SafeStore().Load(passwordKey)) tbPass->Text(*password);
}

void PCLoginUILogic::OnShow(const Value& param) {
  UILogicBase::OnShow(param);
  SetErrorCode("");
}

void PCLoginUILogic::SetErrorCode(const std::string& text) {
  errorCodeLbl->Text(text);
}

void PCLoginUILogic::OnClickSure(Ref<host::Node>) {
  host::Prefs().Set(nameKey, tbName->Text());
  host::SafeStore().Save(passwordKey, tbPass->Text());
}

}  // namespace velmora
