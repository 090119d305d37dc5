#include <random>

#include "host/app/time.h"
#include "host/draw/camera.h"
#include "scene/movement/entity_move_to_direct.h"
#include "scene/navigation/a_star_data.h"
#include "scene/navigation/detour_mgr.h"
#include "support/scene_test.h"

namespace velmora {
namespace {

constexpr float cell = 1.5f;
/// The same ground for both kinds of levels, north on top: "#" is a wall.
constexpr std::array<std::string_view, 20> yard = {
    "....................",  // z 28.5 to 30
    "....................",  //
    "..####....####......",  //
    "..#..........#......",  //
    "..#..........#...#..",  //
    "..#.....#....#..##..",  //
    "...............##...",  //
    "....................",  //
    ".....####...........",  //
    "........#......#....",  //
    "........#.....###...",  //
    "..#.....#......#....",  //
    ".##.................",  //
    "..#.......#.#.#.....",  //
    "....................",  //
    "....#...............",  //
    "....##......######..",  //
    ".....##..........#..",  //
    "......#..........#..",  //
    "....................",
};
constexpr int side = static_cast<int>(yard.size());

bool IsFree(int column, int row) {
  const auto inside = [](int i) { return i >= 0 && i < side; };
  return inside(column) && inside(row) && yard[static_cast<size_t>(row)][static_cast<size_t>(column)] != '#';
}

/// There is ground, at most so far away.
bool IsGround(Vec3 place, float away) {
  for (const float x : {-away, away}) {
    for (const float z : {-away, away}) {
      const auto at = [](float along) { return static_cast<int>(std::floor(along / cell)); };
      if (IsFree(at(place.x + x), at(cell * side - place.z - z))) return true;
    }
  }
  return false;
}

std::string Mesh() {
  std::string vertices, polygons;
  for (int row = 0; row <= side; ++row) {
    for (int column = 0; column <= side; ++column) {
      const float x = cell * static_cast<float>(column), z = cell * static_cast<float>(side - row);
      vertices += (vertices.empty() ? "" : ",") + std::to_string(x) + ",0," + std::to_string(z);
    }
  }
  for (int row = 0; row < side; ++row) {
    for (int column = 0; column < side; ++column) {
      if (!IsFree(column, row)) continue;
      const int corner = row * (side + 1) + column;
      polygons += polygons.empty() ? "" : ",";
      polygons += R"({"corners": [)" + std::to_string(corner) + "," + std::to_string(corner + 1) + "," +
                  std::to_string(corner + side + 2) + "," + std::to_string(corner + side + 1) + "]}";
    }
  }
  return R"({"vertices": [)" + vertices + R"(], "polygons": [)" + polygons + "]}";
}

Bytes Tile() {
  ByteWriter tile;
  tile.Number<int32_t>(side).Number<int32_t>(side).Number(cell);
  for (int row = 0; row < side; ++row) {
    for (int column = 0; column < side; ++column) tile.Number<uint8_t>(!IsFree(column, row)).Number(0.f);
  }
  return tile.Take();
}

/// A hero with a sword before him, among others of whom half are slower, ordered about at random.
class HeroTest : public SceneTest, public testing::WithParamInterface<bool> {
 protected:
  static constexpr float speed = 5;
  static constexpr float slack = 0.02f;  // he may be a hundredth beside his way, and his way as far beside the ground

  HeroTest() {
    EXPECT_TRUE(EnterLevel("village"));
    host::Camera::Main()->Self().Rotation(Quat(1, 0, 0, 0));
    if (GetParam()) {
      Scene().DetourMgr().LoadAStar(std::vector<AStarTile>{{4, 0, Tile()}});
    } else {
      EXPECT_TRUE(Scene().DetourMgr().LoadNavMesh(AsBytes(Mesh())));
    }
    for (int i = 0; i < 8; ++i) {
      people.push_back(Enter());
      if (i % 2 == 0) people[i]->MoveSpeed(speed / 2);
    }
    hero = Enter();
    TakeSword();
    mount = Enter();
    walker = hero;
    for (const Ref<ActorEntity>& one : {hero, mount}) {
      one->OnUserMoveTo([this](Vec3, Vec3) { walks = true; });
      one->OnUserStopMove([this] { EXPECT_TRUE(std::exchange(walks, false)) << "a second end, or one of nothing"; });
      one->OnCollision([this](const Ref<IEntity>&) { order = 0; });
    }
  }

  Ref<ActorEntity> Enter() {
    const Ref<ActorEntity> actor = NewActor("wolf.prefab");
    EXPECT_TRUE(Load(*actor));
    actor->ClientDetour(true);
    actor->MoveSpeed(speed);
    actor->Position(Somewhere());
    return actor;
  }

  void TakeSword() {
    const Ref<IActorEntity> sword = hero->AddActorAttach("arrow.prefab", "mouth");
    sword->OnLoadResource([sword] { sword->LocalPosition({0.15f, 0, 0.3f}); });
    sword->Load();
  }

