#include "scripts/login_module.h"

#include <nlohmann/json.hpp>

#include "app/base_module.h"
#include "app/game_config.h"
#include "app/game_const.h"
#include "base/describe.h"
#include "base/json.h"
#include "config/sqlite_helper.h"
#include "core/hub.h"
#include "core/logger.h"
#include "engine/root/root_core.h"
#include "host/device/device.h"
#include "host/web/url.h"
#include "host/web/web.h"
#include "net/msg_handler.h"
#include "platform/platform_sdk.h"
#include "protocol/msg/login.h"
#include "protocol/msg/player.h"
#include "protocol/msg/stage.h"
#include "scripts/script.h"

namespace velmora::Game::Login {

namespace {

using MsgUtils::MsgHandler;
using MsgUtils::ScriptMsgAction;

constexpr const char* loginScreen = "UI-Login.prefab";

template <class M>
std::shared_ptr<M> Received(const Value& message) {
  return message.Shared<M>();
}

void Send(std::shared_ptr<MsgUtils::msg_base> message) {
  Functions::Net::Send.SafeInvoke(std::move(message));
}

/// The server refuses: back to where a player could try again.
bool Refused(int resultCode, const std::string& reason = {}) {
  if (resultCode >= 0) return false;
  D::error("The game server refuses the login: {0} {1}", resultCode, reason);
  Functions::Net::Disconnect.SafeInvoke();
  return true;
}

}  // namespace

void LoginModule::Start() {
  Base<BaseModule>().Start();
  Functions::Login::GetServerConfig += Callback<Delegate<void()>>(*this, "GetServerConfig");
  Functions::Net::ReturnToLogin += Callback<Delegate<void()>>(*this, "ReturnToLogin");
  Events::Net::OnConnect += Callback<Delegate<void()>>(*this, "OnConnect");
  Functions::Player::GetSettingData += Callback<Delegate<bool(int)>>(*this, "GetSettingData");
  const auto listen = [this](int id, const char* method) {
    MsgHandler::RegIL(id, Callback<ScriptMsgAction>(*this, method));
  };
  listen(msg::SCLoginResult()._msgid(), "OnLoginResult");
  listen(msg::SCQueryCharactersResult()._msgid(), "OnCharacters");
  listen(msg::SCCharacterLoginResult()._msgid(), "OnCharacterLogin");
  listen(msg::SCInitData()._msgid(), "OnInitData");
}

void LoginModule::OnStateChange() {
  Base<BaseModule>().OnStateChange();
  if (GameState::CurrentState == States::PRELOAD) {
    waitsForDatabase_ = true;
    Functions::Loading::StartSmoothProgress.SafeInvoke();
    RootCore::ResMgr()->PreloadBundle(GameConfig::GAME_CONF_BUNDLE_NAME,
                                      Callback<BundleCallback>(*this, "OnConfigBundle"));
  } else if (GameState::CurrentState == States::LOGIN) {
    GetServerConfig();
  }
}

void LoginModule::GetServerConfig() {
  const PlatformSDK& publisher = PlatformSDK::Instance();
  if (GameState::CurrentState != States::LOGIN || publisher.Token().empty()) return;  // the later of the two goes on
  account_ = publisher.Uid();
  Main::Inst->Run(FindServer(account_));
}

void LoginModule::ReturnToLogin() {
  Functions::Net::Disconnect.SafeInvoke();
  GameState::EnterState(States::LOGIN);
}

void LoginModule::OnConfigBundle(std::string, Ref<host::Bundle>) {
  SQLiteLoad::LoadSQLite();
}

void LoginModule::Update() {
  if (!waitsForDatabase_ || !SQLiteHelper::Instance().Loaded()) return;
  waitsForDatabase_ = false;
  // In review mode the program has started them.
  if (!GameConfig::IsCurVersionInExamine) Main::Inst->VettoModuleStart();
  Main::Inst->VettoNotifyILChangeState(States::LOGIN);
}

Routine LoginModule::FindServer(std::string account) {
  const std::string address = Format(GameConfig::SERVER_LIST_URL, host::EscapeUrl(account),
                                     host::EscapeUrl(host::Device().id), GameConfig::Appid, GameConfig::Platform);
  const host::WebRequest list = co_await host::Web().Get(address);
  const Json servers = json::ParseOrNull(list.Text());
  try {
    const Json& first = servers.at(0);
    GameConfig::serverName = first.value("name", "");
    GameConfig::serverIP = first.value("ip", "");
    GameConfig::serverPort = static_cast<int>(json::Whole(first.at("port"), 1, 65535));
  } catch (const std::exception& error) {
    D::error("There is no server list: {0} {1}", list.Error(), error.what());
    co_return;
  }
  Functions::Net::LoginServer.SafeInvoke(GameConfig::serverIP, GameConfig::serverPort);
}

void LoginModule::OnConnect() {
  const auto login = std::make_shared<msg::CSLogin>();
  login->account = account_;
  login->version = GameConfig::VERSION_CODE;
  Send(login);
}

void LoginModule::OnLoginResult(Value message) {
  const auto result = Received<msg::SCLoginResult>(message);
  if (Refused(result->resultCode, result->resultReason)) return;
  GameState::EnterState(States::SELECTROLE);
  Send(std::make_shared<msg::CSQueryCharacters>());
}

void LoginModule::OnCharacters(Value message) {
  Functions::UI::ShowUI(loginScreen, message);
}

void LoginModule::OnCharacterLogin(Value message) {
  const auto result = Received<msg::SCCharacterLoginResult>(message);
  if (!Refused(result->resultCode)) Send(std::make_shared<msg::CSInitData>());
}

void LoginModule::OnInitData(Value) {
  Functions::UI::HideUI(loginScreen);
  Events::Common::OnInitData.SafeInvoke();
  if (GameState::CurrentState == States::NORMAL) return;  // after a reconnect
  GameState::EnterState(States::NORMAL);
  Send(std::make_shared<msg::CSStageEnter>());
}

bool LoginModule::GetSettingData(int setting) {
  return setting == SettingType::autoLockScreen;
}

void LoginModule::Describe() {
  velmora::Describe<LoginModule>("Game.Login.LoginModule")
      .Script()
      .Extends<BaseModule>()
      .Method("Start", &LoginModule::Start)
      .Method("Update", &LoginModule::Update)
      .Method("OnStateChange", &LoginModule::OnStateChange)
      .Method("OnConfigBundle", &LoginModule::OnConfigBundle)
      .Method("GetServerConfig", &LoginModule::GetServerConfig)
      .Method("ReturnToLogin", &LoginModule::ReturnToLogin)
      .Method("OnConnect", &LoginModule::OnConnect)
      .Method("OnLoginResult", &LoginModule::OnLoginResult)
      .Method("OnCharacters", &LoginModule::OnCharacters)
      .Method("OnCharacterLogin", &LoginModule::OnCharacterLogin)
      .Method("OnInitData", &LoginModule::OnInitData)
      .Static("GetSettingData", &LoginModule::GetSettingData);
}

}  // namespace velmora::Game::Login
