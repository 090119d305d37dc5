#include <gmock/gmock.h>

#include <algorithm>

#include "app/common/game_config.h"
#include "app/common/game_const.h"
#include "app/common/game_state.h"
#include "app/startup_scene.h"
#include "config/sqlite_helper.h"
#include "core/debug_log.h"
#include "core/hub.h"
#include "core/module.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/root_core.h"
#include "host/device/device.h"
#include "host/device/files.h"
#include "host/input/input.h"
#include "host/scene/levels.h"
#include "host/script/domain.h"
#include "net/tcp_client.h"
#include "platform/platform_sdk.h"
#include "platform/zorvik_sdk_agent.h"
#include "protocol/msg/login.h"
#include "protocol/msg/stage.h"
#include "scene/entity/entity.h"
#include "scene/level/game_scene.h"
#include "scene/level/scene_entity_container.h"
#include "scene/root.h"
#include "scripts/name_plate.h"
#include "support/client_test.h"
#include "support/quiet_main.h"
#include "ui/frames/frame_mgr.h"
#include "ui_content/graphics/image_font.h"
#include "ui_content/loading_alerts.h"
#include "ui_content/loading_ui_logic.h"
#include "world/resource_site.h"
#include "world/sample_world.h"

namespace velmora::Game {
namespace {

using testing::Contains;
using testing::HasSubstr;

using StartupTest = ClientTest;

TEST_F(StartupTest, FromTheFirstFrameIntoTheWorldAndOut) {
  SampleWorld world(folder.Path());
  const Ref<Main> main = BuildStartupScene();
  Step();
  EXPECT_TRUE(Main::Inst->loadingLogic->RootObj());
  EXPECT_FALSE(Utils::ModuleMgr::Inst().AllMods().size());
  ASSERT_TRUE(Reaches(States::PRELOAD));
  EXPECT_FALSE(Functions::Net::IsConnected.SafeInvoke());
  EXPECT_FALSE(host::FindNode("TempCamera"));
  EXPECT_EQ(RootCore::ResMgr()->GetPreferedCacheSize(), 73'400'320);
  const Ref<host::Node> bubble = host::Node::Template("Bubble");
  host::Node::Create("Smileys", bubble)->Add<ImageFont>();
  EXPECT_FALSE(EngineDelegateCore::PrefabUnInstantiateRule(bubble)) << "each speaker has his own";

  ASSERT_TRUE(StepUntil([] { return GameState::CurrentState == States::NORMAL || !OpenNotice().empty(); }));
  EXPECT_EQ(OpenNotice(), "") << "the publisher logs him in";
  EXPECT_TRUE(SQLiteHelper::Instance().Loaded());
  EXPECT_TRUE(Functions::Net::IsConnected.SafeInvoke());
  EXPECT_EQ(world.game.Last<msg::CSLogin>()->account, world.publisher.account);
  EXPECT_EQ(world.game.Last<msg::CSLogin>()->token, PlatformSDK::Instance().Token());

  EXPECT_TRUE(StepUntil([] { return IsInTheWorld(); })) << "all wear their names";
  UI::NamePlate::HangOver({}, {});
  Step(4);
  EXPECT_FALSE(std::ranges::any_of(host::ActiveRoots(), [](const Ref<host::Node>& root) {
    return root->Name().starts_with("UI-NamePlate");
  })) << "who has left needs none";

  world.game.Reset();
  ASSERT_TRUE(StepUntil([&] { return world.game.Connections() == 2 && world.game.Last<msg::CSAccountReconnect>(); }));
  EXPECT_EQ(GameState::CurrentState, States::NORMAL);

  world.game.Kick("Maintenance");
  EXPECT_EQ(Notice(), "Maintenance");
  LogInAgain();
  EXPECT_TRUE(StepUntil([] { return IsInTheWorld(); })) << "everybody once, and no other screen";

  app.Quit();
  EXPECT_FALSE(SQLiteHelper::Instance().Loaded());
  EXPECT_TRUE(Utils::ModuleMgr::Inst().AllMods().empty());
  EXPECT_TRUE(TakeLog(host::LogKind::Exception).empty());
}

TEST_F(StartupTest, WaysLeadFromStageToStage) {
  SampleWorld world(folder.Path());
  BuildStartupScene();
  ASSERT_TRUE(StepUntil([] { return IsInTheWorld(); }));
  const auto walksTo = [this](const char* way, const char* level) {
    GameScene& scene = *Root::SceneImp();
    scene.Hero->Position(host::FindNode(way)->Position());
    return StepUntil([&] {
      const bool isThere = host::Scenes().Active()->Name() == level && scene.Hero && scene.Hero->GameObject();
      return isThere && Functions::UI::GetTotalHeadUICount.SafeInvoke() == scene.EntityContainer().GetEntityCount();
    });
  };
  ASSERT_TRUE(walksTo("way to the meadow", "meadow"));
  EXPECT_EQ(Functions::Scene::GetCurStageSN.SafeInvoke(), 2);
  EXPECT_TRUE(Root::Scene()->IsPlayingBackgroundMusic());
  EXPECT_GT(Root::SceneImp()->EntityContainer().GetEntityCount(), 1) << "the hero and a shepherd";
  EXPECT_LT(Functions::Scene::GetHeroPos.SafeInvoke().z, 12) << "where the server says";

  ASSERT_TRUE(walksTo("way to the village", "village"));
  EXPECT_TRUE(StepUntil([] { return IsInTheWorld(); }));
  EXPECT_FALSE(Root::Scene()->IsPlayingBackgroundMusic());
}

TEST_F(StartupTest, TheHeroIsWhomTheServerSays) {
  SampleWorld world(folder.Path());
  GameServer& server = world.game;
  server.On<msg::CSStageEnter>([&server](const auto&) {
    msg::SCStageEnterResult stage;
    for (const int64_t id : {20001, 20002, 10001, 20003}) {
      msg::DStageObject& seen = stage.obj.emplace_back();
      seen.objId = id;
      if (id == 20001) continue;  // he has no place
      seen.pos = msg::DVector2();
      seen.pos->x = seen.pos->y = id == 10001 ? 12 : 34;
      seen.human = msg::DStageHuman();
      seen.human->hpMax = 100;
    }
    server.Send(stage);
  });
  BuildStartupScene();
  ASSERT_TRUE(StepUntil([] { return IsInTheWorld(); }));
  EXPECT_LT(Functions::Scene::GetHeroPos.SafeInvoke().x, 20);
}

/// A bundle that ships compressed; `updated`: over the folder of an older program, which had nothing to unpack.
class CompressedPackageTest : public StartupTest, public testing::WithParamInterface<bool> {};

TEST_P(CompressedPackageTest, GetsIn) {
  const bool updated = GetParam();
  const SampleWorld world(folder.Path());
  ResourceSite site;
  site.Read(VELMORA_SAMPLE "/bundles");
  site.Package(host::Places().packaged, {"hotfix.bundle"}, true);
  if (updated) host::WriteFile(host::Places().persistent + "/depressmark.txt", {});
  BuildStartupScene();
  ASSERT_TRUE(Reaches(States::PRELOAD));
  const auto downloaded = world.web.Requests();
  EXPECT_EQ(std::ranges::any_of(downloaded, [](const auto& call) { return call.url.starts_with("/hotfix"); }), updated);
}
INSTANTIATE_TEST_SUITE_P(Folders, CompressedPackageTest, testing::Bool());

TEST_F(StartupTest, ScriptsThatCannotBeHadEndTheStartWithAnAlert) {
  SampleWorld world(folder.Path());
  const std::string served = host::ListFiles(folder / "served", "hotfix*").front(),
                    name = served.substr(served.rfind('/'));
  Bytes damaged = *host::ReadFile(served);
  damaged.back() ^= 1;
  host::WriteFile(host::Places().persistent + name, damaged);
  world.web.Break(name, {.status = 503});
  BuildStartupScene();
  Step();
  EXPECT_TRUE(StepUntil([] {
    const auto alert = Main::Inst->loadingLogic->cdnBundleMapAlert;
    return alert && alert->Visible();
  }));
}

TEST_F(StartupTest, UnderReviewTheDatabaseComesFirst) {
  SampleWorld world(folder.Path(), {{"ExamineFinish", "0"}});
  host::WriteFile(
      host::Places().packaged + "/GameConfig.txt",
      AsBytes(*host::ReadTextFile(host::Places().packaged + "/GameConfig.txt") +
              "EXAMINE_RULE = China\nEXAMINE_DURATION = 100000\nTMP_URL_ENTRY = " + world.web.Url() + "/entry\n"));
  BuildStartupScene();
  bool open = false;
  ASSERT_TRUE(StepUntil([&] {
    open = SQLiteHelper::Instance().Loaded();
    return GameState::CurrentState == States::PRELOAD;
  }));
  EXPECT_TRUE(GameConfig::IsCurVersionInExamine);
  EXPECT_TRUE(open);
  EXPECT_TRUE(Reaches(States::NORMAL));
}

TEST_F(StartupTest, WithoutItsScriptsItStillComesUp) {
  class Careless : public Main {
    void VettoOnFinishLoadDynamicDLL() override {
      appdomain = std::make_unique<host::Domain>(host::Jit::None);  // an assembly without the entry class
      Main::VettoOnFinishLoadDynamicDLL();
    }
  };
  SampleWorld world(folder.Path());
  BuildStartupScene();
  host::Destroy(host::FindNode("Main"));
  Step();
  const Ref<host::Node> other = host::Node::Create("Main");
  host::Node::Create("UIRoot", other);
  other->Add<Careless>()->LoadingObj = BuildLoadingScreen();
  ASSERT_TRUE(Reaches(States::PRELOAD));
  EXPECT_THAT(TakeLog(host::LogKind::Error), Contains(HasSubstr("Game.ZorvikGame")));
  EXPECT_TRUE(Utils::ModuleMgr::Inst().ExistModule(typeid(UI::FrameMgr))) << "the modules of the program are there";
  app.Quit();
  EXPECT_EQ(TakeLog(host::LogKind::Exception).size(), 1u) << "nobody disposes of the scripts";
}

TEST(ScreenTest, LargePicturesAreCappedByWhatTheDeviceCanDo) {
  struct Case {
    host::System system;
    int memory, shaderLevel, width, height, cappedWidth, cappedHeight;
  };
  using enum host::System;
  for (const Case& c :
       {Case{Android, 3500, 45, 2400, 1080, 1280, 576}, Case{Android, 4000, 45, 2340, 1080, 1920, 886},
        Case{Android, 4000, 45, 1920, 1080, 1920, 1080}, Case{Android, 4000, 39, 1920, 1080, 1280, 720},
        Case{IPhone, 4000, 39, 2340, 1080, 1920, 886}, Case{WindowsPlayer, 3500, 45, 2400, 1080, 2400, 1080}}) {
    host::App app({.width = c.width, .height = c.height});
    host::Device().system = c.system;
    host::Device().memory = c.memory;
    host::Device().shaderLevel = c.shaderLevel;
    const Ref<host::Node> node = host::Node::Create("Main");
    node->Active(false);
    node->Add<QuietMain>()->SetScreenAtStart = true;
    node->Active(true);
    EXPECT_EQ(host::Screen().Width(), c.cappedWidth);
    EXPECT_EQ(host::Screen().Height(), c.cappedHeight);
  }
}

TEST_F(StartupTest, TheFirstSceneCapsThePicture) {
  host::Device().memory = 3000;
  const Ref<Main> main = BuildStartupScene();
  EXPECT_EQ(host::Screen().Width(), 1280);
  EXPECT_TRUE(main->_mainRT);
}

/// The main loop alone.
class MainLoopTest : public HostTest {
 protected:
  class Loop : public Main {
    void Start() override { Inst = this; }
  };
  MainLoopTest() {
    Functions::Player::GetSettingData += [](int setting) { return setting == SettingType::autoLockScreen; };
    Functions::Net::SetCanPing += [this](bool on) { heard += on ? "ping " : "quiet "; };
    Functions::Combat::InLowFps += [this](bool low) { heard += low ? "low " : "fine "; };
    host::Node::Create("Device")->Add<ZorvikSdkAgent>();
    Step();
    main->VettoSetActive();
    heard.clear();
  }
  /// Whole seconds at that many frames a second.
  void Run(int seconds, int frames) { Step(seconds * frames, 1.f / static_cast<float>(frames)); }

