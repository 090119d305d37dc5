#pragma once

namespace velmora {

/// How a movement gains and loses speed on its way.
enum class EaseType {
  easeInQuad = 0,
  easeOutQuad,
  easeInOutQuad,
  easeInCubic,
  easeOutCubic,
  easeInOutCubic,
  easeInQuart,
  easeOutQuart,
  easeInOutQuart,
  easeInQuint,
  easeOutQuint,
  easeInOutQuint,
  easeInSine,
  easeOutSine,
  easeInOutSine,
  easeInExpo,
  easeOutExpo,
  easeInOutExpo,
  easeInCirc,
  easeOutCirc,
  easeInOutCirc,
  linear,
  spring,
  easeInBounce,
  easeOutBounce,
  easeInOutBounce,
  easeInBack,
  easeOutBack,
  easeInOutBack,
  easeInElastic,
  easeOutElastic,
  easeInOutElastic,
  punch  // like linear
};

struct EaseManager {
  /// The value between `start` and `end` at `t`, from 0 to 1. Some types swing beyond them on the way. An unknown type
  /// is linear.
  static float EasingFromType(float start, float end, float t, EaseType type);
};

}  // namespace velmora
