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
  mAnimation = Self().Get<host::Animation>();
  const Quat toParent = glm::inverse(ParentRotation(*headTransform)) * Self().Rotation();
  referenceLookDir = toParent * Normalized(headLookVector);
  referenceUpDir = dirUp = toParent * Normalized(headUpVector);
}

void HeadLookController::LateUpdate() {
  if (!switchFlag || !headTransform || !mAnimation || !mAnimation->Playing()) return;
  const Quat parent = ParentRotation(*headTransform);
  const float time = host::Time().Delta();

  const Vec3 goal = glm::inverse(parent) * Normalized(mTarget - headTransform->Position());
  const float h = AngleAroundAxis(referenceLookDir, goal, referenceUpDir);
  const float v = AngleAroundAxis(Beside(goal, referenceUpDir), goal, glm::cross(referenceUpDir, goal));
  angleH = Lerp(angleH, Bent(h), time * responsiveness);
  angleV = Lerp(angleV, Bent(v), time * responsiveness);

  Vec3 look = AngleAxis(angleH, referenceUpDir) *
              (AngleAxis(angleV, glm::cross(referenceUpDir, referenceLookDir)) * referenceLookDir);
  Vec3 up = referenceUpDir;
  Orthonormal(look, up);
  dirUp = Slerp(dirUp, up, time * 5);
  Orthonormal(look, dirUp);
  const Quat turn =
      parent * LookRotation(look, dirUp) * glm::inverse(parent * LookRotation(referenceLookDir, referenceUpDir));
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
