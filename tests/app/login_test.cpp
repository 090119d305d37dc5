#include <gmock/gmock.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <future>
#include <random>
#include <stdexcept>

#include "app/main.h"
#include "app/startup_scene.h"
#include "base/clock.h"
#include "core/hub.h"
#include "host/app/log.h"
#include "host/device/device.h"
#include "host/device/files.h"
#include "host/ui/controls.h"
#include "host/ui/text.h"
#include "platform/login/win_login.h"
#include "protocol/msg/login.h"
#include "protocol/msg/msg_def.h"
#include "protocol/msg/player.h"
#include "protocol/msg/stage.h"
#include "scripts/login_module.h"
#include "support/client_test.h"
#include "support/closed_port.h"
#include "support/name_service.h"
#include "ui/frames/frame.h"
#include "ui/frames/frame_mgr.h"
#include "world/sample_world.h"

namespace velmora::Game {
namespace {

using testing::HasSubstr;
using namespace msg::MsgDef;

constexpr const char* loggedIn = R"({"action_code": 2, "union_id": "player", "token": "of player"})";

class LoginTest : public ClientTest {
 protected:
  void Configure(const std::string& lines) {
    const std::string file = host::Places().packaged + "/GameConfig.txt";
    host::WriteFile(file, AsBytes(*host::ReadTextFile(file) + lines));
  }
  std::string ListOf(const std::string& ip, int port) {
    return R"([{"name": "Loopback", "ip": ")" + ip + R"(", "port": )" + std::to_string(port) + "}]";
  }
  void Serve(const std::string& list) {
    world.web.Answer("/servers", [list](const host::HttpCall&) { return list; });
  }
  void Silence(int id) {
    server.On(id, [](auto) {});
  }
  bool HasReceived(int id, size_t since = 0) {
    const std::vector<int> all = server.Received();
    return std::find(all.begin() + static_cast<std::ptrdiff_t>(since), all.end(), id) != all.end();
  }
  bool GetsIn() {
    return StepUntil([] { return IsInTheWorld(); });
  }

