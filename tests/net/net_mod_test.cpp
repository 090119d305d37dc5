#include "net/net_mod.h"

#include <gmock/gmock.h>

#include "app/common/game_config.h"
#include "app/common/game_const.h"
#include "app/common/game_state.h"
#include "app/main.h"
#include "app/types.h"
#include "base/clock.h"
#include "base/describe.h"
#include "config/sqlite_helper.h"
#include "core/debug_log.h"
#include "core/hub.h"
#include "host/assets/bundle.h"
#include "host/device/files.h"
#include "host/device/preferences.h"
#include "host/tree/node.h"
#include "net/gm_toggles.h"
#include "net/msg_handler.h"
#include "net/tcp_client.h"
#include "protocol/msg/login.h"
#include "protocol/msg/msg_def.h"
#include "protocol/msg/player.h"
#include "protocol/msg/stage.h"
#include "support/closed_port.h"
#include "support/host_test.h"
#include "support/name_service.h"
#include "support/quiet_main.h"
#include "support/screens.h"
#include "ui/frames/frame_mgr.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/frames/ui_logic_fact.h"
#include "world/config_pack.h"
#include "world/game_server.h"

namespace velmora::Game {
namespace {

using namespace msg;
using MsgUtils::MsgAction;
using MsgUtils::MsgHandler;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

using Status = NetModStatus;

/// Keeps what the screens of this test were shown with.
class PanelLogic : public UI::UILogicBase {
 public:
  void OnShow(const Value& param) override { shown[Frame->ResName] = param; }
  void OnShowRefresh(const Value& param) override { OnShow(param); }
  static inline std::map<std::string, Value> shown;
};

class NetModTest : public HostTest {
 protected:
  NetModTest() {
    DescribeAll();
    Describe<PanelLogic> logic("Test.PanelLogic");
    logic.Base<UI::UILogicBase>();
    for (const char* panel : {"UI-Reconnect.prefab", "UI-KickPanel.prefab"}) {
      Screens::AddLayout(panel);
      logic.Note(UI::UILogicHandler{panel});
    }
    UI::UILogicFact::VettoInitialize();
    for (const char* panel : {"UI-Reconnect.prefab", "UI-KickPanel.prefab"}) Functions::UI::ShowUI(panel);
    Step();  // they are loaded: from now on they are there at once
    UI::FrameMgr::Instance()->HideAllFrames(false);
    const std::string tables = folder / "tables";
    host::WriteFile(tables + "/ConfParam.json", AsBytes(R"([{"sn": "LoopSleepMS", "value": "1"}])"));
    host::WriteFile(tables + "/ConfStr.json", AsBytes(R"([{"sn": 717030, "strContent": "No connection"},
                                                          {"sn": 6000567, "strContent": "Kicked"}])"));
    SQLiteLoad::OnLoadFile("ConfData.bytes", host::TextAsset::Create("ConfData", PackConfig(tables)));

    Functions::Common::ShowMessage += Text([this](std::string text) { messages.push_back(text); });
    Functions::Common::ReconnectChangeStatus += Number([this](int status) { progress.push_back(status); });
    Functions::Net::ReturnToLogin += Call([this] { events += "login "; });
    Functions::Common::UpdateRecconectUIInfo += Delegate<void(int, std::string)>::While(
        &here, [](int hint, auto) { PanelLogic::shown["UI-Reconnect.prefab"].Array()->items.at(0) = hint; });
    Functions::Scene::HeroClearStatus += Call([this] { events += "clear "; });
    Events::Net::OnConnect += Call([this] { events += "connect "; });
    host::Prefs().Set(GameConst::LOGIN_USER, "anna");
    host::Prefs().Set(GameConst::LOGIN_ROLE, "10001");
    GameConfig::serverIP = "127.0.0.1";
    GameConfig::serverPort = server.Port();
    host::Node::Create("main")->Add<QuietMain>();
    Step();
    mod->Start();
  }
  ~NetModTest() override { mod->Dispose(); }

  template <class F>
  Delegate<void()> Call(F f) {
    return Delegate<void()>::While(&here, f);
  }
  template <class F>
  Delegate<void(std::string)> Text(F f) {
    return Delegate<void(std::string)>::While(&here, f);
  }
  template <class F>
  Delegate<void(int)> Number(F f) {
    return Delegate<void(int)>::While(&here, f);
  }

