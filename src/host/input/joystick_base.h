#pragma once

#include "base/delegate.h"
#include "host/math.h"
#include "host/tree/component.h"

namespace velmora::host {

/// Where on its parent a joystick hangs.
enum class JoystickAnchor {
  UserDefined,  // where its rectangle says
  BottomLeft,
  BottomCenter,
  BottonRight,
  CenterLeft,
  Center,
  CenterRight,
  TopLeft,
  TopCenter,
  TopRight
};

/// What makes a joystick of a thumb on the screen: two axes that follow it every frame, and the events of its movement.
/// Where the thumb goes is up to the derived class.
class JoystickBase : public Component {
 public:
  struct Axis {
    bool enable = true;
    bool inertia = false;  // glides back to 0 when the thumb is let go
    float axisValue = 0;   // -1 to 1

    void Reset() { axisValue = 0; }
    void Follow(float push);
  };
  Axis axisX, axisY;
  /// From the middle, as long as `GetRadius` at most.
  Vec2 thumbPosition;
  virtual float GetRadius() const = 0;
  /// How much of the radius the thumb may move without any effect. From there on the axes read its place as it is.
  float deadZone = 0.1f;

  /// Hidden, it can still be touched: what stops it is `Activated`.
  bool Visible() const { return visible_; }
  void Visible(bool v);
  /// Off: the axes stay at 0 whatever the thumb does.
  bool Activated() const { return activated_; }
  void Activated(bool v) { activated_ = v; }

  JoystickAnchor Anchor() const { return anchor_; }
  void Anchor(JoystickAnchor a);
  /// The distance from the sides that it hangs on.
  Vec2 AnchorOffset() const { return anchorOffset_; }
  void AnchorOffset(Vec2 offset);

  Delegate<void()> TouchStart, TouchUp;
  // Each movement starts once and ends once. `Move` comes in every frame between, with both axes.
  Delegate<void()> MoveStart;
  Delegate<void(Vec2)> Move;
  Delegate<void()> MoveEnd;

 protected:
  /// Takes the axes back to 0 at once; a movement ends here.
  void Rest();
  void EndMove();

 private:
  void Update() override;
  void Place();

  bool visible_ = true, activated_ = true, moves_ = false;
  JoystickAnchor anchor_ = JoystickAnchor::UserDefined;
  Vec2 anchorOffset_;
};

}  // namespace velmora::host