  SampleWorld world{folder.Path()};
  GameServer& server = world.game;
};

TEST_F(LoginTest, EveryFailureSaysWhyAndLeadsToANewLogin) {
  const std::string database = host::Places().persistent + "/ConfData.db";
  std::filesystem::create_directories(database);  // in its place
  BuildStartupScene();
  ASSERT_TRUE(StepUntil([this] { return !TakeLog(host::LogKind::Exception).empty(); }));
  EXPECT_THAT(Notice(1 / 4.f), HasSubstr("tables"));
  std::filesystem::remove(database);
  LogInAgain();
  ASSERT_TRUE(GetsIn());

  const auto answer = [this](int id, const MsgUtils::msg_base& message) {
    server.On(id, [this, &message](auto) { server.Send(message); });
  };
  const auto hangUp = [this](int id) { server.On(id, [this](auto) { server.HangUp(); }); };
  const ClosedPort nobody;
  msg::SCLoginResult refusal;
  refusal.resultCode = -1;
  refusal.resultReason = "Come back at noon";
  msg::SCCharacterLoginResult unknown;
  unknown.resultCode = -1;
  msg::SCQueryCharactersResult noneAllowed;
  noneAllowed.forbidCreate = true;
  msg::SCHumanKick kick;

  const struct {
    const char* what;
    std::function<void()> breaks;
    const char* notice;
    float frame = 1 / 32.f;  // larger where only time helps
  } cases[] = {
      {"the game server doesn't run", [&] { Serve(ListOf("127.0.0.1", nobody.Port())); }, "cannot be reached"},
      {"nobody knows the game server", [&] { Serve(ListOf(std::string(64, 'x'), 7000)); }, "cannot be reached"},
      {"no server in the list", [&] { Serve("[]"); }, "no server"},
      {"a broken list", [&] { Serve("<html>"); }, "no server"},
      {"a silent list", [&] { world.web.Break("/servers", {.silent = true}); }, "no server", 1 / 4.f},
      {"hangs up at once", [&] { server.Maintain(true); }, "connection is lost"},
      {"hangs up on the login", [&] { hangUp(CSLogin); }, "connection is lost"},
      {"hangs up on the characters", [&] { hangUp(CSQueryCharacters); }, "connection is lost"},
      {"refuses the login", [&] { answer(CSLogin, refusal); }, "Come back at noon"},
      {"ends the game during the login", [&] { answer(CSLogin, kick); }, "ended the game"},
      {"refuses the character", [&] { answer(CSCharacterLogin, unknown); }, "refuses"},
      {"has no character", [&] { answer(CSQueryCharacters, noneAllowed); }, "no character"},
      {"never sends its key", [&] { server.Greet({}); }, "doesn't answer", 1 / 4.f},
      {"says nothing to the login", [&] { Silence(CSLogin); }, "doesn't answer", 1 / 4.f},
      {"says nothing about the stage", [&] { Silence(CSStageEnter); }, "doesn't answer", 1 / 4.f},
  };
  int told = 0;
  Functions::Common::ShowMessage += [&told](const std::string&) { ++told; };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    told = 0;
    c.breaks();
    Functions::Net::ReturnToLogin.SafeInvoke();
    EXPECT_THAT(Notice(c.frame), HasSubstr(c.notice));
    Step(40, 1);
    EXPECT_THAT(OpenNotice(), HasSubstr(c.notice));
    EXPECT_LE(told, 1);
    Serve(ListOf("127.0.0.1", server.Port()));
    world.web.Break("/servers", {});
    server.Maintain(false);
    server.Play();
    LogInAgain();
    LogInAgain();  // impatient
    ASSERT_TRUE(GetsIn());
    EXPECT_TRUE(StaysInTheWorld());
  }
}

TEST_F(LoginTest, AChangeOfStagesThatNeverEndsIsTold) {
  BuildStartupScene();
  ASSERT_TRUE(GetsIn());
  Silence(CSStageEnter);
  server.Send(SCStageSwitch, {});
  ASSERT_TRUE(StepUntil([] { return Functions::Scene::IsWaitingEnterResult.SafeInvoke(); }));
  EXPECT_THAT(Notice(1), HasSubstr("doesn't answer"));
}

TEST_F(LoginTest, TheFirstReasonStays) {
  BuildStartupScene();
  ASSERT_TRUE(GetsIn());
  server.Kick("Maintenance");
  EXPECT_EQ(Notice(), "Maintenance");
  Login::LoginModule::Fail("The place where you are cannot be loaded.");
  EXPECT_EQ(OpenNotice(), "Maintenance");
  app.Pause(true);
  Clock::Main().Advance(1000);
  app.Pause(false);
  Step(8);
  EXPECT_EQ(OpenNotice(), "Maintenance") << "he has put the phone away unread";
}

TEST_F(LoginTest, ListenersThatFailStopNobody) {
  BuildStartupScene();
  ASSERT_TRUE(Reaches(States::PRELOAD));
  const auto fails = [](auto...) { throw std::runtime_error("on purpose"); };
  Functions::Net::Disconnect += fails;
  Events::Loading::OnLoginUIInited += fails;
  Events::Loading::OnLoginBGLoaded += fails;
  Events::Common::OnInitData += fails;
  Events::Scene::OnEnterStage += fails;
  ASSERT_TRUE(GetsIn());
  EXPECT_TRUE(StaysInTheWorld());
  EXPECT_FALSE(Main::Inst->loadingLogic);
  Login::LoginModule::Fail("Out");
  EXPECT_EQ(Notice(), "Out");
  LogInAgain();
  ASSERT_TRUE(GetsIn());
  EXPECT_GE(TakeLog(host::LogKind::Exception).size(), 6u);
}

TEST_F(LoginTest, TheGameGoesOnWhileTheNameServiceIsSilent) {
  Serve(ListOf("game.test", server.Port()));
  nameService = NameService::KeepsSilent;
  BuildStartupScene();
  EXPECT_THAT(Notice(1 / 4.f), HasSubstr("cannot be reached"));
  nameService = NameService::Knows;
  nameService.notify_all();
  LogInAgain();
  ASSERT_TRUE(GetsIn());
}

TEST_F(LoginTest, TheNextLoginLeavesNothingMoreBehind) {
  const auto login = [this] {
    Functions::Net::ReturnToLogin.SafeInvoke();
    return StepUntil([] { return GameState::CurrentState == States::LOGIN; }) && GetsIn();
  };
  const auto parts = [] {
    return UI::FrameMgr::Instance()->GetFrame("UI-Login.prefab")->GameObject()->Find("List")->ChildCount();
  };
  BuildStartupScene();
  ASSERT_TRUE(GetsIn());
  const size_t before = parts();
  ASSERT_TRUE(login());
  EXPECT_EQ(parts(), before);
}

TEST_F(LoginTest, AFullServerTellsHisPlaceInTheQueue) {
  server.On<msg::CSLogin>([this](const auto&) {
    msg::SCAccountLoginQueue queue;
    queue.num = 3;
    server.Send(queue);
  });
  BuildStartupScene();
  EXPECT_THAT(Notice(), HasSubstr("queue: 3"));
  Step(40, 1);
  EXPECT_THAT(OpenNotice(), HasSubstr("queue: 3")) << "as long as it takes";
  server.HangUp();
  EXPECT_TRUE(StepUntil([] { return OpenNotice() == "The connection is lost"; }));
  LogInAgain();
  EXPECT_THAT(Notice(), HasSubstr("queue: 3"));
  server.Send(msg::SCLoginResult());
  ASSERT_TRUE(GetsIn());
  EXPECT_TRUE(StaysInTheWorld());
}

TEST_F(LoginTest, WhoeverLogsInTwiceGetsInOnce) {
  std::promise<void> wellAgain;
  BuildStartupScene();
  Silence(CSLogin);
  ASSERT_TRUE(StepUntil([this] { return HasReceived(CSLogin); }));
  world.web.Answer("/servers", [this, well = wellAgain.get_future().share()](const host::HttpCall&) {
    well.wait();
    return ListOf("127.0.0.1", server.Port());
  });
  PublisherStandIn::Tell(loggedIn);
  Step(4);
  server.Send(msg::SCLoginResult());  // to the first one
  Step(4);
  server.Play();
  wellAgain.set_value();
  ASSERT_TRUE(GetsIn());
  EXPECT_TRUE(StaysInTheWorld());
}

TEST_F(LoginTest, WhoLooksIntoAnotherAppGoesOnFromThere) {
  BuildStartupScene();
  size_t since = 0;
  for (const int id : {CSLogin, CSQueryCharacters, CSCharacterLogin, CSInitData, CSStageEnter}) {
    SCOPED_TRACE(id);
    ASSERT_TRUE(StepUntil([&] { return HasReceived(id, since); }));
    app.Pause(true);
    app.Pause(false);
    Step(1, 50);
    EXPECT_TRUE(StepUntil([] { return IsInTheWorld() || !OpenNotice().empty(); }));
    EXPECT_EQ(OpenNotice(), "");
    since = server.Received().size();
    Functions::Net::ReturnToLogin.SafeInvoke();
  }
}

TEST_F(LoginTest, InitialDataMayLeaveOutWhatIsKnown) {
  msg::SCInitData data;
  data.stage = msg::DInitDataStage();
  data.stage->posNow = msg::DVector2();
  data.stage->sn = 1;
  const auto sends = [&](const msg::SCInitData& answer) {
    server.On(CSInitData, [this, answer](auto) { server.Send(answer); });
  };
  sends(data);
  server.On(CSStageEnter, [this](auto) {
    msg::SCStageEnterResult stage;
    for (const int64_t id : {20001, 10001}) {
      msg::DStageObject& seen = stage.obj.emplace_back();
      seen.objId = id;
      seen.pos = msg::DVector2();
      seen.pos->x = id == 10001 ? 12 : 9;
      seen.pos->y = 34;
      seen.human = msg::DStageHuman();
    }
    server.Send(stage);
  });
  BuildStartupScene();
  ASSERT_TRUE(GetsIn());
  EXPECT_NEAR(Functions::Scene::GetHeroPos.SafeInvoke().x, 12, 1) << "he is whom he has chosen";

  const msg::SCInitData first = data;
  for (const bool hasHuman : {false, true}) {
    data = {};
    if (hasHuman) data.human = msg::DHuman();
    sends(data);
    const size_t before = server.Received().size();
    server.HangUp();
    ASSERT_TRUE(StepUntil([&] { return HasReceived(CSStageMoveStop, before); }));
    EXPECT_TRUE(StaysInTheWorld());
    EXPECT_FALSE(HasReceived(CSStageEnter, before)) << "he is there already";
  }

  sends(first);
  server.On(CSQueryCharacters, [this](auto) {
    msg::SCQueryCharactersResult list;
    list.characters.emplace_back().id = 20001;
    server.Send(list);
  });
  server.On(CSCharacterLogin, [this](auto) { server.Send(msg::SCCharacterLoginResult()); });
  Functions::Net::ReturnToLogin.SafeInvoke();
  ASSERT_TRUE(Reaches(States::LOGIN));
  ASSERT_TRUE(GetsIn());
  EXPECT_NEAR(Functions::Scene::GetHeroPos.SafeInvoke().x, 9, 1) << "he has chosen another one";
}

TEST_F(LoginTest, ANewAccountGetsACharacter) {
  const std::string account = world.publisher.account;
  std::atomic<bool> isNew = true, isNameTaken = false;
  server.On<msg::CSQueryCharacters>([&](const auto&) {
    msg::SCQueryCharactersResult list;
    if (!isNew) list.characters.emplace_back().id = 10001;
    server.Send(list);
  });
  server.On<msg::CSCharacterCreate>([&](const msg::CSCharacterCreate& character) {
    isNew = isNameTaken && character.name == account;
    msg::SCCharacterCreateResult result;
    result.resultCode = isNew ? -2 : 0;
    result.resultReason = "This name is taken";
    server.Send(result);
  });
  BuildStartupScene();
  ASSERT_TRUE(GetsIn());
  EXPECT_EQ(server.Last<msg::CSCharacterCreate>()->name, account);

  isNew = isNameTaken = true;
  Functions::Net::ReturnToLogin.SafeInvoke();
  ASSERT_TRUE(StepUntil([this] { return HasReceived(CSAccountRandomName); }));
  EXPECT_EQ(Notice(1 / 4.f), "This name is taken") << "a server that proposes none";

  server.On<msg::CSAccountRandomName>([&](const auto&) {
    msg::SCAccountRandomName proposal;
    proposal.name = "Mirabel";
    server.Send(proposal);
  });
  LogInAgain();
  ASSERT_TRUE(GetsIn());
  EXPECT_EQ(server.Last<msg::CSCharacterCreate>()->name, "Mirabel");
}

TEST_F(LoginTest, ThePublisherMayFail) {
  world.publisher.refuses = true;
  BuildStartupScene();
  EXPECT_EQ(Notice(), "Please log in.");
  LogInAgain();
  EXPECT_EQ(Notice(), "Please log in.");
  world.publisher.refuses = false;
  LogInAgain();
  ASSERT_TRUE(GetsIn());
  EXPECT_TRUE(StaysInTheWorld());
}

TEST_F(LoginTest, InKoreaHeBeginsItHimself) {
  Configure("EXAMINE_RULE = Korea\n");
  BuildStartupScene();
  EXPECT_EQ(Notice(), "Please log in.");
  Step(40, 1);
  LogInAgain();
  ASSERT_TRUE(GetsIn());
  EXPECT_TRUE(StaysInTheWorld());
}

/// At a PC, and on a developer's phone.
class LoginFormTest : public LoginTest, public testing::WithParamInterface<bool> {};

TEST_P(LoginFormTest, AsksForTheAccount) {
  Configure("SUPERLOGIN = 1\nPC_FUSION_HOST = " + world.web.Url() + "/f\nPC_PUBLISHER_HOST = " + world.web.Url() +
            "/p\n");
  const auto serve = [this](const char* path, const std::string& data) {
    world.web.Answer(path, [data](const auto&) { return R"({"data": {"ret": 0, "data": )" + data + "}}"; });
  };
  serve("/f/sdk/app/initialize", R"({"access_token": "FA"})");
  serve("/p/v4/app/initialize", R"({"access_token": "PA"})");
  serve("/f/sdk/user/login", R"({"login_token": "LT", "union_uid": "U5"})");
  BuildStartupScene();
  ASSERT_TRUE(Reaches(States::PRELOAD));
  // Not before: a PC's packaged files lie outside the test's folder.
  if (GetParam()) host::Device().system = host::System::WindowsPlayer;

  const auto control = [](const char* name) {
    const std::vector<Ref<WinLogin>> logins = host::FindAll<WinLogin>();
    return logins.empty() ? nullptr : logins[0]->PCLoginObj->Find(name);
  };
  ASSERT_TRUE(Reaches(States::LOGIN));
  Functions::Net::ReturnToLogin.SafeInvoke();  // while the form is loaded
  ASSERT_TRUE(StepUntil([&] { return control("ErrorCode") != nullptr; }));
  control("InputField-name")->Get<host::InputField>()->Type("ann");
  Tap({960, 540 - 80});
  const auto said = [&] { return control("ErrorCode")->Get<host::Text>()->text(); };
  EXPECT_TRUE(StepUntil([&] { return said() == "The login service cannot be reached."; }));
  EXPECT_EQ(host::FindAll<WinLogin>().size(), 1u);

  serve("/p/v4/user/login", R"({"uid": 5, "account": "ann", "token": "PT"})");
  Tap({960, 540 - 80});
  ASSERT_TRUE(GetsIn());
  EXPECT_TRUE(StaysInTheWorld());
  server.Reset();
  ASSERT_TRUE(StepUntil([this] { return server.Last<msg::CSAccountReconnect>().has_value(); }));
  EXPECT_EQ(server.Last<msg::CSAccountReconnect>()->name, "U5");
}
INSTANTIATE_TEST_SUITE_P(IsPc, LoginFormTest, testing::Bool());

/// Player, publisher and servers do at random moments what they shouldn't.
class LoginStormTest : public LoginTest, public testing::WithParamInterface<unsigned> {
 protected:
  int Dice(int sides) { return static_cast<int>(random_() % static_cast<unsigned>(sides)); }
  template <class T, size_t count>
  const T& OneOf(const T (&all)[count]) {
    return all[Dice(count)];
  }
  void PressIfTold() {
    if (!OpenNotice().empty()) LogInAgain();
  }

