#include "platform/joystick.h"

#include "host/tree/node.h"

namespace velmora {

Joystick::Joystick(Ref<VirtualJoystick> stick) : stick_(std::move(stick)) {
  DynamicArea(JoystickArea::Left);
  Anchor(host::JoystickAnchor::BottomLeft);
  stick_->Move += Bind<&Joystick::Move>(this);
  stick_->MoveStart += Bind<&Joystick::MoveStart>(this);
  stick_->MoveEnd += Bind<&Joystick::MoveEnd>(this);
}

void Joystick::Destroy() {
  if (RootObject) return host::DestroyNow(RootObject);
  if (stick_) host::DestroyNow(&stick_->Self());
}

}  // namespace velmora
