#include "action/camera/camera_act.h"

#include "scene/root.h"

namespace velmora::Engine::Implement {

void CameraAct::Start() {
  ActComponent::Start();
  control_ = nullptr;
}

Ref<CameraControl> CameraAct::TakeControl() {
  const ICamera* camera = Root::Camera();
  return control_ = camera ? camera->GetCameraControl() : nullptr;
}

Ref<CameraControl> CameraAct::Control() const {
  const ICamera* camera = Root::Camera();
  return camera && camera->GetCameraControl() == control_ ? control_ : nullptr;
}

void CameraAct::NoteView(const CameraChange& changes) {
  const CameraView now = control_->Goal();
  radius_.Note(control_->Id(), now.radius, changes.radius.has_value());
  y_.Note(control_->Id(), now.y, changes.y.has_value());
  angle_.Note(control_->Id(), now.angle, changes.angle.has_value());
  fov_.Note(control_->Id(), now.fov, changes.fov.has_value());
  offset_.Note(control_->Id(), now.offset, changes.offset.has_value());
}

CameraChange CameraAct::GiveBackView() {
  return {radius_.GiveBack(), y_.GiveBack(), angle_.GiveBack(), fov_.GiveBack(), offset_.GiveBack()};
}

void CameraAct::ForgetOrbit(const CameraControl& control) {
  decltype(radius_)::Forget(control.Id());
  decltype(y_)::Forget(control.Id());
  decltype(angle_)::Forget(control.Id());
}

}  // namespace velmora::Engine::Implement