  const Ref<Main> main = host::Node::Create("Main")->Add<Loop>();
  Phone phone;
  std::string heard;
};

TEST_F(MainLoopTest, SavesPowerWhileNobodyPlays) {
  const auto saving = [&] {
    const bool idle = app.Rate() == main->IdleFrameRate;
    Step();  // the phone takes its time
    EXPECT_EQ(phone.brightness < 0, !idle);
    EXPECT_EQ(MsgUtils::TcpClient::UseThreshold, !idle);
    return idle;
  };
  GameState::CurrentState = States::LOGIN;
  Run(70, 4);
  EXPECT_FALSE(saving()) << "only in the world";
  GameState::CurrentState = States::NORMAL;
  Step();
  EXPECT_TRUE(saving());

  host::Input().Press({10, 10});
  Step();
  EXPECT_FALSE(saving()) << "in the same frame";
  host::Input().Release();
  Run(60, 4);
  EXPECT_FALSE(saving());
  Run(2, 4);
  EXPECT_TRUE(saving());
  Functions::Common::ExitBatterySaveMode += Delegate<void()>::Bind<&Main::VettoSetActive>(main.Get());
  Functions::Common::ExitBatterySaveMode.SafeInvoke();
  Step();
  EXPECT_FALSE(saving());
}

TEST_F(MainLoopTest, AsksOnceWhenThePictureStaysSlow) {
  int asked = 0;
  bool accept = false;
  main->OnLowFPSAlert = [&] {
    if (++asked == 1) throw std::runtime_error("on purpose");
    return accept;
  };
  main->ActiveFrameRate = 27;  // slow is below 16
  Run(40, 16);
  EXPECT_EQ(heard, "low ") << "told at the limit, once";
  EXPECT_EQ(asked, 0);
  Run(33, 8);
  EXPECT_EQ(asked, 1);
  EXPECT_EQ(TakeLog(host::LogKind::Exception).size(), 1u);
  Run(33, 8);
  EXPECT_EQ(asked, 2);
  accept = true;
  Run(33, 8);
  EXPECT_EQ(asked, 3);
  Run(70, 8);
  EXPECT_EQ(asked, 3);
}

TEST_F(MainLoopTest, WhatIsQueuedInAFrameRunsInTheNext) {
  std::string order;
  Events::Common::NextFrameExecute += [&] {
    order += "a";
    Events::Common::NextFrameExecute += [&] { order += "b"; };
  };
  Step();
  EXPECT_EQ(order, "a");
  Step();
  EXPECT_EQ(order, "ab");

  // What a click or an answer queues waits until the screens have been laid out.
  const Delegate<void()> answered = [&] { order += "c"; }, again = [&] { order += "d"; }, gone = [&] { order += "e"; };
  for (const auto& action : {again, gone}) Events::Common::NextFrameExecute += action;
  host::OnMain([&] {
    Events::Common::NextFrameExecute += answered;
    Events::Common::NextFrameExecute += again;
    Events::Common::NextFrameExecute -= gone;
  });
  Step();
  EXPECT_EQ(order, "abd") << "it was queued before as well";
  Step();
  EXPECT_EQ(order, "abdcd");
  Step();
  EXPECT_EQ(order, "abdcd");
}

TEST_F(MainLoopTest, TheDayLogTellsWhyEveryFrameFails) {
  D::InitLogCallback();
  const Delegate<void()> fails = [&] {
    Events::Common::NextFrameExecute += fails;
    throw std::runtime_error("on purpose");
  };
  Events::Common::NextFrameExecute += fails;
  Run(1, 32);
  EXPECT_EQ(TakeLog(host::LogKind::Exception).size(), 32u);
  EXPECT_THAT(host::ReadTextFile(host::Places().persistent + "/log_2024_5_1.log").value_or(""),
              testing::HasSubstr("[Error ]runtime_error: on purpose"));
}

TEST_F(MainLoopTest, PausesAndResumes) {
  GameState::CurrentState = States::NORMAL;
  app.Pause(true);
  app.Pause(false);
  GameState::CurrentState = States::LOGIN;
  app.Pause(true);
  app.Pause(false);
  EXPECT_EQ(heard, "quiet ping quiet ");
}

}  // namespace
}  // namespace velmora::Game
