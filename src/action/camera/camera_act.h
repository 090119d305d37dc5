#pragma once

#include <memory>

#include "action/acts/act_component.h"
#include "action/camera/camera_control.h"
#include "action/camera/i_camera.h"

namespace velmora::Engine::Implement {

/// What all acts that change how the camera looks have in common: they know how it looked before.
class CameraAct : public ActComponent {
 protected:
  /// Remembers the present view, and with `toReturn` the one that the act returns to at its end.
  void SaveView(bool toReturn);
  /// The control that was saved. None without one, and when another level has another camera by now.
  Ref<CameraControl> Control() const;

  CameraView saved;
  std::shared_ptr<CameraView> before;  // shared with the other acts that run; none: it doesn't return

 private:
  Ref<CameraControl> control;
};

}  // namespace velmora::Engine::Implement
