#pragma once

#include <string>

#include "base/value.h"
#include "scene/actor/i_actor_entity.h"

namespace velmora {

enum class AnimatorParamType { TypeBool = 0, TypeInt = 1, TypeFloat = 2 };

/// A named value for an animator.
class AnimatorParam {
 public:
  AnimatorParam(std::string name, Value value, AnimatorParamType type)
      : name_(std::move(name)), value_(std::move(value)), type_(type) {}

  /// Nothing without an animator. Throws BadValue when the value is of another type than it says.
  void ExecuteParam(const Ref<host::Animator>& animator) const;

 private:
  std::string name_;
  Value value_;
  AnimatorParamType type_;
};

struct AnimatorConfig {
  /// What makes an animator show that animation; none for those that it doesn't know.
  static const AnimatorParam* GetAnimatorParam(AnimationType type);
};

}  // namespace velmora
