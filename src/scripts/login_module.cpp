#include "scripts/login_module.h"

#include <algorithm>
#include <limits>
#include <nlohmann/json.hpp>
#include <stdexcept>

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
#include "host/app/log.h"
#include "host/app/time.h"
#include "host/device/device.h"
#include "host/web/url.h"
#include "host/web/web.h"
#include "platform/platform_sdk.h"
#include "protocol/msg/login.h"
#include "protocol/msg/player.h"
#include "protocol/msg/stage.h"
#include "scripts/script.h"
#include "ui/frames/frame_mgr.h"

namespace velmora::Game::Login {

namespace {

constexpr const char* loginScreen = "UI-Login.prefab";
// How the connection stands. The network module opens it; once the server has let him in, it goes.
constexpr const char* connectionPanel = "UI-Reconnect.prefab";
// Why he doesn't play. Whoever has opened it: a new login is the answer, and closes it.
constexpr const char* notice = "UI-KickPanel.prefab";
constexpr const char* logIn = "Please log in.";
constexpr const char* noServer = "There is no server to play on.";
constexpr const char* silence = "The game server doesn't answer.";
constexpr const char* fullServer = "The server is full. Your place in the queue: {0}. If you log in anew, you lose it.";
constexpr float patience = 10, patienceOnTheWay = 30;  // seconds, for each step and between two stages
constexpr float longestFrame = 1;                      // a longer one was spent in another program
constexpr float never = std::numeric_limits<float>::infinity();

bool IsOpen(const char* screen) {
  return UI::FrameMgr::Instance()->IsVisible(screen);
}

bool HasAccount() {
  return !PlatformSDK::Instance().Token().empty();
}

/// A screen that still loads keeps what it was opened with, so it is opened anew.
void Tell(const char* screen, const std::string& text) {
  Functions::UI::HideUI(screen);
  Functions::UI::ShowUI(screen, text);
}

/// What this frame adds to a wait: nothing while the player reads a notice or the network module connects.
float Waited() {
  const bool connects = IsOpen(connectionPanel) && !Functions::Net::IsConnected.SafeInvoke();
  return connects || IsOpen(notice) ? 0 : std::min(host::Time().RealDelta(), longestFrame);
}

/// `otherwise`: what the player reads when it takes too long.
template <class Done>
Routine Until(Done isDone, std::string otherwise, float limit = patience) {
  for (float waited = 0; !isDone(); waited += Waited()) {
    if (waited > limit) throw std::runtime_error(otherwise);
    co_await NextFrame{};
  }
}

/// A message of the server that a step waits for. It reaches nobody when the step is over.
template <class M>
class Answer : public Tracked {
 public:
  Answer() { MsgUtils::MsgHandler::RegIL(M()._msgid(), hear_); }
  ~Answer() override { MsgUtils::MsgHandler::UnRegIL(M()._msgid(), hear_); }
  Answer(const Answer&) = delete;

  Routine To(std::shared_ptr<MsgUtils::msg_base> request, std::string otherwise = silence) {
    message_ = nullptr;
    Functions::Net::Send.SafeInvoke(std::move(request));
    return Comes(std::move(otherwise));
  }
  /// To what somebody else asks.
  Routine Comes(std::string otherwise = silence) {
    return Until([this] { return message_ != nullptr; }, std::move(otherwise));
  }
  /// None before it has come.
  std::shared_ptr<M> Take() { return std::exchange(message_, nullptr); }
  const std::shared_ptr<M>& Message() const { return message_; }
  const M* operator->() const { return message_.get(); }

