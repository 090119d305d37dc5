#pragma once

#include <utility>
#include <vector>

#include "host/curve.h"
#include "host/tree/node.h"

namespace velmora {

/// What the animators of effects have in common.
class EffectBaseBehaviour : public host::Component {};

/// Moves, turns and scales its object by curves. Each step adds only what has changed since the last one, so that other
/// movements of the object stay. It begins anew whenever it is switched on.
class EffectTransformAnimation : public EffectBaseBehaviour {
 public:
  enum class AnimationType { NONE, POSITION, ROTATION, SCALE };

  /// One curve over one or more axes.
  struct AnimationCurveInfo {
    AnimationCurveInfo() = default;
    AnimationCurveInfo(Ref<EffectTransformAnimation> owner, AnimationType animationType)
        : mAnimationType(animationType), owner(owner) {}

    bool Enable() const { return isEnable; }
    void Enable(bool value) { isEnable = value; }
    /// True when it was another one.
    bool SetAnimationType(AnimationType value) { return std::exchange(mAnimationType, value) != value; }
    /// With a curve of its own.
    AnimationCurveInfo Clone() const { return *this; }

    bool isEnable = true;
    Curve animationCurve;
    AnimationType mAnimationType = AnimationType::POSITION;
    std::vector<bool> includeList{true, false, false, false};  // along x, y, z; last: in the world, not in the parent
    float changeScale = 1;                                     // times the curve's value
    Vec3 startVector, lastVector;                              // the scale at the start; what is applied by now
    bool isOver = false;                                       // stays so when the others begin anew
    Ref<EffectTransformAnimation> owner;

    bool Includes(size_t index) const { return index < includeList.size() && includeList[index]; }
  };

  std::vector<AnimationCurveInfo> curveInfoList;
  float delayTime = 0;        // seconds until the curves begin
  float durationTime = 0.6f;  // seconds to time 1 of the curves; 0: their time is seconds

  void ResetTransform();
  void Initialize();
  void UpdateAnimation();
  // What the curve's value adds along an axis now.
  static float GetCurDeltaValue(AnimationCurveInfo& info, int index, float curveValue);
  static float GetCurDeltaScale(AnimationCurveInfo& info, int index, float curveValue);

  void Created() override;
  void SwitchedOn() override { ResetTransform(); }
  static void Describe();

 private:
  void Update() override;
  void Apply(AnimationCurveInfo& info, float value);

  float elapsedTime_ = 0;
  Vec3 startPosition_, startScale_;
  Quat startRotation_;
};

}  // namespace velmora
