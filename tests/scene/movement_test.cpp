#include <set>

#include "host/draw/camera.h"
#include "host/physics/physics.h"
#include "render/layer_def.h"
#include "scene/movement/entity_follow_transform.h"
#include "scene/movement/entity_move_to.h"
#include "scene/movement/entity_shake.h"
#include "scene/navigation/a_star_map.h"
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

TEST_F(MovementTest, TheSceneKnowsWaysThatEndBeforeTheirGoal) {
  const Vec3 start(5, 0, 5), corner(10, 0, 10), end(12, 0, 20);
  const auto way = [&](float dis) { return Scene().GetPath(start, end, wolf.Get(), dis); };
  EXPECT_THAT(way(0), ElementsAre(start, corner, end));
  ASSERT_EQ(way(3).size(), 3U);
  EXPECT_NEAR(glm::distance(way(3).back(), end), 3, 1e-3f);
  ASSERT_EQ(way(12).size(), 2U) << "before the corner";
  EXPECT_NEAR(glm::distance(way(12).back(), corner), 12 - glm::distance(corner, end), 1e-3f);
  EXPECT_THAT(way(30), IsEmpty()) << "he is near enough";

  // Beyond the edge of the ground he goes as far as there is some.
  constexpr std::string_view edge =
      R"({"vertices": [0,0,0, 49,0,0, 49,0,10, 0,0,10], "polygons": [{"corners": [0, 1, 2, 3]}]})";
  ASSERT_TRUE(Scene().DetourMgr().LoadNavMesh(AsBytes(edge)));
  const std::vector<Vec3> path = Scene().GetPath(start, {51, 30, 5}, wolf.Get());
  ASSERT_EQ(path.size(), 2U);
  EXPECT_NEAR(path.back().x, 49, 0.1f);
}

TEST_F(MovementTest, KeepsItsSpeedFrameForFrame) {
  wolf->MoveTo(Vec3(15, 0, 5), Reached());
  for (int frame = 1; frame <= 40; ++frame) {
    Step();
    ASSERT_EQ(wolf->Position(), Vec3(5 + 4 * frame / 32.f, 0, 5));
  }
  Step(1, 1);
  const float damped = 1 / 32.f + (1 - 1 / 32.f) * 0.2f;
  EXPECT_FLOAT_EQ(wolf->Position().x, 10 + 4 * damped) << "a jerk doesn't throw him ahead";

  // However long a frame is, he takes no corner too far, and not two in one frame.
  wolf->Position({5, 0, 5});
  wolf->MoveTo(Vec3(12, 0, 20), Reached());
  Step(1, 60);
  EXPECT_EQ(wolf->Position(), Vec3(10, 0, 10));
  Step(1, 60);
  EXPECT_EQ(wolf->Position(), Vec3(12, 0, 20));
  EXPECT_EQ(reached, 0);
  Step(1, 60);
  EXPECT_EQ(reached, 1);

  auto& walk = *wolf->GetComponent<EntityMoveTo>();
  walk.MoveStraightByTime({13, 0, 20}, 2, false, false);
  Step(100, 0.25f);
  EXPECT_TRUE(At({20, 0, 20})) << "past the end that he was given";
}

TEST_F(MovementTest, GoesOnWhenOthersMoveItALittle) {
  host::Camera::Main()->Self().Rotation(Quat(1, 0, 0, 0));
  wolf->Position({2, 0, 5});
  wolf->MoveTo(Vec3(18, 0, 5), Reached());
  for (int i = 0; i < 32 * 3; ++i) {
    if (i % 8 == 0) wolf->Position(wolf->Position() + Vec3(0, 0, i % 16 == 0 ? 0.05f : -0.05f));
    Step();
  }
  EXPECT_NEAR(wolf->Position().x, 14, 0.2f) << "the server has corrected it";
  for (int i = 0; i < 32 * 2; ++i) {
    wolf->Position(wolf->Position() + Vec3(2 / 32.f, 0, 0));
    wolf->MoveDir(-90);
    Step();
  }
  EXPECT_NEAR(wolf->Position().x, 10, 0.2f) << "it walks against a pull that is weaker";
}

