#include "action/camera/camera_control.h"

#include <gmock/gmock.h>

#include <cmath>

#include "action/camera/camera_mix.h"
#include "action/camera/follow_target.h"
#include "host/draw/camera.h"
#include "host/motion/animation.h"
#include "host/physics/physics.h"
#include "render/layer_def.h"
#include "support/host_test.h"

namespace velmora {
namespace {

using host::Node;
using enum ECameraBehaviourType;

constexpr float degree = 0.017453292f;

class CameraControlTest : public HostTest {
 protected:
  CameraControlTest() {
    camera->Add<host::Camera>();
    control = camera->Add<CameraControl>();
  }
  /// Starts the control with these values and lets it look at the target.
  void Begin(float radius = 3, float y = 4, float angle = 0) {
    control->radius = radius;
    control->Y = y;
    control->angle = angle;
    Step();
    control->SetTarget(target);
    Step();
  }
  void ExpectPlace(Vec3 place) const {
    EXPECT_LT(glm::distance(camera->Position(), place), 1e-3f)
        << camera->Position().x << " " << camera->Position().y << " " << camera->Position().z;
  }

  Ref<Node> target = Node::Create("hero"), camera = Node::Create("camera");
  Ref<CameraControl> control;
};

TEST_F(CameraControlTest, ItStandsBehindItsPointInTheDirectionOfHeightAndAngle) {
  Step();
  ExpectPlace({});  // nobody to look at
  Begin();
  ExpectPlace({0, 2.4f, 1.8f});
  EXPECT_TRUE(Near(camera->Forward(), Vec3(0, -0.8f, -0.6f)));
  control->angle = 90 * degree;
  Step();
  ExpectPlace({1.8f, 2.4f, 0});

  control->SYOffset(1);
  control->offSetAdjust = {0, 0, 5};
  Step();
  ExpectPlace({1.8f, 3.4f, 5});
  control->YOffset(4);  // looks above its target, so it comes down
  control->SYOffset(0);
  control->offSetAdjust = {};
  Step();
  ExpectPlace({3, 0, 0});
  control->RotateOffset(90);
  Step();
  EXPECT_TRUE(Near(camera->Up(), Vec3(0, 0, -1)) || Near(camera->Up(), Vec3(0, 0, 1)));
}

TEST_F(CameraControlTest, ItTrailsBehindItsTargetTheSameWayAtAnyFrameTimes) {
  control->cameraSmoothing = control->cameraSmoothStill = 0.5f;
  const std::vector<std::vector<float>> rhythms = {std::vector<float>(16, 1 / 32.f), {0.25f, 0.0625f, 0.125f, 0.0625f}};
  for (const std::vector<float>& frames : rhythms) {
    target->Position({});
    Begin();
    Step(400);
    target->Position({10, 0, 0});
    for (const float seconds : frames) Step(1, seconds);
    ExpectPlace({10 - 30 * std::exp(-2.f), 2.4f, 1.8f});  // critically damped for half a second
  }
}

TEST_F(CameraControlTest, ItMayKeepUpWithItsTarget) {
  Begin();
  const auto walk = [&] {
    target->Position(target->Position() + Vec3(1, 0, 0));
    Step();
  };
  control->InterruptSmooth(true);
  walk();
  ExpectPlace({1, 2.4f, 1.8f});
  walk();
  EXPECT_LT(camera->Position().x, 1.1f) << "it was for one frame";
  control->isSmooth = false;
  control->SetTarget(target);
  const float behind = target->Position().x - camera->Position().x;
  for (int i = 0; i < 100; ++i) walk();
  EXPECT_LT(target->Position().x - camera->Position().x, behind);
  const float settled = target->Position().x - camera->Position().x;
  walk();
  EXPECT_NEAR(target->Position().x - camera->Position().x, settled, 1e-2f);
}

TEST_F(CameraControlTest, ItChangesItsTargetAtOnceOrGlides) {
  Begin();
  const Ref<Node> near = Node::Create("near"), far = Node::Create("far"), other = Node::Create("other");
  near->Position({0.05f, 0, 0});
  far->Position({10, 0, 0});
  other->Position({20, 0, 0});
  const Vec3 before = camera->Position();
  control->SetTarget(near);
  EXPECT_EQ(camera->Position(), before);
  control->SetTarget(far);
  EXPECT_NEAR(camera->Position().x, 10, 1e-3f);
  control->ChangeTarget(other, 0.25f);
  Step(4);
  EXPECT_GT(camera->Position().x, 11);
  EXPECT_LT(camera->Position().x, 15);
  Step(60);
  EXPECT_NEAR(camera->Position().x, 20, 1e-2f);
  control->SetTarget(nullptr);
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::ElementsAre("trans == null"));
  EXPECT_EQ(control->LookAt(), other);
}

// --- Transitions

TEST_F(CameraControlTest, ATransitionMovesItsQuantityAndEnds) {
  Begin(5, 5);
  control->SmoothRadius(10, 0, 2);
  Step(32);
  EXPECT_EQ(control->CurCameraBehaviourType(), ESmooth);
  EXPECT_FLOAT_EQ(control->radius, 7.5f);
  Step(32);
  EXPECT_FLOAT_EQ(control->radius, 10);
  EXPECT_EQ(control->Y, 5);
  EXPECT_EQ(control->CurCameraBehaviourType(), ESmooth);
  Step();
  EXPECT_EQ(control->CurCameraBehaviourType(), ENormal);

  // The second starts anew from where the first is, and both go on.
  control->SmoothRadius(6, 0, 1);
  Step(16);
  control->SmoothY(9, 0.5f, 0.5f);
  Step(16);
  EXPECT_FLOAT_EQ(control->radius, 7);
  EXPECT_EQ(control->Y, 5);
  Step(16);
  EXPECT_FLOAT_EQ(control->radius, 6);
  EXPECT_FLOAT_EQ(control->Y, 9);

  control->SmoothRadius(1, 0, 0);
  Step();
  EXPECT_EQ(control->radius, 1);
}

TEST_F(CameraControlTest, TransitionsMayRunFasterAtFirst) {
  Begin(5, 5);
  control->accelerateTime = 1;
  control->accelerateScale = 2;
  control->SmoothRadius(10, 0, 2);
  Step(8);  // half a second on its clock, towards 20
  EXPECT_FLOAT_EQ(control->radius, 8.75f);
  Step(8 + 16);
  EXPECT_FLOAT_EQ(control->radius, 8.75f);  // 1.5 s, towards 10
  Step(16 + 1);
  EXPECT_FLOAT_EQ(control->radius, 10);
  EXPECT_EQ(control->CurCameraBehaviourType(), ENormal);
}

TEST_F(CameraControlTest, AFallEndsAtItsGoal) {
  Begin(5, 5);
  control->SmoothYAcceleration(2, 0, 5, -1, 0);
  Step(64);
  EXPECT_FLOAT_EQ(control->Y, 3);
  Step(16);
  EXPECT_EQ(control->Y, 2);
}

TEST_F(CameraControlTest, ItTurnsTheShortOrTheLongWay) {
  struct Row {
    float from, to, half;
    bool isLong;
  };
  for (const auto& [from, to, half, isLong] :
       {Row{10, 350, 0, false}, Row{350, 10, 360, false}, Row{10, 350, 180, true}, Row{10, 90, 50, false},
        Row{10, 90, -130, true}, Row{10, 10, -170, true}, Row{-30.7f, 330, 330, false}}) {
    Begin(5, 5, from * degree);
    control->angle = from * degree;
    isLong ? control->SmoothAngle2(to, 0, 1) : control->SmoothAngle(to, 0, 1);
    Step(16);
    EXPECT_NEAR(std::remainder(control->angle / degree - half, 360.f), 0, 0.02f) << from << " to " << to;
    control->CurCameraBehaviourType(ENormal);
  }
}

TEST_F(CameraControlTest, AFlatCameraChangesItsSizeWithTheOthers) {
  const Ref<host::Camera> eye = camera->Get<host::Camera>();
  eye->Flat(true);
  eye->HalfHeight(4);
  Begin(5, 5);
  control->SmoothOrSize(8, 0, 1);
  Step(32);
  EXPECT_EQ(eye->HalfHeight(), 4) << "it waits for another transition";
  control->SmoothRadius(10, 0, 2);
  control->SmoothOrSize(8, 0.5f, 1);
  Step(16);
  EXPECT_EQ(eye->HalfHeight(), 4);
  Step(16);
  EXPECT_FLOAT_EQ(eye->HalfHeight(), 6);
  Step(36);
  EXPECT_FLOAT_EQ(eye->HalfHeight(), 8);
  EXPECT_EQ(control->CurCameraBehaviourType(), ENormal);
}

TEST_F(CameraControlTest, FieldOfViewAndOffsetsGetThereStepByStep) {
  const Ref<host::Camera> eye = camera->Get<host::Camera>();
  eye->Fov(59.9f);
  Begin();
  control->Fov(60);
  Step(10);
  EXPECT_NEAR(eye->Fov(), 60.1f, 1e-3f);
  control->Fov(58);
  Step(30);
  EXPECT_NEAR(eye->Fov(), 57.9f, 1e-3f);
  control->Fov(70);
  Step(3);
  const float halfway = eye->Fov();
  control->Fov(halfway);
  Step(30);
  EXPECT_EQ(eye->Fov(), halfway);
  control->Fov(70);
  Step(3);
  camera->Active(false);  // a scene of the story has a camera of its own
  EXPECT_EQ(eye->Fov(), 70);
  control->Fov(60);
  camera->Active(true);
  Step();
  EXPECT_EQ(eye->Fov(), 60);

  control->OffsetSmoothTime(0.5f);
  control->OffsetSmoothTo({8, 0, 0});
  Step(7);
  EXPECT_NEAR(control->offSet.x, 4, 1e-3f);
  control->OffsetSmoothTo({});
  Step(20);
  EXPECT_EQ(control->offSet, Vec3());
  control->OffSetAdjustSmoothTo({0, 2, 0});
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::ElementsAre("camera offSetAdjustSmoothTo time can not be zero"));
  Step(40);
  EXPECT_EQ(control->offSetAdjust, Vec3(0, 2, 0));
}

