#include "action/camera/camera_follow_target.h"

#include <cmath>

#include "engine/root/sys_conf.h"
#include "host/app/time.h"

namespace velmora {

namespace {

Vec3 Around(float radius, float y, float angle) {
  return {std::sin(angle) * radius, y, std::cos(angle) * radius};
}

}  // namespace

void CameraFollowTarget::SetShift(float radius, float y, float angle) {
  originalRadius_ = radius;
  originalY_ = y;
  originalAngle_ = angle;
  shift_ = Around(radius, y, angle);
}

void CameraFollowTarget::SmoothTransition(float radius, float y, float angle, float time) {
  goalShift_ = Around(radius, y, angle);
  glideDuration_ = time;
  glideTime_ = 0;
  isGliding_ = true;
}

void CameraFollowTarget::Update() {
  if (!target_ || !isGliding_) return;
  glideTime_ += host::Time().Delta();
  isGliding_ = glideTime_ < glideDuration_;
  shift_ = isGliding_ ? Lerp(shift_, goalShift_, glideTime_ / glideDuration_) : goalShift_;
}

void CameraFollowTarget::EnterScene() {
  CameraX()->Fov(SysConf::CAMERA_FOV);
  CameraX()->Far(SysConf::CAMERA_FAR);
  CameraX()->Near(SysConf::CAMERA_NEAR);
}

}  // namespace velmora
