#include "action/camera/camera_act.h"

namespace velmora::Engine::Implement {

CameraAct::View CameraAct::View::Of(const ICamera& camera) {
  return {camera.GetCameraControl(), camera.Radius(), camera.Y(), camera.Angle(), camera.Fov(), camera.Offset()};
}

void CameraAct::View::PutBack(ICamera& camera) const {
  if (!IsOf(camera)) return;
  // A transition on its way would go on to its own goal.
  const bool moves = control && control->CurCameraBehaviourType() == ECameraBehaviourType::ESmooth;
  if (moves) camera.StopCameraControlMove();
  camera.SetShift(radius, y, angle);
  camera.Fov(fov);
  camera.Offset(offset);
}

}  // namespace velmora::Engine::Implement
