#include <gmock/gmock.h>

#include "action/camera/camera_path.h"
#include "action/camera/curve_holder_new.h"
#include "host/draw/camera.h"
#include "support/host_test.h"

namespace velmora {
namespace {

using host::Node;
using testing::ElementsAre;

// --- Curves

/// From x = 0 to x = `length`, evenly, with a turn about y that lasts twice as long.
CurveHolderNew Flight(MotionType motion, float length = 2) {
  CurveHolderNew flight;
  flight.mType = motion;
  flight.posx = Curve::Line({0, 0}, {length, length});
  flight.rotw = Curve::Line({0, 1}, {2 * length, 0});
  flight.roty = Curve::Line({0, 0}, {2 * length, 1});
  return flight;
}

TEST(CameraCurvesTest, MotionsRepeatAndTurnBack) {
  struct Row {
    MotionType motion;
    float time, x, rotation;
    bool isOver;
  };
  for (const auto& [motion, time, x, rotation, isOver] : {
           Row{MotionType::once, 1.5f, 1.5f, 1.5f, false},
           Row{MotionType::once, 3, 2, 1, true},
           Row{MotionType::loop, 5, 1, 1, false},
           Row{MotionType::pingpong, 3, 1, 1, false},
           Row{MotionType::pingpong, 5.5f, 1.5f, 1.5f, false},
           Row{MotionType::oncepingpong, 1, 1, 1, false},
           Row{MotionType::oncepingpong, 3.5f, 0.5f, 1.5f, false},
           Row{MotionType::oncepingpong, 4.5f, 2, 0.5f, true},
       }) {
    const CurveHolderNew flight = Flight(motion);
    EXPECT_FLOAT_EQ(flight.GetPositionByType(time).x, x) << static_cast<int>(motion) << " at " << time;
    EXPECT_FLOAT_EQ(flight.GetRotationByType(time).y, rotation / 4) << static_cast<int>(motion) << " at " << time;
    EXPECT_EQ(flight.TimeOut(time), isOver) << static_cast<int>(motion) << " at " << time;
  }
  CurveHolderNew still;
  EXPECT_EQ(still.GetPositionByType(5), Vec3());
  still.mType = MotionType::once;
  EXPECT_TRUE(still.TimeOut(0.1f));
}

TEST(CameraCurvesTest, KeysAreEditedOnAllCurvesAtOnce) {
  CurveHolderNew flight;
  EXPECT_EQ(flight.AddKey(0.125f, {1, 2, 3}, {0, 90, 0}), 0);
  EXPECT_EQ(flight.AddKey(1), 1);
  EXPECT_EQ(flight.AddKey(1, {5, 5, 5}), -1);
  EXPECT_EQ(flight.GetPosOfCurve(0.125f), Vec3(1, 2, 3));
  EXPECT_TRUE(Near(flight.GetStartRotation(), Euler({0, 90, 0})));
  EXPECT_THAT(flight.GetFixedFrameTimes(), ElementsAre(0.12f, 1));

  flight.ModifyKey(1, {7, 0, 0}, {});
  EXPECT_EQ(flight.GetEndPosition(), Vec3(7, 0, 0));
  CurveUtility::CurveMoveShift(flight.posx, 1);
  EXPECT_EQ(flight.GetEndPosition(), Vec3(8, 0, 0));
  CurveUtility::CopyCurve(flight.posy, flight.posx);
  EXPECT_EQ(flight.GetEndPosition(), Vec3(8, 8, 0));
  flight.RemoveKey(1);
  EXPECT_EQ(flight.MaxTime(), 0.125f);
  flight.rotx = flight.roty = flight.rotz = flight.rotw = {};
  flight.CoverEulerAnglesToRotation();
  EXPECT_TRUE(Near(flight.GetEndRotation(), Euler({0, 90, 0})));
  flight.Clear();
  EXPECT_TRUE(flight.rotw.Keys().empty());

  const auto names = CurveHolderNew::CoverListToAnimationDict({"0.5", "run", "x", "stand", "0.5", "jump", "odd"});
  EXPECT_THAT(CurveHolderNew::CoverAnimationDictToList(names), ElementsAre("0.5", "jump", "0", "stand"));
}

// --- Paths

class CameraPathTest : public HostTest {
 protected:
  CameraPathTest() {
    camera->Tag("MainCamera");
    camera->Add<host::Camera>();
    for (const float x : {0.f, 3.f, 6.f}) {
      CPC_Point& point = path->points.emplace_back(Vec3(x, 0, 0), Euler({0, 30 * x, 0}));
      point.handlenext = {1, 0, 0};
      point.handleprev = {-1, 0, 0};
    }
    Step();
  }

