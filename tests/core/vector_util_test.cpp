#include "core/services/vector_util.h"

#include "protocol/msg/common.h"
#include "support/host_test.h"

namespace velmora {
namespace {

using VectorUtilTest = HostTest;

TEST_F(VectorUtilTest, TurnsServerPlacesIntoScenePlaces) {
  const msg::DVector3 server = VectorUtil::SceneV3toV3({1, 2, 3});
  EXPECT_EQ(Vec3(server.x, server.y, server.z), Vec3(1, 3, 2));
  EXPECT_EQ(VectorUtil::V3toV3(server), Vec3(1, 2, 3));
  EXPECT_EQ(VectorUtil::V2toV3(VectorUtil::V3toV2({1, 2, 3})), Vec3(1, 0, 3));
}

TEST_F(VectorUtilTest, NamesTheEighthOfTheHorizon) {
  const struct {
    Vec3 direction;
    int sector;
  } cases[] = {{{1, 0, 0}, 1},  {{1, 0, -2}, 2}, {{0, 0, -1}, 2}, {{-1, 0, -2}, 3}, {{-1, 0, 0}, 4},
               {{-2, 0, 1}, 5}, {{-1, 0, 2}, 6}, {{0, 0, 1}, 7},  {{2, 0, 1}, 8}};
  const Vec3 source(5, 5, 5);
  for (const auto& [direction, sector] : cases) {
    EXPECT_EQ(VectorUtil::GetQuadrant(source, {1, 0, 0}, source + 3.f * direction), sector)
        << direction.x << ' ' << direction.z;
  }
}

TEST_F(VectorUtilTest, KnowsWhatLiesInAPolygon) {
  // An L: the square without its upper right quarter.
  const Vec3 room[] = {{0, 0, 0}, {4, 0, 0}, {4, 0, 2}, {2, 0, 2}, {2, 0, 4}, {0, 0, 4}};
  EXPECT_TRUE(VectorUtil::IsPolygonContainsPoint(room, {3, 9, 1}));
  EXPECT_TRUE(VectorUtil::IsPolygonContainsPoint(room, {1, 9, 3}));
  EXPECT_FALSE(VectorUtil::IsPolygonContainsPoint(room, {3, 9, 3}));
  EXPECT_FALSE(VectorUtil::IsPolygonContainsPoint({}, {0, 0, 0}));

  const Vec3 triangle[] = {{0, 0, 0}, {4, 0, 0}, {0, 0, 4}};
  for (int i = 0; i < 100; ++i) {
    const Vec3 point = VectorUtil::RandomPointInPolygon(triangle);
    EXPECT_TRUE(point.x >= 0 && point.z >= 0 && point.x + point.z <= 4.0001f) << point.x << ' ' << point.z;
  }
}

TEST_F(VectorUtilTest, ReadsNumbersOfTables) {
  const float numbers[] = {255, 0, 51, 102};
  EXPECT_EQ(VectorUtil::ArrayToV3(numbers), Vec3(255, 0, 51));
  EXPECT_EQ(VectorUtil::ArrayToV3(std::span(numbers).first(2)), Vec3());
  EXPECT_EQ(TakeLog(host::LogKind::Error).size(), 1u);
  EXPECT_EQ(VectorUtil::ColorFromFloatAry(numbers), (Rgba{1, 0, 0.2f, 0.4f}));
  EXPECT_EQ(VectorUtil::ColorFromFloatAry(std::span(numbers).first(3)), (Rgba{1, 0, 0.2f, 1}));
  EXPECT_EQ(VectorUtil::ColorFromFloatAry(std::span(numbers).first(2)), (Rgba{1, 1, 1, 1}));
  EXPECT_TRUE(Near(VectorUtil::GetRotateDir(0, 90, 0, {0, 0, 5}), Vec3(1, 0, 0)));
}

}  // namespace
}  // namespace velmora
