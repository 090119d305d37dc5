#include "platform/joystick.h"

#include "host/tree/node.h"

namespace velmora {

Joystick::Joystick(Ref<VirtualJoystick> stick) : joystick(std::move(stick)) {
  DynamicArea(JoystickArea::Left);
  Anchor(host::JoystickAnchor::BottomLeft);
  joystick->Move += Bind<&Joystick::Move>(this);
  joystick->MoveStart += Bind<&Joystick::MoveStart>(this);
  joystick->MoveEnd += Bind<&Joystick::MoveEnd>(this);
}

void Joystick::Destroy() {
  if (RootObject) return host::DestroyNow(RootObject);
  if (joystick) host::DestroyNow(&joystick->Self());
}

}  // namespace velmora