  int Below(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
  Vec3 Somewhere() {
    for (;;) {
      const int column = Below(side), row = Below(side);
      if (!IsFree(column, row)) continue;
      return {(static_cast<float>(column) + 0.5f) * cell, 0, (static_cast<float>(side - row) - 0.5f) * cell};
    }
  }
  /// As far as one gets from the walker in some direction.
  Vec3 Ahead(float degree, float distance) {
    Vec3 hit;
    const Vec3 place = walker->Position();
    Scene().GetRaycast(walker.Get(), place, place + AngleAxis(degree, {0, 1, 0}) * Vec3(0, 0, distance), hit);
    return hit;
  }

  /// The callback of a new order: comes once, unless another order has come.
  Delegate<void()> NewOrder() {
    order = ++orders;
    return [this, mine = order] { EXPECT_EQ(std::exchange(order, 0), mine) << "not asked for any more"; };
  }

  void OrderAbout() {
    const int what = Below(12);
    if (what < 5) isSteered = false;  // the rest may happen while the stick is held
    switch (what) {
      case 0:
        order = 0;
        return hero->StopMove();
      case 1:
        hero->MoveTo(Somewhere(), NewOrder());
        return;
      case 2:
        hero->MoveClose(Somewhere(), NewOrder(), static_cast<float>(Below(4)));
        return;
      case 3:
        return hero->MoveTo(Scene().GetPath(walker->Position(), Somewhere(), walker.Get()), NewOrder());
      case 4:
        return hero->MoveStraight(Ahead(static_cast<float>(Below(360)), 4), -1, false, Below(2) == 0, NewOrder());
      case 5:  // revived elsewhere, in the middle of whatever he does
        hasJumped = true;
        return walker->Position(Somewhere());
      case 6:
        return walker->MoveStraightByTime(Ahead(static_cast<float>(Below(360)), 3), 0.25f, true, true);
      case 7:
        if (walker == hero) {
          mount->AddActorAttach(hero.As<IActorEntity>(), "tail");
        } else {
          mount->DeAttach(hero.As<IActorEntity>());
          hero->Position(mount->Position());
        }
        hasJumped = true;
        walker = walker == hero ? mount : hero;
        return;
      case 8:
        pull = 0.02f * static_cast<float>(Below(4));
        pullDegree = static_cast<float>(Below(360));
        return;
      case 9:
        if (walker != hero) return;  // he would fall
        hero->OnLoadResource([this] { TakeSword(); });
        return hero->Reload();
      default:
        isSteered = true;
        order = 0;
        degree = static_cast<float>(Below(360));
    }
  }

  /// The stick leads over free ground, and nobody is near.
  bool IsWayFree() {
    const Vec3 place = walker->Position();
    if (glm::distance(Ahead(degree, 2), place) < 1.9f) return false;
    return std::none_of(people.begin(), people.end(),
                        [&](const Ref<ActorEntity>& other) { return glm::distance(other->Position(), place) < 1; }) &&
           (walker == mount || glm::distance(mount->Position(), place) > 1);
  }

  std::mt19937 random{7};
  std::vector<Ref<ActorEntity>> people;
  Ref<ActorEntity> hero, mount, walker;  // the last one is who moves
  int orders = 0, order = 0;             // whose callback is awaited
  bool walks = false, isSteered = false, hasJumped = false;
  float degree = 0;                // of the stick
  float pull = 0, pullDegree = 0;  // how far others move him in each frame
};

TEST_P(HeroTest, DoesWhatHeIsTold) {
  int idle = 0, waiting = 0, gliding = 0;  // frames
  for (int i = 0; i < 32 * 60 * 4 && !HasFailure(); ++i) {
    SCOPED_TRACE("frame " + std::to_string(i));
    for (const Ref<ActorEntity>& other : people) {
      if (Below(100) == 0) other->MoveTo(Somewhere());
    }
    if (Below(20) == 0) OrderAbout();
    const bool isPushed = walker->GetComponent<EntityMoveToDirect>();
    if (!isPushed) walker->Position(Ahead(pullDegree, Below(8) == 0 ? 0.1f : pull));
    const Vec3 before = walker->Position();
    if (isSteered) hero->MoveDir(degree + static_cast<float>(Below(5)));
    const bool isFree = isSteered && IsWayFree();
    Step(1, Below(50) == 0 ? 0.4f : 1 / 32.f);
    const Vec3 place = walker->Position();
    const float way = glm::distance(place, before);
    if (!std::exchange(hasJumped, false) && !isPushed) {
      ASSERT_LE(way, speed * host::Time().SmoothDelta() + slack);
    }
    ASSERT_TRUE(IsGround(place, slack)) << place.x << " " << place.z;
    ASSERT_EQ(place.y, 0);
    idle = isFree && !isPushed && way < 0.01f ? idle + 1 : 0;
    ASSERT_LT(idle, 5) << "deaf to the stick: " << degree << " at " << place.x << " " << place.z;
    const Ref<host::Animation> feet = walker->Animation();
    gliding = isSteered && way > 0.01f && feet && !feet->Playing("wolf_paobu") ? gliding + 1 : 0;
    ASSERT_LT(gliding, 2) << "his feet don't move";
    ASSERT_TRUE(hero->IsMoving() || !walks) << "an end that nobody has heard of";
    waiting = order != 0 && !hero->IsMoving() ? waiting + 1 : 0;
    ASSERT_LT(waiting, 3) << "a lost callback";
  }
}

INSTANTIATE_TEST_SUITE_P(OnMeshAndTiles, HeroTest, testing::Bool());

}  // namespace
}  // namespace velmora
