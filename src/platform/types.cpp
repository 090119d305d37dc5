#include "platform/types.h"

#include "platform/login/win_login.h"
#include "platform/sdk_callback.h"
#include "platform/video_ctrl.h"
#include "platform/virtual_joystick.h"
#include "platform/zorvik_sdk_agent.h"

namespace velmora {

void DescribePlatform() {
  TaviroSdkCallback::Describe();
  ZorvikSdkAgent::Describe();
  WinLogin::Describe();
  VirtualJoystick::Describe();
  VirtualJoystickDriver::Describe();
  VideoCtrl::Describe();
}

}  // namespace velmora
