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
  mOrgRadius = radius;
  mOrgY = y;
  mOrgAngle = angle;
  mShift = Around(radius, y, angle);
}

void CameraFollowTarget::SmoothTransition(float radius, float y, float angle, float time) {
  mTrsShift = Around(radius, y, angle);
  mTrsTimeLength = time;
  mCurTrsTime = 0;
  mBeginTrs = true;
}

void CameraFollowTarget::Update() {
  if (!target || !mBeginTrs) return;
  mCurTrsTime += host::Time().Delta();
  mBeginTrs = mCurTrsTime < mTrsTimeLength;
  mShift = mBeginTrs ? Lerp(mShift, mTrsShift, mCurTrsTime / mTrsTimeLength) : mTrsShift;
}

void CameraFollowTarget::EnterScene() {
  CameraX()->Fov(SysConf::CAMERA_FOV);
  CameraX()->Far(SysConf::CAMERA_FAR);
  CameraX()->Near(SysConf::CAMERA_NEAR);
}

}  // namespace velmora