// --- The intro

TEST_F(CameraControlTest, TheIntroPlaysAroundTheTarget) {
  const Ref<Node> stand = Node::Create("stand");
  camera->Parent(stand);
  control->clip = host::AnimationClip::Create("intro", 1);
  Begin();
  control->PlayAnimation();
  Step();
  EXPECT_EQ(control->CurCameraBehaviourType(), EAnimation);
  ExpectPlace({0, 4, 3});
  EXPECT_TRUE(Near(camera->Forward(), Vec3(0, -0.8f, -0.6f)));
  control->PlayAnimation();
  Step(31);
  EXPECT_EQ(control->CurCameraBehaviourType(), EAnimation);
  Step(3);
  EXPECT_EQ(control->CurCameraBehaviourType(), ENormal);
  EXPECT_EQ(camera->Parent(), stand);
  EXPECT_FALSE(host::FindNode("TempCameraParent"));
  ExpectPlace({0, 2.4f, 1.8f});
}

TEST_F(CameraControlTest, ItWorksOnWhenItsTargetGoesInTheMiddleOfAnything) {
  control->clip = host::AnimationClip::Create("intro", 1);
  for (const ECameraBehaviourType mode : {ENormal, EFollow, ESmooth, EDrag, EAnimation}) {
    target = Node::Create("hero");
    Begin();
    if (mode == ESmooth) control->SmoothRadius(20, 0, 1);
    mode == EAnimation ? control->PlayAnimation() : control->CurCameraBehaviourType(mode);
    Step(8);
    host::Destroy(target);
    Step(8);
    ASSERT_TRUE(camera) << static_cast<int>(mode);
    target = Node::Create("hero");
    target->Position({100, 0, 0});
    control->CurCameraBehaviourType(ENormal);
    Begin();
    ExpectPlace({100, 2.4f, 1.8f});
  }
}