  void DoSomething() {
    static constexpr int requests[] = {CSLogin, CSQueryCharacters, CSCharacterLogin, CSInitData, CSStageEnter};
    static constexpr int answers[] = {SCLoginResult, SCQueryCharactersResult, SCAccountLoginQueue,
                                      SCInitData,    SCStageEnterResult,      SCStageSwitch};
    static constexpr NameService names[] = {NameService::Knows, NameService::Forgets, NameService::KeepsSilent};
    static constexpr const char* publisher[] = {
        loggedIn,
        R"({"action_code": 2, "union_id": "another", "token": "of another"})",
        R"({"action_code": 2, "result_code": 1})",
        R"({"action_code": 1})",
        R"({"action_code": 1, "result_code": 1})",
        R"({"action_code": 3})",
    };
    const std::function<void()> deeds[] = {
        [] { Functions::Common::ReturnLoginConfirm.SafeInvoke(); },
        [this] { app.Pause(true), Clock::Main().Advance(Dice(500)), app.Pause(false), Step(1, 15); },
        [this] { nameService = OneOf(names), nameService.notify_all(); },
        [this] { PublisherStandIn::Tell(OneOf(publisher)); },
        [this] { world.web.Break("/servers", {.silent = Dice(2) == 0}); },
        [this] { server.Maintain(Dice(2) == 0); },
        [this] { server.Kick("Maintenance"); },
        [this] { server.HangUp(); },
        [this] { server.Reset(); },
        [this] { server.Send(OneOf(answers), {}); },
        [this] { Silence(OneOf(requests)); },
        [this] { server.On(OneOf(requests), [this](auto) { server.Kick(""); }); },
        [this] { server.On(OneOf(requests), [this](auto) { server.HangUp(); }); },
        [this] { server.Play(); },
    };
    OneOf(deeds)();
  }

