/*
 * Pins down the parsing, geometry and masking helpers of MathUtil, mostly at their limits: short
 * or malformed texts, boxes that merely touch, segments that miss and angles outside a full turn.
 * Several helpers return a bool and write their result through a reference, so the tests check
 * what that reference holds after a failure too.
 */
#include "core/math_util.h"

#include <gtest/gtest.h>

#include "base/text/format.h"
#include "engine/root/engine_math_util.h"
#include "host/tree/node.h"
#include "support/host_test.h"

namespace velmora {
namespace {

using M = MathUtil;

class MathUtilTest : public HostTest {};

TEST_F(MathUtilTest, VectorsAndColoursAsTexts) {
  EXPECT_EQ(M::ToVector3("1, -2.5,3,9"), Vec3(1, -2.5f, 3));
  EXPECT_EQ(M::ToVector3("1;2;3", ';'), Vec3(1, 2, 3));
  // Too few parts give the zero vector, a surplus fourth part is ignored, and a part that is no
  // number throws.
  EXPECT_EQ(M::ToVector3("1,2"), Vec3());
  EXPECT_THROW(M::ToVector3("1,x,3"), BadFormat);
  EXPECT_EQ(M::Vector3ToString({1, 0.1f, -3}), "1,0.1,-3");
  // Texts hold x, y, z, w, while the Quat constructor takes w first.
  EXPECT_EQ(M::ToQuaternion("1,2,3,4"), Quat(4, 1, 2, 3));
  EXPECT_EQ(M::QuatToString({4, 1, 2, 3}), "1,2,3,4");
  EXPECT_TRUE(TakeLog(host::LogKind::Info).empty());
  // Too few parts give the identity here. This call and the next leave two messages between them,
  // while the short vector text above left none.
  EXPECT_EQ(M::ToQuaternion("1,2"), Quat(1, 0, 0, 0));
  EXPECT_EQ(Engine::Implement::MathUtil::ToVector3("1,2"), Vec3());
  EXPECT_EQ(TakeLog(host::LogKind::Info).size(), 2u);
  EXPECT_EQ(M::StringToColor("(1,0.5,0,1)"), (Rgba{1, 0.5f, 0, 1}));
  EXPECT_EQ(M::ColorToString({1, 0.5f, 0, 1}), "(1,0.5,0,1)");
  for (const char* bad : {"", "(", "(1,2,3)", "1,2,3,4"}) EXPECT_THROW(M::StringToColor(bad), BadFormat) << bad;
  EXPECT_EQ(M::HexChar2Int('f') + M::HexChar2Int('A') + M::HexChar2Int('9') + M::HexChar2Int('g'), 34);
}

TEST_F(MathUtilTest, LimitsOfInputTexts) {
  // The character that passes the limit is still kept whole: "ab" counts 2, so 3 lets 中 in, and a
  // limit of 0 still yields one character.
  const std::tuple<const char*, int, const char*> texts[] = {
      {"ab中文", 3, "ab中"}, {"中文字", 3, "中文"}, {"中", 0, "中"}, {"a😀b", 2, "a😀"},
      {" ", 5, ""},          {"", 5, ""},           {"ab", 5, "ab"},
  };
  for (const auto& [text, most, limited] : texts) EXPECT_EQ(M::LimitStringByByte(text, most), limited) << text;
  // The leading digits are clamped to 10 to 100, so "51x9" gives 51 and a number too long for an
  // integer gives 100. Blank input stays empty, but "x" has no digits to start with and throws.
  const std::pair<const char*, const char*> numbers[] = {
      {"5", "10"}, {"50", "50"}, {"51x9", "51"}, {"101", "100"}, {"99999999999999999999999", "100"},
      {" ", ""},   {"", ""},
  };
  for (const auto& [text, limited] : numbers) EXPECT_EQ(M::LimitNumberString(text, 10, 100), limited) << text;
  EXPECT_THROW(M::LimitNumberString("x", 10, 100), BadFormat);
}

TEST_F(MathUtilTest, Boxes) {
  const Box unit{{}, {1, 1, 1}}, beside{{1, 0, 0}, {1, 1, 1}}, half{{0.5f, 0, 0}, {1, 1, 1}};
  Box shared = unit;
  EXPECT_TRUE(M::BoundIntersect(unit, beside));
  // The boxes share just the face x = 0.5. That satisfies the two-argument form, but this one
  // wants a real overlap and otherwise leaves `shared` untouched.
  EXPECT_FALSE(M::BoundIntersect(unit, beside, shared));
  EXPECT_EQ(shared, unit);
  EXPECT_TRUE(M::BoundIntersect(unit, half, shared));
  // On x the boxes span -0.5 to 0.5 and 0 to 1, so they overlap from 0 to 0.5: centre 0.25, size
  // 0.5.
  EXPECT_EQ(shared, (Box{{0.25f, 0, 0}, {0.5f, 1, 1}}));
  EXPECT_FALSE(M::BoundIntersect(unit, {{3, 0, 0}, {1, 1, 1}}));
  EXPECT_TRUE(M::Bound0ContainsBound1(unit, shared));
  EXPECT_FALSE(M::Bound0ContainsBound1(unit, half));
  EXPECT_TRUE(M::IsBoundsInvalide({{}, {1, 0, 1}}));
  EXPECT_FALSE(M::IsBoundsInvalide(unit));
  EXPECT_EQ(M::DimensionToBound({2, 4, 6}, M::BOT_BOTTOM_CENTER).Min(), Vec3(-1, 0, -3));
  EXPECT_EQ(M::DimensionToBound({2, 4, 6}, M::BOT_LEFT_BOTTOM).Min(), Vec3());
  float distance = 0;
  EXPECT_TRUE(M::RaycastBound({{-3, 0, 0}, {1, 0, 0}}, unit, distance));
  EXPECT_EQ(distance, 2.5f);

  const Ref<host::Node> node = host::Node::Create("box");
  node->Position({5, 0, 0});
  node->Scale({2, 2, 2});
  EXPECT_EQ(M::TransformBounds(node, unit), (Box{{5, 0, 0}, {2, 2, 2}}));
  EXPECT_EQ(M::InverseTransformBounds(node, {{5, 0, 0}, {2, 2, 2}}), unit);
  EXPECT_EQ(M::TransformBounds(node->ToWorld(), unit), (Box{{5, 0, 0}, {2, 2, 2}}));
  EXPECT_EQ(M::TransformBounds(Ref<host::Node>(), half), half);
}

TEST_F(MathUtilTest, CrossingSegments) {
  Vec2 hit;
  EXPECT_TRUE(M::CrossPoint({0, 0}, {2, 2}, {0, 2}, {2, 0}, hit));
  EXPECT_EQ(hit, Vec2(1, 1));
  EXPECT_TRUE(M::CrossPoint({0, 0}, {1, 0}, {1, -1}, {1, 1}, hit)) << "an end touches";
  EXPECT_FALSE(M::CrossPoint({0, 0}, {2, 2}, {3, 0}, {3, 9}, hit)) << "beyond the end";
  // The lines would meet at (3, 3), past the end at (2, 2); the failure also resets `hit`.
  EXPECT_EQ(hit, Vec2());
  EXPECT_FALSE(M::CrossPoint({0, 0}, {2, 2}, {1, 0}, {3, 2}, hit)) << "parallel";
  EXPECT_FALSE(M::CrossPoint({0, 0}, {2, 2}, {1, 1}, {1, 1}, hit)) << "a point";
  EXPECT_TRUE(M::GetNearestCrossPoint(Vec2(-1, 1), Vec2(9, 1), Vec2(0, 0), Vec2(4, 4), hit));
  // The segment enters the rectangle at (0, 1) and leaves it at (4, 1); the crossing nearer to its
  // first point wins.
  EXPECT_EQ(hit, Vec2(0, 1));
  EXPECT_FALSE(M::GetNearestCrossPoint(Vec2(1, 1), Vec2(2, 1), Vec2(0, 0), Vec2(4, 4), hit)) << "all inside";
}

TEST_F(MathUtilTest, ASweepMasksClockwiseFromTheTop) {
  const Ref<host::Picture> picture = host::Picture::Create(4, 4);
  const auto mask = [&](float angle) {
    M::CalMaskTex(*picture, {1, 1, 1, 1}, {0, 0, 0, 1}, angle);
    std::string rows;
    for (int y = 3; y >= 0; --y) {
      for (int x = 0; x < 4; ++x) rows += picture->At(x, y).r == 1 ? '1' : '0';
      rows += ' ';
    }
    return rows;
  };
  EXPECT_EQ(mask(-5), "0000 0000 0000 0000 ");
  EXPECT_EQ(mask(90), "0011 0011 0000 0000 ");
  // Halfway through the lower right quarter just one more pixel, x = 3 and y = 1, has turned since
  // 90 degrees.
  EXPECT_EQ(mask(135), "0011 0011 0001 0000 ");
  EXPECT_EQ(mask(180), "0011 0011 0011 0011 ");
  EXPECT_EQ(mask(270), "0011 0011 1111 1111 ");
  EXPECT_EQ(mask(400), "1111 1111 1111 1111 ");
}

}  // namespace
}  // namespace velmora