TEST_F(MovementTest, ItsFeetMoveOnceItHasAModel) {
  const Ref<ActorEntity> late = NewActor("wolf.prefab");
  late->MoveStraight({0, 0, 30});
  ASSERT_TRUE(Load(*late));
  Step();
  EXPECT_TRUE(late->Animation()->Playing("wolf_paobu"));
  EXPECT_TRUE(late->IsMoving());
}

TEST_F(MovementTest, StaysOnItsFloor) {
  const auto add = [this](Vec3 place, Vec3 size) {
    const Ref<host::Node> floor = host::Node::Create("floor", Scene().Terrain());
    floor->Layer(LayerDef::Walk_Surface);
    floor->Position(place);
    floor->Add<host::BoxCollider>()->size = size;
  };
  add({8, 3.5f, 5}, {6, 1, 10});   // a bridge over his way
  add({14, 0.5f, 5}, {4, 1, 10});  // and a step
  wolf->MoveTo(Vec3(15, 0, 5), {});
  std::set<float> heights;
  for (int i = 0; i < 32 * 4; ++i) {
    Step();
    heights.insert(wolf->Position().y);
  }
  EXPECT_THAT(heights, ElementsAre(0, 1));
  EXPECT_EQ(wolf->Position(), Vec3(15, 1, 5));

  wolf->MoveTo(Vec3(6, 0, 5), {});
  Step(20);
  auto& jump = wolf->AddComponent<EntityShake>();
  jump.GravityMode = true;
  jump.InitialSpeed = 5;
  jump.Gravity = 10;
  jump.StartShake();
  Step(16);
  EXPECT_GT(wolf->Position().y, 1);
  Step(20);
  EXPECT_EQ(wolf->Position(), Vec3(8, 0, 5)) << "below the bridge, and not on it";
}

TEST_F(MovementTest, WithoutAWayItStays) {
  constexpr std::string_view islands = R"({
    "vertices": [0,0,0, 10,0,0, 10,0,10, 0,0,10, 30,0,0, 40,0,0, 40,0,10, 30,0,10],
    "polygons": [{"corners": [0, 1, 2, 3]}, {"corners": [4, 5, 6, 7]}]})";
  ASSERT_TRUE(Scene().DetourMgr().LoadNavMesh(AsBytes(islands)));
  wolf->MoveTo(Vec3(9, 0, 5), Reached());
  Step(8);
  EXPECT_THAT(wolf->MoveTo(Vec3(35, 0, 5), Reached()), IsEmpty());
  EXPECT_FALSE(wolf->IsMoving());
  EXPECT_TRUE(wolf->IsPlayingIdleAnimation());
  Step(8);
  EXPECT_EQ(wolf->Position(), Vec3(6, 0, 5));
  EXPECT_EQ(reached, 0);

  wolf->MoveTo(Vec3(300, 0, 300), Reached());
  EXPECT_FALSE(wolf->IsMoving()) << "there is no ground at all";
  for (const Vec3& nowhere : {Vec3(INFINITY, 0, 0), Vec3(NAN, 0, 5), Vec3(7, 0, NAN)}) {
    wolf->MoveStraight(nowhere, -1, false, false, Reached());
    wolf->MoveStraightByTime(nowhere, 0.1f, false, false, Reached());
    wolf->MoveTo(IActorEntity::PathPoints{{7, 0, 5}, nowhere}, Reached());
    EXPECT_FALSE(wolf->IsMoving());
  }
  wolf->MoveTo(IActorEntity::PathPoints(), Reached());
  Step(8);
  EXPECT_EQ(wolf->Position(), Vec3(6, 0, 5));
  EXPECT_EQ(reached, 1) << "a way without corners ends where it begins";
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
  EXPECT_EQ(reached, 1);
  Step();
  EXPECT_EQ(reached, 2);
  const std::function<void()> others[] = {[&] { wolf->StopMove(); }, [&] { wolf->MoveTo(Vec3(12, 0, 20)); },
                                          [&] { wolf->MoveDir(90); }};
  for (const auto& other : others) {
    wolf->MoveClose({5, 0, 5}, Reached(), 3);
    other();
    Step(2);
    EXPECT_EQ(reached, 2) << "taken back";
    wolf->StopMove();
    wolf->Position({5, 0, 4});
  }

  wolf->MoveTo(Vec3(12, 0, 20), Reached());
  wolf->StopMove();
  Step(3);
  EXPECT_FALSE(wolf->IsMoving());
  EXPECT_EQ(reached, 2);

  wolf->MoveTo(Vec3(12, 0, 20), Reached());
  wolf->OnUserStopMove([this] {
    wolf->OnUserStopMove({});
    wolf->MoveTo(Vec3(5, 0, 1), Reached());
  });
  wolf->StopMove();
  Step(64);
  EXPECT_EQ(wolf->Position(), Vec3(5, 0, 1)) << "an order given by who hears of the stop counts";
  EXPECT_EQ(reached, 3);
}

