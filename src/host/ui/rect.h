#pragma once

#include <optional>

#include "host/math.h"
#include "host/tree/component.h"

namespace velmora::host {

/// The rectangle of a node on a canvas; a node with one is a UI node. It hangs on its parent's rectangle by two
/// anchors, given as parts of that: what lies between them stretches with the parent. All values that follow from the
/// parent are true at once, without a layout.
class UIRect : public Component {
 public:
  /// The node's, added when missing.
  static UIRect& Of(Node& node);

  Vec2 AnchorMin() const { return anchorMin_; }
  void AnchorMin(Vec2 v) { Set(anchorMin_, v); }
  Vec2 AnchorMax() const { return anchorMax_; }
  void AnchorMax(Vec2 v) { Set(anchorMax_, v); }
  /// The point of the rectangle that stands at the node's place, as parts of it.
  Vec2 Pivot() const { return pivot_; }
  void Pivot(Vec2 v) { Set(pivot_, v); }

  /// The anchored position: from the anchors to the pivot.
  Vec2 At() const { return at_; }
  void At(Vec2 v) { at_ = Vec3(v, at_.z); }
  Vec3 At3() const { return at_; }
  void At3(Vec3 v) { at_ = v; }
  /// How much larger it is than the space between its anchors; its size when they are one point.
  Vec2 SizeDelta() const { return sizeDelta_; }
  void SizeDelta(Vec2 v) { Set(sizeDelta_, v); }
  // From the anchors to the corners.
  Vec2 OffsetMin() const;
  void OffsetMin(Vec2 v);
  Vec2 OffsetMax() const;
  void OffsetMax(Vec2 v);

  Vec2 Size() const;
  /// The same size, whatever the parent's.
  void Size(int axis, float length);
  /// In its own space: the pivot lies at 0, 0.
  Rect Area() const;
  /// Around this and all active rectangles below, in the other node's space; without any, an empty box at its origin.
  Box BoundsIn(const Node& other) const;

  /// Where the pixel lies in its own space, as `camera` sees it; without a camera the pixels are the world's units.
  /// None when the view runs beside its plane.
  std::optional<Vec2> ToLocal(Vec2 pixel, Ref<Camera> camera) const;
  bool Contains(Vec2 pixel, Ref<Camera> camera) const;

  // Groups arrange their items anew.
  void SwitchedOn() override;
  void SwitchedOff() override;
  void ParentChanged(bool before) override;
  static void Describe();

 private:
  friend class Node;
  /// The node's local position, which follows from the parent's rectangle.
  Vec3 Place() const { return at_ + Vec3(Anchor(), 0); }
  void Place(Vec3 position) { at_ = position - Vec3(Anchor(), 0); }
  Vec2 Anchor() const;
  const UIRect* Parent() const;

  void Set(Vec2& member, Vec2 value);
  void TellResized();

  Vec2 anchorMin_{0.5f}, anchorMax_{0.5f}, pivot_{0.5f}, sizeDelta_{100, 100};
  Vec3 at_;
};

}  // namespace velmora::host
