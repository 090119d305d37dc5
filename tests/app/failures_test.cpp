#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <functional>
#include <set>
#include <string>
#include <tuple>
#include <vector>

#include "app/main.h"
#include "app/startup_scene.h"
#include "base/type.h"
#include "host/app/log.h"
#include "host/device/files.h"
#include "host/input/input.h"
#include "host/scene/levels.h"
#include "scene/actor/actor_entity.h"
#include "scene/level/game_scene.h"
#include "scene/root.h"
#include "support/client_test.h"
#include "support/hub_list.h"
#include "ui/frames/frame_mgr.h"
#include "world/resource_site.h"
#include "world/sample_world.h"

// One failure costs what it was asked for, and the evening goes on.
namespace velmora::Game {
namespace {

/// Whole runs in which calls into listeners and scripts fail: every slot of the hub and every script method there is,
/// those of tomorrow included.
class FailureTest : public ClientTest {
 protected:
  FailureTest() {
    // The meadow belongs to a later download.
    std::filesystem::copy(VELMORA_SAMPLE "/bundles", folder / "bundles", std::filesystem::copy_options::recursive);
    host::WriteFile(folder / "bundles/meadow/bundle.json", AsBytes(R"({"level": 3})"));
    ResourceSite site;
    site.Read(folder / "bundles");
    site.Publish(folder / "served");
    site.Package(folder / "packaged");
  }

  /// From the first frame over a level and back, through a broken connection and a kick, into the world once more.
  void PlayToTheEnd() {
    BuildStartupScene();
    ASSERT_TRUE(PlaysUntil([] { return IsWhole("village"); }));
    ASSERT_TRUE(PlaysUntil([this] { return Walks("way to the meadow", "meadow"); }));
    ASSERT_TRUE(PlaysUntil([this] { return Walks("way to the village", "village"); }));
    constexpr int escapeKey = 27;
    for (const bool down : {true, false}) {
      host::Input().Key(escapeKey, down);
      Step();
      app.Pause(down);
      app.Focus(!down);
    }
    for (const bool kicked : {false, true}) {
      const int connections = world.game.Connections();
      if (kicked) world.game.Kick("Maintenance");
      kicked ? world.game.HangUp() : world.game.Reset();
      ASSERT_TRUE(PlaysUntil([&] { return world.game.Connections() > connections && IsWhole("village"); })) << kicked;
    }
    app.Quit();
  }

  SampleWorld world{folder.Path()};
  int notices = 0, returns = 0;               // how often he had to press their button, and to leave by the menu
  std::function<void()> beforeFrame = [] {};  // for a test

 private:
  /// Everybody is there under his name, and nothing stands before them.
  static bool IsWhole(const char* level) {
    bool is = false;
    host::Safely([&] {
      is = IsInTheWorld() && host::Scenes().Active()->Name() == level && !Main::Inst->loadingLogic &&
           UI::FrameMgr::Instance()->GetVisibleFrames()->Size() == 1;
    });
    return is;
  }

  /// Into the area, and when nothing comes of that, out and in again.
  bool Walks(const char* way, const char* level) {
    const Ref<host::Node> area = host::FindNode(way);
    const Ref<Entity> hero = Root::SceneImp()->Hero;
    if (area && hero && frames_ % 32 == 0) hero->Position(frames_ % 64 == 0 ? area->Position() : Vec3(12, 0, 34));
    return IsWhole(level);
  }

  /// The player does what there is to do.
  bool PlaysUntil(const std::function<bool()>& isDone) {
    frames_ = 0;
    const auto plays = [&] {
      if (isDone()) return true;
      beforeFrame();
      if (++frames_ % 16 == 0) Act(frames_ / 16);
      return false;
    };
    for (int tries = 0; tries < 6; ++tries) {
      if (StepUntil(plays, 1 / 16.f)) return true;
    }
    return false;
  }
  void Act(int second) {
    constexpr int patience = 20;
    const UI::FrameMgr& screens = *UI::FrameMgr::Instance();
    if (screens.IsVisible("UI-ScreenLock.prefab")) Tap({960, 540});
    if (screens.IsVisible("UI-KickPanel.prefab") || screens.IsVisible("UI-Reconnect.prefab")) {
      if (!OpenNotice().empty()) ++notices;
      LogInAgain();
    } else if (second % patience == 0 && GameState::CurrentState == States::NORMAL) {
      ++returns;
      host::Safely(Functions::Common::ReturnLoginConfirm);
    }
  }

