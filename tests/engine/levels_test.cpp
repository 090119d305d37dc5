/*
 * Plays a client that owns the first of five levels and fetches the others from a local site.
 * Orders go through the Hub delegates to the bundle module; their handlers append words to events,
 * and the level of each update log that is sent lands in reports. Orders for a scene, for a role
 * and for the background compete, and the tests check who goes first and what goes on afterwards.
 * To hold a download at a chosen point they slow or break its files on the server, then step the
 * host until the expected word appears.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "app/common/game_state.h"
#include "core/hub.h"
#include "engine/assets/resource_mgr.h"
#include "engine/levels/auto_update_mod.h"
#include "engine/levels/bundle_mod.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/loading_data.h"
#include "engine/root/root_core.h"
#include "engine/root/sys_conf.h"
#include "engine/update/downloader_mgr.h"
#include "host/device/device.h"
#include "host/device/files.h"
#include "host/device/preferences.h"
#include "host/tree/node.h"
#include "protocol/msg/social.h"
#include "support/host_test.h"
#include "world/resource_site.h"
#include "world/web_host.h"

namespace velmora {
namespace {

namespace Hub = Game::Functions::BundleDownload;
using testing::HasSubstr;

/// A client that has level 1 of five; each level is one bundle.
class LevelsTest : public HostTest {
 protected:
  LevelsTest() : server(folder.Path() + "/served") {
    for (int level = 1; level <= 5; ++level) {
      const std::string name = "level" + std::to_string(level);
      site.Bundle(name + ".bundle", {.level = level}).Text(name + ".txt", name);
    }
    site.Publish(folder.Path() + "/served", "1");
    site.Package(host::Places().packaged);

    using Settings = EngineDelegateCore;
    Settings::DynamicResource = true;
    SysConf::GAME_RES_URL = server.Url();
    SysConf::GAME_RES_LEVEL = 1;
    // The engine calls these static hooks, and they pass the call on to Hub delegates, so the
    // engine and the bundle module need not know each other here.
    Settings::StartOrEndDownload = [](bool on) { Hub::SetStartDownload.SafeInvoke(on); };
    Settings::FinishLoadingData = [](LoadingData& data) { Hub::FinishDownloadBundle.SafeInvoke(&data); };
    Settings::SetMaxBundleLevelFromServer = [](int level) { Hub::SetMaxBundleLevelFromServer.SafeInvoke(level); };
    Game::Functions::Net::Send += [this](const std::shared_ptr<MsgUtils::msg_base>& message) {
      // The cast to a reference throws for a message of another type, so reports holds nothing but
      // levels from update logs.
      reports.push_back(dynamic_cast<const msg::CSUpdateResLog&>(*message).upLevel);
    };
    module.Start();
    RootCore::Start(host::Node::Create("Main"), [this] { ready = true; });
    EXPECT_TRUE(StepUntil([this] { return ready; }));
  }

  // The word is copied into the handler, which runs long after this call has returned. The space
  // after it makes events readable as a sequence, such as "scene background ".
  Delegate<void()> Tell(const std::string& what) {
    return [this, what] { events += what + " "; };
  }
  // Finds the word anywhere in events, so "second background" would also satisfy a wait for
  // "background"; where that matters, the whole string is compared afterwards.
  bool Until(const std::string& what) {
    return StepUntil([&] { return events.find(what) != events.npos; });
  }
  bool Present(int level) const {
    return !host::ListFiles(host::Places().persistent, "level" + std::to_string(level) + "_*.bundle").empty();
  }
  /// Puts the player into the world, where the next levels are fetched in the background.
  void EnterTheWorld() {
    Game::GameState::CurrentState = Game::States::NORMAL;
    const auto updates = std::make_shared<AutoUpdateMod>();
    // The tests that enter the world call the manager's Update themselves in each step.
    modules.AddModule(updates, true);
    updates->Start();
    updates->Enable(true);
  }
  /// The files of that level come slowly.
  void Slow(int level, int bytesPerSecond) {
    // The last part of the path, with its slash, is the address on the server. A speed of 0 lifts
    // the limit again, which lets a held download finish.
    for (const std::string& path : host::ListFiles(folder.Path() + "/served", "level" + std::to_string(level) + "*")) {
      server.Break(path.substr(path.rfind('/')), {.bytesPerSecond = bytesPerSecond});
    }
  }

  ResourceSite site;
  WebHost server;
  BundleMod module;
  Utils::ModuleMgr& modules = Utils::ModuleMgr::Inst();
  bool ready = false;
  std::string events;
  std::vector<int> reports;
};

TEST_F(LevelsTest, WhatThePlayerWaitsForGoesFirstAndTheRestGoesOn) {
  EXPECT_EQ(Hub::GetLocalBundleLevel.SafeInvoke(), 1);
  EXPECT_EQ(Hub::GetMaxBundleLevel.SafeInvoke(), 5);
  Slow(5, 100);
  Hub::DlByAutoUpdate.SafeInvoke(5, Tell("background"));
  ASSERT_TRUE(StepUntil([] { return Hub::IsStartDownload.SafeInvoke(); }));
  const auto background = Hub::GetCurBundleDlInfo.SafeInvoke();
  // One background order is already kept, so this one is dropped: its word is missing from events
  // and level 4 stays absent.
  Hub::DlByAutoUpdate.SafeInvoke(4, Tell("second background"));

  Hub::DlByEnterScene.SafeInvoke(3, Tell("scene"));
  // The background is paused within the call that places the scene order, before another step is
  // made.
  EXPECT_EQ(background->DlState, BundleDlState::Paused);
  Slow(5, 0);
  ASSERT_TRUE(Until("background"));
  EXPECT_EQ(events, "scene background ");
  EXPECT_EQ(reports, std::vector{3}) << "only of what the player waited for";
  // The order for scene level 3 brought level 2 along, while the background order for 5 fetched
  // that level alone. The local level therefore reads 5 although 4 is missing.
  EXPECT_TRUE(Present(2) && Present(3) && Present(5));
  EXPECT_FALSE(Present(4));
  EXPECT_EQ(Hub::GetLocalBundleLevel.SafeInvoke(), 5);
  EXPECT_FALSE(Hub::GetTopBundleDlInfo.SafeInvoke());
}

TEST_F(LevelsTest, ACompleteLevelDisturbsNobody) {
  // Level 2 is put in place by hand, so that an order for it finds nothing to fetch.
  for (const std::string& path : host::ListFiles(folder.Path() + "/served", "level2*")) {
    host::CopyFile(path, host::Places().persistent + path.substr(path.rfind('/')));
  }
  Hub::SetLocalBundleLevel.SafeInvoke(5);  // but the file of the highest one is missing
  Slow(5, 100);
  Hub::DlByAutoUpdate.SafeInvoke(5, Tell("background"));
  ASSERT_TRUE(StepUntil([] { return Hub::IsStartDownload.SafeInvoke(); }));
  Hub::DlByEnterScene.SafeInvoke(2, Tell("scene"));
  // The handler has run within the call, as no step lies between the order and this check.
  EXPECT_EQ(events, "scene ");
  EXPECT_FALSE(Hub::IsStartDownload.SafeInvoke());
  Slow(5, 0);
  ASSERT_TRUE(Until("background"));
  EXPECT_TRUE(Present(5));

  // While this is set, a background order is not even kept. The flag is static, so it is set back
  // for the tests that follow.
  BundleMod::PauseUpdate = true;
  Hub::DlByAutoUpdate.SafeInvoke(4, Tell("refused"));
  EXPECT_FALSE(Hub::HasAutoUpdateDl.SafeInvoke());
  BundleMod::PauseUpdate = false;
}

TEST_F(LevelsTest, AFailedDownloadCountsForNothing) {
  for (const std::string& path : host::ListFiles(folder.Path() + "/served", "level2*")) {
    server.Break(path.substr(path.rfind('/')), {.status = 404});
  }
  // The handler tells that the order is over, not that it succeeded: its word comes although the
  // files of level 2 were answered with 404.
  Hub::DlByEnterScene.SafeInvoke(2, Tell("scene"));
  ASSERT_TRUE(Until("scene"));
  EXPECT_EQ(Hub::GetLocalBundleLevel.SafeInvoke(), 1);
  EXPECT_EQ(Hub::GetCheckMaxBundleLevel.SafeInvoke(), 1);
  EXPECT_TRUE(reports.empty());
}

TEST_F(LevelsTest, WhatFailsBesideADownloadHoldsUpNobody) {
  // The generic parameters let one thrower serve delegates that take a float, a message or
  // nothing.
  const auto fails = [](auto&&...) { throw std::runtime_error("on purpose"); };
  const std::string preferences = host::Places().persistent + "/preferences.json";
  std::filesystem::remove(preferences);
  // A directory with content takes the place of the file, so the preferences cannot be written.
  std::filesystem::create_directories(preferences + "/full");  // as on a device without room
  RootCore::ResMgr()->SetProgress({"level1.bundle"}, {}, Delegate<void(float)>(fails));
  Game::Functions::Net::Send += Delegate<void(std::shared_ptr<MsgUtils::msg_base>)>(fails);
  // The thrower comes second, so the word is recorded before the exception.
  Hub::DlByEnterScene.SafeInvoke(2, Tell("scene") + Delegate<void()>(fails));
  ASSERT_TRUE(Until("scene"));
  Hub::DlByAutoUpdate.SafeInvoke(3, Tell("background"));
  ASSERT_TRUE(Until("background"));
  EXPECT_EQ(Hub::GetLocalBundleLevel.SafeInvoke(), 3);
  EXPECT_FALSE(TakeLog(host::LogKind::Exception).empty());
  std::filesystem::remove_all(preferences);
}

TEST_F(LevelsTest, WhatThePlayerHasStoppedHoldsUpNobody) {
  Slow(3, 100);
  Slow(5, 100);
  Hub::DlByAutoUpdate.SafeInvoke(5, Tell("background"));
  AutoUpdateMod::EnableAutoUpdate(false);
  Step(20);
  EXPECT_FALSE(Hub::IsStartDownload.SafeInvoke()) << "not even the comparison goes on";

  Hub::DlBySelectRole.SafeInvoke(3, Tell("role"));
  // The scene order overtakes the role order placed before it, which is held up by the slow level
  // 3 and ends after it.
  Hub::DlByEnterScene.SafeInvoke(2, Tell("scene"));
  Slow(3, 0);
  ASSERT_TRUE(Until("role"));
  EXPECT_EQ(events, "scene role ");
  Step(20);
  EXPECT_FALSE(Present(5));

  Slow(5, 0);
  // The background order from the beginning was kept while the switch was off, so it completes now
  // without being placed again.
  AutoUpdateMod::EnableAutoUpdate(true);
  ASSERT_TRUE(Until("background"));
  EXPECT_TRUE(Present(5));
}

TEST_F(LevelsTest, WhatIsSwitchedOnMeanwhileGoesOnAfterwards) {
  Slow(3, 100);
  Hub::DlByAutoUpdate.SafeInvoke(5, Tell("background"));
  AutoUpdateMod::EnableAutoUpdate(false);
  Hub::DlBySelectRole.SafeInvoke(3, Tell("role"));
  // The role order is still loading the slow level 3 at this moment. Switching the background on
  // must not let it overtake, so "role" comes first.
  AutoUpdateMod::EnableAutoUpdate(true);
  Slow(3, 0);
  ASSERT_TRUE(Until("background"));
  EXPECT_EQ(events, "role background ");
  EXPECT_TRUE(Present(5));
}

TEST_F(LevelsTest, OneLevelTellsNothingOfTheLowerOnes) {
  Hub::DlByAutoUpdate.SafeInvoke(5, Tell("background"));
  ASSERT_TRUE(Until("background"));
  // Levels 2 to 4 are missing, so the checked level stays at 1 although level 5 is there. An order
  // for 4 has to fetch 2 and 3 as well.
  EXPECT_EQ(Hub::GetCheckMaxBundleLevel.SafeInvoke(), 1);
  Hub::DlByEnterScene.SafeInvoke(4, Tell("scene"));
  ASSERT_TRUE(Until("scene"));
  EXPECT_TRUE(Present(2) && Present(3) && Present(4));
}

TEST_F(LevelsTest, AHandlerMayOrderTheNextDownload) {
  Hub::DlByEnterScene.SafeInvoke(2, [this] {
    events += "first ";
    Hub::DlBySelectRole.SafeInvoke(3, [this] {
      events += "second ";
      // Inside the handler for level 3 the checked level still reads 2. The order for 3 placed
      // next ends without adding a third entry to reports.
      EXPECT_EQ(Hub::GetCheckMaxBundleLevel.SafeInvoke(), 2);
      Hub::DlByEnterScene.SafeInvoke(3, Tell("third"));
    });
  });
  ASSERT_TRUE(Until("second"));
  // Further steps give a handler that is wrongly called twice the time to show up in events.
  Step(20);
  EXPECT_EQ(events, "first second third ");
  EXPECT_EQ(reports, (std::vector{2, 3}));
  EXPECT_FALSE(Hub::GetTopBundleDlInfo.SafeInvoke());
}

/// Orders, switches of the player and faults of the server at random: no order is lost and none is told twice.
TEST_F(LevelsTest, AnyOrderEnds) {
  host::Dice dice(7);
  std::vector<int> told;
  // The handler captures its index by value and the vector by reference, so earlier handlers still
  // count in the right place after the vector has grown.
  const auto order = [&told] {
    told.push_back(0);
    return Delegate<void()>([&told, id = told.size() - 1] { ++told[id]; });
  };
  const Fault faults[] = {{}, {.status = 404}, {.cutAfter = 3}, {.delay = 20}, {.bytesPerSecond = 2000}};
  const auto breakAll = [&](const std::function<Fault()>& fault) {
    for (const std::string& path : host::ListFiles(folder.Path() + "/served", "level*")) {
      server.Break(path.substr(path.rfind('/')), fault());
    }
  };
  for (int frame = 0; frame < 150; ++frame) {
    // The upper bound is excluded: of the values 0 to 23, eight do something and sixteen let the
    // frame pass. Background orders have two of them and so come twice as often as the others.
    switch (dice.Below(0, 24)) {
      case 0:
        Hub::DlByEnterScene.SafeInvoke(dice.Below(1, 6), order());
        break;
      case 1:
        Hub::DlBySelectRole.SafeInvoke(dice.Below(1, 6), order());
        break;
      case 2:
      case 3:
        Hub::DlByAutoUpdate.SafeInvoke(dice.Below(1, 6), order());
        break;
      case 4:
        AutoUpdateMod::EnableAutoUpdate(dice.Below(0, 2) == 0);
        break;
      case 5:
        AutoUpdateMod::bNetReachable = !AutoUpdateMod::bNetReachable;
        Hub::NetworkChangeByAutoUpdate.SafeInvoke();
        break;
      case 6:
        breakAll([&] { return faults[dice.Below(0, 5)]; });
        break;
      case 7:
        // Removes about one in three of the stored level files, so that files fetched earlier can
        // be missing at the next order.
        for (const std::string& path : host::ListFiles(host::Places().persistent, "level*")) {
          if (dice.Below(0, 3) == 0) host::DeleteFile(path);
        }
        break;
      default:
        break;
    }
    app.Wait(1);
    Step();
  }
  // Faults, network and switch can each hold an order back, so they are all set right before the
  // final wait.
  breakAll([] { return Fault{}; });
  AutoUpdateMod::bNetReachable = true;
  AutoUpdateMod::EnableAutoUpdate(true);
  const auto over = [] { return !Hub::GetTopBundleDlInfo.SafeInvoke() && !Hub::IsStartDownload.SafeInvoke(); };
  EXPECT_TRUE(StepUntil(over));
  // At most once rather than exactly once, because a background order may be dropped while another
  // is kept.
  EXPECT_THAT(told, testing::Each(testing::Le(1)));
}

TEST_F(LevelsTest, TheBackgroundFollowsPlayerAndNetwork) {
  EnterTheWorld();
  // The comma runs the modules first and then yields the condition, so done() sees the state after
  // their update.
  const auto stepUntil = [&](const std::function<bool()>& done) {
    return StepUntil([&] { return modules.Update(), done(); });
  };

  host::Device().network = host::Network::Carrier;
  AutoUpdateMod::SetEnableMobileNet(false);
  // The condition is true at once, so these are 400 short rounds in which the background has every
  // chance to start and must not.
  for (int i = 0; i < 400; ++i) stepUntil([] { return true; });
  EXPECT_FALSE(Hub::HasAutoUpdateDl.SafeInvoke()) << "the player pays for it";

  host::Device().network = host::Network::Local;
  AutoUpdateMod::EnableAutoUpdate(true);
  // The update module disappearing from the manager is the sign that no level is left to fetch.
  ASSERT_TRUE(stepUntil([&] { return !modules.ExistModule(typeid(AutoUpdateMod)); })) << "all is there";
  for (int level = 1; level <= 5; ++level) EXPECT_TRUE(Present(level)) << level;
  EXPECT_TRUE(reports.empty());
}

/// A new version takes the old files from the server while people play.
TEST_F(LevelsTest, AMissingFileIsAskedForAHandfulOfTimes) {
  const std::string file = host::ListFiles(folder.Path() + "/served", "level2*").front();
  host::DeleteFile(file);
  // Requests from the start of the client are subtracted, so the counts below cover the play alone
  // and add up over the calls.
  const size_t before = server.Requests().size();
  EnterTheWorld();
  AutoUpdateMod::EnableAutoUpdate(true);
  const DownloaderMgr& queue = ResourceMgr::Instance().DownLoaderMgr();
  const auto play = [&](int seconds) {
    for (int i = 0; i < seconds; ++i) {
      Step(1, 1);
      modules.Update();
      // A running transfer is waited for before the next second of play begins, which keeps the
      // number of attempts independent of the server's speed.
      const ResourceDownLoader* download = queue.GetResourceDownLoader(file.substr(file.rfind('/') + 1));
      while (download && download->IsLoading() && !download->IsAllDone()) app.Wait(1);  // the server takes its time
    }
    return server.Requests().size() - before;
  };
  // The first request and the six reloads before the queue gives a file up.
  constexpr size_t attempts = 7;  // for each download
  EXPECT_EQ(play(5 * 60), attempts);
  // The quarter of an hour adds two downloads to the first, 21 requests in all.
  EXPECT_EQ(play(15 * 60), 3 * attempts);

  // Losing the network and getting it back ends the long wait between downloads, so the fourth one
  // comes within the next minute.
  host::Device().network = host::Network::None;
  play(10);
  host::Device().network = host::Network::Local;
  EXPECT_EQ(play(60), 4 * attempts) << "at once";
}

}  // namespace
}  // namespace velmora