  /// Frames without game time, until the threads have done their part.
  bool Until(const std::function<bool()>& done) {
    return StepUntil(
        [&] {
          mod->Update();
          return done();
        },
        0);
  }
  bool Until(Status status) {
    return Until([=, this] { return mod->Status() == status; });
  }
  void Pass(float seconds) {
    Step(1, seconds);
    mod->Update();
  }
  /// How many messages of that id the server got.
  int64_t Count(int id) { return std::ranges::count(server.Received(), id); }
  bool Arrives(int id, int64_t before = 0) {
    return Until([=, this] { return Count(id) > before; });
  }
  bool Logged(const char* text) {
    return std::ranges::any_of(TakeLog(host::LogKind::Error), [=](const auto& l) { return l.find(text) != l.npos; });
  }

  /// Into the world, as the scripts do it.
  void Enter() {
    const int64_t logins = Count(MsgDef::CSLogin), handshakes = Count(MsgDef::CSHandShake);
    GameState::EnterState(States::LOGIN);
    ASSERT_TRUE(Until([this] {  // refused until the last connection is closed
      Functions::Net::LoginServer.SafeInvoke("127.0.0.1", server.Port());
      return mod->Status() == Status::LoginConnecting;
    }));
    ASSERT_TRUE(Until(Status::Connected));
    auto login = std::make_shared<CSLogin>();
    login->account = "anna";
    Functions::Net::Send.SafeInvoke(login);
    ASSERT_TRUE(Arrives(MsgDef::CSLogin, logins) && Arrives(MsgDef::CSHandShake, handshakes));
    GameState::EnterState(States::NORMAL);
    Events::Common::OnInitData.SafeInvoke();
    HideReconnectUI();
    events.clear();
  }
  /// The connection breaks; the next attempt waits for its time.
  void Break() {
    TakeLog(host::LogKind::Error);
    server.HangUp();
    ASSERT_TRUE(Until([this] { return Logged("Socket已完全关闭"); }));
    ASSERT_EQ(mod->Status(), Status::AutoConnecting);
  }
  static void HideReconnectUI() { Functions::UI::HideUI("UI-Reconnect.prefab"); }
  /// What the reconnect panel shows; -1 when it is hidden.
  static int Hint() {
    const bool visible = UI::FrameMgr::Instance()->IsVisible("UI-Reconnect.prefab");
    return visible ? PanelLogic::shown["UI-Reconnect.prefab"].Array()->items.at(0).To<int>() : -1;
  }

