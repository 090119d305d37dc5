#include "host/ui/rect.h"

#include "base/describe.h"
#include "host/app/log.h"
#include "host/draw/camera.h"
#include "host/tree/node.h"
#include "host/ui/layout.h"

namespace velmora::host {

UIRect& UIRect::Of(Node& node) {
  return node.rect_ ? *node.rect_ : *node.Add<UIRect>();
}

void UIRect::SwitchedOn() {
  MarkLayout(*this);
}

void UIRect::SwitchedOff() {
  MarkLayout(*this);
}

void UIRect::ParentChanged(bool) {
  MarkLayout(*this);
}

Vec2 UIRect::OffsetMin() const {
  return At() - sizeDelta_ * pivot_;
}

void UIRect::OffsetMin(Vec2 v) {
  const Vec2 shift = v - OffsetMin();
  At(At() + shift * (1.f - pivot_));
  SizeDelta(sizeDelta_ - shift);
}

Vec2 UIRect::OffsetMax() const {
  return At() + sizeDelta_ * (1.f - pivot_);
}

void UIRect::OffsetMax(Vec2 v) {
  const Vec2 shift = v - OffsetMax();
  At(At() + shift * pivot_);
  SizeDelta(sizeDelta_ + shift);
}

const UIRect* UIRect::Parent() const {
  const Ref<Node> above = Self().Parent();
  return above ? above->rect_ : nullptr;
}

Vec2 UIRect::Size() const {
  if (anchorMin_ == anchorMax_) return sizeDelta_;
  const UIRect* parent = Parent();
  return parent ? sizeDelta_ + parent->Size() * (anchorMax_ - anchorMin_) : sizeDelta_;
}

void UIRect::Size(int axis, float length) {
  Vec2 delta = sizeDelta_;
  delta[axis] += length - Size()[axis];
  SizeDelta(delta);
}

Rect UIRect::Area() const {
  const Vec2 size = Size(), corner = -pivot_ * size;
  return {corner.x, corner.y, size.x, size.y};
}

Vec2 UIRect::Anchor() const {
  const UIRect* parent = Parent();
  if (!parent) return {};
  return parent->Size() * (anchorMin_ + (anchorMax_ - anchorMin_) * pivot_ - parent->pivot_);
}

Box UIRect::BoundsIn(const Node& other) const {
  std::optional<Box> bounds;
  const Mat4 toOther = other.ToLocal();
  for (const Ref<UIRect>& rect : Self().GetAllBelow<UIRect>(false)) {
    const Mat4 move = toOther * rect->Self().ToWorld();
    const Rect area = rect->Area();
    for (const Vec2& part : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)}) {
      const Vec3 corner = move * Vec4(area.x + area.width * part.x, area.y + area.height * part.y, 0, 1);
      if (!bounds) bounds = Box{corner, Vec3()};
      bounds->Grow(corner);
    }
  }
  return bounds.value_or(Box());
}

std::optional<Vec2> UIRect::ToLocal(Vec2 pixel, Ref<Camera> camera) const {
  const Ray view = camera ? camera->ScreenRay(pixel) : Ray{Vec3(pixel, 0), Vec3(0, 0, 1)};
  const Ray local = Self().RayToLocal(view);
  if (std::abs(local.direction.z) < 1e-9f) return std::nullopt;
  return Vec2(local.origin - local.direction * (local.origin.z / local.direction.z));
}

bool UIRect::Contains(Vec2 pixel, Ref<Camera> camera) const {
  const std::optional<Vec2> point = ToLocal(pixel, std::move(camera));
  return point && Area().Contains(*point);
}

void UIRect::Set(Vec2& member, Vec2 value) {
  if (member == value) return;
  member = value;
  TellResized();
}

void UIRect::TellResized() {
  Node& self = Self();
  for (const Ref<Component>& component : self.GetAll<Component>()) {
    if (component && component->on_) Safely([&] { component->RectChanged(); });
  }
  for (const Ref<Node>& child : self.Children()) {
    UIRect* rect = child ? child->rect_ : nullptr;
    if (rect && rect->anchorMin_ != rect->anchorMax_) rect->TellResized();
  }
}

void UIRect::Describe() {
  velmora::Describe<UIRect>("UIRect")
      .Base<Component>()
      .Field("AnchorMin", &UIRect::anchorMin_)
      .Field("AnchorMax", &UIRect::anchorMax_)
      .Field("Pivot", &UIRect::pivot_)
      .Field("SizeDelta", &UIRect::sizeDelta_)
      .Property<Vec2>("At", &UIRect::At, &UIRect::At)
      .Field("At3", &UIRect::at_);
}

}  // namespace velmora::host
