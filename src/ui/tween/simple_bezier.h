#pragma once

#include <span>
#include <vector>

#include "host/math.h"

namespace velmora {

struct SimpleBezier {
  static Vec3 Calc(float t, Vec3 p0, Vec3 p1) { return (1 - t) * p0 + t * p1; }
  static Vec3 Calc(float t, Vec3 p0, Vec3 p1, Vec3 p2) {
    return (1 - t) * (1 - t) * p0 + 2 * (1 - t) * t * p1 + t * t * p2;
  }
  static Vec3 Calc(float t, Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3) {
    const float u = 1 - t;
    return u * u * u * p0 + 3 * u * u * t * p1 + 3 * u * t * t * p2 + t * t * t * p3;
  }
  /// Points along cubic pieces that share their ends: 0 to 3, 3 to 6 and so on. What doesn't fill a piece is left out.
  static std::vector<Vec3> CalcPath(std::span<const Vec3> controlPoints, int segmentsPerCurve);
};

}  // namespace velmora
