#pragma once

#include "platform/virtual_joystick.h"

namespace velmora {

/// A joystick on the screen under a name, as `InputManager` makes it.
class Joystick : public Tracked {
 public:
  using JoystickMoveEventHandler = Delegate<void(float degree, Vec2 axis)>;

  /// Hangs `stick` in the lower left corner, to be touched on the left half of the screen.
  explicit Joystick(Ref<VirtualJoystick> stick);
  /// Takes the joystick off the screen, with all that `InputManager` made for it. A movement ends first.
  void Destroy();

  std::string Name;
  Ref<host::Node> RootObject;

  Delegate<void()> OnJoystickMoveStart;
  Delegate<void(Vec2)> OnJoystickMove;  // every frame of the movement
  Delegate<void()> OnJoystickMoveEnd;

  const Ref<VirtualJoystick>& EJoystick() const { return joystick; }

  // All of these need the joystick to be there.
  bool Enable() const { return joystick->Enabled(); }
  void Enable(bool value) { joystick->SetEnable(value); }
  bool Visible() const { return joystick->Visible(); }
  void Visible(bool value) { joystick->Visible(value); }
  void SetActivated(bool v) { joystick->Activated(v); }
  host::JoystickAnchor Anchor() const { return joystick->Anchor(); }
  void Anchor(host::JoystickAnchor value) { joystick->Anchor(value); }
  Vec2 AnchorOffset() const { return joystick->AnchorOffset(); }
  void AnchorOffset(Vec2 value) { joystick->AnchorOffset(value); }
  JoystickArea DynamicArea() const { return joystick->joystickArea(); }
  void DynamicArea(JoystickArea value) { joystick->joystickArea(value); }
  velmora::JoystickType JoystickType() const { return joystick->joystickType; }
  void JoystickType(velmora::JoystickType value) { joystick->joystickType = value; }
  bool EnableXAxis() const { return joystick->axisX.enable; }
  void EnableXAxis(bool value) { joystick->axisX.enable = value; }
  bool EnableYAxis() const { return joystick->axisY.enable; }
  void EnableYAxis(bool value) { joystick->axisY.enable = value; }
  Vec2 Axis() const { return {joystick->axisX.axisValue, joystick->axisY.axisValue}; }

 private:
  void MoveStart() { OnJoystickMoveStart(); }
  void Move(Vec2 axis) { OnJoystickMove(axis); }
  void MoveEnd() { OnJoystickMoveEnd(); }

  Ref<VirtualJoystick> joystick;
};

}  // namespace velmora
