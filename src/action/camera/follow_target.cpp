#include "action/camera/follow_target.h"

#include <algorithm>
#include <cmath>

#include "base/describe.h"
#include "core/math_util.h"
#include "host/app/app.h"
#include "host/physics/physics.h"
#include "render/layer_def.h"

namespace velmora {

namespace {

/// From `now` towards `goal`, by at most `step`.
float Stepped(float now, float goal, float step) {
  const float way = goal - now;
  return now + (way > 0 ? 1.f : -1.f) * std::min(step, std::abs(way));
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
  CurDistance(mTargetDistance);
  TargetVertDegree(height == 0 ? 0 : MathUtil::RadianToDegree(std::atan(height / radius)));
  CurVertDegree(mTargetVertDegree);
  TargetHoriDegree(MathUtil::RadianToDegree(angle));
  mCurHoriDegree = mTargetHoriDegree;
}

void FollowTarget::DoStart(const Ref<host::Node>& target, float radius, float y, float angle, Vec3 focusOffset) {
  ResetParam(target, radius, y, angle, focusOffset);
  CameraPosition(TrueTargetPos() + CalculateRelativePos(mTargetVertDegree, mTargetHoriDegree, mTargetDistance));
  Self().LookAt(TrueTargetPos());
}

void FollowTarget::DoUpdate() {
  if (!mTarget) return;
  mCurVertDegreeSpeed = mVertDegreeSpeed;
  if (!mDraging) UpdateFollow();
  UpdateCollision();
  UpdateCamera();
  mLastTargetRotation = mTarget->Rotation();
  mLastTargetPosition = mTarget->Position();
}

// --- Behind its target

void FollowTarget::UpdateFollow() {
  if (!mEnableFollow) return;
  const float step = host::Time().Delta();
  const bool walks = !Near(mTarget->Position(), mLastTargetPosition);
  const bool waitEnds = mStartFollowTimeCount < mStartFollowTime && mStartFollowTime <= mStartFollowTimeCount + step;
  if (waitEnds) mCurHoriDegreeSpeed = 0;
  if (!walks || !Near(mTarget->Rotation(), mLastTargetRotation)) mStartFollowTimeCount = 0;
  if (walks) {
    mStartFollowTimeCount += step;
    mCurHoriDegreeSpeed = std::min(mCurHoriDegreeSpeed + step * mHoriDegreeSpeedAcc, mHoriDegreeSpeed);
  }
  const bool waits = walks && mStartFollowTimeCount > 0 && mStartFollowTimeCount < mStartFollowTime;
  if (waits) {
    if (std::exchange(stayOnce, false)) Halt();
    mCurHoriDegreeSpeed = mHoriDegreeSpeed;
    return;
  }
  stayOnce = true;
  TargetHoriDegree(walks ? BehindTarget() : mCurHoriDegree);
}

void FollowTarget::Halt() {
  TargetVertDegree(mCurVertDegree);
  TargetHoriDegree(mCurHoriDegree);
  TargetDistance(mCurDistance);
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
  CurDistance(Stepped(mCurDistance, targetDistance, mDistanceSpeed * step));
  CurHoriDegree(mCurHoriDegree + TurnDir(mCurHoriDegree, targetHoriDegree) *
                                     std::min(mCurHoriDegreeSpeed * step, std::abs(targetHoriDegree - mCurHoriDegree)));
  CurVertDegree(Stepped(mCurVertDegree, targetVertDegree, mCurVertDegreeSpeed * step));
  return CalculateRelativePos(mCurVertDegree, mCurHoriDegree, mCurDistance);
}

void FollowTarget::UpdateCollision() {
  // The camera's own way begins above the ground. A shake may lead into the ground, and doesn't count.
  const Vec3 start = mTarget->Position() + mFocusOffset + VirtualPosOffset();
  const Vec3 way = NextRelativePos(mTargetVertDegree, mTargetHoriDegree, mTargetDistance);
  const int walls = 1 << LayerDef::Walk_Surface | 1 << 26;
  host::RayHit wall;
  if (host::CastRay({start, way}, glm::length(way), walls, {&wall, 1}) == 0) {
    mCollisionDistance = nowhere;
    return;
  }
  TargetDistance(wall.distance);
  mCollisionDistance = wall.distance;
}

void FollowTarget::UpdateCamera() {
  const float distance = std::min(mCollisionDistance, mTargetDistance);
  CameraPosition(TrueTargetPos() + NextRelativePos(mTargetVertDegree, mTargetHoriDegree, distance));
  Self().LookAt(TrueTargetPos());
  if (rotateOffset != 0) Self().Turn({0, 0, rotateOffset});
}

// --- Fingers

void FollowTarget::UpdateCameraZoom(float deltaDistance) {
  if (deltaDistance == 0) mDraging = false;
  if (deltaDistance == 0 || !mTarget || (deltaDistance < 0 && mCurDistance < mMinDistance)) return;
  CurDistance(mCurDistance + deltaDistance);
  mTargetDistance = mCurDistance;
  mDraging = true;
  PlaceAtTarget();
}

void FollowTarget::UpdateCameraRot(Vec2 deltaOffset) {
  if (deltaOffset == Vec2()) mDraging = false;
  if (deltaOffset == Vec2() || !mTarget) return;
  if (deltaOffset.y != 0) {
    CurVertDegree(mCurVertDegree - 0.05f * deltaOffset.y);
    mTargetVertDegree = mCurVertDegree;
  }
  if (deltaOffset.x != 0) {
    CurHoriDegree(mCurHoriDegree + 0.1f * deltaOffset.x);
    mTargetHoriDegree = mCurHoriDegree;
  }
  mDraging = true;
  PlaceAtTarget();
}

void FollowTarget::PlaceAtTarget() {
  UpdateCollision();
  const float distance = std::min(mCollisionDistance, mTargetDistance);
  CameraPosition(TrueTargetPos() + CalculateRelativePos(mTargetVertDegree, mTargetHoriDegree, distance));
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