// --- The follow mode

class FollowTargetTest : public CameraControlTest {
 protected:
  FollowTargetTest() { control->CurCameraBehaviourType(EFollow); }
  FollowTarget& Rig() { return control->FollowTarget(); }
  /// Along +x, facing there.
  void Walk(int frames) {
    for (int i = 0; i < frames; ++i) {
      target->Position(target->Position() + Vec3(0.1f, 0, 0));
      Step();
    }
  }
};

TEST_F(FollowTargetTest, ItStartsFromTheOrbitOfTheControl) {
  Begin(10, 5.5f);
  EXPECT_NEAR(Rig().CurDistance(), std::sqrt(125.f), 1e-4f);
  EXPECT_NEAR(Rig().CurVertDegree(), 26.565f, 1e-3f);
  EXPECT_EQ(Rig().CurHoriDegree(), 0);
  ExpectPlace({0, 5.5f, 10});
  EXPECT_NEAR(control->radius, 10, 1e-3f);
  EXPECT_NEAR(control->Y, 5.5f, 1e-3f);

  control->ResetFollowParam(3, 4.5f, 90 * degree);
  ExpectPlace({0, 5.5f, 10});
  Step();
  ExpectPlace({3, 4.5f, 0});
}

TEST_F(FollowTargetTest, ItSwingsBehindATargetThatWalksOn) {
  target->LookAt({1, 0, 0});
  Begin(10, 5.5f);
  Walk(30);
  EXPECT_EQ(Rig().CurHoriDegree(), 0) << "it waits for a second";
  Walk(2);
  const float first = Rig().CurHoriDegree();
  EXPECT_LT(first, 0);
  EXPECT_GT(first, -0.1f) << "it begins slowly";
  Walk(32);
  const float second = Rig().CurHoriDegree();
  EXPECT_NEAR(second, -5, 1) << "twice a frame, at up to 5 degrees a second";
  Step(32);
  EXPECT_EQ(Rig().CurHoriDegree(), second) << "the target stands";
  Walk(32 * 20);
  EXPECT_NEAR(Rig().CurHoriDegree(), -90, 0.01f);
  EXPECT_LT(camera->Position().x, target->Position().x - 9);
}

