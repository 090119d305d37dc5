#include "action/camera/camera_transition_area.h"

#include "action/camera/camera_x.h"
#include "action/camera/types.h"
#include "engine/root/engine_delegate_core.h"
#include "host/scene/levels.h"
#include "support/scene_test.h"

namespace velmora {
namespace {

/// A road along x. Between -5 and 5 the camera looks from 10 away, else from 5; who has passed 50 to the right is seen
/// from 20 away, who has passed 80 to the left from 30.
constexpr const char* road = R"({"name": "terrain", "children": [
  {"name": "Main Camera", "tag": "MainCamera", "components": [{"$type": "Camera"}, {"$type": "CameraControl"}]},
  {"name": "inn", "position": [0, 9, 0], "components": [
    {"$type": "CameraTransitionArea", "radius": 5, "trsRadiusValue": 10, "trsYValue": 5, "smooth": false}]},
  {"name": "gate", "position": [50, 0, 0], "components": [
    {"$type": "CameraTransitionArea", "etype": 1, "edir": 1, "radius": 5, "trsRadiusValue": 20, "trsYValue": 5}]},
  {"name": "bridge", "position": [80, 0, 0], "components": [
    {"$type": "CameraTransitionArea", "etype": 1, "edir": 0, "radius": 5, "trsRadiusValue": 30, "trsYValue": 5,
     "trsAngleValue": 1.5707964}]}]})";

class TransitionAreaTest : public SceneTest {
 protected:
  void Enter(bool areasCount, float heroAt) {
    EngineDelegateCore::NeedCameraTransitionArea = areasCount;
    DescribeCamera();
    host::AddLevel("road", [] { host::Build(road); });
    host::Scenes().Load("road", host::LoadMode::Single);
    Step(2);
    hero = NewEntity("wolf.prefab");
    hero->Position({heroAt, 0, 0});
    EXPECT_TRUE(Load(*hero));
    Scene().SetHero(hero);
    Step(40);
  }
  /// How far away the camera is after the hero has come there.
  float RadiusAt(float x) {
    hero->Position({x, 0, 0});
    Step(4);
    return Root::Camera()->Radius();
  }

  Ref<Entity> hero;
};

TEST_F(TransitionAreaTest, TheCameraChangesWhereTheHeroWalks) {
  Enter(true, -20);
  EXPECT_EQ(Root::Camera()->Radius(), 10) << "he is on the left of the inn, the nearest that counts from there";
  Root::Camera()->Radius(5);
  EXPECT_EQ(RadiusAt(-5), 5);
  EXPECT_EQ(RadiusAt(-4), 10);
  EXPECT_FALSE(Root::Camera()->IsSmooth());
  EXPECT_EQ(RadiusAt(5), 5);
  EXPECT_TRUE(Root::Camera()->IsSmooth());

  EXPECT_EQ(RadiusAt(48), 20);
  EXPECT_EQ(RadiusAt(60), 20) << "he is past the gate";
  Root::Camera()->Radius(7);
  EXPECT_EQ(RadiusAt(52), 7) << "the way back doesn't count";
  EXPECT_EQ(RadiusAt(40), 7);

  CameraTransitionArea::GlobalEnable = false;
  EXPECT_EQ(RadiusAt(0), 7);
  CameraTransitionArea::GlobalEnable = true;
  EXPECT_EQ(RadiusAt(0), 10);
}

TEST_F(TransitionAreaTest, ANewHeroIsSeenAsIfHeHadWalkedThere) {
  Enter(true, 75);
  EXPECT_EQ(Root::Camera()->Radius(), 30);
  EXPECT_NEAR(Root::Camera()->Angle(), 1.5707964f, 1e-4f);
  CameraTransitionArea::ResetCameraParam({90, 0, 0}, 0);
  Step();
  EXPECT_EQ(Root::Camera()->Radius(), 20);
}

TEST_F(TransitionAreaTest, AreasWaitUntilTheGameUsesThem) {
  Enter(false, 75);
  EXPECT_EQ(Root::Camera()->Radius(), 5);
  EXPECT_EQ(RadiusAt(0), 5);
}

}  // namespace
}  // namespace velmora
