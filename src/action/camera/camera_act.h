#pragma once

#include "action/acts/act_component.h"
#include "action/camera/camera_control.h"
#include "action/camera/i_camera.h"

namespace velmora::Engine::Implement {

/// What all acts that move the camera have in common.
class CameraAct : public ActComponent {
 protected:
  /// How the camera looks at its target: kept, to look so again later.
  struct View {
    static View Of(const ICamera& camera);
    /// At once. Another level's camera keeps its own.
    void PutBack(ICamera& camera) const;
    bool IsOf(const ICamera& camera) const { return control == camera.GetCameraControl(); }

    Ref<CameraControl> control;
    float radius = 0, y = 0;
    float angle = 0;  // radians
    float fov = 0;
    Vec3 offset;
  };
};

}  // namespace velmora::Engine::Implement
