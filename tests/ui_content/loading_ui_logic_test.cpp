#include "ui_content/loading_ui_logic.h"

#include <gmock/gmock.h>

#include "app/common/game_config.h"
#include "app/startup_scene.h"
#include "app/types.h"
#include "core/hub.h"
#include "engine/root/loading_data.h"
#include "engine/root/root_core.h"
#include "host/device/device.h"
#include "support/host_test.h"
#include "support/quiet_main.h"
#include "support/screens.h"
#include "ui/widgets/game_progress_bar.h"
#include "ui_content/loading_alerts.h"

namespace velmora {
namespace {

namespace Loading = Game::Functions::Loading;

class LoadingScreenTest : public HostTest {
 protected:
  LoadingScreenTest() {
    DescribeAll();
    GameConfig::ParseConfig("717049=Got\n717050=: {0} of {1} at {2} by {3}\n717040=No server map\n780002=Fetch {0}?");
    screen.Init(BuildLoadingScreen());
    Step();
  }
  /// Frames of a quarter of a second.
  void Run(float seconds) {
    for (float gone = 0; gone < seconds; gone += 0.25f) {
      Step(1, 0.25f);
      screen.Update();
    }
  }
  void ShowHints(std::vector<std::string> hints) {
    LoadingCfg cfg;
    cfg.hints = std::move(hints);
    cfg.content = "Loading";
    screen.Show(cfg);
  }

  const Screens screens;
  LoadingUILogic screen;
};

TEST_F(LoadingScreenTest, HintsAndPicturesChangeByTheClock) {
  ShowHints({"a", "b"});
  EXPECT_EQ(screen.lbContent->Text(), "Loading");
  const std::string first = screen.lbHint->Text();
  Run(2.5f);
  EXPECT_EQ(screen.lbHint->Text(), first);
  Run(1);
  EXPECT_NE(screen.lbHint->Text(), first) << "the third tick draws another";
  EXPECT_EQ(screen.imgBg->RawResKey(), "");
  Run(3);
  EXPECT_EQ(screen.imgBg->RawResKey(), "loading1");
  Run(12);
  EXPECT_EQ(screen.imgBg->RawResKey(), "loading");
  EXPECT_EQ(GameConfig::GetExtraResName("loading2"), "Loading2.png");

  ShowHints({});
  EXPECT_FALSE(screen.uiHintBox->Visible());
}

TEST_F(LoadingScreenTest, ProgressIsSmoothedUntilItIsComplete) {
  Loading::StartSmoothProgress.SafeInvoke();
  Run(2);
  EXPECT_FLOAT_EQ(screen.bar->Value(), 0.35f);
  Loading::SetProgress.SafeInvoke(0.5f);
  Run(8);
  EXPECT_FLOAT_EQ(screen.bar->Value(), 0.85f);
  EXPECT_EQ(screen.lbPercent->Text(), "85%");
  Loading::SetFakeProgress.SafeInvoke(1);
  Run(0.25f);
  EXPECT_FLOAT_EQ(screen.bar->Value(), 0.985f);
  Loading::SetProgressAndContent.SafeInvoke(0.999f, "Soon");
  Run(0.25f);
  EXPECT_EQ(screen.lbPercent->Text(), "99%");
  EXPECT_EQ(screen.lbContent->Text(), "Soon");
}

TEST_F(LoadingScreenTest, DownloadsTellTheirSizeAndSpeed) {
  LoadingData& data = RootCore::ResMgr()->GetLoadingData();
  data.NeedLoading = false;
  Loading::SetDownProgress.SafeInvoke(0.25f, 0, 0);
  EXPECT_EQ(screen.updateContent->Text(), "");
  data.NeedLoading = true;
  data.DownSize = 1'572'864;
  data.TotalSize = 6'291'456;
  data.SpeedStr = "900KB/S";
  Loading::SetDownProgress.SafeInvoke(0.25f, 0, 0);
  EXPECT_EQ(screen.lbPercent->Text(), "25%");
  EXPECT_EQ(screen.updateContent->Text(), "Got: 1.5 MB of 6 MB at 900KB/S by WIFI");
}

TEST_F(LoadingScreenTest, AlertsAskThePlayer) {
  Loading::ShowCDNAlert.SafeInvoke(-2);
  EXPECT_TRUE(screen.cdnBundleMapAlert->Visible());
  EXPECT_EQ(screen.cdnBundleMapAlert->lbText->Text(), "No server map");
  screen.cdnBundleMapAlert->SetVisible(false);

  std::string agreed;
  Loading::ShowCDNConfirm.SafeInvoke(
      3, 2'097'152, [&](const Value& data) { agreed = data.To<std::string>(); }, "yes");
  EXPECT_EQ(screen.cdnUpdateResAlert->lbText->Text(), "Fetch 2 MB?");
  Step();
  Tap({960 - 150, 540 - 100});
  EXPECT_EQ(agreed, "yes");
  EXPECT_FALSE(screen.cdnUpdateResAlert->CachedVisible());
}

TEST_F(LoadingScreenTest, WhoSeesTheBarFullMayEndIt) {
  const Ref<Main> main = host::Node::Create("Main")->Add<QuietMain>();
  Step();
  const Delegate<void()> reports[] = {
      [] { Loading::SetDownProgressAndContent.SafeInvoke(1, "All there"); },
      [&] { main->loadingLogic->Show(1, "All there"); },
      [&] {
        Loading::StartSmoothProgress.SafeInvoke();
        Loading::SetProgress.SafeInvoke(1);
        main->loadingLogic->Update();
      },
  };
  for (const Delegate<void()>& report : reports) {
    main->loadingLogic = std::make_shared<LoadingUILogic>();
    main->loadingLogic->Init(BuildLoadingScreen());
    main->loadingLogic->bar->OnValueChanged = [&](float) { main->ClearLoading(); };
    report();
    EXPECT_FALSE(main->loadingLogic);
    Step();
  }
}

TEST_F(LoadingScreenTest, UnderReviewItKeepsStill) {
  GameConfig::IsCurVersionInExamine = true;
  ShowHints({"a"});
  Loading::SetProgress.SafeInvoke(0.5f);
  Loading::SetDownProgressAndContent.SafeInvoke(0.5f, "x");
  Run(1);
  EXPECT_FALSE(screen.bar->Visible());
  EXPECT_EQ(screen.bar->Value(), 0);
  screen.StartLoadBG();
  EXPECT_FALSE(screen.bar->Visible());
  EXPECT_TRUE(screen.imgBg->Visible());

  const Ref<Main> main = host::Node::Create("Main")->Add<QuietMain>();
  Step();
  main->loadingLogic = std::make_shared<LoadingUILogic>();
  main->loadingLogic->Init(BuildLoadingScreen());
  main->loadingLogic->ClearDelegate();
  Game::Events::Loading::OnLoginBGLoaded.SafeInvoke();
  Step(5);
  EXPECT_FALSE(main->loadingLogic) << "the login is there";
}

}  // namespace
}  // namespace velmora