  Ref<Node> camera = Node::Create("camera");
  Ref<CameraPath> path = Node::Create("path")->Add<CameraPath>();
};

TEST_F(CameraPathTest, ItLeadsThroughItsPoints) {
  path->PlayPath(4);
  Step(31);
  EXPECT_NEAR(camera->Position().x, 1.5f, 1e-4f);
  EXPECT_NEAR(camera->Angles().y, 45, 1e-2f);
  path->PausePath();
  Step(10);
  EXPECT_NEAR(camera->Position().x, 1.5f, 1e-4f);
  path->ResumePath();
  Step(32);
  EXPECT_NEAR(camera->Position().x, 3, 1e-4f);
  Step(64);
  EXPECT_NEAR(camera->Position().x, 6, 1e-4f);
  EXPECT_TRUE(path->IsPlaying());
  Step();
  EXPECT_FALSE(path->IsPlaying());

  path->PlayPath(4);
  Step(1, 5);  // what a long frame has too much is dropped
  EXPECT_NEAR(camera->Position().x, 3, 1e-4f);
  Step(32);
  EXPECT_NEAR(camera->Position().x, 4.5f, 1e-4f);
  path->StopPath();
  Step(32);
  EXPECT_NEAR(camera->Position().x, 4.5f, 1e-4f);
}

TEST_F(CameraPathTest, AClosedPathGoesOnOrStops) {
  path->looped = true;
  path->PlayPath(6);
  Step(31 + 32 * 4);
  EXPECT_EQ(path->GetCurrentWayPoint(), 2);
  Step(64);
  EXPECT_EQ(path->GetCurrentWayPoint(), 0);
  EXPECT_NEAR(camera->Position().x, 1.5f, 1e-4f);
  path->afterLoop = CPC_EAfterLoop::Stop;
  Step(64 * 3);
  EXPECT_FALSE(path->IsPlaying());
  EXPECT_NEAR(camera->Position().x, 0, 1e-4f);
}

TEST_F(CameraPathTest, ItLooksAtItsTargetWhileThereIsOne) {
  const Ref<Node> hero = Node::Create("hero");
  hero->Position({1.5f, 0, 10});
  path->lookAtTarget = true;
  path->target = hero;
  path->PlayPath(4);
  Step(31);
  EXPECT_TRUE(Near(camera->Forward(), Vec3(0, 0, 1)));
  host::Destroy(hero);
  Step();
  EXPECT_GT(camera->Angles().y, 45);
  host::Destroy(camera);
  Step();
  EXPECT_FALSE(path->IsPlaying());
}

TEST_F(CameraPathTest, ItStartsByItselfAndSaysWhatItLacks) {
  const Ref<CameraPath> other = Node::Create("other")->Add<CameraPath>();
  other->points = {CPC_Point({5, 5, 5}, {1, 0, 0, 0})};
  other->useMainCamera = false;
  other->lookAtTarget = other->playOnAwake = true;
  Step();
  EXPECT_THAT(TakeLog(host::LogKind::Error),
              ElementsAre("No camera selected for following path, defaulting to main camera",
                          "No target selected to look at, defaulting to normal rotation"));
  EXPECT_EQ(camera->Position(), Vec3(5, 5, 5));
  Step(1000);
  EXPECT_TRUE(other->IsPlaying()) << "with one point there is no end";
  other->points.clear();
  other->PlayPath(1);
  EXPECT_FALSE(other->IsPlaying());
}

}  // namespace
}  // namespace velmora
