#include "render/effect/effect_transform_animation.h"

#include <utility>

#include "base/describe.h"
#include "host/app/time.h"

namespace velmora {

void EffectTransformAnimation::Created() {
  startPosition_ = Self().LocalPosition();
  startRotation_ = Self().LocalRotation();
  startScale_ = Self().Scale();
}

void EffectTransformAnimation::ResetTransform() {
  Self().LocalPosition(startPosition_);
  Self().LocalRotation(startRotation_);
  Self().Scale(startScale_);
  Initialize();
}

void EffectTransformAnimation::Initialize() {
  elapsedTime_ = 0;
  for (AnimationCurveInfo& info : curveInfoList) {
    if (!info.isEnable) continue;
    if (!info.owner) info.owner = this;
    if (info.mAnimationType == AnimationType::NONE) continue;
    info.startVector = info.mAnimationType == AnimationType::SCALE ? Self().Scale() : Vec3();
    info.lastVector = info.startVector;
  }
}

void EffectTransformAnimation::Update() {
  elapsedTime_ += host::Time().Delta();
  UpdateAnimation();
}

void EffectTransformAnimation::UpdateAnimation() {
  if (elapsedTime_ < delayTime) return;
  const float time = (elapsedTime_ - delayTime) / (durationTime == 0 ? 1 : durationTime);
  for (AnimationCurveInfo& info : curveInfoList) {
    if (!info.isEnable || info.isOver || info.mAnimationType == AnimationType::NONE) continue;
    const Curve& curve = info.animationCurve;
    Apply(info, curve.At(time));
    info.isOver = !curve.Keys().empty() && time > curve.Keys().back().time && curve.after == Wrap::Once;
  }
}

void EffectTransformAnimation::Apply(AnimationCurveInfo& info, float value) {
  const bool scales = info.mAnimationType == AnimationType::SCALE;
  Vec3 delta;
  for (int i = 0; i < 3; ++i) delta[i] = (scales ? GetCurDeltaScale : GetCurDeltaValue)(info, i, value);

  host::Node& self = Self();
  if (scales) {
    self.Scale(self.Scale() + delta);
  } else if (info.mAnimationType == AnimationType::ROTATION) {
    self.Turn(delta);
  } else if (info.Includes(3)) {
    self.Position(self.Position() + delta);
  } else {
    self.LocalPosition(self.LocalPosition() + delta);
  }
}

float EffectTransformAnimation::GetCurDeltaValue(AnimationCurveInfo& info, int index, float curveValue) {
  if (!info.Includes(index)) return 0;
  const float now = info.changeScale * curveValue;
  return now - std::exchange(info.lastVector[index], now);
}

float EffectTransformAnimation::GetCurDeltaScale(AnimationCurveInfo& info, int index, float curveValue) {
  if (!info.Includes(index)) return 0;
  const float now = info.startVector[index] * (info.changeScale * curveValue + 1);
  return now - std::exchange(info.lastVector[index], now);
}

void EffectTransformAnimation::Describe() {
  velmora::Describe<AnimationCurveInfo>("EffectTransformAnimation.AnimationCurveInfo")
      .Field("isEnable", &AnimationCurveInfo::isEnable)
      .Field("animationCurve", &AnimationCurveInfo::animationCurve)
      .Field("mAnimationType", &AnimationCurveInfo::mAnimationType)
      .Field("includeList", &AnimationCurveInfo::includeList)
      .Field("changeScale", &AnimationCurveInfo::changeScale);
  velmora::Describe<EffectTransformAnimation>("EffectTransformAnimation")
      .Base<host::Component>()
      .Field("curveInfoList", &EffectTransformAnimation::curveInfoList)
      .Field("delayTime", &EffectTransformAnimation::delayTime)
      .Field("durationTime", &EffectTransformAnimation::durationTime);
}

}  // namespace velmora
