#pragma once

#include <array>
#include <utility>

#include "host/math.h"

namespace velmora {

/// What somebody adds to the level's light, fog and glow for a while.
struct DeltaData {
  float deltaLightFaceScale = 0, deltaNightLightScale = 0, deltaRoleLightAdjust = 0, deltaShadowLightAdjust = 0;
  Vec3 deltaFogColor;
  float deltaFogIntensity = 0, deltaFogStart = 0, deltaFogEnd = 0, deltaFogHeight = 0;
  float deltaIntensity = 0, deltaThreshhold = 0;  // of the glow

  // Whether a group has changed since it was last asked for.
  bool IsUpdateLight() {
    return Changed(lastLight_,
                   {deltaLightFaceScale, deltaNightLightScale, deltaRoleLightAdjust, deltaShadowLightAdjust});
  }
  bool IsUpdateFog() {
    return Changed(lastFog_, {deltaFogIntensity, deltaFogStart, deltaFogEnd, deltaFogHeight, deltaFogColor.x,
                              deltaFogColor.y, deltaFogColor.z});
  }
  bool IsUpdateGlow() { return Changed(lastGlow_, {deltaIntensity, deltaThreshhold}); }

 private:
  template <size_t N>
  static bool Changed(std::array<float, N>& last, const std::array<float, N>& now) {
    return std::exchange(last, now) != now;
  }
  std::array<float, 4> lastLight_{};
  std::array<float, 7> lastFog_{};
  std::array<float, 2> lastGlow_{};
};

}  // namespace velmora
