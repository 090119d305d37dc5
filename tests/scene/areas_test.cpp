#include "scene/area/trigger_area.h"

#include <gmock/gmock.h>

#include "engine/root/engine_delegate_core.h"
#include "host/draw/camera.h"
#include "host/physics/physics.h"
#include "host/tree/node.h"
#include "scene/area/scene_culling_group.h"
#include "support/host_test.h"

namespace velmora {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class TriggerAreaTest : public HostTest {
 protected:
  TriggerAreaTest() {
    EngineDelegateCore::GetHeroPos = [this] { return hero; };
    area->Self().Position({10, 0, 0});
    area->Self().Angles({0, 90, 0});  // its z runs along x
    area->Param = "gate";
    area->EnterAction = [this](const std::string& param) { heard.push_back("enter " + param); };
    area->LeaveAction = [this](const std::string& param) { heard.push_back("leave " + param); };
  }
  std::vector<std::string> At(Vec3 place) {
    hero = place;
    Step();
    return std::exchange(heard, {});
  }
  Ref<TriggerArea> area = host::Node::Create("area")->Add<TriggerArea>();
  Vec3 hero;
  std::vector<std::string> heard;
};

TEST_F(TriggerAreaTest, TellsWhenTheHeroComesAndGoes) {
  area->mSize = {3, 0};
  EXPECT_THAT(At({0, 0, 0}), ElementsAre("leave gate")) << "the first frame says where he is";
  EXPECT_THAT(At({1, 0, 0}), IsEmpty());
  EXPECT_THAT(At({13, 50, 0}), ElementsAre("enter gate"));
  EXPECT_THAT(At({12, 0, 0}), IsEmpty());
  EXPECT_THAT(At({13.1f, 0, 0}), ElementsAre("leave gate"));
}

TEST_F(TriggerAreaTest, KnowsItsShapes) {
  using Shape = TriggerArea::ShapeType;
  const std::vector<Vec2> corner = {{0, 0}, {4, 0}, {4, 2}, {2, 2}, {2, 4}, {0, 4}};
  const struct {
    Shape shape;
    Vec2 size;
    Vec3 place;  // x and z of the area's own space
    bool inside;
  } cases[] = {{Shape::Circle, {3, 0}, {0, 9, 3}, true},         {Shape::Rectangle, {2, 6}, {1, 0, 3}, true},
               {Shape::Rectangle, {2, 6}, {1.1f, 0, 0}, false},  {Shape::Fanshaped, {3, 90}, {1, 0, 1.1f}, true},
               {Shape::Fanshaped, {3, 90}, {1.1f, 0, 1}, false}, {Shape::Fanshaped, {3, 90}, {0, 0, 3.01f}, false},
               {Shape::Fanshaped, {3, 90}, {0, 1, 0}, false},    {Shape::Polygon, {}, {1, 0, 3}, true},
               {Shape::Polygon, {}, {3, 0, 3}, false},           {Shape::Polygon, {}, {4, 0, 2}, true},
               {static_cast<Shape>(9), {3, 3}, {}, false}};
  area->polygonPoints = corner;
  for (const auto& c : cases) {
    area->mShapeType = c.shape;
    area->mSize = c.size;
    EXPECT_EQ(area->InArea(area->Self().PointToWorld(c.place)), c.inside)
        << static_cast<int>(c.shape) << " " << c.place.x;
  }
}

/// Two units, one before the camera and one behind it.
class CullingTest : public HostTest {
 protected:
  CullingTest() {
    camera->Self().Tag("MainCamera");
    group->cullingObjs = {Unit({0, 0, 10}), {}, Unit({0, 0, -10})};
  }
  static Ref<CullingUnit> Unit(Vec3 place) {
    const Ref<CullingUnit> unit = host::Node::Create("unit")->Add<CullingUnit>();
    unit->sphere = host::Node::Create("sphere")->Add<host::SphereCollider>();
    unit->sphere->Self().Position(place);
    unit->cullObjs = {host::Node::Create("tree"), {}};
    return unit;
  }
  /// A letter for each that is there.
  std::string Seen() const {
    std::string seen;
    for (const int i : {0, 2}) {
      const CullingUnit& unit = *group->cullingObjs[static_cast<size_t>(i)];
      EXPECT_EQ(unit.cullObjs[0]->Active(), unit.sphere->Self().Active());
      seen += unit.cullObjs[0]->Active() ? 'x' : '-';
    }
    return seen;
  }
  Ref<host::Camera> camera = host::Node::Create("camera")->Add<host::Camera>();
  Ref<SceneCullingGroup> group = host::Node::Create("units")->Add<SceneCullingGroup>();
};

TEST_F(CullingTest, UnitsFollowTheCamerasView) {
  Step(8);
  EXPECT_EQ(Seen(), "xx") << "it begins after a while";
  Step(16);
  EXPECT_EQ(Seen(), "x-");
  camera->Self().LookAt({0, 0, -10});
  Step();
  EXPECT_EQ(Seen(), "-x");

  const Ref<host::Camera> other = host::Node::Create("other")->Add<host::Camera>();
  camera->Self().Tag("");
  other->Self().Tag("MainCamera");
  Step();
  EXPECT_EQ(Seen(), "-x");
  group->RefreshCamera();
  Step();
  EXPECT_EQ(Seen(), "x-");
  host::Destroy(other);
  host::Destroy(group->cullingObjs[0]->cullObjs[0]);
  group->Dispose();
  Step();
}

TEST_F(CullingTest, GamesMayDoWithoutThem) {
  EngineDelegateCore::UseSceneCulling = false;
  Step(32);
  EXPECT_EQ(Seen(), "xx");
  EngineDelegateCore::UseSceneCulling = true;
  group->ReStart();
  EXPECT_EQ(Seen(), "x-");
}

}  // namespace
}  // namespace velmora
