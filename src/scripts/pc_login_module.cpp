#include "scripts/pc_login_module.h"

#include "app/common/base_module.h"
#include "base/describe.h"
#include "core/hub.h"
#include "engine/root/root_core.h"
#include "host/device/device.h"
#include "host/ui/controls.h"
#include "host/ui/text.h"
#include "platform/platform_sdk.h"
#include "scripts/script.h"
#include "ui/widgets/event_trigger_listener.h"

namespace velmora::Game::Login {

namespace {

Ref<host::Node> Control(const WinLogin& login, const char* name) {
  return login.PCLoginObj->Find(name);
}

std::string Entered(const WinLogin& login, const char* field) {
  return Control(login, field)->Get<host::InputField>()->Content();
}

}  // namespace

void PcLoginModule::Start() {
  Base<BaseModule>().Start();
  if (host::Device().system == host::System::WindowsPlayer || PlatformSDK::IsForDevelopers()) {
    Wire(Functions::Login::ResetLoginScene, *this, "ShowForm", true);
  }
}

void PcLoginModule::Dispose() {
  Wire(Functions::Login::ResetLoginScene, *this, "ShowForm", false);
  Base<BaseModule>().Dispose();
}

void PcLoginModule::ShowForm() {
  if (login_) return Open();
  RootCore::ResMgr()->GetAsset("PCLogin.prefab", Callback<AssetCallback>(*this, "OnScene"));
}

void PcLoginModule::OnScene(std::string name, Ref<host::Object> scene) {
  if (login_) return RootCore::ResMgr()->ReleaseAsset(name, scene);  // asked for twice
  const Ref<host::Node> root = scene.As<host::Node>();
  host::Keep(root);
  login_ = root->Get<WinLogin>();
  Open();
}

void PcLoginModule::Open() {
  login_->Init();  // the button forgets who listened
  UI::EventTriggerListener::Get(Control(*login_, "Button-QueRen")).onClick +=
      While(this, [this](const Ref<host::Node>&) { OnConfirm(); });
}

void PcLoginModule::OnConfirm() {
  login_->SetForLogin(Entered(*login_, "InputField-name"), Entered(*login_, "InputField-pass"));
  login_->Stop(work_);
  work_ = login_->Run(LogIn(login_));
}

Routine PcLoginModule::LogIn(Ref<WinLogin> login) {
  const Ref<host::Text> state = Control(*login, "ErrorCode")->Get<host::Text>();
  const std::string underWay = "Logging in";
  state->text(underWay);
  // The publisher's facade forgets the account when it starts, a second after the engine.
  while (Functions::SDK::IsUseSDK.IsNull()) co_await NextFrame{};
  co_await login->DoM();
  if (!PlatformSDK::Instance().Token().empty()) {
    Functions::Login::GetServerConfig.SafeInvoke();
  } else if (state->text() == underWay) {  // nobody has said why
    state->text("The login service cannot be reached.");
  }
}

void PcLoginModule::Describe() {
  velmora::Describe<PcLoginModule>("Game.Login.PcLoginModule")
      .Script()
      .Extends<BaseModule>()
      .Method("ShowForm", &PcLoginModule::ShowForm)
      .Method("OnScene", &PcLoginModule::OnScene);
}

}  // namespace velmora::Game::Login
