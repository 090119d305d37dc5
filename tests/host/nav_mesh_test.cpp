#include "host/navigation/nav_mesh.h"

#include <gmock/gmock.h>

#include "base/type.h"

namespace velmora::host {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// A way around a corner, with a pond at its end and a bridge above its beginning:
///
///        pond
///          C
///      A   B
constexpr const char* corner = R"({
  "vertices": [0,0,0, 10,0,0, 20,0,0, 0,0,10, 10,0,10, 20,0,10, 10,4,20, 20,4,20, 10,4,30, 20,4,30,
               0,9,0, 10,9,0, 10,9,10, 0,9,10],
  "polygons": [{"corners": [0, 1, 4, 3]}, {"corners": [5, 4, 1, 2]}, {"corners": [4, 5, 7, 6]},
               {"corners": [6, 7, 9, 8], "flags": 2}, {"corners": [10, 11, 12, 13]}]})";

class NavMeshTest : public testing::Test {
 protected:
  NavMeshTest() { mesh.Load(corner); }
  NavMesh mesh;
};

TEST_F(NavMeshTest, WaysTurnAtCorners) {
  EXPECT_THAT(mesh.FindPath({5, 0, 5}, {15, 0, 5}, 1), ElementsAre(Vec3(5, 0, 5), Vec3(15, 0, 5)));
  EXPECT_THAT(mesh.FindPath({5, 0, 5}, {12, 0, 20}, 1), ElementsAre(Vec3(5, 0, 5), Vec3(10, 0, 10), Vec3(12, 4, 20)));
  EXPECT_THAT(mesh.FindPath({12, 4, 20}, {5, 0, 5}, 1), ElementsAre(Vec3(12, 4, 20), Vec3(10, 0, 10), Vec3(5, 0, 5)));
  EXPECT_THAT(mesh.FindPath({5, 0, 5}, {5, 0, 5}, 1), ElementsAre(Vec3(5, 0, 5), Vec3(5, 0, 5)));
  EXPECT_THAT(mesh.FindPath({5, 0, 5}, {-1, 0, 5}, 1).back(), Vec3(0, 0, 5)) << "put back onto the ground";
  EXPECT_THAT(mesh.FindPath({5, 0, 5}, {-3, 0, 5}, 1), IsEmpty());
}

TEST_F(NavMeshTest, OnlyWhoCanSwimCrossesThePond) {
  EXPECT_THAT(mesh.FindPath({15, 0, 5}, {15, 4, 25}, 1), IsEmpty());
  EXPECT_EQ(mesh.FindPath({15, 0, 5}, {15, 4, 25}, 3).size(), 2u);
  EXPECT_TRUE(mesh.Walkable({15, 4, 25}, 2));
  EXPECT_FALSE(mesh.Walkable({15, 4, 25}, 1));
  EXPECT_TRUE(mesh.Walkable({15, 4, 25}, 0)) << "who has no wishes goes everywhere";
}

TEST_F(NavMeshTest, RaysStopWhereTheGroundEnds) {
  const auto near = [](Vec3 a, Vec3 b) { return glm::distance(a, b) < 0.001f; };
  EXPECT_TRUE(near(mesh.Cast({5, 0, 5}, {100, 0, 5}, 1), {20, 0, 5}));
  EXPECT_TRUE(near(mesh.Cast({15, 0, 5}, {15, 0, 100}, 1), {15, 4, 20}));
  EXPECT_TRUE(near(mesh.Cast({15, 0, 5}, {15, 0, 100}, 3), {15, 4, 30}));
  EXPECT_TRUE(near(mesh.Cast({5, 0, 5}, {7, 0, 8}, 1), {7, 0, 8}));
  EXPECT_EQ(mesh.Cast({0, 0, 5}, {-5, 0, 5}, 1), Vec3(0, 0, 5));
  EXPECT_EQ(mesh.Cast({50, 0, 5}, {60, 0, 5}, 1), Vec3(50, 0, 5));
  for (const Vec3& free : {Vec3(5, 0, 5), Vec3(15, 0, 5), Vec3(12, 4, 20)}) {
    EXPECT_TRUE(near(mesh.Cast({10, 0, 10}, free, 1), free)) << "from a corner where three polygons meet";
  }
  EXPECT_TRUE(near(mesh.Cast({21, 0, 5}, {-100, 0, 5}, 1), {0, 0, 5})) << "from beside the ground";
  EXPECT_TRUE(near(mesh.Cast({21, 0, 5}, {21, 0, -100}, 1), {20, 0, 0}));
  EXPECT_EQ(mesh.Cast({21, 0, 5}, {100, 0, 5}, 1), Vec3(21, 0, 5));
  EXPECT_EQ(mesh.Cast({23, 0, 5}, {-100, 0, 5}, 1), Vec3(23, 0, 5)) << "too far away";
}

TEST_F(NavMeshTest, HeightsAreThoseOfTheNearestFloor) {
  EXPECT_EQ(mesh.Height({15, 1, 15}, 1), 2);
  EXPECT_EQ(mesh.Height({5, 3, 5}, 1), 0);
  EXPECT_EQ(mesh.Height({5, 6, 5}, 1), 9);
  EXPECT_EQ(mesh.Height({50, 6, 5}, 1), 0) << "there is none";
}

TEST_F(NavMeshTest, DamagedDataLeavesNone) {
  for (const char* text : {"", "{", R"({"vertices": [], "polygons": [{"corners": [0, 1, 2]}]})",
                           R"({"vertices": [0,0,0], "polygons": [{"corners": [0]}]})", R"({"vertices": "x"})",
                           R"({"vertices": [0,0,0, 1e9,0,0, 0,0,8], "polygons": [{"corners": [0, 1, 2]}]})",
                           R"({"vertices": [0,0,0, 1e99,0,0, 0,0,8], "polygons": [{"corners": [0, 1, 2]}]})"}) {
    EXPECT_THROW(mesh.Load(text), BadValue) << text;
    EXPECT_TRUE(mesh.Empty());
  }
}

}  // namespace
}  // namespace velmora::host
