#pragma once

#include <vector>

#include "host/math.h"
#include "host/ui/rect.h"

// Layout gives rectangles their sizes and places. It runs in the canvas phase of a frame, for the topmost marked group
// of each tree: widths are measured from below, then given from above, then the same for heights.
namespace velmora::host {

class Graphic;

/// What a component knows about the size that its rectangle should have; -1: nothing. Of several on one node the one
/// with the highest priority that has an opinion wins.
struct LayoutSource {
  virtual ~LayoutSource() = default;
  /// Axis 0 is x, 1 is y. Those below have measured already.
  virtual void Measure(int) {}
  virtual float minWidth() const { return -1; }
  virtual float minHeight() const { return -1; }
  virtual float preferredWidth() const { return -1; }
  virtual float preferredHeight() const { return -1; }
  /// Its share of what is left over.
  virtual float flexibleWidth() const { return -1; }
  virtual float flexibleHeight() const { return -1; }
  virtual int layoutPriority() const { return 0; }
  /// Groups leave the rectangle alone.
  virtual bool ignoreLayout() const { return false; }
};

/// Sets rectangles: its own, or those of its node's children.
struct LayoutDriver {
  virtual ~LayoutDriver() = default;
  /// Those above have arranged already.
  virtual void Arrange(int axis) = 0;
};

// 0 without an opinion; the preferred size is never below the smallest.
float MinSize(const UIRect& rect, int axis);
float PreferredSize(const UIRect& rect, int axis);

/// Something about the size or the place of `rect` has changed: its layout runs in the next canvas phase.
void MarkLayout(const UIRect& rect);
const std::vector<Ref<UIRect>>& WaitingLayouts();
const std::vector<Ref<Graphic>>& WaitingGraphics();

/// Sizes set by hand.
class LayoutElement : public Component, public LayoutSource {
 public:
  Vec2 Min() const { return min_; }
  void Min(Vec2 v) { Set(min_, v); }
  Vec2 Preferred() const { return preferred_; }
  void Preferred(Vec2 v) { Set(preferred_, v); }
  bool ignored = false;

  float minWidth() const override { return min_.x; }
  float minHeight() const override { return min_.y; }
  float preferredWidth() const override { return preferred_.x; }
  float preferredHeight() const override { return preferred_.y; }
  float flexibleWidth() const override { return flexible_.x; }
  float flexibleHeight() const override { return flexible_.y; }
  int layoutPriority() const override { return 1; }
  bool ignoreLayout() const override { return ignored; }

  void SwitchedOn() override;
  void SwitchedOff() override;
  static void Describe();

 private:
  void Set(Vec2& member, Vec2 value);

  Vec2 min_{-1, -1}, preferred_{-1, -1}, flexible_{-1, -1};
};

struct Padding {
  int left = 0, right = 0, top = 0, bottom = 0;
  bool operator==(const Padding&) const = default;

  static void Describe();
};

/// Arranges the active children of its node in their order, from the upper left corner on.
class LayoutGroup : public Component, public LayoutSource, public LayoutDriver {
 public:
  host::Padding Padding() const { return padding_; }
  void Padding(host::Padding p);
  /// Begins at the other end of an axis: on the right, or at the bottom.
  void Reversed(int axis, bool on);

  // For lists that keep only some of the items: how many of so many stand in one line, and how far it is from one item
  // to the next when they are that long.
  virtual int InLine(int items) const = 0;
  virtual float Step(int axis, float length) const = 0;

  // The room that the children take.
  float minWidth() const override { return min_.x; }
  float minHeight() const override { return min_.y; }
  float preferredWidth() const override { return preferred_.x; }
  float preferredHeight() const override { return preferred_.y; }

  void SwitchedOn() override;
  void SwitchedOff() override;
  void RectChanged() override;
  static void Describe();

 protected:
  std::vector<UIRect*> Items() const;
  /// The space that the padding takes along an axis; in front of the items, behind them.
  Vec2 Edges(int axis) const;
  /// Puts an item `from` units behind the edge where they begin.
  void Put(UIRect& item, int axis, float from) const;

  Vec2 min_, preferred_;

 private:
  host::Padding padding_;
  bool reversed_[2] = {};
};

/// Cells of one size: as many in a row as fit, row by row.
class GridGroup : public LayoutGroup {
 public:
  Vec2 cell{100, 100}, spacing;
  bool byColumns = false;  // as many in a column as fit, column by column

  int InLine(int items) const override;
  float Step(int axis, float) const override { return cell[axis] + spacing[axis]; }
  void Measure(int axis) override;
  void Arrange(int axis) override;
  static void Describe();
};

/// One behind the other along an axis.
class LineGroup : public LayoutGroup {
 public:
  float spacing = 0;
  /// Gives the items the sizes that they prefer, and what is left over to those that are flexible. Off: they keep the
  /// sizes that they have.
  bool sizesItems = false;

  int InLine(int) const override { return 1; }
  float Step(int axis, float length) const override { return length + (axis == along_ ? spacing : 0); }
  void Measure(int axis) override;
  void Arrange(int axis) override;
  static void Describe();

 protected:
  explicit LineGroup(int along) : along_(along) {}

 private:
  void Size(const std::vector<UIRect*>& items, int axis) const;

  const int along_;
};
class RowGroup : public LineGroup {
 public:
  RowGroup() : LineGroup(0) {}
  static void Describe();
};
class ColumnGroup : public LineGroup {
 public:
  ColumnGroup() : LineGroup(1) {}
  static void Describe();
};

enum class Fit { Free = 0, Min = 1, Preferred = 2 };

/// Gives its own rectangle the size that the components on its node ask for.
class SizeFitter : public Component, public LayoutDriver {
 public:
  Fit horizontal = Fit::Free, vertical = Fit::Free;

  void Arrange(int axis) override;
  void SwitchedOn() override;
  static void Describe();
};

}  // namespace velmora::host
