#include "core/hub.h"
#include "host/draw/camera.h"
#include "scene/movement/entity_follow_transform.h"
#include "scene/movement/entity_shake.h"
#include "scene/navigation/detour_mgr.h"
#include "support/scene_test.h"

namespace velmora {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// A wolf in the village, where one can walk around the corner of a house.
class MovementTest : public SceneTest {
 protected:
  MovementTest() {
    EXPECT_TRUE(EnterLevel("village"));
    constexpr std::string_view ground = R"({
      "vertices": [0,0,0, 10,0,0, 20,0,0, 0,0,10, 10,0,10, 20,0,10, 10,0,20, 20,0,20],
      "polygons": [{"corners": [0, 1, 4, 3]}, {"corners": [1, 2, 5, 4]}, {"corners": [4, 5, 7, 6]}]})";
    EXPECT_TRUE(Scene().DetourMgr().LoadNavMesh(AsBytes(ground)));
    wolf = NewActor("wolf.prefab");
    EXPECT_TRUE(Load(*wolf));
    wolf->ClientDetour(true);
    wolf->MoveSpeed(4);
    wolf->Position({5, 0, 5});
  }
  Delegate<void()> Reached() {
    return [this] { ++reached; };
  }
  bool At(Vec3 place, float within = 0.01f) const { return glm::distance(wolf->Position(), place) < within; }

  Ref<ActorEntity> wolf;
  int reached = 0;
};

TEST_F(MovementTest, WalksAroundTheCorner) {
  const auto path = wolf->MoveTo(Vec3(12, 0, 20), Reached());
  EXPECT_THAT(path, ElementsAre(Vec3(5, 0, 5), Vec3(10, 0, 10), Vec3(12, 0, 20)));
  Step(32);
  EXPECT_TRUE(wolf->IsPathfinding());
  EXPECT_TRUE(At(Vec3(5, 0, 5) + Normalized(Vec3(1, 0, 1)) * 4.f, 0.3f)) << "four units in a second";
  EXPECT_GT(glm::dot(wolf->Orientation(), Normalized(Vec3(1, 0, 1))), 0.999f);
  Step(32 * 5);
  EXPECT_FALSE(wolf->IsMoving());
  EXPECT_TRUE(At({12, 0, 20}));
  EXPECT_EQ(reached, 1);
}

TEST_F(MovementTest, AnotherOrderEndsTheFirst) {
  wolf->MoveTo(Vec3(12, 0, 20), Reached());
  Step(10);
  wolf->MoveClose({5, 0, 5}, Reached(), 1);
  Step(32);
  EXPECT_EQ(reached, 1);
  EXPECT_NEAR(glm::distance(wolf->Position(), {5, 0, 5}), 1, 0.05f);

  wolf->MoveClose({5, 0, 5}, Reached(), 3);
  EXPECT_FALSE(wolf->IsMoving()) << "he is there already";
  Step(3);
  EXPECT_EQ(reached, 1) << "told by the client's next frame";
  Game::Events::Common::NextFrameExecute.Act()();
  EXPECT_EQ(reached, 2);

  wolf->MoveTo(Vec3(12, 0, 20), Reached());
  wolf->StopMove();
  Step(3);
  EXPECT_FALSE(wolf->IsMoving());
  EXPECT_EQ(reached, 2);
}

TEST_F(MovementTest, FollowsTheStickAsFarAsTheGroundGoes) {
  host::Camera::Main()->Self().Rotation(Quat(1, 0, 0, 0));
  wolf->MoveDir(90);  // along x
  Step(32);
  EXPECT_TRUE(At({9, 0, 5}, 0.3f));
  wolf->MoveDir(95);
  Step(32);
  EXPECT_TRUE(At({13, 0, 5}, 0.3f)) << "such a small turn is none";
  Step(32 * 3);
  EXPECT_TRUE(At({20, 0, 5}, 0.05f));
  wolf->MoveDir(0);
  Step(16);
  EXPECT_GT(wolf->Position().z, 6);
}

TEST_F(MovementTest, StopsAtOthers) {
  const Ref<ActorEntity> other = NewActor("wolf.prefab");
  ASSERT_TRUE(Load(*other));
  other->Position({9, 0, 5.2f});
  Ref<IEntity> met;
  wolf->OnCollision([&](const Ref<IEntity>& one) { met = one; });
  wolf->MoveTo(Vec3(15, 0, 5), Reached());
  Step(64);
  EXPECT_EQ(met.As<ActorEntity>(), other);
  EXPECT_FALSE(wolf->IsMoving());
  EXPECT_LT(wolf->Position().x, 9);
  EXPECT_EQ(reached, 0);

  other->IgnorePathFindingCollision(true);
  wolf->MoveTo(Vec3(15, 0, 5), Reached());
  Step(64);
  EXPECT_EQ(reached, 1);
}

TEST_F(MovementTest, VanishesOnItsWay) {
  wolf->MoveTo(Vec3(12, 0, 20), [this] { Scene().DelEntity(wolf.As<IEntity>()); });
  Step(32 * 6);
  EXPECT_FALSE(wolf);
  const Ref<ActorEntity> late = NewActor("wolf.prefab");
  late->MoveTo(Vec3(12, 0, 20), Reached());
  Scene().leaveScene();
  Step(10);
}

TEST_F(MovementTest, TimedMovesEndByTheClock) {
  wolf->MoveStraightByTime({9, 0, 5}, 1, false, false, Reached());
  Step(1, 0.25f);
  Step(2, 0.25f);
  EXPECT_TRUE(At({7, 0, 5}));
  Step(3, 0.25f);
  EXPECT_TRUE(At({9, 0, 5}));
  EXPECT_EQ(reached, 1);

  wolf->RotateSmooth(true);
  wolf->Rotation(Quat(1, 0, 0, 0));
  wolf->StartSmoothRotation(Euler({0, 90, 0}), 1);
  Step(1, 0.25f);
  EXPECT_NEAR(EulerAngles(wolf->Rotation()).y, 45, 0.1f) << "one second is half a turn";
  Step(1, 0.25f);
  EXPECT_FALSE(wolf->IsRotateSmoothing());
}

TEST_F(MovementTest, ShakesAndFollows) {
  auto& shake = wolf->AddComponent<EntityShake>();
  shake.GravityMode = true;
  shake.InitialSpeed = 5;
  shake.Gravity = 10;
  shake.StartShake();
  Step(16);
  EXPECT_NEAR(wolf->Position().y, 1.25f, 0.05f);
  Step(32);
  EXPECT_EQ(wolf->Position().y, 0);
  EXPECT_FALSE(wolf->GetComponent<EntityShake>());

  auto& follow = wolf->AddComponent<EntityFollowTransform>();
  follow.MaxTime = 1;
  follow.Target = host::Node::Create("cart");
  follow.Target->Position({1, 2, 3});
  Step(2);
  EXPECT_EQ(wolf->Position(), Vec3(1, 2, 3));
  host::Destroy(follow.Target);
  Step(40);
  EXPECT_FALSE(wolf->GetComponent<EntityFollowTransform>());
}

}  // namespace
}  // namespace velmora
