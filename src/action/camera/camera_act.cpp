#include "action/camera/camera_act.h"

#include "scene/root.h"

namespace velmora::Engine::Implement {

void CameraAct::SaveView(bool toReturn) {
  const ICamera* camera = Root::Camera();
  control = camera ? camera->GetCameraControl() : nullptr;
  before = nullptr;
  if (!control) return;
  saved = control->Goal();
  if (toReturn) before = control->BeforeActs();
}

Ref<CameraControl> CameraAct::Control() const {
  const ICamera* camera = Root::Camera();
  return camera && camera->GetCameraControl() == control ? control : nullptr;
}

}  // namespace velmora::Engine::Implement
