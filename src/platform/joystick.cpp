#include "platform/joystick.h"

#include "host/tree/node.h"

namespace velmora {

Joystick::Joystick(Ref<VirtualJoystick> stick) : joystick(std::move(stick)) {
  DynamicArea(JoystickArea::Left);
  Anchor(host::JoystickAnchor::BottomLeft);
  joystick->Move += Delegate<void(Vec2)>::Bind<&Joystick::Move>(this);
  joystick->MoveStart += Delegate<void()>::Bind<&Joystick::MoveStart>(this);
  joystick->MoveEnd += Delegate<void()>::Bind<&Joystick::MoveEnd>(this);
}

void Joystick::Destroy() {
  if (RootObject) return host::DestroyNow(RootObject);
  if (joystick) host::DestroyNow(&joystick->Self());
}

}  // namespace velmora
