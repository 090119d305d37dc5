#pragma once

#include "action/acts/act_component.h"
#include "action/camera/camera_control.h"
#include "action/camera/i_camera.h"
#include "base/for_a_while.h"

namespace velmora::Engine::Implement {

/// What all acts that change how the camera looks have in common: they know how it looked before.
class CameraAct : public ActComponent {
 public:
  void Start() override;

  /// The camera has been sent elsewhere for good, by a transition area: acts no longer put radius, height and angle
  /// back.
  static void ForgetOrbit(const CameraControl& control);

 protected:
  /// The present view will be put back, and the act changes so much of it.
  void NoteView(const CameraChange& changes = {});
  /// What is to be put back now. Others have changed the rest since: they do it.
  CameraChange GiveBackView();

  /// The camera's control; none without one.
  Ref<CameraControl> TakeControl();
  /// The one that was taken in this play. None when another level has another one by now.
  Ref<CameraControl> Control() const;

 private:
  Ref<CameraControl> control_;
  Before<float, struct CameraRadius> radius_;
  Before<float, struct CameraY> y_;
  Before<float, struct CameraAngle> angle_;
  Before<float, struct CameraFov> fov_;
  Before<Vec3, struct CameraOffset> offset_;
};

}  // namespace velmora::Engine::Implement
