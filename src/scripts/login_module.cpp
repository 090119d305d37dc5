#include "scripts/login_module.h"

#include <nlohmann/json.hpp>

#include "app/common/base_module.h"
#include "app/common/game_config.h"
#include "app/common/game_const.h"
#include "base/describe.h"
#include "base/json.h"
#include "config/sqlite_helper.h"
#include "core/debug_log.h"
#include "core/hub.h"
#include "core/texts/locale_mod.h"
#include "engine/root/root_core.h"
#include "host/app/time.h"
#include "host/device/device.h"
#include "host/web/url.h"
#include "host/web/web.h"
#include "platform/platform_sdk.h"
#include "protocol/msg/login.h"
#include "protocol/msg/player.h"
#include "scripts/script.h"
#include "ui/frames/frame_mgr.h"

namespace velmora::Game::Login {

namespace {

constexpr const char* loginScreen = "UI-Login.prefab";
constexpr const char* connectionPanel = "UI-Reconnect.prefab";  // the network module opens it
constexpr const char* notice = "UI-KickPanel.prefab";
constexpr float patience = 10;  // seconds

float Now() {
  return host::Time().Real();
}

template <class M>
std::shared_ptr<M> Received(const Value& message) {
  return message.To<std::shared_ptr<M>>();
}

bool Refused(int resultCode, const std::string& reason = {}) {
  if (resultCode >= 0) return false;
  LoginModule::Fail(reason.empty() ? "The game server refuses the login." : reason);
  return true;
}

}  // namespace

void LoginModule::Start() {
  Base<BaseModule>().Start();
  Register(true);
}

void LoginModule::Dispose() {
  Register(false);
  Base<BaseModule>().Dispose();
}

void LoginModule::Register(bool on) {
  Wire(Functions::Login::GetServerConfig, *this, "GetServerConfig", on);
  Wire(Functions::Net::ReturnToLogin, *this, "ReturnToLogin", on);
  Wire(Functions::Common::ShowMessage, *this, "ShowMessage", on);
  Wire(Functions::Common::UpdateRecconectUIInfo, *this, "OnConnectionHint", on);
  Wire(Functions::Player::GetSettingData, *this, "GetSettingData", on);
  Wire(Events::Net::OnConnect, *this, "OnConnect", on);
  Hear<msg::SCHumanKick>(*this, "OnKick", on);
  Hear<msg::SCAccountLoginQueue>(*this, "OnQueue", on);
  Hear<msg::SCLoginResult>(*this, "OnLoginResult", on);
  Hear<msg::SCQueryCharactersResult>(*this, "OnCharacters", on);
  Hear<msg::SCCharacterCreateResult>(*this, "OnCharacterCreated", on);
  Hear<msg::SCCharacterLoginResult>(*this, "OnCharacterLogin", on);
  Hear<msg::SCInitData>(*this, "OnInitData", on);
}

void LoginModule::OnStateChange() {
  Base<BaseModule>().OnStateChange();
  if (GameState::CurrentState == States::PRELOAD) {
    OpenDatabase();
  } else if (GameState::CurrentState == States::LOGIN) {
    Begin();
  }
}

void LoginModule::Update() {
  if (waitsForDatabase_ && SQLiteHelper::Instance().Loaded()) {
    waitsForDatabase_ = false;
    databaseDue_ = never;
    Functions::UI::HideUI(notice);
    // In review mode the program has started them.
    if (!GameConfig::IsCurVersionInExamine) Main::Inst->VettoModuleStart();
    Main::Inst->VettoNotifyILChangeState(States::LOGIN);
  }
  if (Now() > databaseDue_) {
    databaseDue_ = never;
    ShowMessage("The game's tables cannot be opened. Is there room on this device?");
  }
  if (Now() > answerDue_) {
    answerDue_ = never;
    const bool isOver =
        GameState::CurrentState == States::NORMAL && !Functions::Scene::IsWaitingEnterResult.SafeInvoke();
    if (!isOver && Functions::Net::IsConnected.SafeInvoke()) Fail("The game server doesn't answer.");
  }
}

// --- Before there is a server

void LoginModule::OpenDatabase() {
  waitsForDatabase_ = true;
  databaseDue_ = Now() + patience;
  // The modules start when the database is open; until then the notice needs this one way back.
  Wire(Functions::Net::ReturnToLogin, *this, "ReturnToLogin", true);
  Functions::Loading::StartSmoothProgress.SafeInvoke();
  RootCore::ResMgr()->PreloadBundle(GameConfig::GAME_CONF_BUNDLE_NAME,
                                    Callback<BundleCallback>(*this, "OnConfigBundle"));
}

void LoginModule::OnConfigBundle(std::string, Ref<host::Bundle>) {
  SQLiteLoad::LoadSQLite();
}

void LoginModule::ReturnToLogin() {
  if (GameState::CurrentState < States::LOGIN) return OpenDatabase();
  Functions::Net::Disconnect.SafeInvoke();
  Functions::UI::HideUI(loginScreen);
  PlatformSDK& publisher = PlatformSDK::Instance();
  const bool asksPublisher = publisher.Token().empty() && Functions::Login::ResetLoginScene.IsNull();
  if (GameState::CurrentState == States::LOGIN) {
    Begin();
  } else {
    GameState::EnterState(States::LOGIN);
  }
  if (asksPublisher) publisher.SdkInited ? publisher.Login() : publisher.Init();
}

void LoginModule::Begin() {
  if (!PlatformSDK::Instance().Token().empty()) return GetServerConfig();
  if (!Functions::Login::ResetLoginScene.IsNull()) return Functions::Login::ResetLoginScene.SafeInvoke();
  ShowMessage("Please log in.");
}

void LoginModule::GetServerConfig() {
  const PlatformSDK& publisher = PlatformSDK::Instance();
  if (GameState::CurrentState != States::LOGIN || publisher.Token().empty()) return;  // the later of the two goes on
  Functions::UI::HideUI(notice);
  account_ = publisher.Uid();
  Main::Inst->Stop(search_);
  search_ = Main::Inst->Run(FindServer(account_));
}

Routine LoginModule::FindServer(std::string account) {
  const std::string address = Format(GameConfig::SERVER_LIST_URL, host::EscapeUrl(account),
                                     host::EscapeUrl(host::Device().id), GameConfig::Zone, GameConfig::Platform);
  const host::WebRequest list = co_await host::Web().Get(address).Within(patience);
  const Json servers = json::ParseOrNull(list.Text());
  try {
    const Json& first = servers.at(0);
    GameConfig::serverName = first.value("name", "");
    GameConfig::serverIP = first.value("ip", "");
    GameConfig::serverPort = static_cast<int>(json::Whole(first.at("port"), 1, 65535));
  } catch (const std::exception& error) {
    D::error("There is no server list: {0} {1}", list.Error(), error.what());
    Fail("There is no server to play on.");
    co_return;
  }
  // While the last connection is still closing none begins, which only the missing panel tells.
  const UI::FrameMgr& screens = *UI::FrameMgr::Instance();
  const float due = Now() + patience;
  Functions::Net::LoginServer.SafeInvoke(GameConfig::serverIP, GameConfig::serverPort);
  while (!screens.IsVisible(connectionPanel) && !screens.IsVisible(notice)) {
    if (Now() > due) {
      Fail("The game server cannot be reached.");
      co_return;
    }
    co_await Seconds{0.1f};
    Functions::Net::LoginServer.SafeInvoke(GameConfig::serverIP, GameConfig::serverPort);
  }
}

// --- What the player reads

void LoginModule::Fail(const std::string& reason) {
  D::error("The login ends: {0}", reason);
  Functions::Net::Disconnect.SafeInvoke();
  ShowMessage(reason);
}

void LoginModule::ShowMessage(std::string text) {
  Functions::UI::HideUI(notice);  // one that still loads takes a new text only when it is opened anew
  Functions::UI::ShowUI(notice, text);
}

void LoginModule::OnConnectionHint(int hintType, std::string reason) {
  const ValueArray parameters{{hintType, std::move(reason)}};
  Functions::UI::ShowUI(connectionPanel, std::make_shared<ValueArray>(parameters));
}

// --- The way in

void LoginModule::Ask(std::shared_ptr<MsgUtils::msg_base> request) {
  answerDue_ = Now() + patience;
  Functions::Net::Send.SafeInvoke(std::move(request));
}

void LoginModule::OnConnect() {
  hasCreated_ = false;
  const auto login = std::make_shared<msg::CSLogin>();
  login->account = account_;
  login->token = PlatformSDK::Instance().Token();
  login->version = GameConfig::VERSION_CODE;
  Ask(login);
}

void LoginModule::OnKick(Value message) {
  if (GameState::CurrentState >= States::SELECTROLE) return;  // the network module tells him
  constexpr int kicked = 6000567;
  const std::string& reason = Received<msg::SCHumanKick>(message)->reason;
  Fail(reason.empty() ? LocaleMod::GetStringFromTable(kicked) : reason);
}

void LoginModule::OnQueue(Value message) {
  answerDue_ = never;
  ShowMessage(
      Format("The server is full. Your place in the queue: {0}", Received<msg::SCAccountLoginQueue>(message)->num));
}

void LoginModule::OnLoginResult(Value message) {
  const auto result = Received<msg::SCLoginResult>(message);
  if (Refused(result->resultCode, result->resultReason)) {
    PlatformSDK::Instance().Token({});  // it may be out of date: the next login gets a new one
    return;
  }
  Functions::UI::HideUI(connectionPanel);
  Functions::UI::HideUI(notice);
  GameState::EnterState(States::SELECTROLE);
  Ask(std::make_shared<msg::CSQueryCharacters>());
}

void LoginModule::OnCharacters(Value message) {
  const auto list = Received<msg::SCQueryCharactersResult>(message);
  if (!list->characters.empty()) {
    answerDue_ = Now() + patience;  // the screen chooses
    Functions::UI::ShowUI(loginScreen, message);
    return;
  }
  if (list->forbidCreate || std::exchange(hasCreated_, true)) return Fail("There is no character to play with.");
  const auto create = std::make_shared<msg::CSCharacterCreate>();
  create->name = account_;
  create->profession = create->sex = 1;
  Ask(create);
}

void LoginModule::OnCharacterCreated(Value message) {
  const auto result = Received<msg::SCCharacterCreateResult>(message);
  if (!Refused(result->resultCode, result->resultReason)) Ask(std::make_shared<msg::CSQueryCharacters>());
}

void LoginModule::OnCharacterLogin(Value message) {
  if (!Refused(Received<msg::SCCharacterLoginResult>(message)->resultCode)) Ask(std::make_shared<msg::CSInitData>());
}

void LoginModule::OnInitData(Value) {
  Functions::UI::HideUI(loginScreen);
  Events::Common::OnInitData.SafeInvoke();
  if (GameState::CurrentState == States::NORMAL) return;  // after a reconnect
  answerDue_ = Now() + patience;                          // the stage
  GameState::EnterState(States::NORMAL);
}

bool LoginModule::GetSettingData(int setting) {
  return setting == SettingType::autoLockScreen;
}

void LoginModule::Describe() {
  velmora::Describe<LoginModule>("Game.Login.LoginModule")
      .Script()
      .Extends<BaseModule>()
      .Method("OnConfigBundle", &LoginModule::OnConfigBundle)
      .Method("GetServerConfig", &LoginModule::GetServerConfig)
      .Method("ReturnToLogin", &LoginModule::ReturnToLogin)
      .Static("ShowMessage", &LoginModule::ShowMessage)
      .Static("OnConnectionHint", &LoginModule::OnConnectionHint)
      .Method("OnConnect", &LoginModule::OnConnect)
      .Static("OnKick", &LoginModule::OnKick)
      .Method("OnQueue", &LoginModule::OnQueue)
      .Method("OnLoginResult", &LoginModule::OnLoginResult)
      .Method("OnCharacters", &LoginModule::OnCharacters)
      .Method("OnCharacterCreated", &LoginModule::OnCharacterCreated)
      .Method("OnCharacterLogin", &LoginModule::OnCharacterLogin)
      .Method("OnInitData", &LoginModule::OnInitData)
      .Static("GetSettingData", &LoginModule::GetSettingData);
}

}  // namespace velmora::Game::Login
