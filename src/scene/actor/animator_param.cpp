#include "scene/actor/animator_param.h"

namespace velmora {

void AnimatorParam::ExecuteParam(const Ref<host::Animator>& animator) const {
  if (!animator) return;
  switch (type_) {
    case AnimatorParamType::TypeBool:
      return animator->Set(name_, value_.To<bool>());
    case AnimatorParamType::TypeInt:
      return animator->Set(name_, value_.To<int>());
    case AnimatorParamType::TypeFloat:
      return animator->Set(name_, value_.To<float>());
  }
}

const AnimatorParam* AnimatorConfig::GetAnimatorParam(AnimationType type) {
  static const AnimatorParam stand("MoveTime", -1.f, AnimatorParamType::TypeFloat);
  static const AnimatorParam run("MoveTime", 1.f, AnimatorParamType::TypeFloat);
  if (type == AnimationType::Stand) return &stand;
  return type == AnimationType::Run ? &run : nullptr;
}

}  // namespace velmora