TEST_F(MovementTest, WhoHearsOfHisWalkMaySendHimOn) {
  std::vector<std::pair<int, float>> ends;  // of which order, and where
  const auto end = [&](int order) -> Delegate<void()> {
    return [&ends, order, this] { ends.emplace_back(order, wolf->Position().x); };
  };
  wolf->OnUserStopMove([&] {
    wolf->OnUserStopMove({});
    wolf->MoveTo(Vec3(9, 0, 5), end(2));
  });
  wolf->MoveTo(Vec3(7, 0, 5), end(1));
  Step(64);
  EXPECT_THAT(ends, ElementsAre(std::pair(1, 7.f), std::pair(2, 9.f)));

  ends.clear();
  wolf->OnUserMoveTo([&](Vec3, Vec3) {
    wolf->OnUserMoveTo({});
    wolf->MoveTo(Vec3(6, 0, 5), end(4));
  });
  wolf->MoveTo(Vec3(12, 0, 5), end(3));
  Step(64);
  EXPECT_THAT(ends, ElementsAre(std::pair(4, 6.f)));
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

  host::Camera::Main()->Self().Angles({90, 0, 0});
  wolf->Position({5, 0, 5});
  wolf->MoveDir(90);
  Step(16);
  EXPECT_TRUE(At({7, 0, 5}, 0.3f)) << "also when it looks straight down";
}

/// The stick is held, and he may walk into the end of the ground at x 20, or into another one.
class StickTest : public MovementTest {
 protected:
  StickTest() {
    host::Camera::Main()->Self().Rotation(Quat(1, 0, 0, 0));
    wolf->Position({18, 0, 5});
    wolf->OnUserStopMove([this] { ++stops; });
    wolf->OnCollision([this](const Ref<IEntity>&) { ++meetings; });
  }
  void Hold(float degree, int frames = 32) {
    for (int i = 0; i < frames; ++i) {
      wolf->MoveDir(degree);
      Step();
    }
  }
  std::vector<std::string> Orders() { return std::exchange(wolf->Animation()->orders, {}); }

  int stops = 0, meetings = 0;
};