  int frames_ = 0;  // since he began to wait
};

/// A handler for the slot that does this, and answers nothing.
template <class R, class... A>
Delegate<R(A...)> Handler(const Utils::SafeSlot<Delegate<R(A...)>>&, const std::function<void()>& act) {
  return [act](A...) {
    act();
    return R();
  };
}

constexpr int firstRuns = 100, thirdRuns = 60;

/// In each run one of all these calls fails: the one that is the `run`th to come for the `time`th time. Should there be
/// more calls than runs, some runs take two.
class OneFailureTest : public FailureTest, public testing::WithParamInterface<std::tuple<int, int>> {
 protected:
  /// What runs before each call of `name`.
  std::function<void()> Guard(const std::string& name) {
    // What these were asked for is the game itself.
    static const std::set<std::string> theGame = {"Game.ZorvikGame.Initialize", "Game.Login.LoginModule.OnStateChange"};
    const auto [time, run] = GetParam();
    if (time == 1 && theGame.contains(name)) return [] {};
    const int runs = time == 1 ? firstRuns : thirdRuns;
    return [name, run = run, runs, left = std::make_shared<std::atomic<int>>(time)] {
      if (--*left != 0 || came++ % runs != run) return;
      failed += name + " ";
      throw std::runtime_error(name + " fails on purpose");
    };
  }

  static inline std::atomic<int> came = 0;  // some come on the connection's thread
  static inline std::string failed;
};

TEST_P(OneFailureTest, CostsWhatItWasAskedFor) {
  for (const Type* type : Types::All()) {
    if (!type->script) continue;
    for (Method& method : const_cast<Type*>(type)->methods) {  // the client has not begun to read them
      method.call = [guard = Guard(type->name + "." + method.name), call = method.call](void* self, auto arguments) {
        guard();
        return call(self, arguments);
      };
    }
  }
  ForEachSlot([this](const std::string& owner, const std::string& name, auto& slot) {
    // Those two tell by themselves whether anybody is there; the queue is emptied in every frame.
    if (name == "IsUseSDK" || name == "ResetLoginScene" || name == "NextFrameExecute") return;
    slot += Handler(slot, Guard(owner + "." + name));  // in front of all who really listen
  });
  auto& queue = Events::Common::NextFrameExecute;
  beforeFrame = [first = Handler(queue, Guard("The first in the queue"))] {
    if (GameState::CurrentState >= States::LOGIN && !queue.IsNull()) queue = first + queue.Act();
  };
  PlayToTheEnd();
  if (HasFailure()) ADD_FAILURE() << "after a failure of " << failed;
  TakeLog(host::LogKind::Exception);
}
INSTANTIATE_TEST_SUITE_P(First, OneFailureTest, testing::Combine(testing::Values(1), testing::Range(0, firstRuns)));
INSTANTIATE_TEST_SUITE_P(Third, OneFailureTest, testing::Combine(testing::Values(3), testing::Range(0, thirdRuns)));

TEST_F(FailureTest, ListenersThatAlwaysFailCostNobodyElseAnything) {
  std::vector<std::function<void()>> listen;
  ForEachSlot([&listen](const std::string& owner, const std::string& name, auto& slot) {
    if (!owner.starts_with("Game.Events.") || name == "NextFrameExecute") return;
    const auto fails = Handler(slot, [] { throw std::runtime_error("on purpose"); });
    listen.push_back([&slot, fails] { slot += fails; });
  });
  beforeFrame = [&] {
    for (const auto& again : listen) again();  // behind all others
  };
  PlayToTheEnd();
  EXPECT_EQ(notices, 1) << "that of the kick";
  EXPECT_EQ(returns, 0);
  EXPECT_GT(TakeLog(host::LogKind::Exception).size(), 20u);
}

}  // namespace
}  // namespace velmora::Game
