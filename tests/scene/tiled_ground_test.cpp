/*
 * Builds small maps from drawn rows and checks the ways, rays, heights and obstacles that come out
 * of them. TileFile turns a drawing into the bytes of a tile, LoadAStar joins tiles into one
 * ground, and the tests ask DetourMgr through Way and Cast. A few tests go below it, to the path
 * finder and its sorting, or beside it, to the separate height map. Points go in with heights that
 * mostly don't matter, as answers take theirs from the ground.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "base/type.h"
#include "scene/navigation/a_start_detour.h"
#include "scene/navigation/client_height_map.h"
#include "scene/navigation/detour_mgr.h"
#include "support/host_test.h"

namespace velmora {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

/// The file of a tile as one sees it from above, north on top: "#" is a wall.
Bytes TileFile(const std::vector<std::string>& rows, float cellSize, float height = 0) {
  ByteWriter file;
  // The header has 12 bytes: columns, rows and cell size. Five bytes per cell follow, a wall flag
  // and a height, with the northern row first. There must be at least one row, and the others must
  // be as long as the first.
  file.Number<int32_t>(static_cast<int32_t>(rows[0].size())).Number<int32_t>(static_cast<int32_t>(rows.size()));
  file.Number(cellSize);
  for (const std::string& row : rows) {
    for (const char cell : row) file.Number<uint8_t>(cell == '#').Number(height);
  }
  return file.Take();
}

/// One tile at the origin, 6 by 6 cells of 5 units, and another one without walls to its east.
class TiledGroundTest : public HostTest {
 protected:
  TiledGroundTest() {
    const std::vector<AStarTile> tiles = {{4, 0,
                                           TileFile({"......",  // z 25 to 30
                                                     ".####.",  //
                                                     "....#.",  //
                                                     "....#.",  //
                                                     "..#...",  //
                                                     ".#...."},
                                                    5, 2)},
                                          {4, 1, TileFile(std::vector<std::string>(6, "......"), 5, 7)}};
    ground.LoadAStar(tiles);
  }
  std::vector<Vec3> Way(Vec3 start, Vec3 end) const {
    std::vector<Vec3> way;
    ground.FindStraightPath(nullptr, start, end, way);
    return way;
  }
  Vec3 Cast(Vec3 start, Vec3 end) const {
    Vec3 hit;
    ground.Raycast(nullptr, start, end, hit);
    return hit;
  }
  DetourMgr ground;
};

MATCHER_P(About, place, "") {
  return glm::distance(arg, place) < 0.01f;
}

TEST_F(TiledGroundTest, WaysLeadAroundWalls) {
  EXPECT_THAT(Way({2, 0, 27}, {58, 0, 26}), ElementsAre(Vec3(2, 2, 27), Vec3(58, 7, 26))) << "at the ground's height";
  // The wall at x 20 to 25 is closed off in the north, so the way leads around its southern end at
  // z 10. Each corner is cut by two points 0.35 to either side of it: 20, 10 gives 19.65, 10.35
  // and 20.35, 9.65.
  EXPECT_THAT(Way({17, 0, 17}, {27, 0, 17}),
              ElementsAre(About(Vec3(17, 2, 17)), About(Vec3(19.65f, 2, 10.35f)), About(Vec3(20.35f, 2, 9.65f)),
                          About(Vec3(24.65f, 2, 9.65f)), About(Vec3(25.35f, 2, 10.35f)), About(Vec3(27, 2, 17))));
  // The walls at x 5 to 10, z 0 to 5 and at x 10 to 15, z 5 to 10 share the corner 10, 5, and a
  // diagonal step there would slip through.
  EXPECT_GT(Way({2, 0, 2}, {12, 0, 2}).size(), 2u) << "never between walls that touch with their corners";
  EXPECT_THAT(Way({2, 0, 2}, {3, 0, 4}), ElementsAre(Vec3(2, 2, 2), Vec3(3, 2, 4)));
}

TEST_F(TiledGroundTest, WithoutAWayItLeadsAsFarAsTheLineGoes) {
  // The ground ends at z 30, so the way stops 0.01 before it and the missing end is logged.
  EXPECT_THAT(Way({2, 0, 17}, {2, 0, 80}), ElementsAre(Vec3(2, 2, 17), About(Vec3(2, 2, 29.99f))));
  EXPECT_THAT(TakeLog(host::LogKind::Error), ElementsAre("end is null"));
  EXPECT_THAT(Way({17, 0, 17}, {22, 0, 17}), ElementsAre(Vec3(17, 2, 17), About(Vec3(19.99f, 2, 17)))) << "a wall";
  EXPECT_THAT(Way({100, 0, 100}, {2, 0, 2}), IsEmpty()) << "it begins where there is no ground";
}

TEST_F(TiledGroundTest, RaysStopBeforeWalls) {
  EXPECT_THAT(Cast({2, 0, 17}, {3, 0, 16}), About(Vec3(3, 2, 16)));
  EXPECT_THAT(Cast({2, 0, 17}, {1000, 0, 17}), About(Vec3(19.99f, 2, 17)));
  EXPECT_THAT(Cast({22, 0, 17}, {2, 0, 17}), Vec3(22, 2, 17)) << "it starts in a wall";
  EXPECT_TRUE(ground.IsPositionWalkable(nullptr, {2, 0, 17}));
  EXPECT_TRUE(ground.IsPositionWalkable(nullptr, {20.4f, 0, 17})) << "a small error";
  EXPECT_FALSE(ground.IsPositionWalkable(nullptr, {22, 0, 17}));
  EXPECT_EQ(ground.GetHeight(nullptr, {35, 99, 2}), 7);
  EXPECT_EQ(ground.GetHeight(nullptr, {100, 99, 2}), 0);
}

TEST_F(TiledGroundTest, ObstaclesComeAndGo) {
  // Two points mean a straight line, so this turns false as soon as something stands in between,
  // even if a way around is left.
  const auto crosses = [&] { return Way({32, 0, 2}, {57, 0, 2}).size() == 2; };
  ASSERT_TRUE(crosses());
  ground.AddObstacle({42, 0, 12}, 4, 24);
  ground.AddObstacle({45, 0, 2}, 4, 4);
  EXPECT_FALSE(crosses());
  ground.RemoveObstacle({42, 0, 12}, 4, 24);
  // Both obstacles may cover the same cells, so taking one away must not open what the other still
  // blocks.
  EXPECT_FALSE(crosses()) << "the other one is still there";
  ground.RemoveObstacle({45, 0, 2}, 4, 4);
  EXPECT_TRUE(crosses());

  ground.AddObstacle({22, 0, 17}, 4, 4);
  ground.RemoveObstacle({22, 0, 17}, 4, 4);
  EXPECT_FALSE(ground.IsPositionWalkable(nullptr, {22, 0, 17})) << "walls stay";
}

TEST_F(TiledGroundTest, WhoStandsInAWallIsLedOut) {
  EXPECT_EQ(ground.FixStartPoint({2, 3, 2}), Vec3(2, 3, 2));
  // Near the edge the point moves just past the side of the wall at x 20, and keeps its own
  // height.
  EXPECT_THAT(ground.FixStartPoint({20.3f, 3, 17}), About(Vec3(19.95f, 3, 17))) << "a small step";
  // Deeper inside, the answer is the middle of an open cell, which needn't be the closest: 17.5,
  // 17.5 is open as well.
  EXPECT_EQ(ground.FixStartPoint({22, 3, 17}), Vec3(17.5f, 3, 27.5f));
  EXPECT_EQ(ground.FixStartPoint({100, 3, 100}), Vec3(100, 3, 100)) << "nothing near";
}

TEST_F(TiledGroundTest, DamagedTilesAreLeftOut) {
  const std::vector<std::string> open = {"..", ".."};
  const Bytes sound = TileFile(open, 15);
  // Overwrites as many bytes as the type of the number has, so the literals below need their exact
  // types. Offsets 0, 4 and 8 hit columns, rows and cell size; 13 is the height of the first cell,
  // right after its flag.
  const auto withNumber = [&](size_t offset, auto number) {
    Bytes file = sound;
    std::memcpy(file.data() + offset, &number, sizeof(number));
    return file;
  };
  const Bytes damaged[] = {{},
                           Bytes(sound.begin(), sound.end() - 1),
                           withNumber(0, int32_t{0}),
                           withNumber(0, int32_t{-2}),
                           withNumber(4, int32_t{0x7fffffff}),
                           withNumber(8, 0.f),
                           withNumber(8, std::nanf("")),
                           withNumber(8, 1e30f),
                           withNumber(13, INFINITY)};
  for (const Bytes& file : damaged) {
    // Tile 4, 0 comes twice, first sound and then damaged. The first one stands and the second
    // isn't even reported, as the log holds nothing but 4,1.
    ground.LoadAStar(std::vector<AStarTile>{{4, 1, file}, {4, 0, sound}, {4, 0, file}, {9, -9, sound}});
    EXPECT_THAT(TakeLog(host::LogKind::Error), ElementsAre("tile invalid:4,1"));
    EXPECT_TRUE(ground.IsPositionWalkable(nullptr, {2, 0, 2}));
    EXPECT_FALSE(ground.IsPositionWalkable(nullptr, {32, 0, 2}));

    ground.LoadAStar(std::vector<AStarTile>{{4, 1, file}});
    // Loading replaces the former ground, so nothing is left when the one tile is damaged. Rays
    // then return their start, whatever the end is.
    EXPECT_THAT(Way({2, 0, 2}, {3, 0, 3}), IsEmpty());
    EXPECT_EQ(Cast({2, 0, 2}, {1e30f, 0, NAN}), Vec3(2, 0, 2));
    TakeLog(host::LogKind::Error);
  }
  // The second tile is well formed but measures 30 by 10 units, while the first has 2 by 2 cells
  // of 15.
  ground.LoadAStar(std::vector<AStarTile>{{0, 0, sound}, {0, 3, TileFile({"..."}, 10)}});
  EXPECT_THAT(TakeLog(host::LogKind::Error), ElementsAre("tile size invalid:0,3"));
}

TEST(AStarTest, SearchesCanBeWatched) {
  AStar::AStarDataMgr tiles;
  tiles.initData(0, 0, TileFile({"..#..", "..#..", "....."}, 1));
  const AStar::AStarMultiTileMap map(tiles, 1, 1);
  const AStar::ClosestHeuristic straight;
  testing::internal::CaptureStdout();
  EXPECT_EQ(AStar::PathFinder(map).findStraightPath({0.5f, 0.5f}, {1.5f, 1.5f}).size(), 2u);
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "") << "in sight";
  testing::internal::CaptureStdout();
  // Rows count from the top of the drawing here, so both ends lie in row 0 and the walls at x 2 in
  // rows 0 and 1 force a detour. That needs a real search, which prints its progress.
  const std::vector<Vec2> way = AStar::PathFinder(map, straight).findStraightPath({0.5f, 0.5f}, {4.5f, 0.5f});
  EXPECT_THAT(testing::internal::GetCapturedStdout(),
              testing::MatchesRegex("AStar Heuristic initializing...\nAStar initializing...\n"
                                    "Calculating shortest path with AStar...\nCalculating optimized waypoints...\n"
                                    "Time to calculate waypoints: [0-9]+ ms\n"));
  EXPECT_GT(way.size(), 2u);
  EXPECT_EQ(PrintMap(map, {{0, 0}, {1, 1}, {2, 2}, {3, 1}, {4, 0}}),
            "----\n"
            "|s X g|\n"
            "| ?X? |\n"
            "|  ?  |\n"
            "----\n");

  // The order follows the sum of the last two numbers, then the last one. Cell 2 has 3 and leads;
  // the others have 6 each and are ordered by 1, 3 and 4, which gives 1, 4, 3.
  std::vector<AStar::AStarCell> cells = {{1, 0, 5, 1}, {2, 0, 1, 2}, {3, 0, 2, 4}, {4, 0, 3, 3}};
  AStar::MergeSortClass::MergeSort(cells);
  std::vector<int> order;
  for (const AStar::AStarCell& cell : cells) order.push_back(cell.x);
  EXPECT_THAT(order, ElementsAre(2, 1, 4, 3));

  AStar::AStarData tile = *tiles.getAstarData(0, 0);
  for (const int x : {1, 2}) {
    // Taking back an obstacle must restore what the file said: x 1 is open again, x 2 remains a
    // wall.
    tile.SetObstacle(x, 0);
    tile.RemoveObstacle(x, 0);
  }
  EXPECT_EQ(tile.getObstacle(1, 0), 0);
  EXPECT_EQ(tile.getObstacle(2, 0), 1) << "it came with the file";
  // An unknown tile still gives an object to ask, and it counts as blocked.
  EXPECT_EQ(tiles.getAstarData(3, 4)->getObstacle(7, 7), 1) << "no such tile";
}

TEST_F(TiledGroundTest, TheServiceKnowsItsGround) {
  const auto hit = [](const DetourMgr& service) {
    Vec3 place;
    service.Raycast(nullptr, {1, 2, 3}, {9, 2, 3}, place);
    return place;
  };
  EXPECT_EQ(hit(DetourMgr()), Vec3(1, 2, 3)) << "nobody goes where nothing is known";
  EXPECT_TRUE(ground.IsDetourAStar());
  // Even an empty mesh loads, and from then on the service no longer works with tiles.
  EXPECT_TRUE(ground.LoadNavMesh(AsBytes(R"({"vertices": [], "polygons": []})")));
  EXPECT_FALSE(ground.IsDetourAStar());
  EXPECT_FALSE(DetourMgr().IsDetourAStar());
}

TEST(ClientHeightMapTest, KnowsTheHeightOfTheNearestPoint) {
  ClientHeightMap map;
  EXPECT_EQ(map.GetHeight(0, 0), 0);
  map.ReadData("10,0,20\n\nignored\n3,2\n1,2,3,4.5,5,6\n");
  EXPECT_EQ(map.GetHeight(10, 20), 1);
  EXPECT_EQ(map.GetHeight(10.5f, 20), 1) << "halves go to the even neighbour";
  // The points start at 10, 20 and lie 1 apart, 3 along x and 2 along z. 11.5 is 1.5 from the
  // start and rounds to 2, 20.6 rounds to 1, so the value is number 1 * 3 + 2 = 5 counted from 0,
  // which is 6.
  EXPECT_EQ(map.GetHeight(11.5f, 20.6f), 6);
  for (const Vec2& outside :
       {Vec2(9, 20), Vec2(13, 20), Vec2(10, 19), Vec2(10, 22), Vec2(NAN, 20), Vec2(1e30f, 1e30f)}) {
    EXPECT_EQ(map.GetHeight(outside.x, outside.y), 0);
  }
  for (const char* text : {"", "10,0,20\nx\n3,2", "10,0\nx\n3,2\n1", "10,0,20\nx\n3,2\n1,,3"}) {
    EXPECT_ANY_THROW(map.ReadData(text)) << text;
  }
  map.Clear();
  EXPECT_EQ(map.GetHeight(10, 20), 0);
}

}  // namespace
}  // namespace velmora