TEST_F(StickTest, LeadsHimFromWhereHeIsNow) {
  const std::function<void()> moves[] = {
      [&] {
        wolf->StopMove();
        wolf->Position({2, 0, 5});
      },
      [&] {
        wolf->Position({2, 0, 5});
      },
      [&] {
        wolf->MoveStraightByTime({2, 0, 5}, 0.25f, true, true);
        Hold(90, 10);
      },
  };
  for (const auto& move : moves) {
    Hold(90, 32 * 4);
    ASSERT_TRUE(At({20, 0, 5}));
    move();
    Hold(90);
    EXPECT_TRUE(At({6, 0, 5}, 0.5f)) << wolf->Position().x;
  }
  wolf->MoveTo(Vec3(15, 0, 5), Reached());
  Step(32 * 3);
  ASSERT_EQ(reached, 1);
  for (const auto& [place, degree] : {std::pair(Vec3(0, 0, 3), -90.f), std::pair(Vec3(20, 0, 15), 90.f)}) {
    wolf->Position(place);
    Hold(degree, 4);
    EXPECT_EQ(wolf->Position(), place) << "beside a wall he stays there";
  }
}

TEST_F(StickTest, WalksOnTheSpotAgainstAWall) {
  Hold(90, 64);
  EXPECT_TRUE(At({20, 0, 5}));
  EXPECT_TRUE(wolf->IsMoving());
  EXPECT_EQ(stops, 1);
  EXPECT_THAT(Orders(), testing::Contains(testing::HasSubstr("wolf_paobu")));
  Hold(90);
  Hold(101);
  EXPECT_TRUE(At({20, 0, 5})) << "so near to where he went before there is no other way";
  EXPECT_THAT(Orders(), IsEmpty());
  wolf->StopMove();
  EXPECT_FALSE(wolf->IsMoving());
  EXPECT_THAT(Orders(), testing::Contains(testing::HasSubstr("wolf_jingjie")));
  EXPECT_EQ(stops, 1) << "he has stopped long ago";

  wolf->StopPlayMoveAni(false);
  Hold(90);
  EXPECT_FALSE(wolf->IsMoving());
  EXPECT_THAT(Orders(), IsEmpty());
  wolf->StopPlayMoveAni(true);
  Hold(90);
  constexpr std::string_view wider =
      R"({"vertices": [0,0,0, 40,0,0, 40,0,10, 0,0,10], "polygons": [{"corners": [0, 1, 2, 3]}]})";
  ASSERT_TRUE(Scene().DetourMgr().LoadNavMesh(AsBytes(wider)));
  Hold(90);
  EXPECT_GT(wolf->Position().x, 23) << "the wall is gone";

  wolf->Position({5, 0, 10});
  wolf->StopMove();
  Hold(90, 8);
  Hold(0, 8);
  EXPECT_LT(wolf->Position().x, 6.1f) << "a stick that turns into a wall ends the walk along it";
  EXPECT_EQ(stops, 3);
}

TEST_F(StickTest, SlidesAlongAWallToTheSideThatItPoints) {
  for (const float degree : {75.f, 85.f, 95.f, 105.f}) {
    wolf->Position({18, 0, 5});
    wolf->StopMove();
    Hold(degree);
    EXPECT_NEAR(wolf->Position().x, 20, 0.05f);
    EXPECT_GT(std::abs(wolf->Position().z - 5), 0.5f) << degree;
    EXPECT_EQ(wolf->Position().z > 5, degree < 90) << degree;
  }
}

TEST_F(StickTest, WalksOnTheSpotAgainstOthers) {
  const Ref<ActorEntity> other = NewActor("wolf.prefab");
  ASSERT_TRUE(Load(*other));
  for (const bool isClever : {true, false}) {
    SCOPED_TRACE(isClever);
    wolf->ClientDetour(isClever);
    wolf->Position({5, 0, 5});
    other->Position({7, 0, 5.2f});
    stops = meetings = 0;
    Hold(90);
    Orders();
    Hold(90);
    EXPECT_TRUE(At({6.45f, 0, 5}, 0.15f)) << wolf->Position().x;
    EXPECT_EQ(stops, 1);
    EXPECT_EQ(meetings, 1);
    EXPECT_THAT(Orders(), IsEmpty());
    other->Position({7, 0, 9});
    Hold(90);
    EXPECT_GT(wolf->Position().x, 10);
    wolf->StopMove();
  }
}

