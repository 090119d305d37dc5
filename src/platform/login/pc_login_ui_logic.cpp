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
  nameField_ = Make<GameInputField>("InputField-name");
  passwordField_ = Make<GameInputField>("InputField-pass");
  errorLabel_ = Make<GameLabel>("ErrorCode");
  confirmButton_ = Make<GameButton>("Button-QueRen");
  confirmButton_->PlaySound = false;
  confirmButton_->AddClickCallBack(Bind<&PCLoginUILogic::OnClickSure>(this));
  if (host::Prefs().Has(nameKey)) nameField_->Text(host::Prefs().Text(nameKey));
  if (const auto password = host::SafeStore().Load(passwordKey)) passwordField_->Text(*password);
}

void PCLoginUILogic::OnShow(const Value& param) {
  UILogicBase::OnShow(param);
  SetErrorCode("");
}

void PCLoginUILogic::SetErrorCode(const std::string& text) {
  errorLabel_->Text(text);
}

void PCLoginUILogic::OnClickSure(Ref<host::Node>) {
  host::Prefs().Set(nameKey, nameField_->Text());
  host::SafeStore().Save(passwordKey, passwordField_->Text());
}

}  // namespace velmora
