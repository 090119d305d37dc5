#include "host/input/joystick_base.h"

#include <cmath>
#include <utility>

#include "host/app/log.h"
#include "host/app/time.h"
#include "host/tree/node.h"
#include "host/ui/graphic.h"
#include "host/ui/rect.h"

namespace velmora::host {

void JoystickBase::Axis::Follow(float push) {
  if (!enable) push = 0;
  const float gliding = axisValue * std::exp2(-10 * Time().Delta());
  axisValue = inertia && push == 0 && std::abs(gliding) > 0.01f ? gliding : push;
}

void JoystickBase::Update() {
  const float radius = GetRadius();
  const bool pushed = activated_ && radius > 0 && glm::length(thumbPosition) >= deadZone * radius;
  const Vec2 push = pushed ? thumbPosition / radius : Vec2();
  axisX.Follow(push.x);
  axisY.Follow(push.y);

  const Vec2 axes(axisX.axisValue, axisY.axisValue);
  if (axes == Vec2()) {
    if (moves_) EndMove();
    return;
  }
  if (!std::exchange(moves_, true)) Safely(MoveStart);
  Move(axes);
}

void JoystickBase::Rest() {
  axisX.Reset();
  axisY.Reset();
  if (moves_) EndMove();
}

void JoystickBase::EndMove() {
  moves_ = false;
  Safely(MoveEnd);
}

void JoystickBase::Visible(bool v) {
  visible_ = v;
  for (const Ref<Graphic>& graphic : Self().GetAllBelow<Graphic>()) graphic->Enabled(v);
}

void JoystickBase::Anchor(JoystickAnchor a) {
  anchor_ = a;
  Place();
}

void JoystickBase::AnchorOffset(Vec2 offset) {
  anchorOffset_ = offset;
  Place();
}

void JoystickBase::Place() {
  if (anchor_ == JoystickAnchor::UserDefined) return;
  const int row = (static_cast<int>(anchor_) - 1) / 3, column = (static_cast<int>(anchor_) - 1) % 3;
  const Vec2 side(column - 1, row - 1);  // -1 left and bottom, 0 the middle, 1 right and top
  UIRect& rect = UIRect::Of(Self());
  const Vec2 size = rect.Size();
  rect.AnchorMin((side + 1.f) / 2.f);
  rect.AnchorMax((side + 1.f) / 2.f);
  // The offset leads inwards from a side; in the middle to the right and up.
  const Vec2 inwards(side.x > 0 ? -1 : 1, side.y > 0 ? -1 : 1);
  rect.At(inwards * anchorOffset_ - side * size / 2.f);
}

}  // namespace velmora::host
