#include "action/camera/camera_mix.h"

#include <algorithm>

#include "action/camera/camera_control.h"
#include "base/describe.h"

namespace velmora {

void CameraMix::Start() {
  control_ = host::FindOne<CameraControl>();
}

void CameraMix::Update() {
  const bool runs = MixEnable && control_ && control_->LookAt() &&
                    control_->CurCameraBehaviourType() == ECameraBehaviourType::ENormal;
  if (!runs) return;
  const Vec3 target = control_->LookAt()->Position();
  float sum = 0;
  rates_.resize(cmds.size());
  for (size_t i = 0; i < cmds.size(); ++i) {
    if (!cmds[i].point) return;
    const Vec3 way = target - cmds[i].point->Position();
    // On the point itself it is all that counts; the square of so little is still above 0.
    rates_[i] = 1 / std::max(glm::dot(way, way), 1e-12f);
    sum += rates_[i];
  }
  float radius = 0, y = 0, angle = 0;
  for (size_t i = 0; i < cmds.size(); ++i) {
    const float rate = rates_[i] / sum;
    radius += rate * cmds[i].Radius;
    y += rate * cmds[i].Y;
    angle += rate * cmds[i].Angle;
  }
  control_->radius = radius;
  control_->Y = y;
  control_->angle = angle;
}

void CameraMixData::Describe() {
  velmora::Describe<CameraMixData>("CameraMixData")
      .Field("point", &CameraMixData::point)
      .Field("Radius", &CameraMixData::Radius)
      .Field("Y", &CameraMixData::Y)
      .Field("Angle", &CameraMixData::Angle);
}

void CameraMix::Describe() {
  velmora::Describe<CameraMix>("CameraMix").Base<host::Component>().Field("cmds", &CameraMix::cmds);
}

}  // namespace velmora
