#include "action/camera/camera_act.h"

#include "scene/root.h"

namespace velmora::Engine::Implement {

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
  const auto note = [id = control->Id()](auto& before, const auto& value, bool isChanged) {
    isChanged ? before.Change(id, value) : before.Note(id, value);
  };
  note(radius, now.radius, changes.radius.has_value());
  note(y, now.y, changes.y.has_value());
  note(angle, now.angle, changes.angle.has_value());
  note(fov, now.fov, changes.fov.has_value());
  note(offset, now.offset, changes.offset.has_value());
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