 private:
  std::mt19937 random_{GetParam()};
};

TEST_P(LoginStormTest, OnceAllIsWellHeGetsInAndStays) {
  Serve(ListOf("game.test", server.Port()));
  BuildStartupScene();
  ASSERT_TRUE(Reaches(States::PRELOAD));
  for (int round = 0; round < 3; ++round) {
    SCOPED_TRACE(round);
    for (int frame = 0; frame < 150; ++frame) {
      if (Dice(8) == 0) DoSomething();
      if (Dice(8) == 0) PressIfTold();
      app.Wait(Dice(4));
      Step(1, Dice(8) == 0 ? 1 / 4.f : 1 / 32.f);
    }
    world.web.Break("/servers", {});
    nameService = NameService::Knows;
    nameService.notify_all();
    server.Maintain(false);
    server.Play();
    const int before = server.Connections();
    server.HangUp();  // what was said until now reaches nobody any more
    const auto isIn = [&] {
      PressIfTold();
      return server.Connections() > before && IsInTheWorld();
    };
    ASSERT_TRUE(StepUntil(isIn) || StepUntil(isIn) || StepUntil(isIn)) << OpenNotice();
    ASSERT_TRUE(StaysInTheWorld()) << OpenNotice();
  }
}
INSTANTIATE_TEST_SUITE_P(Seeds, LoginStormTest, testing::Range(1u, 5u));

}  // namespace
}  // namespace velmora::Game