 private:
  std::shared_ptr<M> message_;
  const MsgUtils::ScriptMsgAction hear_ = While(this, [this](const Value& message) { message_ = message.Shared<M>(); });
};

std::string Refusal(const std::string& reason = {}) {
  return reason.empty() ? "The game server refuses the login." : reason;
}

// --- The way into the world. What a step throws ends it, and the player reads that.

Routine OpenDatabase() {
  host::Safely(Functions::Loading::StartSmoothProgress);
  RootCore::ResMgr()->PreloadBundle(GameConfig::GAME_CONF_BUNDLE_NAME, [](auto...) { SQLiteLoad::LoadSQLite(); });
  co_await Until([] { return SQLiteHelper::Instance().Loaded(); },
                 "The game's tables cannot be opened. Is there room on this device?");
  // In review mode the program has started them.
  if (!GameConfig::IsCurVersionInExamine) Main::Inst->VettoModuleStart();
  Main::Inst->VettoNotifyILChangeState(States::LOGIN);
}

Routine AwaitAccount() {
  Functions::Login::ResetLoginScene.SafeInvoke();
  const bool hasForm = !Functions::Login::ResetLoginScene.IsNull();
  // Without one the publisher asks him, in Korea only after he has agreed.
  const bool isAsked = GameConfig::ExamineRule != ExamineRule::Korea || PlatformSDK::Instance().Canlogin;
  const float limit = hasForm ? never : isAsked ? patience : 0;
  co_await Until(HasAccount, logIn, limit);
}

Routine FindServer() {
  const std::string address = Format(GameConfig::SERVER_LIST_URL, host::EscapeUrl(PlatformSDK::Instance().Uid()),
                                     host::EscapeUrl(host::Device().id), GameConfig::Zone, GameConfig::Platform);
  const host::WebRequest list = host::Web().Get(address);
  const auto hasCome = [list] { return list.Done(); };
  co_await Until(hasCome, noServer);
  const Json servers = json::ParseOrNull(list.Text());
  try {
    const Json& first = servers.at(0);
    GameConfig::serverName = first.value("name", "");
    GameConfig::serverIP = first.value("ip", "");
    GameConfig::serverPort = static_cast<int>(json::Whole(first.at("port"), 1, 65535));
  } catch (const std::exception& error) {
    D::error("There is no server list at {0}: {1} {2}", GameConfig::SERVER_LIST_URL, list.Error(), error.what());
    throw std::runtime_error(noServer);
  }
}

Routine Connect() {
  const auto connects = [] {
    if (Functions::Net::IsConnected.SafeInvoke()) return true;
    // No panel: none has begun, as the last one is still closing. A notice: it has failed.
    if (!IsOpen(connectionPanel) && !IsOpen(notice)) {
      Functions::Net::LoginServer.SafeInvoke(GameConfig::serverIP, GameConfig::serverPort);
    }
    return false;
  };
  co_await Until(connects, silence);
}

Routine EnterAccount() {
  PlatformSDK& publisher = PlatformSDK::Instance();
  const auto login = std::make_shared<msg::CSLogin>();
  login->account = publisher.Uid();
  login->token = publisher.Token();
  login->version = GameConfig::VERSION_CODE;
  Answer<msg::SCAccountLoginQueue> queue;
  Answer<msg::SCLoginResult> result;
  Functions::Net::Send.SafeInvoke(login);
  const auto hears = [&] { return result.Message() || queue.Message(); };
  co_await Until(hears, silence);
  while (!result.Message()) {  // he queues, as long as he likes
    if (const auto place = queue.Take()) Tell(connectionPanel, Format(fullServer, place->num));
    co_await NextFrame{};
  }
  if (result->resultCode < 0) {
    publisher.Token({});  // it may be out of date: the next login gets a new one
    throw std::runtime_error(Refusal(result->resultReason));
  }
  Functions::UI::HideUI(connectionPanel);
  GameState::EnterState(States::SELECTROLE);
}

/// Named like the account, or as the server proposes when it refuses that.
Routine CreateCharacter() {
  msg::CSCharacterCreate character;
  character.name = PlatformSDK::Instance().Uid();
  character.profession = character.sex = 1;
  Answer<msg::SCCharacterCreateResult> result;
  co_await result.To(std::make_shared<msg::CSCharacterCreate>(character));
  if (result->resultCode >= 0) co_return;
  const auto wish = std::make_shared<msg::CSAccountRandomName>();
  wish->sex = character.sex;
  Answer<msg::SCAccountRandomName> proposal;
  co_await proposal.To(wish, Refusal(result->resultReason));
  character.name = proposal->name;
  co_await result.To(std::make_shared<msg::CSCharacterCreate>(character));
  if (result->resultCode < 0) throw std::runtime_error(Refusal(result->resultReason));
}

Routine ChooseCharacter() {
  Answer<msg::SCQueryCharactersResult> list;
  co_await list.To(std::make_shared<msg::CSQueryCharacters>());
  if (list->characters.empty() && !list->forbidCreate) {
    co_await CreateCharacter();
    co_await list.To(std::make_shared<msg::CSQueryCharacters>());
  }
  if (list->characters.empty()) throw std::runtime_error("There is no character to play with.");
  Answer<msg::SCCharacterLoginResult> result;
  Functions::UI::ShowUI(loginScreen, list.Message());
  co_await result.Comes();
  if (result->resultCode < 0) throw std::runtime_error(Refusal());
}

Routine EnterStage() {
  Answer<msg::SCInitData> player;
  co_await player.To(std::make_shared<msg::CSInitData>());
  Functions::UI::HideUI(loginScreen);
  Main::Inst->ClearLoading();  // at the latest: it may not have heard of the login screen
  Answer<msg::SCStageEnterResult> stage;
  GameState::EnterState(States::NORMAL);
  co_await stage.Comes();
}

/// From stage to stage.
Routine Play() {
  for (float waited = 0; waited <= patienceOnTheWay;) {
    co_await NextFrame{};
    waited = Functions::Scene::IsWaitingEnterResult.SafeInvoke() ? waited + Waited() : 0;
  }
  throw std::runtime_error(silence);
}

Routine EnterWorld() {
  co_await NextFrame{};  // first of all its id is known: whatever a step sets off may end it
  try {
    if (GameState::CurrentState < States::LOGIN) co_await OpenDatabase();
    if (!HasAccount()) co_await AwaitAccount();
    co_await FindServer();
    co_await Connect();
    co_await EnterAccount();
    co_await ChooseCharacter();
    co_await EnterStage();
    co_await Play();
  } catch (const std::exception& failure) {
    LoginModule::Fail(failure.what());
  }
}

}  // namespace

void LoginModule::OnStateChange() {
  Base<BaseModule>().OnStateChange();
  if (GameState::CurrentState != States::PRELOAD) return;
  Register(true);  // before the modules start: the first notice needs its way back
  Begin();
}

void LoginModule::Dispose() {
  Main::Inst->Stop(std::exchange(way_, 0));
  Register(false);
  Base<BaseModule>().Dispose();
}

void LoginModule::Register(bool on) {
  Wire(Functions::Login::GetServerConfig, *this, "GetServerConfig", on);
  Wire(Functions::Net::ReturnToLogin, *this, "ReturnToLogin", on);
  Wire(Functions::Common::ShowMessage, *this, "ShowMessage", on);
  Wire(Functions::Common::UpdateRecconectUIInfo, *this, "OnConnectionHint", on);
  Wire(Functions::Player::GetSettingData, *this, "GetSettingData", on);
  Wire(Events::Common::InitSDKFail, *this, "OnPublisherFailure", on);
  Wire(Events::Common::LoginFailureEventHandler, *this, "OnPublisherFailure", on);
  Hear<msg::SCHumanKick>(*this, "OnKick", on);
  Hear<msg::SCInitData>(*this, "OnInitData", on);
}

/// Nothing of the last login goes on.
void LoginModule::Begin() {
  Main::Inst->Stop(way_);
  host::Safely(Functions::Net::Disconnect);
  Functions::UI::HideUI(loginScreen);
  Functions::UI::HideUI(notice);
  way_ = Main::Inst->Run(EnterWorld());
}

void LoginModule::ReturnToLogin() {
  if (GameState::CurrentState < States::LOGIN) return Begin();
  GameState::EnterState(States::LOGIN);
  Begin();
  if (HasAccount() || !Functions::Login::ResetLoginScene.IsNull()) return;
  PlatformSDK& publisher = PlatformSDK::Instance();
  publisher.SdkInited ? publisher.Login() : publisher.Init();
}

void LoginModule::GetServerConfig() {
  if (GameState::CurrentState == States::LOGIN) Begin();  // before, the database is missing; after, he is in
}

void LoginModule::OnPublisherFailure(int, std::string) {
  if (GameState::CurrentState == States::LOGIN && !HasAccount()) Fail(logIn);
}

// --- What the player reads

void LoginModule::Fail(const std::string& reason) {
  D::error("The login ends: {0}", reason);
  const bool isTold = IsOpen(notice) && !Functions::Net::IsConnected.SafeInvoke();  // the first reason counts
  Main::Inst->Stop(way_);
  host::Safely(Functions::Net::Disconnect);
  if (!isTold) ShowMessage(reason);
}

void LoginModule::ShowMessage(std::string text) {
  Tell(notice, text);
}

void LoginModule::OnConnectionHint(int hintType, std::string reason) {
  const ValueArray parameters{{hintType, std::move(reason)}};
  Functions::UI::ShowUI(connectionPanel, std::make_shared<ValueArray>(parameters));
}

// --- What the server says unasked

void LoginModule::OnKick(Value message) {
  if (GameState::CurrentState >= States::SELECTROLE) return;  // the network module tells him
  constexpr int kicked = 6000567;
  const std::string& reason = message.As<msg::SCHumanKick>()->reason;
  Fail(reason.empty() ? LocaleMod::GetStringFromTable(kicked) : reason);
}

void LoginModule::OnInitData(Value) {
  host::Safely(Events::Common::OnInitData);  // after a reconnect, too; others hear the message behind this one
}

bool LoginModule::GetSettingData(int setting) {
  return setting == SettingType::autoLockScreen;
}

void LoginModule::Describe() {
  velmora::Describe<LoginModule>("Game.Login.LoginModule")
      .Script()
      .Extends<BaseModule>()
      .Method("GetServerConfig", &LoginModule::GetServerConfig)
      .Method("OnPublisherFailure", &LoginModule::OnPublisherFailure)
      .Method("ReturnToLogin", &LoginModule::ReturnToLogin)
      .Static("ShowMessage", &LoginModule::ShowMessage)
      .Method("OnConnectionHint", &LoginModule::OnConnectionHint)
      .Method("OnKick", &LoginModule::OnKick)
      .Method("OnInitData", &LoginModule::OnInitData)
      .Method("GetSettingData", &LoginModule::GetSettingData);
}

}  // namespace velmora::Game::Login
