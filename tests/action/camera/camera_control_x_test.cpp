#include "action/camera/camera_control_x.h"

#include "host/device/device.h"
#include "host/draw/camera.h"
#include "support/host_test.h"

namespace velmora {
namespace {

using host::Node;

class OrbitCameraTest : public HostTest {
 protected:
  using enum Engine::ETransitionType;

  void ExpectPlace(Vec3 place) const {
    EXPECT_LT(glm::distance(camera->Position(), place), 1e-3f)
        << camera->Position().x << " " << camera->Position().y << " " << camera->Position().z;
  }

  Ref<Node> target = Node::Create("hero"), camera = Node::Create("camera");
  Ref<CameraControlX> control = camera->Add<CameraControlX>();
};

TEST_F(OrbitCameraTest, ItOrbitsItsTarget) {
  Step();
  ExpectPlace({});
  control->mTargetOffset = {0, 1, 0};
  control->SetTarget(target);
  Step();
  ExpectPlace({0, 1, -10});
  control->SetHoriAngle(90);
  control->SetDistance(20, 0, ESoon);
  Step();
  ExpectPlace({-20, 1, 0});
  control->SetVertAngle(90);
  Step();
  ExpectPlace({0, 21, 0});

  control->mFollowTime = 0.5f;
  target->Position({10, 0, 0});
  Step(16);
  ExpectPlace({10 - 30 * std::exp(-2.f), 21, 0});
  control->m_manualCameraType = ECameraControlType::OnlyFocusTarget;
  const Vec3 place = camera->Position();
  Step(200);
  EXPECT_EQ(camera->Position(), place);
  EXPECT_TRUE(Near(camera->Forward(), Normalized(Vec3(10, 1, 0) - place)));
}

TEST_F(OrbitCameraTest, ValuesChangeEvenlySmoothlyOrNot) {
  control->SetTarget(target);
  control->SetHoriAngle(90, 1, ELerp);
  control->SetFov(40, 1, ESoon);
  control->SetDistance(20, 0.5f, ESmooth);
  Step(16);
  EXPECT_FLOAT_EQ(control->mHoriAngle, 45);
  EXPECT_EQ(control->mFov, 0);
  EXPECT_NEAR(control->mDistance, 20 - 30 * std::exp(-2.f), 1e-3f);
  Step(1, 0.375f);
  EXPECT_FLOAT_EQ(control->mHoriAngle, 78.75f);
  Step(1, 0.25f);  // past its time
  EXPECT_FLOAT_EQ(control->mHoriAngle, 78.75f);
  Step(100);
  EXPECT_NEAR(control->mDistance, 20, 1e-3f);
}

TEST_F(OrbitCameraTest, AxesCanBeFrozen) {
  control->SetTarget(target);
  Step();
  struct Row {
    FrozenAxes axes;
    Vec3 moved;
  };
  for (const auto& [axes, moved] :
       {Row{FrozenAxes::NONE, {1, 1, 1}}, Row{FrozenAxes::X, {0, 1, 1}}, Row{FrozenAxes::Y, {1, 0, 1}},
        Row{FrozenAxes::Z, {1, 1, 0}}, Row{FrozenAxes::XY, {0, 0, 1}}, Row{FrozenAxes::XZ, {0, 1, 0}},
        Row{FrozenAxes::YZ, {1, 0, 0}}, Row{FrozenAxes::XYZ, {0, 0, 0}}}) {
    control->FrozenCamera(FrozenAxes::NONE);
    target->Position({});
    Step();
    control->FrozenCamera(axes);
    target->Position({1, 1, 1});
    Step();
    ExpectPlace(Vec3(0, 0, -10) + moved);
  }
}

TEST_F(OrbitCameraTest, EveryScreenShowsTheSameBreadth) {
  struct Row {
    int width, height;
    float distance;
  };
  for (const auto& [width, height, distance] :
       {Row{1920, 1080, 10}, Row{2048, 1024, 8.888889f}, Row{1024, 768, 13.333332f}}) {
    host::Screen().Resolution(width, height, true);
    const Ref<Node> other = Node::Create("camera");
    const Ref<CameraControlX> fresh = other->Add<CameraControlX>();
    fresh->SetTarget(target);
    fresh->ApplyCameraDistanceOffset();  // before its start
    Step();
    EXPECT_FLOAT_EQ(other->Position().z, -distance);
  }
}

TEST_F(OrbitCameraTest, ItRevertsToAnotherPlace) {
  const Ref<host::Camera> eye = camera->Add<host::Camera>();
  control->SetTarget(target);
  Step();
  const auto revert = [&] {
    camera->Position({8, 0, 0});
    control->SetRevert({}, Euler({0, 0, 0}), 40, Euler({0, 90, 0}), 60, 1);
  };
  revert();
  Step(16);
  ExpectPlace({4, 0, 0});
  EXPECT_NEAR(camera->Angles().y, 45, 1e-3f);
  EXPECT_FLOAT_EQ(eye->Fov(), 50);
  Step(1, 0.75f);  // farther than there is to go
  ExpectPlace({});
  EXPECT_FLOAT_EQ(eye->Fov(), 40);
  Step();
  ExpectPlace({0, 0, -10});

  revert();
  Step(4);
  control->Enabled(false);
  control->Enabled(true);
  Step();
  ExpectPlace({0, 0, -10});
}

}  // namespace
}  // namespace velmora
