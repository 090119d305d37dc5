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
  if (_cameraControl) _cameraControl->Enabled(false);
}

void CameraX::ResetToDefault() {
  if (_cameraControl) _cameraControl->Enabled(true);
}

float CameraX::Radius() const {
  return _cameraControl ? _cameraControl->radius + _cameraControl->Curve().x : 0;
}

void CameraX::Radius(float value) {
  if (_cameraControl) _cameraControl->radius = value - _cameraControl->Curve().x;
}

float CameraX::Y() const {
  return _cameraControl ? _cameraControl->Y + _cameraControl->Curve().y : 0;
}

void CameraX::Y(float value) {
  if (_cameraControl) _cameraControl->Y = value - _cameraControl->Curve().y;
}

float CameraX::Angle() const {
  return Read(_cameraControl, &CameraControl::angle);
}

void CameraX::Angle(float value) {
  Write(_cameraControl, &CameraControl::angle, value);
}

void CameraX::SetShift(float radius, float y, float angle) {
  Radius(radius);
  Y(y);
  Angle(angle);
}

void CameraX::CacheValue(float radius, float y, float angle) {
  if (_cameraControl) _cameraControl->CacheValue(radius, y, angle);
}

void CameraX::SmoothRadius(float value, float begin, float time) {
  if (_cameraControl) _cameraControl->SmoothRadius(value, begin, time);
}

void CameraX::SmoothY(float value, float begin, float time) {
  if (_cameraControl) _cameraControl->SmoothY(value, begin, time);
}

void CameraX::SmoothAngle(float value, float begin, float time) {
  if (_cameraControl) _cameraControl->SmoothAngle(value, begin, time);
}

void CameraX::SmoothAngle2(float value, float begin, float time) {
  if (_cameraControl) _cameraControl->SmoothAngle2(value, begin, time);
}

void CameraX::SmoothOrSize(float value, float begin, float time) {
  if (_cameraControl) _cameraControl->SmoothOrSize(value, begin, time);
}

float CameraX::OrthographicSize() const {
  return Read(_cameraControl, &CameraControl::OrthographicSize);
}

void CameraX::OrthographicSize(float value) {
  Write(_cameraControl, &CameraControl::OrthographicSize, value);
}

bool CameraX::IsSmooth() const {
  return Read(_cameraControl, &CameraControl::isSmooth);
}

void CameraX::IsSmooth(bool value) {
  Write(_cameraControl, &CameraControl::isSmooth, value);
}

void CameraX::InterruptSmooth() {
  if (_cameraControl) _cameraControl->InterruptSmooth(true);
}

void CameraX::StopCameraControlMove() {
  if (_cameraControl) _cameraControl->CurCameraBehaviourType(_cameraControl->defaultCameraBehaviourType);
}

void CameraX::PlayIntroAnimation() {
  if (_cameraControl) _cameraControl->PlayAnimation();
}

float CameraX::LookAtOffset() const {
  return Read(_cameraControl, &CameraControl::lookatOffset);
}

void CameraX::LookAtOffset(float value) {
  Write(_cameraControl, &CameraControl::lookatOffset, value);
}

Vec3 CameraX::Offset() const {
  return Read(_cameraControl, &CameraControl::offSet);
}

void CameraX::Offset(Vec3 value) {
  Write(_cameraControl, &CameraControl::offSet, value);
}

void CameraX::OffsetSmoothTime(float seconds) {
  if (_cameraControl) _cameraControl->OffsetSmoothTime(seconds);
}

void CameraX::OffsetSmooth(Vec3 value) {
  if (_cameraControl) _cameraControl->OffsetSmoothTo(value);
}

Vec3 CameraX::OffSetAdjust() const {
  return Read(_cameraControl, &CameraControl::offSetAdjust);
}

void CameraX::OffSetAdjust(Vec3 value) {
  Write(_cameraControl, &CameraControl::offSetAdjust, value);
}

void CameraX::OffSetAdjustSmoothTime(float seconds) {
  if (_cameraControl) _cameraControl->OffSetAdjustSmoothTime(seconds);
}

void CameraX::OffSetAdjustSmoothTo(Vec3 value) {
  if (_cameraControl) _cameraControl->OffSetAdjustSmoothTo(value);
}

void CameraX::YOffset(float value) {
  if (_cameraControl) _cameraControl->YOffset(value);
}

void CameraX::ZOffset(float value) {
  if (_cameraControl) _cameraControl->ZOffset(value);
}

