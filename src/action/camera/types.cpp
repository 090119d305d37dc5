#include "action/camera/types.h"

#include "action/camera/act_camera_control.h"
#include "action/camera/camera_acts.h"
#include "action/camera/camera_control_x.h"
#include "action/camera/camera_mix.h"
#include "action/camera/camera_path.h"
#include "action/camera/camera_transition_area.h"
#include "action/camera/curve_holder_new.h"
#include "action/camera/follow_target.h"
#include "action/camera/i_camera.h"
#include "base/describe.h"

namespace velmora {

void DescribeCamera() {
  Describe<Engine::IPostEffect>("Engine.IPostEffect");
  TransitionParam::Describe();
  CameraControl::Describe();
  FollowTarget::Describe();
  CameraTransitionArea::Describe();
  CameraMixData::Describe();
  CameraMix::Describe();
  CameraControlX::Describe();
  CPC_Point::Describe();
  CPC_Visual::Describe();
  CameraPath::Describe();
  CurveHolderNew::Describe();
  Engine::Implement::ActCameraShake::Describe();
  Engine::Implement::ActCameraControl::Describe();
  Engine::Implement::ActCameraCurve::Describe();
  Engine::Implement::ActCameraPath::Describe();
  Engine::Implement::ActCameraAttach::Describe();
}

}  // namespace velmora
