#include "host/math.h"

#include <gmock/gmock.h>

#include <glm/gtc/quaternion.hpp>

#include "host/curve.h"

namespace velmora {
namespace {

using testing::FloatNear;

testing::Matcher<Vec3> IsNear(Vec3 v) {
  return testing::Truly([v](Vec3 other) { return glm::distance(v, other) < 1e-4f; });
}

TEST(MathTest, EulerAnglesTurnAboutZThenXThenYAndBack) {
  EXPECT_THAT(Euler({0, 90, 0}) * Vec3(0, 0, 1), IsNear({1, 0, 0}));
  EXPECT_THAT(Euler({90, 0, 90}) * Vec3(1, 0, 0), IsNear({0, 0, 1}));
  for (const Vec3& angles :
       {Vec3(0, 0, 0), Vec3(30, 40, 50), Vec3(350, 200, 300), Vec3(90, 120, 0), Vec3(270, 10, 0)}) {
    EXPECT_THAT(EulerAngles(Euler(angles)),
                testing::Truly([&](Vec3 back) { return glm::distance(back, angles) < 0.05f; }))
        << angles.x;
  }
  EXPECT_EQ(EulerAngles(Euler({-1e-7f, 0, 0})).x, 0);
}

TEST(MathTest, RotationsFromDirectionsAreNeverBroken) {
  const Vec3 zero, up(0, 1, 0), down(0, -1, 0), slanted(1, 2, 3);
  for (const Vec3& forward : {up, down, slanted, Vec3(0, 0, -2)}) {
    EXPECT_THAT(LookRotation(forward) * Vec3(0, 0, 1), IsNear(Normalized(forward)));
    EXPECT_THAT(FromTo(forward, down) * Normalized(forward), IsNear(down));
    EXPECT_THAT(Slerp(up * 2.f, forward, 1), IsNear(forward));
  }
  EXPECT_EQ(LookRotation(zero), Quat(1, 0, 0, 0));
  EXPECT_EQ(FromTo(zero, up), Quat(1, 0, 0, 0));
  EXPECT_EQ(AngleAxis(50, zero), Quat(1, 0, 0, 0));
  EXPECT_EQ(Normalized(zero), zero);
  EXPECT_THAT(LookRotation(slanted) * up, testing::Truly([](Vec3 v) { return v.y > 0; }));

  Vec3 first = slanted * 5.f, second = slanted;
  Orthonormal(first, second);
  EXPECT_THAT(glm::dot(first, second), FloatNear(0, 1e-6f));
  EXPECT_THAT(glm::length(second), FloatNear(1, 1e-6f));
}

TEST(MathTest, AnglesAreExactWhereCosinesAreFlat) {
  EXPECT_THAT(Angle(Vec3(1, 0, 0), Vec3(1, 0.001f, 0)), FloatNear(0.0572958f, 1e-5f));
  EXPECT_THAT(Angle(AngleAxis(10, {0, 1, 0}), AngleAxis(10.01f, {0, 1, 0})), FloatNear(0.01f, 1e-4f));
  EXPECT_THAT(Angle(AngleAxis(10, {0, 1, 0}), -AngleAxis(50, {0, 1, 0})), FloatNear(40, 1e-3f));
  EXPECT_EQ(Angle(Vec3(), Vec3(1, 0, 0)), 0);
}

TEST(MathTest, NearForgivesRounding) {
  EXPECT_TRUE(Near(0.1f + 0.2f, 0.3f) && Near(1e6f, 1e6f + 0.5f) && Near(0.f, 0.f));
  EXPECT_FALSE(Near(0.f, 1e-7f) || Near(1.f, 1.00001f));
  EXPECT_TRUE(Near(Euler({0, 370, 0}), Euler({0, 10, 0})));
}

TEST(MathTest, DampingDoesNotDependOnTheStep) {
  float coarseSpeed = 3, fineSpeed = 3, coarse = 0, fine = 0;
  coarse = Damp(coarse, 10, coarseSpeed, 0.5f, 0.4f);
  for (int i = 0; i < 8; ++i) fine = Damp(fine, 10, fineSpeed, 0.5f, 0.05f);
  EXPECT_THAT(fine, FloatNear(coarse, 1e-4f));
  EXPECT_THAT(fineSpeed, FloatNear(coarseSpeed, 1e-4f));
  EXPECT_TRUE(coarse > 4 && coarse < 10);
  EXPECT_EQ(Damp(1, 10, coarseSpeed, 0, 0.1f), 10);
  EXPECT_EQ(coarseSpeed, 0);
}

TEST(MathTest, RaysHitBoxesAndPlanes) {
  const Box box{{0, 0, 5}, {2, 2, 2}};
  EXPECT_EQ(Hit(Ray{{0, 0, 0}, {0, 0, 1}}, box), 4);
  EXPECT_EQ(Hit(Ray{{0, 0, 5}, {0, 1, 0}}, box), 0);
  EXPECT_EQ(Hit(Ray{{0, 0, 0}, {0, 0, -1}}, box), std::nullopt);
  EXPECT_EQ(Hit(Ray{{0, 3, 0}, {0, 0, 1}}, box), std::nullopt);
  const Plane ground{{0, 1, 0}, -2};  // y = 2
  EXPECT_EQ(Hit(Ray{{0, 5, 0}, {0, -1, 0}}, ground), 3);
  EXPECT_EQ(Hit(Ray{{0, 5, 0}, {0, 1, 0}}, ground), std::nullopt);
  EXPECT_EQ(Hit(Ray{{0, 5, 0}, {1, 0, 0}}, ground), std::nullopt);

  Box grown{{1, 1, 1}, {}};
  grown.Grow(Vec3(3, 0, 1));
  EXPECT_EQ(grown, (Box{{2, 0.5f, 1}, {2, 1, 0}}));
}

TEST(MathTest, NoiseIsSmoothAndStaysInItsRange) {
  EXPECT_EQ(Noise(3, -7), 0.5f);
  float low = 1, high = 0, last = Noise(0, 0.3f);
  for (int i = 1; i < 2000; ++i) {
    const float now = Noise(static_cast<float>(i) * 0.01f, 0.3f);
    EXPECT_LT(std::abs(now - last), 0.05f);
    low = std::min(low, now);
    high = std::max(high, now);
    last = now;
  }
  EXPECT_TRUE(low >= 0 && low < 0.3f && high > 0.7f && high <= 1);
}

TEST(CurveTest, RunsThroughItsKeysWithTheirSlopes) {
  EXPECT_EQ(Curve().At(3), 0);
  EXPECT_EQ(Curve({{1, 5}}).At(3), 5);
  EXPECT_EQ(Curve({{0, 0, 1, 1}, {1, 1, 1, 1}}).At(0.3f), 0.3f);  // slopes of 1: the straight line
  EXPECT_EQ(Curve::Line({1, 2}, {3, 6}).At(1.5f), 3);
  const Curve ease = Curve::Ease({0, 0}, {2, 10});
  EXPECT_EQ(ease.At(1), 5);
  EXPECT_LT(ease.At(0.2f), 0.5f);
  const float infinite = std::numeric_limits<float>::infinity();
  EXPECT_EQ(Curve({{0, 1, 0, infinite}, {1, 2}}).At(0.99f), 1);
}

TEST(CurveTest, RepeatsOutsideItsKeysWhenToldTo) {
  Curve curve = Curve::Line({1, 0}, {3, 2});
  struct Case {
    Wrap wrap;
    float before, after;  // at 0.5 and 3.5
  };
  for (const Case& c :
       {Case{Wrap::Hold, 0, 2}, {Wrap::Once, 0, 2}, {Wrap::Loop, 1.5f, 0.5f}, {Wrap::PingPong, 0.5f, 1.5f}}) {
    curve.before = curve.after = c.wrap;
    EXPECT_EQ(curve.At(0.5f), c.before);
    EXPECT_EQ(curve.At(3.5f), c.after);
  }
}

TEST(CurveTest, KeepsOneKeyForEachTimeInOrder) {
  Curve curve({{2, 20}, {1, 10}, {2, 99}});
  EXPECT_EQ(curve.Keys(), (std::vector<Curve::Key>{{1, 10}, {2, 20}}));
  EXPECT_EQ(curve.Add({1.5f, 15}), 1);
  EXPECT_EQ(curve.Add({2, 0}), -1);
  EXPECT_EQ(curve.Replace(0, {3, 30}), 2);
  EXPECT_EQ(curve.Replace(0, {3, 0}), -1);
  EXPECT_EQ(curve.Replace(7, {9, 0}), -1);
  curve.Remove(1);
  curve.Remove(7);
  EXPECT_EQ(curve.Keys(), (std::vector<Curve::Key>{{1.5f, 15}, {3, 30}}));
}

}  // namespace
}  // namespace velmora