TEST_F(StickTest, FollowsWhoIsSlower) {
  constexpr std::string_view road =
      R"({"vertices": [0,0,0, 49,0,0, 49,0,10, 0,0,10], "polygons": [{"corners": [0, 1, 2, 3]}]})";
  ASSERT_TRUE(Scene().DetourMgr().LoadNavMesh(AsBytes(road)));
  const Ref<ActorEntity> other = NewActor("wolf.prefab");
  ASSERT_TRUE(Load(*other));
  for (const float speed : {0.5f, 2.f, 3.5f}) {
    SCOPED_TRACE(speed);
    wolf->Position({1, 0, 5});
    other->Position({2, 0, 5.2f});
    other->MoveSpeed(speed);
    other->MoveStraight({49, 0, 5.2f});
    Hold(90, 64);
    Orders();
    stops = meetings = 0;
    Hold(90, 32 * 8);
    EXPECT_LT(wolf->Position().x, other->Position().x);
    EXPECT_GT(wolf->Position().x, other->Position().x - 1.2f);
    EXPECT_THAT(Orders(), IsEmpty()) << "his feet go on";
    EXPECT_EQ(meetings, 0) << "the same one is no news";
    EXPECT_LE(stops, 8 * 4);
    wolf->StopMove();
  }
}

TEST_F(StickTest, LeadsBackOntoTheGroundButNeverBackwards) {
  for (const Vec3& place : {Vec3(20.01f, 0, 5), Vec3(21, 0, 5)}) {
    for (const float degree : {-90.f, -45.f, 0.f, 180.f}) {
      wolf->Position(place);
      Hold(degree, 16);
      const Vec3 way = wolf->Position() - place;
      EXPECT_GT(glm::dot(way, AngleAxis(degree, {0, 1, 0}) * Vec3(0, 0, 1)), 1) << place.x << " " << degree;
    }
    wolf->Position(place);
    Hold(90, 16);
    EXPECT_EQ(wolf->Position(), place);
  }
  EXPECT_TRUE(Scene().IsPositionWalkable(nullptr, {15, 0, 5}));
  wolf->SetMoveFlags(0);
  EXPECT_FALSE(Scene().IsPositionWalkable(wolf.Get(), {15, 0, 5})) << "he has lost his legs";
  wolf->ResetMoveFlags();

  EXPECT_FALSE(Scene().DetourMgr().LoadNavMesh(AsBytes("{}")));
  wolf->Position({15, 0, 5});
  Hold(90);
  EXPECT_EQ(wolf->Position(), Vec3(15, 0, 5)) << "without ground he stays";
}

