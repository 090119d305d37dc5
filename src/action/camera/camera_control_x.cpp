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
  mTransitionHoriAngle.Begin(mHoriAngle, dstHoriAngle, timeLong, type);
}

void CameraControlX::SetVertAngle(float dstVertAngle, float timeLong, ETransitionType type) {
  mTransitionVertAngle.Begin(mVertAngle, dstVertAngle, timeLong, type);
}

void CameraControlX::SetDistance(float dstDistance, float timeLong, ETransitionType type) {
  mTransitionDistance.Begin(mDistance, dstDistance, timeLong, type);
}

void CameraControlX::SetFov(float dstFov, float timeLong, ETransitionType type) {
  mTransitionFov.Begin(mFov, dstFov, timeLong, type);
}

// --- On its orbit

void CameraControlX::SetTarget(const Ref<host::Node>& target, bool smooth) {
  if (target == mTarget) return;
  mTarget = target;
  if (mTarget && !smooth) mCurLookAtPos = TargetPoint();
}

void CameraControlX::Start() {
  const host::ScreenState& screen = host::Screen();
  m_screenRatio = static_cast<float>(screen.Width()) / static_cast<float>(screen.Height());
}

void CameraControlX::LateUpdate() {
  if (Revert() || !mTarget) return;
  mCurLookAtPos = Damp(mCurLookAtPos, TargetPoint(), mFollowSpeed, mFollowTime, host::Time().Delta());
  mTransitionHoriAngle.Run(mHoriAngle);
  mTransitionVertAngle.Run(mVertAngle);
  mTransitionDistance.Run(mDistance);
  mTransitionFov.Run(mFov);
  ApplyCameraDistanceOffset();
  Place();
}

void CameraControlX::ApplyCameraDistanceOffset() {
  if (m_screenRatio == standRatio) return;
  const auto width = static_cast<float>(host::Screen().Width());
  m_distanceOffset = width * standRatio / m_screenRatio * mDistance / width - mDistance;
}

void CameraControlX::Place() {
  host::Node& camera = Self();
  if (m_manualCameraType == ECameraControlType::OnlyFocusTarget) return camera.LookAt(mCurLookAtPos);
  camera.Rotation(Euler({mVertAngle, mHoriAngle, 0}));
  Vec3 place = mCurLookAtPos - camera.Forward() * (mDistance + m_distanceOffset);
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
  mOriginalPos = originalPos;
  mOriginalQua = originalQua;
  mOriginalFOV = originalFOV;
  mCurrentQua = currentQua;
  mCurrentFOV = currentFOV;
  mRevertTotalTime = mRevertTime = revertTime;
  mCanRevert = true;
}

bool CameraControlX::Revert() {
  mCanRevert = mCanRevert && mRevertTime > 0;
  if (!mCanRevert) return false;
  host::Node& camera = Self();
  const float step = host::Time().Delta();
  camera.Position(Lerp(camera.Position(), mOriginalPos, step / mRevertTime));
  mRevertTime -= step;
  const float left = mRevertTime / mRevertTotalTime;
  camera.Rotation(Slerp(mOriginalQua, mCurrentQua, left));
  if (const Ref<host::Camera> eye = camera.Get<host::Camera>()) eye->Fov(SmoothStep(mOriginalFOV, mCurrentFOV, left));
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
