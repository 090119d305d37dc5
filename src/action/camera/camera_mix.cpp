#include "action/camera/camera_mix.h"

#include <algorithm>

#include "action/camera/camera_control.h"
#include "base/describe.h"

namespace velmora {

void CameraMix::Start() {
  cc = host::FindOne<CameraControl>();
}

void CameraMix::Update() {
  const bool runs = MixEnable && cc && cc->LookAt() && cc->CurCameraBehaviourType() == ECameraBehaviourType::ENormal;
  if (!runs) return;
  const Vec3 target = cc->LookAt()->Position();
  float sum = 0;
  rates.resize(cmds.size());
  for (size_t i = 0; i < cmds.size(); ++i) {
    if (!cmds[i].point) return;
    const Vec3 way = target - cmds[i].point->Position();
    // On the point itself it is all that counts; the square of so little is still above 0.
    rates[i] = 1 / std::max(glm::dot(way, way), 1e-12f);
    sum += rates[i];
  }
  float radius = 0, y = 0, angle = 0;
  for (size_t i = 0; i < cmds.size(); ++i) {
    const float rate = rates[i] / sum;
    radius += rate * cmds[i].Radius;
    y += rate * cmds[i].Y;
    angle += rate * cmds[i].Angle;
  }
  cc->radius = radius;
  cc->Y = y;
  cc->angle = angle;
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
