#include <algorithm>

#include "app/startup_scene.h"
#include "core/hub.h"
#include "core/services/vector_util.h"
#include "host/draw/camera.h"
#include "platform/input_manager.h"
#include "protocol/msg/stage.h"
#include "scene/level/game_scene.h"
#include "scene/navigation/detour_mgr.h"
#include "scene/root.h"
#include "scripts/walk_report.h"
#include "support/client_test.h"
#include "support/scene_test.h"
#include "world/sample_world.h"

namespace velmora::Game::Stage {
namespace {

/// A hero in the village, whose ground ends at x 20, and what the server hears of him.
class WalkReportTest : public SceneTest {
 protected:
  WalkReportTest() {
    EXPECT_TRUE(EnterLevel("village"));
    constexpr std::string_view ground =
        R"({"vertices": [0,0,0, 20,0,0, 20,0,40, 0,0,40], "polygons": [{"corners": [0, 1, 2, 3]}]})";
    EXPECT_TRUE(Scene().DetourMgr().LoadNavMesh(AsBytes(ground)));
    host::Camera::Main()->Self().Rotation(Quat(1, 0, 0, 0));
    hero = NewActor("wolf.prefab");
    EXPECT_TRUE(Load(*hero));
    hero->ClientDetour(true);
    hero->MoveSpeed(5);
    hero->Position({19, 0, 5});
    tellAgain = ReportWalk(hero.As<IActorEntity>(), 7);
    Functions::Net::Send += [this](const std::shared_ptr<MsgUtils::msg_base>& message) { told.push_back(message); };
  }
  void Hold(float degree, int frames) {
    for (int i = 0; i < frames; ++i) {
      hero->MoveDir(degree);
      Step();
    }
  }
  template <class M>
  std::shared_ptr<M> Told(size_t i) const {
    return i < told.size() ? std::dynamic_pointer_cast<M>(told[i]) : nullptr;
  }

  Ref<ActorEntity> hero;
  Delegate<void()> tellAgain;
  std::vector<std::shared_ptr<MsgUtils::msg_base>> told;
};

TEST_F(WalkReportTest, TellsWholeWaysAFewTimesASecond) {
  Hold(60, 1);
  EXPECT_TRUE(Told<msg::CSStageMove>(0)) << "at once";
  Hold(60, 31);
  told.clear();
  int legs = 0;  // along the wall he looks for his way in nearly every frame
  hero->OnUserMoveTo(hero->OnUserMoveTo() + [&legs](Vec3, Vec3) { ++legs; });
  Hold(60, 32 * 3);
  EXPECT_GT(legs, 32);
  EXPECT_LE(told.size(), 3U * 4);
  float z = Told<msg::CSStageMove>(0)->posBegin->y;
  for (size_t i = 0; i < told.size(); ++i) {
    const auto way = Told<msg::CSStageMove>(i);
    ASSERT_TRUE(way);
    EXPECT_NEAR(way->posBegin->y, z, 0.3f) << "without a gap";
    for (const msg::DVector2& corner : way->posEnd) {
      EXPECT_GT(corner.y, z - 0.01f) << "never back";
      z = corner.y;
    }
  }
  told.clear();

  hero->StopMove();
  Step(8);
  ASSERT_EQ(told.size(), 1U);
  const auto stop = Told<msg::CSStageMoveStop>(0);
  ASSERT_TRUE(stop);
  EXPECT_EQ(stop->sendId, 7);
  EXPECT_EQ(VectorUtil::V2toV3(*stop->posEnd), hero->Position());
  Step(32);
  EXPECT_EQ(told.size(), 1U);
}

TEST_F(WalkReportTest, SaysNothingOfAStageThatHeHasLeft) {
  bool waits = false;
  Functions::Scene::IsWaitingEnterResult += [&] { return waits; };
  hero->MoveTo(Vec3(5, 0, 30));
  Step();
  EXPECT_EQ(told.size(), 1U);
  hero->StopMove();
  waits = true;
  Step(32);
  EXPECT_EQ(told.size(), 1U);
}

TEST_F(WalkReportTest, TellsAgainWhereHeWalksOrStands) {
  const auto tells = [this] {
    told.clear();
    tellAgain();
    Step(8);
    EXPECT_EQ(told.size(), 1U);
  };
  hero->MoveTo(Vec3(19, 0, 35));
  Step(32);
  tells();
  const auto way = Told<msg::CSStageMove>(0);
  ASSERT_TRUE(way);
  EXPECT_GT(way->posBegin->y, 9);
  EXPECT_EQ(way->posEnd.back().y, 35);

  hero->StopMove();
  Step(8);
  tells();
  EXPECT_TRUE(Told<msg::CSStageMoveStop>(0));

  hero->StopPlayMoveAni(true);
  Hold(90, 32);
  ASSERT_TRUE(hero->IsMoving()) << "his feet do, at the wall";
  tells();
  EXPECT_TRUE(Told<msg::CSStageMoveStop>(0));
}

using FirstWalkTest = ClientTest;

TEST_F(FirstWalkTest, WhoStandsInHisWayDoesntKeepHimFromPlaying) {
  SampleWorld world(folder.Path());
  GameServer& server = world.game;
  server.On<msg::CSStageEnter>([&server](const auto&) {
    msg::SCStageEnterResult stage;
    for (const auto& [id, x, y] : {std::tuple(10001, 12.f, 40.f), std::tuple(20001, 12.2f, 43.f)}) {
      msg::DStageObject& seen = stage.obj.emplace_back();
      seen.objId = id;
      seen.pos = msg::DVector2();
      seen.pos->x = x;
      seen.pos->y = y;
      seen.human = msg::DStageHuman();
    }
    server.Send(stage);
  });
  BuildStartupScene();
  EXPECT_TRUE(StepUntil([] { return InputManager::Inst().Joysticks().contains("Main"); }, 1 / 8.f));
}

TEST_F(FirstWalkTest, TheServerHearsWhatHeDidWhileTheConnectionWasBroken) {
  SampleWorld world(folder.Path());
  GameServer& server = world.game;
  BuildStartupScene();
  ASSERT_TRUE(StepUntil([] { return InputManager::Inst().Joysticks().contains("Main"); }, 1 / 8.f));
  const Ref<ActorEntity> hero = Root::SceneImp()->Hero.As<ActorEntity>();
  const auto breaks = [&] {
    server.HangUp();
    ASSERT_TRUE(StepUntil([] { return !Functions::Net::IsConnected.SafeInvoke(); }));
  };
  Vec3 goal;
  hero->OnUserMoveTo(hero->OnUserMoveTo() + [&goal](Vec3, Vec3 to) { goal = to; });
  breaks();
  const auto before = static_cast<std::ptrdiff_t>(server.Received().size());
  hero->MoveDir(180);
  EXPECT_TRUE(StepUntil([&] {
    const auto way = server.Last<msg::CSStageMove>();
    return way && VectorUtil::V2toV3(way->posEnd.back()) == goal;
  }));
  EXPECT_TRUE(hero->IsMoving());
  const std::vector<int> heard = server.Received();
  EXPECT_EQ(std::count(heard.begin() + before, heard.end(), msg::CSStageMoveStop()._msgid()), 0) << "he walks on";

  breaks();
  hero->StopMove();
  EXPECT_TRUE(StepUntil([&] {
    const auto stop = server.Last<msg::CSStageMoveStop>();
    return stop && VectorUtil::V2toV3(*stop->posEnd) == hero->Position();
  }));
}

}  // namespace
}  // namespace velmora::Game::Stage