TEST_F(FollowTargetTest, ItKeepsInFrontOfWalls) {
  Begin(10, 0.5f);
  const Ref<Node> wall = Node::Create("wall");
  wall->Layer(LayerDef::Walk_Surface);
  wall->Position({0, 0, 5});
  wall->Add<host::BoxCollider>()->size = {10, 10, 2};
  Step(32);
  ExpectPlace({0, 0.5f, 4});
  wall->Active(false);
  Step(32);
  ExpectPlace({0, 0.5f, 4});  // until somebody moves it
  control->UpdateCameraZoom(3);
  ExpectPlace({0, 0.5f, 7});
  control->UpdateCameraZoom(100);
  control->UpdateCameraZoom(0);
  ExpectPlace({0, 0.5f, 15});
}

TEST_F(FollowTargetTest, TheGroundUnderItsTargetIsNoWall) {
  const auto block = [](Vec3 place, Vec3 size) {
    const Ref<Node> node = Node::Create("block");
    node->Layer(LayerDef::Walk_Surface);
    node->Position(place);
    node->Add<host::BoxCollider>()->size = size;
  };
  Begin(10, 5.5f);
  block({0, -0.5f, 5}, {10, 1, 10});
  Step(32);
  ExpectPlace({0, 5.5f, 10});
  control->UpdateCameraRot({0, 1000});
  EXPECT_GT(camera->Position().y, 0.05f) << "it looks up, and doesn't lie on the ground";
  control->UpdateCameraRot({});
  control->ResetFollowParam(10, 5.5f, 0);
  control->YOffset(-2);  // a strong shake
  Step();
  control->YOffset(0);
  Step(32);
  ExpectPlace({0, 5.5f, 10});
  block({0, 0, 5}, {10, 20, 2});
  Step(32);
  ExpectPlace({0, 2.5f, 4});
  block({0, 0, 0.2f}, {10, 20, 0.2f});  // right behind him
  Step(32);
  ExpectPlace({0, 0.55f, 0.1f});
}

TEST_F(FollowTargetTest, FingersTurnIt) {
  Begin(10, 0.5f);
  control->UpdateCameraRot({10, 0});
  EXPECT_NEAR(Rig().CurHoriDegree(), 1, 1e-5f);
  control->UpdateCameraRot({0, -10});
  EXPECT_NEAR(Rig().CurVertDegree(), 0.5f, 1e-5f);
  control->UpdateCameraRot({1790, -10000});
  EXPECT_NEAR(Rig().CurHoriDegree(), 180, 1e-3f);
  EXPECT_EQ(Rig().CurVertDegree(), 89);
  control->UpdateCameraRot({10, 0});
  EXPECT_NEAR(Rig().CurHoriDegree(), -179, 1e-3f);
  for (const auto& [from, to, direction] :
       {std::array{170, -170, 1}, {-170, 170, -1}, {0, 90, 1}, {0, -90, -1}, {30, 20, -1}, {-30, -20, 1}}) {
    EXPECT_EQ(FollowTarget::TurnDir(static_cast<float>(from), static_cast<float>(to)), direction) << from << " " << to;
  }
}

// --- The mix

TEST_F(CameraControlTest, PlacesAroundTheTargetMixHowItIsSeen) {
  const auto sample = [](float x, float radius) {
    const Ref<Node> point = Node::Create("sample");
    point->Position({x, 0, 0});
    return CameraMixData{point, radius, radius / 10, 0};
  };
  Begin();
  const Ref<CameraMix> mix = Node::Create("mix")->Add<CameraMix>();
  mix->cmds = {sample(-1, 10), sample(3, 20)};
  Step();
  EXPECT_NEAR(control->radius, 11, 1e-4f);
  EXPECT_NEAR(control->Y, 1.1f, 1e-4f);
  target->Position({3, 0, 0});
  Step();
  EXPECT_NEAR(control->radius, 20, 1e-4f) << "right on a place only that one counts";

  target->Position({});
  CameraMix::MixEnable = false;
  Step();
  EXPECT_NEAR(control->radius, 20, 1e-4f);
  CameraMix::MixEnable = true;
  control->CurCameraBehaviourType(EDrag);
  Step();
  EXPECT_NEAR(control->radius, 20, 1e-4f);
  control->CurCameraBehaviourType(ENormal);
  host::Destroy(mix->cmds[1].point);
  Step();
  EXPECT_NEAR(control->radius, 20, 1e-4f);
}

}  // namespace
}  // namespace velmora