  const Screens screens;
  GameServer server;
  const ClosedPort closed;
  const std::shared_ptr<NetMod> mod = std::make_shared<NetMod>();
  std::string events;
  std::vector<std::string> messages;
  std::vector<int> progress;
  Tracked here;
};

TEST_F(NetModTest, LeadsFromLoginIntoTheWorld) {
  std::vector<int> heard;
  for (const int id : {MsgDef::SCLoginResult, MsgDef::SCQueryCharactersResult, MsgDef::SCCharacterLoginResult,
                       MsgDef::SCInitData, MsgDef::SCStageEnterResult, MsgDef::SCStageMove}) {
    MsgHandler::Reg(id, MsgAction::While(&here, [&heard, id](const auto&) { heard.push_back(id); }));
  }
  const auto send = [](auto message) {
    Functions::Net::Send.SafeInvoke(std::make_shared<decltype(message)>(std::move(message)));
  };
  send(CSLogin());
  GameState::EnterState(States::LOGIN);
  Functions::Net::LoginServer.SafeInvoke("localhost", server.Port());
  EXPECT_EQ(Hint(), EnumConnectHintType::Connecting);
  ASSERT_TRUE(Until(Status::Connected));
  EXPECT_EQ(events, "connect ");
  EXPECT_TRUE(Functions::Net::IsConnected.SafeInvoke());

  send(CSLogin());
  send(CSQueryCharacters());
  CSCharacterLogin character;
  character.humanId = 10001;
  send(character);
  send(CSInitData());
  send(CSStageEnter());
  CSStageMove move;
  move.posEnd.resize(2);
  send(move);
  EXPECT_TRUE(Until([&] { return heard.size() == 6; }));
  EXPECT_THAT(heard, ElementsAre(MsgDef::SCLoginResult, MsgDef::SCQueryCharactersResult, MsgDef::SCCharacterLoginResult,
                                 MsgDef::SCInitData, MsgDef::SCStageEnterResult, MsgDef::SCStageMove));
  EXPECT_EQ(Count(MsgDef::CSLogin), 1) << "what is sent without a connection is lost";

  Events::Common::OnInitData.SafeInvoke();
  EXPECT_TRUE(Arrives(MsgDef::CSPing));
  Functions::Net::Disconnect.SafeInvoke();
  EXPECT_EQ(mod->Status(), Status::Disconnected);
  EXPECT_EQ(Hint(), -1);
}

TEST_F(NetModTest, AFailedLoginShowsOneMessage) {
  GameState::EnterState(States::LOGIN);
  for (const char* host : {"127.0.0.1", "no such host"}) {
    messages.clear();
    Functions::Net::LoginServer.SafeInvoke(host, closed.Port());
    EXPECT_TRUE(Until(Status::Disconnected));
    EXPECT_EQ(Hint(), -1);
    Pass(1);
    EXPECT_THAT(messages, ElementsAre("No connection"));
    mod->Disconnect();
    Pass(0);
  }
  GameState::EnterState(States::SELECTROLE);
  Functions::Net::LoginServer.SafeInvoke("127.0.0.1", closed.Port());
  EXPECT_TRUE(Until([&] { return Hint() == EnumConnectHintType::ConfirmReturnLogin; }));
}

TEST_F(NetModTest, ALoginThatLastsTenSecondsIsOver) {
  // Once its queue is full, connecting to a server that accepts nobody takes for ever.
  const Listener busy;
  std::vector<host::TcpSocket> queue;
  for (int i = 0; i < 100; ++i) queue.emplace_back("127.0.0.1").Connect(busy.Port());

  GameState::EnterState(States::LOGIN);
  Functions::Net::LoginServer.SafeInvoke("127.0.0.1", busy.Port());
  Pass(0);
  Pass(9.9f);
  EXPECT_EQ(mod->Status(), Status::LoginConnecting);
  Pass(0.2f);
  EXPECT_EQ(mod->Status(), Status::Disconnected);
  EXPECT_THAT(messages, ElementsAre("No connection"));
  Functions::Net::LoginServer.SafeInvoke("127.0.0.1", server.Port());
  EXPECT_TRUE(Until(Status::Connected)) << "the player tries again";
}

TEST_F(NetModTest, ReconnectsInTheWorld) {
  Functions::Scene::IsWaitingEnterResult += Delegate<bool()>::While(&here, [] { return true; });
  Functions::Scene::GetCurStageSN += Delegate<int()>::While(&here, [] { return 5; });
  Enter();
  Break();
  EXPECT_EQ(Hint(), EnumConnectHintType::Connecting);
  Pass(0.9f);
  EXPECT_EQ(server.Connections(), 1);
  Pass(0.2f);
  ASSERT_TRUE(Until(Status::Connected));
  ASSERT_TRUE(Arrives(MsgDef::CSStageEnter));
  const auto request = *server.Last<CSAccountReconnect>();
  EXPECT_EQ(request.name, "anna");
  EXPECT_EQ(request.roleId, 10001);
  EXPECT_EQ(request.sceneSn, 5);
  EXPECT_TRUE(server.Last<CSInitData>());
  EXPECT_THAT(progress,
              ElementsAre(ReconnectStatus::Start, ReconnectStatus::AutoConnect, ReconnectStatus::SendInitData));
  EXPECT_EQ(events, "clear ");
  EXPECT_EQ(Hint(), -1);

  Pass(9.9f);
  EXPECT_EQ(mod->Status(), Status::Connected);
  Pass(0.2f);
  EXPECT_EQ(mod->Status(), Status::ConnectFailed) << "the initial data never came";
  Pass(0);
  EXPECT_EQ(Hint(), EnumConnectHintType::ConfirmReturnLogin);
}

TEST_F(NetModTest, TheServerMayRefuseAReconnect) {
  host::Prefs().Set(GameConst::LOGIN_ROLE, "nobody");
  Enter();
  Break();
  Pass(1);
  EXPECT_TRUE(Until([&] { return Hint() == EnumConnectHintType::ConfirmReturnLogin; }));
  EXPECT_EQ(server.Last<CSAccountReconnect>()->roleId, -1);
  EXPECT_EQ(progress.back(), ReconnectStatus::End);
  EXPECT_EQ(mod->Status(), Status::Disconnected);
}

TEST_F(NetModTest, GivesUpReconnectingAfterTenSeconds) {
  Enter();
  GameConfig::serverPort = closed.Port();
  Break();
  std::string times;
  for (int quarter = 1; quarter < 40; ++quarter) {
    Pass(0.25f);
    if (!Logged("开始重连")) continue;
    times += std::to_string(quarter) + " ";
    ASSERT_TRUE(Until([&] { return Logged("连接失败"); }));
  }
  EXPECT_EQ(times, "4 8 12 16 20 24 28 32 ");
  EXPECT_EQ(mod->Status(), Status::AutoConnecting);
  Pass(0.25f);
  EXPECT_EQ(mod->Status(), Status::ConnectFailed);
}

TEST_F(NetModTest, TheTimeAwayIsNoTimeOfWaiting) {
  const auto pause = [this] {
    Events::Common::OnApplicationPause.SafeInvoke(true);
    Clock::Main().Advance(60);
    Events::Common::OnApplicationPause.SafeInvoke(false);
    Pass(0);
  };
  server.On(MsgDef::CSAccountReconnect, [](auto) {});
  Enter();
  GameConfig::serverPort = closed.Port();
  Break();
  Pass(9);
  ASSERT_TRUE(Until([&] { return Logged("连接失败"); }));
  GameConfig::serverPort = server.Port();
  pause();
  Pass(1);
  EXPECT_TRUE(Until(Status::Connected)) << "the network is there again";
  pause();
  EXPECT_EQ(mod->Status(), Status::Connected) << "the server has yet to answer";

  Functions::Net::Disconnect.SafeInvoke();
  GameState::EnterState(States::LOGIN);
  nameService = NameService::KeepsSilent;
  ASSERT_TRUE(Until([&] {
    Functions::Net::LoginServer.SafeInvoke("game.test", server.Port());
    return mod->Status() == Status::LoginConnecting;
  }));
  Pass(0);
  pause();
  nameService = NameService::Knows;
  nameService.notify_all();
  EXPECT_TRUE(Until(Status::Connected));
}

TEST_F(NetModTest, AServerThatDropsEveryReconnectIsGivenUpToo) {
  server.On(MsgDef::CSAccountReconnect, [this](auto) { server.HangUp(); });
  Enter();
  Break();
  for (int second = 1; second <= 10; ++second) {
    EXPECT_EQ(Hint(), EnumConnectHintType::Connecting);
    Pass(1);
    ASSERT_TRUE(Until([this] { return mod->Status() == Status::Disconnected || Logged("Socket已完全关闭"); }));
  }
  Pass(1);
  EXPECT_EQ(Hint(), EnumConnectHintType::ConfirmReturnLogin);
}

TEST_F(NetModTest, AReconnectThatComesTooLateIsNoLogin) {
  Enter();
  Break();
  Pass(1);
  ASSERT_TRUE(StepUntil([this] { return server.Connections() == 2; }, 0)) << "while the frames stand still";
  Events::Common::OnApplicationPause.SafeInvoke(true);
  Clock::Main().Advance(241);
  Events::Common::OnApplicationPause.SafeInvoke(false);
  ASSERT_TRUE(Until(Status::Disconnected));
  EXPECT_EQ(Hint(), EnumConnectHintType::ConfirmReturnLogin);
  EXPECT_EQ(events, "");
}

TEST_F(NetModTest, AKickWaitsForTheCharacterList) {
  Enter();
  GameState::EnterState(States::CREATEROLE);
  server.Kick("");
  ASSERT_TRUE(Until(Status::Kicked));
  bool isHeard = false;
  MsgHandler::Reg(MsgDef::SCServerInfo, MsgAction::While(&here, [&isHeard](const auto&) { isHeard = true; }));
  server.Send(MsgDef::SCServerInfo, {});
  EXPECT_TRUE(Until([&] { return isHeard; })) << "it may be what tells the player";
  EXPECT_EQ(mod->Status(), Status::Kicked);
  GameState::EnterState(States::SELECTROLE);
  Pass(0);
  EXPECT_EQ(mod->Status(), Status::Disconnected);
  EXPECT_EQ(PanelLogic::shown["UI-KickPanel.prefab"], Value("Kicked"));

  Enter();
  server.Kick("Maintenance");
  ASSERT_TRUE(Until(Status::Disconnected));
  EXPECT_EQ(PanelLogic::shown["UI-KickPanel.prefab"], Value("Maintenance"));
}

TEST_F(NetModTest, AKickIsNoBrokenLine) {
  for (const States state : {States::SELECTROLE, States::NORMAL}) {
    PanelLogic::shown.clear();
    Enter();
    GameState::EnterState(state);
    server.Kick("Maintenance");
    server.HangUp();
    StepUntil([rounds = 10]() mutable { return rounds-- == 0; });  // a long frame
    ASSERT_TRUE(Until(Status::Disconnected));
    EXPECT_EQ(PanelLogic::shown["UI-KickPanel.prefab"], Value("Maintenance"));
    Pass(2);
    EXPECT_EQ(mod->Status(), Status::Disconnected);
    EXPECT_EQ(Hint(), -1);
  }
}

TEST_F(NetModTest, TheLatestHintIsShownOnceThePanelHasLoaded) {
  UI::FrameMgr::Instance()->DestroyAllHiddenFrames();
  Step(2);
  Functions::Net::LoginServer.SafeInvoke("127.0.0.1", server.Port());
  GameState::EnterState(States::NORMAL);
  Events::Common::OnApplicationPause.SafeInvoke(true);
  Clock::Main().Advance(241);
  Events::Common::OnApplicationPause.SafeInvoke(false);
  mod->Update();
  Step(2);
  EXPECT_EQ(Hint(), EnumConnectHintType::ConfirmReturnLogin);
}

TEST_F(NetModTest, ComesBackFromTheBackground) {
  const auto pause = [](double seconds) {
    Events::Common::OnApplicationPause.SafeInvoke(true);
    Clock::Main().Advance(seconds);
    Events::Common::OnApplicationPause.SafeInvoke(false);
  };
  MsgHandler::Reg(MsgDef::SCServerInfo, MsgAction::While(&here, [](const auto&) {}));
  MsgHandler::Reg(MsgDef::SCFightHpChg, MsgAction::While(&here, [](const auto&) {}));
  // They are received while the frames stand still.
  const auto waits = [this](int messages) {
    const int64_t before = Count(MsgDef::CSHandShake);
    for (int i = 0; i < messages; ++i) server.Send(i % 2 ? MsgDef::SCFightHpChg : MsgDef::SCServerInfo, {});
    server.Send(SCHandShake());
    ASSERT_TRUE(StepUntil([&] { return Count(MsgDef::CSHandShake) > before; }, 0));
  };
  Enter();
  Functions::Net::SetCanPing.SafeInvoke(false);
  waits(300);
  pause(10);
  EXPECT_EQ(Hint(), -1) << "not more than 10 s";
  pause(240);
  EXPECT_EQ(Hint(), EnumConnectHintType::WaitDealMessage) << "150 of 300 messages are dropped";
  Pass(0);
  EXPECT_EQ(Hint(), -1) << "dealt with";

  pause(241);
  EXPECT_EQ(mod->Status(), Status::ConnectFailed);
  Pass(0);
  EXPECT_EQ(Hint(), EnumConnectHintType::ConfirmReturnLogin);
  EXPECT_EQ(events, "");
  pause(361);
  EXPECT_EQ(events, "login ");
  EXPECT_EQ(Hint(), -1);
}

TEST_F(NetModTest, FollowsTheSwitchesOfDevelopers) {
  auto log = std::make_shared<SetEnableLog>();
  Events::Common::OnClientGmObject.SafeInvoke(log);
  EXPECT_FALSE(D::EnableLogInfo);
  log->Enable = true;
  Events::Common::OnClientGmObject.SafeInvoke(log);
  EXPECT_TRUE(D::EnableLogInfo);
  auto show = std::make_shared<SetShowMSGLog>();
  show->ShouldShow = true;
  Events::Common::OnClientGmObject.SafeInvoke(show);
  Events::Common::OnClientGmObject.SafeInvoke(std::make_shared<SetShowNPCSN>());
  EXPECT_TRUE(MsgUtils::TcpClient::DebugMode);
  mod->Dispose();
  Events::Common::OnClientGmObject.SafeInvoke(std::make_shared<SetShowMSGLog>());
  EXPECT_TRUE(MsgUtils::TcpClient::DebugMode) << "gone";
}

}  // namespace
}  // namespace velmora::Game
