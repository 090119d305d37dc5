#include "ui/tween/ease_manager.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/constants.hpp>
#include <iterator>

namespace velmora {

namespace {

constexpr float pi = glm::pi<float>();
constexpr float back = 1.70158f, backInOut = 2.5949094f;

template <int Power>
float In(float v) {
  float result = v;
  for (int i = 1; i < Power; ++i) result *= v;
  return result;
}
/// The same curve from the end.
template <float (*Ease)(float)>
float Out(float v) {
  return 1 - Ease(1 - v);
}
/// The curve in the first half, from the end in the second.
template <float (*Ease)(float)>
float InOut(float v) {
  return v < 0.5f ? Ease(2 * v) / 2 : 1 - Ease(2 - 2 * v) / 2;
}

float InSine(float v) {
  return 1 - std::cos(v * pi / 2);
}
float InExpo(float v) {
  return std::exp2(10 * (v - 1));
}
float InCirc(float v) {
  return 1 - std::sqrt(1 - v * v);
}
float Linear(float v) {
  return std::clamp(v, 0.f, 1.f);
}
float Spring(float v) {
  v = Linear(v);
  return (std::sin(v * pi * (0.2f + 2.5f * v * v * v)) * std::pow(1 - v, 2.2f) + v) * (1 + 1.2f * (1 - v));
}
float OutBounce(float v) {
  const auto hop = [&v](float centre, float height) {
    const float w = v - centre;
    return 7.5625f * w * w + height;
  };
  if (v < 0.36363637f) return hop(0, 0);
  if (v < 0.72727275f) return hop(0.54545456f, 0.75f);
  if (v < 2.5 / 2.75) return hop(0.81818181f, 0.9375f);
  return hop(0.95454544f, 0.984375f);
}
float InBack(float v) {
  return v * v * ((back + 1) * v - back);
}
float InBackFar(float v) {
  return v * v * ((backInOut + 1) * v - backInOut);
}
float InElastic(float v) {
  if (v == 0 || v == 1) return v;
  return -std::exp2(10 * (v - 1)) * std::sin((v - 1 - 0.075f) * 2 * pi / 0.3f);
}

// By `EaseType`.
constexpr float (*eases[])(float v) = {
    In<2>,
    Out<In<2>>,
    InOut<In<2>>,
    In<3>,
    Out<In<3>>,
    InOut<In<3>>,
    In<4>,
    Out<In<4>>,
    InOut<In<4>>,
    In<5>,
    Out<In<5>>,
    InOut<In<5>>,
    InSine,
    Out<InSine>,
    InOut<InSine>,
    InExpo,
    Out<InExpo>,
    InOut<InExpo>,
    InCirc,
    Out<InCirc>,
    InOut<InCirc>,
    Linear,
    Spring,
    Out<OutBounce>,
    OutBounce,
    InOut<Out<OutBounce>>,
    InBack,
    Out<InBack>,
    InOut<InBackFar>,
    InElastic,
    Out<InElastic>,
    InOut<InElastic>,
};

}  // namespace

float EaseManager::EasingFromType(float start, float end, float t, EaseType type) {
  const auto index = static_cast<size_t>(type);
  const float part = (index < std::size(eases) ? eases[index] : Linear)(t);
  return start + (end - start) * part;
}

}  // namespace velmora
