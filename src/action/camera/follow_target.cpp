#include "action/camera/follow_target.h"

#include <algorithm>
#include <cmath>

#include "action/camera/i_camera.h"
#include "base/describe.h"
#include "core/math_util.h"
#include "host/app/app.h"
#include "host/physics/physics.h"
#include "render/layer_def.h"
#include "scene/entity/entity.h"
#include "scene/movement/entity_shake.h"
#include "scene/root.h"

namespace velmora {

namespace {

/// From `now` towards `goal`, by at most `step`.
float Stepped(float now, float goal, float step) {
  const float way = goal - now;
  return now + (way > 0 ? 1.f : -1.f) * std::min(step, std::abs(way));
}

/// Without the shakes of the entity that the camera looks at.
Vec3 PlaceOf(const Ref<host::Node>& target) {
  const Engine::ICamera* camera = Root::Camera();
  const Ref<Entity> watched = camera ? camera->LookAtTarget().As<Entity>() : nullptr;
  return watched && watched->GameObject() == target ? EntityShake::PlaceOf(*watched) : target->Position();
}

}  // namespace

float FollowTarget::HeldDistance(float value) const {
  return std::max(std::min(value, mMaxDistance), mMinDistance);
}

float FollowTarget::HeldVertDegree(float value) const {
  return std::max(std::min(value, mMaxVertDegree), mMinVertDegree);
}

float FollowTarget::ClampAngle(float angle) {
  if (angle > 180) return angle - 360;
  return angle < -180 ? angle + 360 : angle;
}

Vec3 FollowTarget::HoriDirect(Vec3 dir) {
  return Normalized({dir.x, 0, dir.z});
}

void FollowTarget::ResetParam(const Ref<host::Node>& target, float radius, float y, float angle, Vec3 focusOffset) {
  mTarget = target;
  mFocusOffset = focusOffset;
  const float height = y - focusOffset.y - VirtualPosOffset().y;
  TargetDistance(std::sqrt(radius * radius + height * height));
  CurDistance(targetDistance_);
  TargetVertDegree(height == 0 ? 0 : MathUtil::RadianToDegree(std::atan(height / radius)));
  CurVertDegree(targetVertDegree_);
  TargetHoriDegree(MathUtil::RadianToDegree(angle));
  curHoriDegree_ = targetHoriDegree_;
}

void FollowTarget::DoStart(const Ref<host::Node>& target, float radius, float y, float angle, Vec3 focusOffset) {
  ResetParam(target, radius, y, angle, focusOffset);
  CameraPosition(TrueTargetPos() + CalculateRelativePos(targetVertDegree_, targetHoriDegree_, targetDistance_));
  Self().LookAt(TrueTargetPos());
}

void FollowTarget::DoUpdate() {
  if (!mTarget) return;
  mCurVertDegreeSpeed = mVertDegreeSpeed;
  if (!isDragged_) UpdateFollow();
  UpdateCollision();
  UpdateCamera();
  lastTargetRotation_ = mTarget->Rotation();
  lastTargetPosition_ = mTarget->Position();
}

// --- Behind its target

void FollowTarget::UpdateFollow() {
  if (!mEnableFollow) return;
  const float step = host::Time().Delta();
  const bool walks = !Near(mTarget->Position(), lastTargetPosition_);
  const bool waitEnds = straightTime_ < mStartFollowTime && mStartFollowTime <= straightTime_ + step;
  if (waitEnds) mCurHoriDegreeSpeed = 0;
  if (!walks || !Near(mTarget->Rotation(), lastTargetRotation_)) straightTime_ = 0;
  if (walks) {
    straightTime_ += step;
    mCurHoriDegreeSpeed = std::min(mCurHoriDegreeSpeed + step * mHoriDegreeSpeedAcc, mHoriDegreeSpeed);
  }
  const bool waits = walks && straightTime_ > 0 && straightTime_ < mStartFollowTime;
  if (waits) {
    if (std::exchange(isHaltDue_, false)) Halt();
    mCurHoriDegreeSpeed = mHoriDegreeSpeed;
    return;
  }
  isHaltDue_ = true;
  TargetHoriDegree(walks ? BehindTarget() : curHoriDegree_);
}

void FollowTarget::Halt() {
  TargetVertDegree(curVertDegree_);
  TargetHoriDegree(curHoriDegree_);
  TargetDistance(curDistance_);
}

float FollowTarget::BehindTarget() const {
  const Vec3 forward = mTarget->Forward();
  const float degrees = Angle(Vec3(0, 0, -1), HoriDirect(forward));
  return forward.x > 0 ? -degrees : degrees;
}

// --- Its place

Vec3 FollowTarget::CalculateRelativePos(float vertDegree, float horiDegree, float distance) {
  const double vertical = MathUtil::DegreeToRadian(vertDegree), horizontal = MathUtil::DegreeToRadian(horiDegree);
  return {distance * std::cos(vertical) * std::sin(horizontal), distance * std::sin(vertical),
          distance * std::cos(vertical) * std::cos(horizontal)};
}

float FollowTarget::TurnDir(float curHoriDegree, float targetHoriDegree) {
  if (curHoriDegree * targetHoriDegree > 0) return curHoriDegree >= targetHoriDegree ? -1 : 1;
  const float opposite = curHoriDegree < targetHoriDegree ? targetHoriDegree - 180 : targetHoriDegree + 180;
  return curHoriDegree >= opposite ? 1 : -1;
}

Vec3 FollowTarget::NextRelativePos(float targetVertDegree, float targetHoriDegree, float targetDistance) {
  const float step = host::Time().Delta();
  CurDistance(Stepped(curDistance_, targetDistance, mDistanceSpeed * step));
  CurHoriDegree(curHoriDegree_ + TurnDir(curHoriDegree_, targetHoriDegree) *
                                     std::min(mCurHoriDegreeSpeed * step, std::abs(targetHoriDegree - curHoriDegree_)));
  CurVertDegree(Stepped(curVertDegree_, targetVertDegree, mCurVertDegreeSpeed * step));
  return CalculateRelativePos(curVertDegree_, curHoriDegree_, curDistance_);
}

void FollowTarget::UpdateCollision() {
  // The camera's own way begins above the ground. Shakes may lead into the ground, and don't count.
  const Vec3 start = PlaceOf(mTarget) + mFocusOffset + VirtualPosOffset();
  const Vec3 way = NextRelativePos(targetVertDegree_, targetHoriDegree_, targetDistance_);
  const float length = glm::length(way);
  collisionDistance_ = nowhere_;
  // Another one, which ends a little below it, keeps the ground out of its picture.
  for (const float fall : {0.f, 0.05f}) {
    const Vec3 look = way - Vec3(0, fall * length, 0);
    const int walls = 1 << LayerDef::Walk_Surface | 1 << 26;
    host::RayHit wall;
    if (host::CastRay({start, look}, glm::length(look), walls, {&wall, 1}) == 0) continue;
    collisionDistance_ = std::min(collisionDistance_, length * wall.distance / glm::length(look));
  }
  if (collisionDistance_ != nowhere_) TargetDistance(collisionDistance_);
}

void FollowTarget::UpdateCamera() {
  const float distance = std::min(collisionDistance_, targetDistance_);
  CameraPosition(TrueTargetPos() + NextRelativePos(targetVertDegree_, targetHoriDegree_, distance));
  Self().LookAt(TrueTargetPos());
  if (rotateOffset_ != 0) Self().Turn({0, 0, rotateOffset_});
}

// --- Fingers

void FollowTarget::UpdateCameraZoom(float deltaDistance) {
  if (deltaDistance == 0) isDragged_ = false;
  if (deltaDistance == 0 || !mTarget || (deltaDistance < 0 && curDistance_ < mMinDistance)) return;
  CurDistance(curDistance_ + deltaDistance);
  targetDistance_ = curDistance_;
  isDragged_ = true;
  PlaceAtTarget();
}

void FollowTarget::UpdateCameraRot(Vec2 deltaOffset) {
  if (deltaOffset == Vec2()) isDragged_ = false;
  if (deltaOffset == Vec2() || !mTarget) return;
  if (deltaOffset.y != 0) {
    CurVertDegree(curVertDegree_ - 0.05f * deltaOffset.y);
    targetVertDegree_ = curVertDegree_;
  }
  if (deltaOffset.x != 0) {
    CurHoriDegree(curHoriDegree_ + 0.1f * deltaOffset.x);
    targetHoriDegree_ = curHoriDegree_;
  }
  isDragged_ = true;
  PlaceAtTarget();
}

void FollowTarget::PlaceAtTarget() {
  UpdateCollision();
  const float distance = std::min(collisionDistance_, targetDistance_);
  CameraPosition(TrueTargetPos() + CalculateRelativePos(targetVertDegree_, targetHoriDegree_, distance));
  Self().LookAt(TrueTargetPos());
}

void FollowTarget::Describe() {
  velmora::Describe<FollowTarget>("FollowTarget")
      .Base<host::Component>()
      .Field("mTarget", &FollowTarget::mTarget)
      .Field("mFocusOffset", &FollowTarget::mFocusOffset)
      .Field("mMaxDistance", &FollowTarget::mMaxDistance)
      .Field("mMinDistance", &FollowTarget::mMinDistance)
      .Field("mMaxVertDegree", &FollowTarget::mMaxVertDegree)
      .Field("mMinVertDegree", &FollowTarget::mMinVertDegree)
      .Field("mDistanceSpeed", &FollowTarget::mDistanceSpeed)
      .Field("mVertDegreeSpeed", &FollowTarget::mVertDegreeSpeed)
      .Field("mHoriDegreeSpeed", &FollowTarget::mHoriDegreeSpeed)
      .Field("mHoriDegreeSpeedAcc", &FollowTarget::mHoriDegreeSpeedAcc)
      .Field("mEnableFollow", &FollowTarget::mEnableFollow)
      .Field("mStartFollowTime", &FollowTarget::mStartFollowTime);
}

}  // namespace velmora
