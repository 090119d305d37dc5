#pragma once

#include "host/math.h"

// Places as seen from above.
namespace velmora {

inline Vec3 Flat(Vec3 v) {
  return {v.x, 0, v.z};
}
/// They are less than a hundredth apart.
inline bool NearSpot(Vec3 a, Vec3 b) {
  return glm::distance(Flat(a), Flat(b)) < 0.01f;
}

}  // namespace velmora
