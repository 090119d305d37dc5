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
  shake->existTime = existTime;
  shake->type = type;
  shake->Enable(true);
  return shake;
}

void CameraShake::OnEnabled() {
  static constexpr std::array writers = {&CameraShake::ShakeVertical,   &CameraShake::ShakeHorizontal,
                                         &CameraShake::ShakeSpin,       &CameraShake::ShakeZoom,
                                         &CameraShake::ShakeVertical_S, &CameraShake::ShakeHorizontal_S};
  const auto chosen = static_cast<size_t>(type);
  actionShakeUpdateOnce = writers[chosen < writers.size() ? chosen : 0];
  time = lastRemainingTime = 0;
  pull = velociy = 0;
  accel = force;
}

void CameraShake::Update() {
  if (existTime < time) return OnDestroy();
  lastRemainingTime += host::Time().Delta() * timescale;
  while (lastRemainingTime >= FrameRate) {
    Step();
    (this->*actionShakeUpdateOnce)();
    const float left = lastRemainingTime - FrameRate;
    // After a frame of days a step is too small to count.
    lastRemainingTime = left < lastRemainingTime ? left : 0;
  }
}

void CameraShake::Step() {
  time += FrameRate;
  velociy += accel * FrameRate;
  pull += velociy * FrameRate;
  velociy *= std::max(0.f, 1 - attenuation * FrameRate);
  accel = -pull * spring;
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
  CameraX()->YOffset(pull);
  CameraX()->ShakeOffset({0, pull, 0});
}

void CameraShake::ShakeHorizontal() {
  CameraX()->XOffset(pull);
  CameraX()->ZOffset(pull);
  CameraX()->ShakeOffset({pull, 0, 0});
}

void CameraShake::ShakeSpin() {
  CameraX()->RotateOffset(pull);
}

void CameraShake::ShakeZoom() {
  CameraX()->ZoomOffset(pull);
  CameraX()->ShakeOffset(CameraX()->Rotation() * Vec3(0, 0, pull));
}

void CameraShake::ShakeVertical_S() {
  CameraX()->SYOffset(pull);
  CameraX()->ShakeOffset({0, pull, 0});
}

void CameraShake::ShakeHorizontal_S() {
  CameraX()->SXOffset(pull);
  CameraX()->SZOffset(pull);
  CameraX()->ShakeOffset({pull, 0, 0});
}

}  // namespace velmora
