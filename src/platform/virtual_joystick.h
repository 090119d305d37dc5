#pragma once

#include <vector>

#include "host/input/joystick_base.h"
#include "host/ui/pointers.h"

namespace velmora {

namespace host {
class Canvas;
class Image;
class Sprite;
class UIRect;
}  // namespace host

enum class JoystickType { Dynamic, Static };
enum class JoystickArea {
  UserDefined,
  FullScreen,
  Left,
  Right,
  Top,
  Bottom,
  TopLeft,
  TopRight,
  BottomLeft,
  BottomRight
};

/// The joystick on the screen. A dynamic one jumps to the finger that comes down on its touch area and goes home when
/// that is lifted. It follows one finger at a time and doesn't hear of the others. Switched off in the middle of a
/// movement, it ends that.
class VirtualJoystick : public host::JoystickBase, public host::PointerReceiver, public host::DragReceiver {
 public:
  enum class RadiusBase { Width, Height };

  // Set by its layout.
  JoystickType joystickType = JoystickType::Dynamic;
  RadiusBase radiusBase = RadiusBase::Width;
  Ref<host::UIRect> thumb, tCircle;  // the circle is the child of that name
  Ref<host::Image> thumbImg;
  std::vector<Ref<host::Sprite>> spriteAry;
  Ref<host::UIRect> touchArea;

  /// The part of the screen that the touch area covers.
  JoystickArea joystickArea() const { return joystickArea_; }
  void joystickArea(JoystickArea area);

  // What the finger is doing.
  bool isDynamicActif = false;  // a dynamic joystick has taken the pointer over
  bool inToucheDown = false;    // it is down: the joystick follows it, and no other
  bool dragStart = false;       // it has begun to move
  bool isOnTouch = false;       // it has moved the thumb; both tell the same
  bool isOnDrag = false;
  bool lastClickInThumbArea = false;  // it came down on the thumb
  bool touchedDoTest = false;         // it came down on the area of a dynamic joystick
  Vec2 orgPos;                        // home: its anchored position before it first moved

  /// Off: what the finger does from here on has no effect until it comes down again.
  void SetEnable(bool enable);
  /// Lets the finger go. With inertia the axes glide on, unless `resetAxis`.
  void ResetPosition(bool resetAxis = false);
  void ResetToOrgPos();

  float GetRadius() const override;
  bool isScreenPointInThumbArea(Vec2 screenPosition) const;
  void SetCircleVisiable(bool v);
  /// One of `spriteAry`.
  void SetThumbSprite(int v);
  /// A tap on the thumb: gets on the mount, or off.
  void OnClickRide();

  // What happens on the touch area.
  void OnPointsDown(host::PointerEvent& event);
  void OnPointsUp(host::PointerEvent& event);
  /// `localPos`: in the rectangle of the canvas.
  void AdjustPointDownPos(Vec2 localPos);
  void OnPointerEnter(host::PointerEvent& event) override;
  void OnPointerDown(host::PointerEvent& event) override;
  void OnPointerUp(host::PointerEvent& event) override;
  void OnBeginDrag(host::PointerEvent& event) override;
  void OnDrag(host::PointerEvent& event) override;

  void Created() override;
  void SwitchedOff() override { ResetPosition(true); }
  static void Describe();

 private:
  bool Takes(const host::PointerEvent& event);
  /// Whether another finger has it.
  bool IsTaken(const host::PointerEvent& event) const { return inToucheDown && event.id != finger_; }
  bool Glides() const { return axisX.inertia || axisY.inertia; }
  void KeepHome();
  void ShowCircle() { SetCircleVisiable(true); }

  JoystickArea joystickArea_ = JoystickArea::UserDefined;
  Ref<host::Canvas> canvas_;
  bool isAway_ = false;  // from `orgPos`, under the finger
  int finger_ = 0;
};

/// Hands what happens on the touch area to the joystick.
class VirtualJoystickDriver : public host::Component, public host::PointerReceiver, public host::DragReceiver {
 public:
  Ref<VirtualJoystick> joyStick;

  void OnPointerDown(host::PointerEvent& event) override;
  void OnPointerEnter(host::PointerEvent& event) override;
  void OnBeginDrag(host::PointerEvent& event) override;
  void OnDrag(host::PointerEvent& event) override;
  void OnPointerUp(host::PointerEvent& event) override;
  static void Describe();
};

}  // namespace velmora
