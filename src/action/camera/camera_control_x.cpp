#include "action/camera/camera_control_x.h"

#include <algorithm>
#include <cmath>

#include "base/describe.h"
#include "host/app/app.h"
#include "host/device/device.h"
#include "host/draw/camera.h"

namespace velmora {

using Engine::ETransitionType;

namespace {

constexpr float standRatio = 1.7777778f;

float SmoothStep(float from, float to, float t) {
  t = std::clamp(t, 0.f, 1.f);
  t = t * t * (3 - 2 * t);
  return to * t + from * (1 - t);
}

}  // namespace

// --- Transitions

void CameraControlX::TransitionParam::Begin(float& value, float dst, float time, ETransitionType type) {
  transitionType = type;
  if (time <= 0) {
    value = dst;
  } else {
    *this = {value, dst, host::Time().Now(), time, 0, type};
  }
}

void CameraControlX::TransitionParam::Run(float& value) {
  if (timeLong == 0 || std::abs(dstValue - value) < 0.001f) return;
  const float elapsed = host::Time().Now() - beginTime;
  if (transitionType == ETransitionType::ELerp && elapsed <= timeLong) {
    value = Lerp(srcValue, dstValue, elapsed / timeLong);
  } else if (transitionType == ETransitionType::ESmooth) {
    value = Damp(value, dstValue, smoothSpeed, timeLong, host::Time().Delta());
  }
}

void CameraControlX::SetHoriAngle(float dstHoriAngle, float timeLong, ETransitionType type) {
  transitionHoriAngle_.Begin(mHoriAngle, dstHoriAngle, timeLong, type);
}

void CameraControlX::SetVertAngle(float dstVertAngle, float timeLong, ETransitionType type) {
  transitionVertAngle_.Begin(mVertAngle, dstVertAngle, timeLong, type);
}

void CameraControlX::SetDistance(float dstDistance, float timeLong, ETransitionType type) {
  transitionDistance_.Begin(mDistance, dstDistance, timeLong, type);
}

void CameraControlX::SetFov(float dstFov, float timeLong, ETransitionType type) {
  transitionFov_.Begin(mFov, dstFov, timeLong, type);
}

// --- On its orbit

void CameraControlX::SetTarget(const Ref<host::Node>& target, bool smooth) {
  if (target == mTarget) return;
  mTarget = target;
  if (mTarget && !smooth) lookAtPos_ = TargetPoint();
}

void CameraControlX::Start() {
  const host::ScreenState& screen = host::Screen();
  screenRatio_ = static_cast<float>(screen.Width()) / static_cast<float>(screen.Height());
  distanceOffset_ = 0;  // what was computed before the ratio was known is no number
}

void CameraControlX::LateUpdate() {
  if (Revert() || !mTarget) return;
  lookAtPos_ = Damp(lookAtPos_, TargetPoint(), followVelocity_, mFollowTime, host::Time().Delta());
  transitionHoriAngle_.Run(mHoriAngle);
  transitionVertAngle_.Run(mVertAngle);
  transitionDistance_.Run(mDistance);
  transitionFov_.Run(mFov);
  ApplyCameraDistanceOffset();
  Place();
}

void CameraControlX::ApplyCameraDistanceOffset() {
  if (screenRatio_ == standRatio) return;
  const auto width = static_cast<float>(host::Screen().Width());
  distanceOffset_ = width * standRatio / screenRatio_ * mDistance / width - mDistance;
}

void CameraControlX::Place() {
  host::Node& camera = Self();
  if (m_manualCameraType == ECameraControlType::OnlyFocusTarget) return camera.LookAt(lookAtPos_);
  camera.Rotation(Euler({mVertAngle, mHoriAngle, 0}));
  Vec3 place = lookAtPos_ - camera.Forward() * (mDistance + distanceOffset_);
  const Vec3 present = camera.Position();
  const auto keep = [&](int axis, std::initializer_list<FrozenAxes> sets) {
    if (std::find(sets.begin(), sets.end(), mFroenAxes) != sets.end()) place[axis] = present[axis];
  };
  keep(0, {FrozenAxes::X, FrozenAxes::XY, FrozenAxes::XZ, FrozenAxes::XYZ});
  keep(1, {FrozenAxes::Y, FrozenAxes::XY, FrozenAxes::YZ, FrozenAxes::XYZ});
  keep(2, {FrozenAxes::Z, FrozenAxes::XZ, FrozenAxes::YZ, FrozenAxes::XYZ});
  camera.Position(place);
}

// --- Back to another place

void CameraControlX::SetRevert(Vec3 originalPos, Quat originalQua, float originalFOV, Quat currentQua, float currentFOV,
                               float revertTime) {
  originalPos_ = originalPos;
  originalRotation_ = originalQua;
  originalFov_ = originalFOV;
  currentRotation_ = currentQua;
  currentFov_ = currentFOV;
  revertDuration_ = revertTimeLeft_ = revertTime;
  isReverting_ = true;
}

bool CameraControlX::Revert() {
  isReverting_ = isReverting_ && revertTimeLeft_ > 0;
  if (!isReverting_) return false;
  host::Node& camera = Self();
  const float step = host::Time().Delta();
  camera.Position(Lerp(camera.Position(), originalPos_, step / revertTimeLeft_));
  revertTimeLeft_ -= step;
  const float left = revertTimeLeft_ / revertDuration_;
  camera.Rotation(Slerp(originalRotation_, currentRotation_, left));
  if (const Ref<host::Camera> eye = camera.Get<host::Camera>()) eye->Fov(SmoothStep(originalFov_, currentFov_, left));
  return true;
}

void CameraControlX::Describe() {
  velmora::Describe<CameraControlX>("CameraControlX")
      .Base<host::Component>()
      .Field("mTarget", &CameraControlX::mTarget)
      .Field("mHoriAngle", &CameraControlX::mHoriAngle)
      .Field("mVertAngle", &CameraControlX::mVertAngle)
      .Field("mDistance", &CameraControlX::mDistance)
      .Field("mFov", &CameraControlX::mFov)
      .Field("mTargetOffset", &CameraControlX::mTargetOffset)
      .Field("mShakeOffset", &CameraControlX::mShakeOffset)
      .Field("mFollowTime", &CameraControlX::mFollowTime)
      .Field("mFroenAxes", &CameraControlX::mFroenAxes)
      .Field("m_manualCameraType", &CameraControlX::m_manualCameraType);
}

}  // namespace velmora
