#include "platform/virtual_joystick.h"

#include "base/describe.h"
#include "core/hub.h"
#include "host/app/log.h"
#include "host/draw/sprite.h"
#include "host/tree/node.h"
#include "host/ui/canvas.h"
#include "host/ui/graphic.h"
#include "host/ui/rect.h"

namespace velmora {

using host::PointerEvent;
using host::UIRect;

void VirtualJoystick::Created() {
  if (joystickType == JoystickType::Dynamic) {
    UIRect& rect = UIRect::Of(Self());
    rect.AnchorMin(Vec2(0.5f));
    rect.AnchorMax(Vec2(0.5f));
    Self().Last();
    Visible(false);
  }
  if (const Ref<host::Node> circle = Self().Find("Circle")) tCircle = circle->Get<UIRect>();
  SetCircleVisiable(false);
  MoveStart += Bind<&VirtualJoystick::ShowCircle>(this);
  const Ref<host::Node> parent = Self().Parent();
  if (parent && parent->Parent()) canvas_ = parent->Parent()->Get<host::Canvas>();
}

void VirtualJoystick::joystickArea(JoystickArea area) {
  struct Part {
    Vec2 low, high;
  };
  static constexpr Part parts[] = {
      {},                      // UserDefined: as the layout has it
      {{0, 0}, {1, 1}},        // FullScreen
      {{0, 0}, {0.5f, 1}},     // Left
      {{0.5f, 0}, {1, 1}},     // Right
      {{0, 0.5f}, {1, 1}},     // Top
      {{0, 0}, {1, 0.5f}},     // Bottom
      {{0, 0.5f}, {0.5f, 1}},  // TopLeft
      {{0.5f, 0.5f}, {1, 1}},  // TopRight
      {{0, 0}, {0.5f, 0.5f}},  // BottomLeft
      {{0.5f, 0}, {1, 0.5f}},  // BottomRight
  };
  joystickArea_ = area;
  if (!touchArea || area == JoystickArea::UserDefined) return;
  const Part& part = parts[static_cast<size_t>(area)];
  touchArea->AnchorMin(part.low);
  touchArea->AnchorMax(part.high);
  touchArea->SizeDelta({});
  touchArea->At({});
}

void VirtualJoystick::SetEnable(bool enable) {
  SetCircleVisiable(false);
  KeepHome();
  Enabled(enable);
}

void VirtualJoystick::KeepHome() {
  if (!isAway_ && orgPos == Vec2()) orgPos = UIRect::Of(Self()).At();
}

void VirtualJoystick::ResetPosition(bool resetAxis) {
  inToucheDown = isOnTouch = dragStart = isOnDrag = false;
  thumbPosition = {};
  if (thumb) thumb->At(thumbPosition);
  SetCircleVisiable(false);
  if (joystickType == JoystickType::Dynamic) {
    isDynamicActif = touchedDoTest = false;
    ResetToOrgPos();
  }
  if (resetAxis || !Glides()) Rest();
}

void VirtualJoystick::ResetToOrgPos() {
  const Ref<UIRect> rect = Self().Get<UIRect>();
  if (rect && (isAway_ || orgPos != Vec2())) rect->At(orgPos);  // else it has never moved
  isAway_ = false;
}

float VirtualJoystick::GetRadius() const {
  const Vec2 size = UIRect::Of(Self()).Size();
  return (radiusBase == RadiusBase::Width ? size.x : size.y) / 2;
}

bool VirtualJoystick::isScreenPointInThumbArea(Vec2 screenPosition) const {
  return thumb && thumb->Self().ActiveInTree() && canvas_ && thumb->Contains(screenPosition, canvas_->Camera());
}

void VirtualJoystick::SetCircleVisiable(bool v) {
  if (tCircle) tCircle->Self().Active(v);
}

void VirtualJoystick::SetThumbSprite(int v) {
  if (thumbImg) thumbImg->Sprite(spriteAry.at(static_cast<size_t>(v)));
}

void VirtualJoystick::OnClickRide() {
  Game::Functions::Ride::ClickRideBtn.SafeInvoke();
}

void VirtualJoystick::OnPointerEnter(PointerEvent& event) {
  if (inToucheDown || !Running()) return;  // it has its finger, which may leave the area and come back
  if (event.dragging && event.dragged) host::EndDrag(*event.dragged, event);
  if (joystickType != JoystickType::Dynamic) return;
  if (!isDynamicActif && Activated()) {
    if (event.pressed && event.pressed != &Self()) host::EndPress(*event.pressed, event);
    event.pressed = event.dragged = &Self();
    isDynamicActif = true;
  }
  if (!event.mayClick) OnPointerUp(event);
}

void VirtualJoystick::OnPointerDown(PointerEvent& event) {
  if (!Takes(event)) return;
  host::Safely(TouchStart);
  lastClickInThumbArea = isScreenPointInThumbArea(event.position);
  OnPointsDown(event);
}

void VirtualJoystick::OnPointsDown(PointerEvent& event) {
  if (!Takes(event)) return;
  touchedDoTest = joystickType == JoystickType::Dynamic;
  if (!canvas_) return;
  const std::optional<Vec2> point = UIRect::Of(canvas_->Self()).ToLocal(event.position, canvas_->Camera());
  if (point) AdjustPointDownPos(*point);
}

void VirtualJoystick::OnPointsUp(PointerEvent& event) {
  if (!IsTaken(event)) ResetPosition();
}

/// Whether it follows that finger from here on.
bool VirtualJoystick::Takes(const PointerEvent& event) {
  if (IsTaken(event) || !Running() || !Activated()) return false;
  inToucheDown = true;
  finger_ = event.id;
  return true;
}

void VirtualJoystick::AdjustPointDownPos(Vec2 localPos) {
  if (joystickType != JoystickType::Dynamic || !Visible() || !Activated() || !canvas_) return;
  KeepHome();
  isAway_ = true;
  UIRect& rect = UIRect::Of(Self());
  rect.At(localPos + (0.5f - rect.AnchorMin()) * UIRect::Of(canvas_->Self()).Size());
}

void VirtualJoystick::OnBeginDrag(PointerEvent& event) {
  if (!IsTaken(event)) dragStart = true;
}

void VirtualJoystick::OnDrag(PointerEvent& event) {
  if (IsTaken(event) || !dragStart || !inToucheDown) return;
  isOnDrag = isOnTouch = true;
  thumbPosition = glm::floor(event.position - event.pressPosition);
  if (!axisX.enable) thumbPosition.x = 0;
  if (!axisY.enable) thumbPosition.y = 0;
  const float length = glm::length(thumbPosition), radius = GetRadius();
  if (length > radius) thumbPosition = thumbPosition * radius / length;
  if (thumb) thumb->At(thumbPosition);
}

void VirtualJoystick::OnPointerUp(PointerEvent& event) {
  if (IsTaken(event)) return;
  const bool touched = inToucheDown;
  if (touched) {
    host::Safely(TouchUp);
    if (!Glides()) EndMove();
  }
  ResetPosition();
  // The thumb is back in its place: only a tap can still be on it.
  lastClickInThumbArea = touched && lastClickInThumbArea && isScreenPointInThumbArea(event.position);
  if (lastClickInThumbArea) OnClickRide();
}

void VirtualJoystick::Describe() {
  velmora::Describe<VirtualJoystick>("VirtualJoystick")
      .Base<host::Component>()
      .Field("JoystickType", &VirtualJoystick::joystickType)
      .Field("RadiusBase", &VirtualJoystick::radiusBase)
      .Field("Thumb", &VirtualJoystick::thumb)
      .Field("ThumbImg", &VirtualJoystick::thumbImg)
      .Field("SpriteAry", &VirtualJoystick::spriteAry)
      .Field("TouchArea", &VirtualJoystick::touchArea)
      .Field("DeadZone", &VirtualJoystick::deadZone);
}

void VirtualJoystickDriver::OnPointerDown(PointerEvent& event) {
  if (joyStick) joyStick->OnPointsDown(event);
}

void VirtualJoystickDriver::OnPointerEnter(PointerEvent& event) {
  if (joyStick) joyStick->OnPointerEnter(event);
}

void VirtualJoystickDriver::OnBeginDrag(PointerEvent& event) {
  if (joyStick) joyStick->OnBeginDrag(event);
}

void VirtualJoystickDriver::OnDrag(PointerEvent& event) {
  if (joyStick) joyStick->OnDrag(event);
}

void VirtualJoystickDriver::OnPointerUp(PointerEvent& event) {
  if (joyStick) joyStick->OnPointsUp(event);
}

void VirtualJoystickDriver::Describe() {
  velmora::Describe<VirtualJoystickDriver>("VirtualJoystickDriver")
      .Base<host::Component>()
      .Field("JoyStick", &VirtualJoystickDriver::joyStick);
}

}  // namespace velmora
