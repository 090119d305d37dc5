#include "scene/body/head_look_controller.h"

#include <algorithm>
#include <cmath>

#include "base/describe.h"
#include "host/app/time.h"
#include "host/motion/animation.h"

namespace velmora {

namespace {

/// What of `v` stands at a right angle to the axis.
Vec3 Beside(Vec3 v, Vec3 axis) {
  const float length = glm::dot(axis, axis);
  return length == 0 ? v : v - axis * (glm::dot(v, axis) / length);
}

float AngleAroundAxis(Vec3 dirA, Vec3 dirB, Vec3 axis) {
  dirA = Beside(dirA, axis);
  dirB = Beside(dirB, axis);
  const float angle = Angle(dirA, dirB);
  return glm::dot(axis, glm::cross(dirA, dirB)) < 0 ? -angle : angle;
}

Quat ParentRotation(const host::Node& head) {
  return head.Parent() ? head.Parent()->Rotation() : Quat();
}

}  // namespace

void HeadLookController::Start() {
  if (!headTransform) return;
  animation_ = Self().Get<host::Animation>();
  const Quat toParent = glm::inverse(ParentRotation(*headTransform)) * Self().Rotation();
  referenceLookDir_ = toParent * Normalized(headLookVector);
  referenceUpDir_ = upDir_ = toParent * Normalized(headUpVector);
}

void HeadLookController::LateUpdate() {
  if (!switchFlag || !headTransform || !animation_ || !animation_->Playing()) return;
  const Quat parent = ParentRotation(*headTransform);
  const float time = host::Time().Delta();

  const Vec3 goal = glm::inverse(parent) * Normalized(target_ - headTransform->Position());
  const float h = AngleAroundAxis(referenceLookDir_, goal, referenceUpDir_);
  const float v = AngleAroundAxis(Beside(goal, referenceUpDir_), goal, glm::cross(referenceUpDir_, goal));
  horizontalAngle_ = Lerp(horizontalAngle_, Bent(h), time * responsiveness);
  verticalAngle_ = Lerp(verticalAngle_, Bent(v), time * responsiveness);

  Vec3 look = AngleAxis(horizontalAngle_, referenceUpDir_) *
              (AngleAxis(verticalAngle_, glm::cross(referenceUpDir_, referenceLookDir_)) * referenceLookDir_);
  Vec3 up = referenceUpDir_;
  Orthonormal(look, up);
  upDir_ = Slerp(upDir_, up, time * 5);
  Orthonormal(look, upDir_);
  const Quat turn =
      parent * LookRotation(look, upDir_) * glm::inverse(parent * LookRotation(referenceLookDir_, referenceUpDir_));
  headTransform->Rotation(Slerp(Quat(), turn, effect) * headTransform->Rotation());
}

float HeadLookController::Bent(float angle) const {
  const float beyond = std::max(0.f, std::abs(angle) - thresholdAngleDifference);
  const float bent = std::max(beyond * std::abs(bendingMultiplier), std::abs(angle) - maxAngleDifference);
  return std::clamp(std::copysign(bent, angle * bendingMultiplier), -maxBendingAngle, maxBendingAngle);
}

void HeadLookController::Describe() {
  velmora::Describe<HeadLookController>("HeadLookController")
      .Base<host::Component>()
      .Field("headTransform", &HeadLookController::headTransform)
      .Field("thresholdAngleDifference", &HeadLookController::thresholdAngleDifference)
      .Field("bendingMultiplier", &HeadLookController::bendingMultiplier)
      .Field("maxAngleDifference", &HeadLookController::maxAngleDifference)
      .Field("maxBendingAngle", &HeadLookController::maxBendingAngle)
      .Field("responsiveness", &HeadLookController::responsiveness)
      .Field("headLookVector", &HeadLookController::headLookVector)
      .Field("headUpVector", &HeadLookController::headUpVector)
      .Field("effect", &HeadLookController::effect)
      .Field("switchFlag", &HeadLookController::switchFlag);
}

}  // namespace velmora
