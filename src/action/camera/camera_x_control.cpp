#include "action/camera/camera_control.h"
#include "action/camera/camera_control_x.h"
#include "action/camera/camera_shake.h"
#include "action/camera/camera_x.h"
#include "render/light/light_face_effect.h"

// What the scene's camera only passes on: to its behaviour control, to the orbit camera and to the light.
namespace velmora {

using Engine::ETransitionType;

namespace {

// What is missing reads as 0 and takes no orders.
template <class T, class V>
V Read(const Ref<T>& from, V T::*field) {
  return from ? from.Get()->*field : V();
}
template <class T, class V>
void Write(const Ref<T>& to, V T::*field, const V& value) {
  if (to) to.Get()->*field = value;
}

}  // namespace

// --- The behaviour control

void CameraX::DisableMoveCameras() {
  if (cameraControl_) cameraControl_->Enabled(false);
}

void CameraX::ResetToDefault() {
  if (cameraControl_) cameraControl_->Enabled(true);
}

float CameraX::Radius() const {
  return cameraControl_ ? cameraControl_->radius + cameraControl_->Curve().x : 0;
}

void CameraX::Radius(float value) {
  if (cameraControl_) cameraControl_->radius = value - cameraControl_->Curve().x;
}

float CameraX::Y() const {
  return cameraControl_ ? cameraControl_->Y + cameraControl_->Curve().y : 0;
}

void CameraX::Y(float value) {
  if (cameraControl_) cameraControl_->Y = value - cameraControl_->Curve().y;
}

float CameraX::Angle() const {
  return Read(cameraControl_, &CameraControl::angle);
}

void CameraX::Angle(float value) {
  Write(cameraControl_, &CameraControl::angle, value);
}

void CameraX::SetShift(float radius, float y, float angle) {
  Radius(radius);
  Y(y);
  Angle(angle);
}

void CameraX::CacheValue(float radius, float y, float angle) {
  if (cameraControl_) cameraControl_->CacheValue(radius, y, angle);
}

void CameraX::SmoothRadius(float value, float begin, float time) {
  if (cameraControl_) cameraControl_->SmoothRadius(value, begin, time);
}

void CameraX::SmoothY(float value, float begin, float time) {
  if (cameraControl_) cameraControl_->SmoothY(value, begin, time);
}

void CameraX::SmoothAngle(float value, float begin, float time) {
  if (cameraControl_) cameraControl_->SmoothAngle(value, begin, time);
}

void CameraX::SmoothAngle2(float value, float begin, float time) {
  if (cameraControl_) cameraControl_->SmoothAngle2(value, begin, time);
}

void CameraX::SmoothOrSize(float value, float begin, float time) {
  if (cameraControl_) cameraControl_->SmoothOrSize(value, begin, time);
}

float CameraX::OrthographicSize() const {
  return Read(cameraControl_, &CameraControl::OrthographicSize);
}

void CameraX::OrthographicSize(float value) {
  Write(cameraControl_, &CameraControl::OrthographicSize, value);
}

bool CameraX::IsSmooth() const {
  return Read(cameraControl_, &CameraControl::isSmooth);
}

void CameraX::IsSmooth(bool value) {
  Write(cameraControl_, &CameraControl::isSmooth, value);
}

void CameraX::InterruptSmooth() {
  if (cameraControl_) cameraControl_->InterruptSmooth(true);
}

void CameraX::StopCameraControlMove() {
  if (cameraControl_) cameraControl_->CurCameraBehaviourType(cameraControl_->defaultCameraBehaviourType);
}

void CameraX::PlayIntroAnimation() {
  if (cameraControl_) cameraControl_->PlayAnimation();
}

float CameraX::LookAtOffset() const {
  return Read(cameraControl_, &CameraControl::lookatOffset);
}

void CameraX::LookAtOffset(float value) {
  Write(cameraControl_, &CameraControl::lookatOffset, value);
}

Vec3 CameraX::Offset() const {
  return Read(cameraControl_, &CameraControl::offSet);
}

void CameraX::Offset(Vec3 value) {
  Write(cameraControl_, &CameraControl::offSet, value);
}

void CameraX::OffsetSmoothTime(float seconds) {
  if (cameraControl_) cameraControl_->OffsetSmoothTime(seconds);
}

void CameraX::OffsetSmooth(Vec3 value) {
  if (cameraControl_) cameraControl_->OffsetSmoothTo(value);
}

Vec3 CameraX::OffSetAdjust() const {
  return Read(cameraControl_, &CameraControl::offSetAdjust);
}

void CameraX::OffSetAdjust(Vec3 value) {
  Write(cameraControl_, &CameraControl::offSetAdjust, value);
}

void CameraX::OffSetAdjustSmoothTime(float seconds) {
  if (cameraControl_) cameraControl_->OffSetAdjustSmoothTime(seconds);
}

void CameraX::OffSetAdjustSmoothTo(Vec3 value) {
  if (cameraControl_) cameraControl_->OffSetAdjustSmoothTo(value);
}

void CameraX::YOffset(float value) {
  if (cameraControl_) cameraControl_->YOffset(value);
}

void CameraX::ZOffset(float value) {
  if (cameraControl_) cameraControl_->ZOffset(value);
}

void CameraX::XOffset(float value) {
  if (cameraControl_) cameraControl_->XOffset(value);
}

void CameraX::RotateOffset(float value) {
  if (cameraControl_) cameraControl_->RotateOffset(value);
}

void CameraX::ZoomOffset(float value) {
  if (cameraControl_) cameraControl_->ZoomOffset(value);
}

void CameraX::SYOffset(float value) {
  if (cameraControl_) cameraControl_->SYOffset(value);
}

void CameraX::SZOffset(float value) {
  if (cameraControl_) cameraControl_->SZOffset(value);
}

void CameraX::SXOffset(float value) {
  if (cameraControl_) cameraControl_->SXOffset(value);
}

void CameraX::Shake(float force, float spring, float attenuation, float existTime, int iShakeType) {
  CameraShake::Begin(force, spring, attenuation, existTime, static_cast<CameraShake::CameraShakeType>(iShakeType));
}

// --- The orbit camera

void CameraX::CheckCameraControlX() {
  if (!cameraControlX_ && camera_) cameraControlX_ = camera_->Self().Add<CameraControlX>();
}

void CameraX::SetTarget(const Ref<host::Node>& target, bool smooth) {
  if (cameraControlX_) cameraControlX_->SetTarget(target, smooth);
}

float CameraX::FOV() const {
  return Read(cameraControlX_, &CameraControlX::mFov);
}

float CameraX::HoriAngle() const {
  return Read(cameraControlX_, &CameraControlX::mHoriAngle);
}

float CameraX::VertAngle() const {
  return Read(cameraControlX_, &CameraControlX::mVertAngle);
}

float CameraX::Distance() const {
  return Read(cameraControlX_, &CameraControlX::mDistance);
}

void CameraX::SetHoriAngle(float value, float time, ETransitionType type) {
  if (cameraControlX_) cameraControlX_->SetHoriAngle(value, time, type);
}

void CameraX::SetVertAngle(float value, float time, ETransitionType type) {
  if (cameraControlX_) cameraControlX_->SetVertAngle(value, time, type);
}

void CameraX::SetDistance(float value, float time, ETransitionType type) {
  if (cameraControlX_) cameraControlX_->SetDistance(value, time, type);
}

void CameraX::SetFOV(float value, float time, ETransitionType type) {
  if (cameraControlX_) cameraControlX_->SetFov(value, time, type);
}

Vec3 CameraX::TargetOffset() const {
  return Read(cameraControlX_, &CameraControlX::mTargetOffset);
}

void CameraX::TargetOffset(Vec3 value) {
  Write(cameraControlX_, &CameraControlX::mTargetOffset, value);
}

Vec3 CameraX::ShakeOffset() const {
  return Read(cameraControlX_, &CameraControlX::mShakeOffset);
}

void CameraX::ShakeOffset(Vec3 value) {
  Write(cameraControlX_, &CameraControlX::mShakeOffset, value);
}

float CameraX::FollowTime() const {
  return Read(cameraControlX_, &CameraControlX::mFollowTime);
}

void CameraX::FollowTime(float seconds) {
  Write(cameraControlX_, &CameraControlX::mFollowTime, seconds);
}

void CameraX::FrozenCamera(FrozenAxes axe) {
  if (cameraControlX_) cameraControlX_->FrozenCamera(axe);
}

// --- The light

float CameraX::FogIntensity() const {
  return Read(lightFaceEffect_, &LightFaceEffect::fogIntensity);
}

void CameraX::FogIntensity(float value) {
  Write(lightFaceEffect_, &LightFaceEffect::fogIntensity, value);
}

float CameraX::FogStart() const {
  return Read(lightFaceEffect_, &LightFaceEffect::fogStart);
}

void CameraX::FogStart(float value) {
  Write(lightFaceEffect_, &LightFaceEffect::fogStart, value);
}

float CameraX::FogEnd() const {
  return Read(lightFaceEffect_, &LightFaceEffect::fogEnd);
}

void CameraX::FogEnd(float value) {
  Write(lightFaceEffect_, &LightFaceEffect::fogEnd, value);
}

float CameraX::RoleLightAdjust() const {
  return Read(lightFaceEffect_, &LightFaceEffect::roleLightAdjust);
}

void CameraX::RoleLightAdjust(float value) {
  Write(lightFaceEffect_, &LightFaceEffect::roleLightAdjust, value);
}

}  // namespace velmora
