#include "action/camera/camera_act.h"

#include "scene/root.h"

namespace velmora::Engine::Implement {

void CameraAct::Start() {
  ActComponent::Start();
  control = nullptr;
}

Ref<CameraControl> CameraAct::TakeControl() {
  const ICamera* camera = Root::Camera();
  return control = camera ? camera->GetCameraControl() : nullptr;
}

Ref<CameraControl> CameraAct::Control() const {
  const ICamera* camera = Root::Camera();
  return camera && camera->GetCameraControl() == control ? control : nullptr;
}

void CameraAct::NoteView(const CameraChange& changes) {
  const CameraView now = control->Goal();
  radius.Note(control->Id(), now.radius, changes.radius.has_value());
  y.Note(control->Id(), now.y, changes.y.has_value());
  angle.Note(control->Id(), now.angle, changes.angle.has_value());
  fov.Note(control->Id(), now.fov, changes.fov.has_value());
  offset.Note(control->Id(), now.offset, changes.offset.has_value());
}

CameraChange CameraAct::GiveBackView() {
  return {radius.GiveBack(), y.GiveBack(), angle.GiveBack(), fov.GiveBack(), offset.GiveBack()};
}

void CameraAct::ForgetOrbit(const CameraControl& control) {
  decltype(radius)::Forget(control.Id());
  decltype(y)::Forget(control.Id());
  decltype(angle)::Forget(control.Id());
}

}  // namespace velmora::Engine::Implement