void CameraX::XOffset(float value) {
  if (_cameraControl) _cameraControl->XOffset(value);
}

void CameraX::RotateOffset(float value) {
  if (_cameraControl) _cameraControl->RotateOffset(value);
}

void CameraX::ZoomOffset(float value) {
  if (_cameraControl) _cameraControl->ZoomOffset(value);
}

void CameraX::SYOffset(float value) {
  if (_cameraControl) _cameraControl->SYOffset(value);
}

void CameraX::SZOffset(float value) {
  if (_cameraControl) _cameraControl->SZOffset(value);
}

void CameraX::SXOffset(float value) {
  if (_cameraControl) _cameraControl->SXOffset(value);
}

void CameraX::Shake(float force, float spring, float attenuation, float existTime, int iShakeType) {
  CameraShake::Begin(force, spring, attenuation, existTime, static_cast<CameraShake::CameraShakeType>(iShakeType));
}

// --- The orbit camera

void CameraX::CheckCameraControlX() {
  if (!_cameraControlX && _camera) _cameraControlX = _camera->Self().Add<CameraControlX>();
}

void CameraX::SetTarget(const Ref<host::Node>& target, bool smooth) {
  if (_cameraControlX) _cameraControlX->SetTarget(target, smooth);
}

float CameraX::FOV() const {
  return Read(_cameraControlX, &CameraControlX::mFov);
}

float CameraX::HoriAngle() const {
  return Read(_cameraControlX, &CameraControlX::mHoriAngle);
}

float CameraX::VertAngle() const {
  return Read(_cameraControlX, &CameraControlX::mVertAngle);
}

float CameraX::Distance() const {
  return Read(_cameraControlX, &CameraControlX::mDistance);
}

void CameraX::SetHoriAngle(float value, float time, ETransitionType type) {
  if (_cameraControlX) _cameraControlX->SetHoriAngle(value, time, type);
}

void CameraX::SetVertAngle(float value, float time, ETransitionType type) {
  if (_cameraControlX) _cameraControlX->SetVertAngle(value, time, type);
}

void CameraX::SetDistance(float value, float time, ETransitionType type) {
  if (_cameraControlX) _cameraControlX->SetDistance(value, time, type);
}

void CameraX::SetFOV(float value, float time, ETransitionType type) {
  if (_cameraControlX) _cameraControlX->SetFov(value, time, type);
}

Vec3 CameraX::TargetOffset() const {
  return Read(_cameraControlX, &CameraControlX::mTargetOffset);
}

void CameraX::TargetOffset(Vec3 value) {
  Write(_cameraControlX, &CameraControlX::mTargetOffset, value);
}

Vec3 CameraX::ShakeOffset() const {
  return Read(_cameraControlX, &CameraControlX::mShakeOffset);
}

void CameraX::ShakeOffset(Vec3 value) {
  Write(_cameraControlX, &CameraControlX::mShakeOffset, value);
}

float CameraX::FollowTime() const {
  return Read(_cameraControlX, &CameraControlX::mFollowTime);
}

void CameraX::FollowTime(float seconds) {
  Write(_cameraControlX, &CameraControlX::mFollowTime, seconds);
}

void CameraX::FrozenCamera(FrozenAxes axe) {
  if (_cameraControlX) _cameraControlX->FrozenCamera(axe);
}

// --- The light

float CameraX::FogIntensity() const {
  return Read(_lightFaceEffect, &LightFaceEffect::fogIntensity);
}

void CameraX::FogIntensity(float value) {
  Write(_lightFaceEffect, &LightFaceEffect::fogIntensity, value);
}

float CameraX::FogStart() const {
  return Read(_lightFaceEffect, &LightFaceEffect::fogStart);
}

void CameraX::FogStart(float value) {
  Write(_lightFaceEffect, &LightFaceEffect::fogStart, value);
}

float CameraX::FogEnd() const {
  return Read(_lightFaceEffect, &LightFaceEffect::fogEnd);
}

void CameraX::FogEnd(float value) {
  Write(_lightFaceEffect, &LightFaceEffect::fogEnd, value);
}

float CameraX::RoleLightAdjust() const {
  return Read(_lightFaceEffect, &LightFaceEffect::roleLightAdjust);
}

void CameraX::RoleLightAdjust(float value) {
  Write(_lightFaceEffect, &LightFaceEffect::roleLightAdjust, value);
}

}  // namespace velmora