TEST_F(MovementTest, WalksOnTiledGround) {
  // 6 by 6 cells of 5 units, with a wall from the south to the middle.
  ByteWriter tile;
  tile.Number<int32_t>(6).Number<int32_t>(6).Number(5.f);
  for (int i = 0; i < 36; ++i) tile.Number<uint8_t>(i % 6 == 3 && i / 6 >= 3).Number(0.f);
  Scene().DetourMgr().LoadAStar(std::vector<AStarTile>{{4, 0, tile.Take()}});
  Scene().AddObstacle({10, 0, 20}, 8);
  EXPECT_FALSE(Scene().IsPositionWalkable(wolf.Get(), {5, 0, 25}));
  Scene().AddObstacle({10, 0, 20}, 1, 1);
  EXPECT_TRUE(Scene().IsPositionWalkable(wolf.Get(), {5, 0, 25})) << "it takes the new size";
  Scene().RemoveObstacle({10, 0, 20});

  wolf->MoveTo(Vec3(25, 0, 5), Reached());
  float north = 0;
  for (int i = 0; i < 32 * 9; ++i) {
    Step();
    const Vec3 place = wolf->Position();
    ASSERT_FALSE(place.x > 15 && place.x < 20 && place.z < 15) << "through the wall";
    north = std::max(north, place.z);
  }
  EXPECT_EQ(reached, 1);
  EXPECT_TRUE(At({25, 0, 5}));
  EXPECT_LT(north, 16);

  host::Camera::Main()->Self().Rotation(Quat(1, 0, 0, 0));
  for (int i = 0; i < 64; ++i) {
    wolf->MoveDir(-90);
    Step();
  }
  EXPECT_NEAR(wolf->Position().x, 20, 0.05f) << "up to the wall";
  for (int i = 0; i < 32 * 8; ++i) {
    const Vec3 before = wolf->Position();
    wolf->MoveDir(static_cast<float>(i / 32 * 45 + i % 3));
    Step();
    ASSERT_LT(glm::distance(wolf->Position(), before), 0.2f) << "along walls he doesn't jump";
  }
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

TEST_F(MovementTest, PassesWhoStandsExactlyAheadAndWhatHeCarries) {
  const Ref<ActorEntity> other = NewActor("wolf.prefab");
  ASSERT_TRUE(Load(*other));
  other->Position({10, 0, 5});
  for (int i = 0; i < 24; ++i) {
    const Vec3 way = AngleAxis(static_cast<float>(i) * 15, {0, 1, 0}) * Vec3(0, 0, 2);
    wolf->Position(other->Position() - way);
    wolf->MoveStraight(other->Position(), -1, false, false, Reached());
    Step(20);
    EXPECT_EQ(reached, i + 1) << i * 15 << " degrees";
  }
  Scene().DelEntity(other.As<IEntity>());

  const Ref<ActorEntity> hand = wolf->AddActorAttach("wolf.prefab", "mouth").As<ActorEntity>();
  ASSERT_TRUE(Load(*hand));
  hand->LocalPosition({0.15f, 0, 0.3f});
  const Ref<ActorEntity> sword = hand->AddActorAttach("arrow.prefab", "mouth").As<ActorEntity>();
  ASSERT_TRUE(Load(*sword));
  wolf->Position({5, 0, 5});
  wolf->MoveTo(Vec3(9, 0, 5), Reached());
  Step(40);
  EXPECT_EQ(reached, 25);
}

TEST_F(MovementTest, VanishesOnItsWay) {
  wolf->MoveTo(Vec3(12, 0, 20), [this] { Scene().DelEntity(wolf.As<IEntity>()); });
  Step(32 * 6);
  EXPECT_FALSE(wolf);
  const Ref<ActorEntity> late = NewActor("wolf.prefab");
  late->MoveTo(Vec3(12, 0, 20), Reached());
  Scene().leaveScene();
  Step(10);
  EXPECT_TRUE(late->IsMoving());

  // Destroyed by those who hear of his walk.
  late->OnUserMoveTo([&](Vec3, Vec3) { late->Destroy(); });
  EXPECT_THROW(late->MoveTo(Vec3(12, 0, 20), {}), Missing);
  const Ref<ActorEntity> last = NewActor("wolf.prefab"), other = NewActor("wolf.prefab");
  ASSERT_TRUE(Load(*other));
  other->Position({0.2f, 0, 0.2f});
  last->OnCollision([&](const Ref<IEntity>&) { Scene().DelEntity(last.As<IEntity>()); });
  last->MoveStraight({5, 0, 0});
  Step();
  EXPECT_FALSE(last);
}

TEST_F(MovementTest, TimedMovesEndByTheClock) {
  wolf->MoveStraightByTime({9, 0, 5}, 1, false, false, Reached());
  Step(1, 0.25f);
  Step(2, 0.25f);
  EXPECT_TRUE(At({7, 0, 5}));
  Step(3, 0.25f);
  EXPECT_TRUE(At({9, 0, 5}));
  EXPECT_EQ(reached, 1);
  wolf->MoveStraightByTime({5, 0, 5}, 0, false, false, Reached());
  Step(2);
  EXPECT_EQ(wolf->Position(), Vec3(5, 0, 5)) << "without time he is there at once";
  EXPECT_EQ(reached, 2);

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
