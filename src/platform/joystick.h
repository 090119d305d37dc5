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

  const Ref<VirtualJoystick>& EJoystick() const { return stick_; }

  // All of these need the joystick to be there.
  bool Enable() const { return stick_->Enabled(); }
  void Enable(bool value) { stick_->SetEnable(value); }
  bool Visible() const { return stick_->Visible(); }
  void Visible(bool value) { stick_->Visible(value); }
  void SetActivated(bool v) { stick_->Activated(v); }
  host::JoystickAnchor Anchor() const { return stick_->Anchor(); }
  void Anchor(host::JoystickAnchor value) { stick_->Anchor(value); }
  Vec2 AnchorOffset() const { return stick_->AnchorOffset(); }
  void AnchorOffset(Vec2 value) { stick_->AnchorOffset(value); }
  JoystickArea DynamicArea() const { return stick_->joystickArea(); }
  void DynamicArea(JoystickArea value) { stick_->joystickArea(value); }
  velmora::JoystickType JoystickType() const { return stick_->joystickType; }
  void JoystickType(velmora::JoystickType value) { stick_->joystickType = value; }
  bool EnableXAxis() const { return stick_->axisX.enable; }
  void EnableXAxis(bool value) { stick_->axisX.enable = value; }
  bool EnableYAxis() const { return stick_->axisY.enable; }
  void EnableYAxis(bool value) { stick_->axisY.enable = value; }
  Vec2 Axis() const { return {stick_->axisX.axisValue, stick_->axisY.axisValue}; }

 private:
  void MoveStart() { OnJoystickMoveStart(); }
  void Move(Vec2 axis) { OnJoystickMove(axis); }
  void MoveEnd() { OnJoystickMoveEnd(); }

  Ref<VirtualJoystick> stick_;
};

}  // namespace velmora
