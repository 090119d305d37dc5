#include "action/camera/camera_shake.h"

#include <algorithm>
#include <array>

#include "host/app/log.h"
#include "host/app/time.h"

namespace velmora {

CameraShake* CameraShake::Begin(float force, float spring, float attenuation, float existTime, CameraShakeType type) {
  CameraShake* shake = AddCameraShake();
  if (!shake) {
    host::LogWarning("Shake component == null");
    return nullptr;
  }
  shake->Enable(false);  // clears what the present one has moved
  shake->force = force;
  shake->spring = spring;
  shake->attenuation = attenuation;
  shake->existTime_ = existTime;
  shake->type_ = type;
  shake->Enable(true);
  return shake;
}

void CameraShake::OnEnabled() {
  static constexpr std::array writers = {&CameraShake::ShakeVertical,   &CameraShake::ShakeHorizontal,
                                         &CameraShake::ShakeSpin,       &CameraShake::ShakeZoom,
                                         &CameraShake::ShakeVertical_S, &CameraShake::ShakeHorizontal_S};
  const auto chosen = static_cast<size_t>(type_);
  shakeOnce_ = writers[chosen < writers.size() ? chosen : 0];
  time_ = lastRemainingTime_ = 0;
  pull_ = velocity_ = 0;
  acceleration_ = force;
}

void CameraShake::Update() {
  if (existTime_ < time_) return OnDestroy();
  lastRemainingTime_ += host::Time().Delta() * timescale;
  while (lastRemainingTime_ >= frameTime_) {
    Step();
    (this->*shakeOnce_)();
    const float left = lastRemainingTime_ - frameTime_;
    // After a frame of days a step is too small to count.
    lastRemainingTime_ = left < lastRemainingTime_ ? left : 0;
  }
}

void CameraShake::Step() {
  time_ += frameTime_;
  velocity_ += acceleration_ * frameTime_;
  pull_ += velocity_ * frameTime_;
  velocity_ *= std::max(0.f, 1 - attenuation * frameTime_);
  acceleration_ = -pull_ * spring;
}

void CameraShake::OnDisabled() {
  velmora::CameraX* camera = CameraX();
  if (!camera) return;
  camera->YOffset(0);
  camera->XOffset(0);
  camera->ZOffset(0);
  camera->RotateOffset(0);
  camera->ZoomOffset(0);
  camera->SYOffset(0);
  camera->SXOffset(0);
  camera->SZOffset(0);
  camera->ShakeOffset({});
}

void CameraShake::OnDestroy() {
  Enable(false);
  LifeOver(true);
}

void CameraShake::ShakeVertical() {
  CameraX()->YOffset(pull_);
  CameraX()->ShakeOffset({0, pull_, 0});
}

void CameraShake::ShakeHorizontal() {
  CameraX()->XOffset(pull_);
  CameraX()->ZOffset(pull_);
  CameraX()->ShakeOffset({pull_, 0, 0});
}

void CameraShake::ShakeSpin() {
  CameraX()->RotateOffset(pull_);
}

void CameraShake::ShakeZoom() {
  CameraX()->ZoomOffset(pull_);
  CameraX()->ShakeOffset(CameraX()->Rotation() * Vec3(0, 0, pull_));
}

void CameraShake::ShakeVertical_S() {
  CameraX()->SYOffset(pull_);
  CameraX()->ShakeOffset({0, pull_, 0});
}

void CameraShake::ShakeHorizontal_S() {
  CameraX()->SXOffset(pull_);
  CameraX()->SZOffset(pull_);
  CameraX()->ShakeOffset({pull_, 0, 0});
}

}  // namespace velmora
