/*
 * Finds sizes from the leaves up, then sets them from the top down, one axis after the other.
 * `MarkLayout` climbs through running groups to the topmost rectangle and queues it once on the
 * stage; `ArrangeWaiting` empties that queue and sends `MeasureTree`, then `ArrangeTree`, over
 * each tree. Groups keep what they measured in `min_` and `preferred_`, which `MinSize` and
 * `PreferredSize` read back through the `LayoutSource` queries. So a line's `Arrange` relies on a
 * `Measure` of the same axis before it, and heights may depend on widths already set.
 */
#include "host/ui/layout.h"

#include <algorithm>
#include <cmath>

#include "base/describe.h"
#include "host/app/log.h"
#include "host/tree/node.h"
#include "host/ui/stage.h"

namespace velmora::host {

namespace {

using Query = float (LayoutSource::*)() const;
constexpr Query smallest[] = {&LayoutSource::minWidth, &LayoutSource::minHeight};
constexpr Query preferred[] = {&LayoutSource::preferredWidth, &LayoutSource::preferredHeight};
constexpr Query flexible[] = {&LayoutSource::flexibleWidth, &LayoutSource::flexibleHeight};

// `LayoutSource` and `LayoutDriver` don't derive from `Component`, so the cast goes across to the
// object's other base. An empty reference gives false.
template <class T>
bool Runs(const Ref<T>& part) {
  const auto* component = dynamic_cast<const Component*>(part.Get());
  return component && component->Running();
}

template <class T>
std::vector<Ref<T>> RunningOn(const UIRect& rect) {
  std::vector<Ref<T>> all = rect.Self().GetAll<T>();
  std::erase_if(all, [](const Ref<T>& part) { return !Runs(part); });
  return all;
}

/// -1 when nobody has an opinion.
float Ask(const UIRect& rect, Query query) {
  // An opinion of 0 counts; only negative ones are skipped. A higher priority replaces the answer
  // even with a smaller number, equal ones keep the larger: 50 at priority 0, then 30 and 40 at
  // priority 1, give 40.
  float answer = -1;
  int highest = 0;
  for (const Ref<LayoutSource>& source : RunningOn<LayoutSource>(rect)) {
    const float opinion = ((*source).*query)();
    const int priority = source->layoutPriority();
    if (opinion < 0 || (answer >= 0 && priority < highest)) continue;
    answer = answer >= 0 && priority == highest ? std::max(answer, opinion) : opinion;
    highest = priority;
  }
  return answer;
}

UIRect* RectOn(const Ref<Node>& node) {
  return node ? node->Get<UIRect>().Get() : nullptr;
}

std::vector<UIRect*> RectsBelow(const UIRect& rect) {
  std::vector<UIRect*> below;
  for (const Ref<Node>& child : rect.Self().Children()) {
    if (UIRect* own = RectOn(child); own && child->Active()) below.push_back(own);
  }
  return below;
}

// Children go first, since a group's `Measure` asks for their sizes. The walk ends at a rectangle
// without a running source, so nothing below it is measured.
void MeasureTree(const UIRect& rect, int axis) {
  const auto sources = RunningOn<LayoutSource>(rect);
  if (sources.empty()) return;
  for (const UIRect* child : RectsBelow(rect)) MeasureTree(*child, axis);
  for (const Ref<LayoutSource>& source : sources) {
    if (source) source->Measure(axis);
  }
}

void ArrangeTree(const UIRect& rect, int axis) {
  auto drivers = RunningOn<LayoutDriver>(rect);
  if (drivers.empty()) return;
  // Groups come last: by then the rectangle has its own size.
  std::stable_partition(drivers.begin(), drivers.end(),
                        [](const auto& driver) { return !driver.template As<LayoutGroup>(); });
  for (const Ref<LayoutDriver>& driver : drivers) {
    if (driver) driver->Arrange(axis);  // one before it may have destroyed it
  }
  for (const UIRect* child : RectsBelow(rect)) ArrangeTree(*child, axis);
}

}  // namespace

float MinSize(const UIRect& rect, int axis) {
  return std::max(0.f, Ask(rect, smallest[axis]));
}

float PreferredSize(const UIRect& rect, int axis) {
  // Without a preferred opinion the -1 loses to the smallest size, so the two can serve as the
  // bounds of a clamp.
  return std::max(MinSize(rect, axis), Ask(rect, preferred[axis]));
}

// An item in a row inside a column queues the column's rectangle, as a new size may move
// everything up to there. A rectangle with neither a driver nor a running group above it queues
// nothing.
void MarkLayout(const UIRect& rect) {
  const UIRect* top = &rect;
  for (Ref<Node> above = rect.Self().Parent(); above && Runs(above->Get<LayoutGroup>()); above = above->Parent()) {
    top = RectOn(above);
    if (!top) return;
  }
  auto& waiting = TheStage().layouts;
  const Ref<UIRect> mark = const_cast<UIRect*>(top);
  if (mark && top->Self().Get<LayoutDriver>() && std::find(waiting.begin(), waiting.end(), mark) == waiting.end()) {
    waiting.push_back(mark);
  }
}

const std::vector<Ref<UIRect>>& WaitingLayouts() {
  return TheStage().layouts;
}

const std::vector<Ref<Graphic>>& WaitingGraphics() {
  return TheStage().graphics;
}

void ArrangeWaiting() {
  Stage& stage = TheStage();
  stage.arranging = true;
  // Sizes that change in one round may mark others; what doesn't come to rest goes on in the next frame.
  for (int round = 0; round < 4 && !stage.layouts.empty(); ++round) {
    // The queue is swapped out first, so marks made in this round land in a fresh list for the
    // next. Each walk tests the reference again, as the one before may have destroyed the
    // rectangle or switched it off.
    for (const Ref<UIRect>& rect : std::exchange(stage.layouts, {})) {
      for (const int axis : {0, 1}) {
        if (rect && rect->Running()) Safely([&] { MeasureTree(*rect, axis); });
        if (rect && rect->Running()) Safely([&] { ArrangeTree(*rect, axis); });
      }
    }
  }
  stage.arranging = false;
}

void LayoutElement::Set(Vec2& member, Vec2 value) {
  if (member == value) return;
  member = value;
  MarkLayout(UIRect::Of(Self()));
}

void LayoutElement::SwitchedOn() {
  MarkLayout(UIRect::Of(Self()));
}

void LayoutElement::SwitchedOff() {
  MarkLayout(UIRect::Of(Self()));
}

void LayoutGroup::Padding(host::Padding p) {
  if (padding_ == p) return;
  padding_ = p;
  MarkLayout(UIRect::Of(Self()));
}

void LayoutGroup::Reversed(int axis, bool on) {
  if (std::exchange(reversed_[axis], on) != on) MarkLayout(UIRect::Of(Self()));
}

void LayoutGroup::SwitchedOn() {
  MarkLayout(UIRect::Of(Self()));
}

void LayoutGroup::SwitchedOff() {
  MarkLayout(UIRect::Of(Self()));
}

void LayoutGroup::RectChanged() {
  const Ref<Node> above = Self().Parent();
  // Under a running group the walk from above reaches this one anyway; a mark of its own would
  // only ask for the whole tree again.
  if (!above || !Runs(above->Get<LayoutGroup>())) MarkLayout(UIRect::Of(Self()));
}

std::vector<UIRect*> LayoutGroup::Items() const {
  std::vector<UIRect*> items = RectsBelow(UIRect::Of(Self()));
  std::erase_if(items, [](const UIRect* item) {
    const auto sources = RunningOn<LayoutSource>(*item);
    return std::any_of(sources.begin(), sources.end(), [](const auto& source) { return source->ignoreLayout(); });
  });
  return items;
}

// x is the padding where the items begin, y where they end, so reversing swaps them: left 5 and
// right 20 become 20 and 5.
Vec2 LayoutGroup::Edges(int axis) const {
  const Vec2 edges = axis == 0 ? Vec2(padding_.left, padding_.right) : Vec2(padding_.top, padding_.bottom);
  return reversed_[axis] ? Vec2(edges.y, edges.x) : edges;
}

// Pins both anchors to the edge where counting begins and places the pivot from there. With `from`
// 10, size 100 and pivot 0.5 that is 60 from the left edge, or -60 from the top.
void LayoutGroup::Put(UIRect& item, int axis, float from) const {
  const bool upwards = (axis == 1) == reversed_[axis];  // from 0 on: the left or lower edge
  const float pivot = item.Pivot()[axis], size = item.Size()[axis];
  Vec2 min = item.AnchorMin(), max = item.AnchorMax(), at = item.At();
  min[axis] = max[axis] = upwards ? 0 : 1;
  at[axis] = upwards ? from + size * pivot : -from - size * (1 - pivot);
  item.AnchorMin(min);
  item.AnchorMax(max);
  item.Size(axis, size);
  item.At(at);
}

int GridGroup::InLine(int items) const {
  const int across = byColumns ? 1 : 0;
  const Vec2 edges = Edges(across);
  const float room = UIRect::Of(Self()).Size()[across] - edges.x - edges.y;
  const float step = cell[across] + spacing[across];
  // n cells have only n - 1 gaps, so one spacing is added to the room: 320 units with cells of 100
  // and a spacing of 10 give 330 / 110 = 3. The small extra keeps rounding errors from costing a
  // cell.
  const float fitting = step > 0 ? std::floor((room + spacing[across] + 0.001f) / step) : 1;
  // At least 1 even for no items, because `Measure` and `Arrange` divide by it.
  return static_cast<int>(std::fmax(1, std::fmin(fitting, static_cast<float>(items))));  // also without a size
}

void GridGroup::Measure(int axis) {
  const int items = static_cast<int>(Items().size());
  const int across = byColumns ? 1 : 0;
  const auto lengthOf = [&](int cells) {
    const Vec2 edges = Edges(axis);
    return edges.x + edges.y + static_cast<float>(cells) * (cell[axis] + spacing[axis]) -
           (cells > 0 ? spacing[axis] : 0);
  };
  if (axis == across) {  // one cell will do; it likes to be square
    min_[axis] = lengthOf(std::min(items, 1));
    preferred_[axis] = lengthOf(static_cast<int>(std::ceil(std::sqrt(items))));
  } else {
    const int inLine = InLine(items);
    // Rounds up to whole lines: 10 items at 3 in a line need 12 / 3 = 4. By rows, the width behind
    // `InLine` has been arranged before heights are measured.
    min_[axis] = preferred_[axis] = lengthOf((items + inLine - 1) / inLine);
  }
}

void GridGroup::Arrange(int axis) {
  const std::vector<UIRect*> items = Items();
  const int inLine = InLine(static_cast<int>(items.size()));
  const bool across = axis == (byColumns ? 1 : 0);
  for (int i = 0; i < static_cast<int>(items.size()); ++i) {
    UIRect& item = *items[static_cast<size_t>(i)];
    item.Size(axis, cell[axis]);
    const int place = across ? i % inLine : i / inLine;
    Put(item, axis, Edges(axis).x + static_cast<float>(place) * (cell[axis] + spacing[axis]));
  }
}

void LineGroup::Measure(int axis) {
  const Vec2 edges = Edges(axis);
  const std::vector<UIRect*> items = Items();
  Vec2 wanted;  // smallest, preferred
  for (const UIRect* item : items) {
    const Vec2 size = sizesItems ? Vec2(MinSize(*item, axis), PreferredSize(*item, axis)) : Vec2(item->Size()[axis]);
    // Along the line sizes add up, across it the largest counts. Three items of 20 to 50 with a
    // spacing of 5 need 70 to 160 before the padding.
    wanted = axis == along_ ? wanted + size : glm::max(wanted, size);
  }
  if (axis == along_ && !items.empty()) wanted += spacing * static_cast<float>(items.size() - 1);
  min_[axis] = wanted.x + edges.x + edges.y;
  preferred_[axis] = wanted.y + edges.x + edges.y;
}

void LineGroup::Size(const std::vector<UIRect*>& items, int axis) const {
  const Vec2 edges = Edges(axis);
  const float room = UIRect::Of(Self()).Size()[axis];
  if (axis != along_) {
    for (UIRect* item : items) {
      const bool stretches = Ask(*item, flexible[axis]) > 0;
      const float inner = room - edges.x - edges.y;
      item->Size(axis, stretches ? inner : std::clamp(inner, MinSize(*item, axis), PreferredSize(*item, axis)));
    }
    return;
  }
  // Between the smallest and the preferred sizes all shrink alike; what is left over goes to the flexible ones.
  const float needed = preferred_[axis] - min_[axis];
  // Both sums include padding and gaps, so they compare with the whole room. For 70 to 160 a room
  // of 115 gives 0.5, and items of 20 to 50 get 35. With less than 70 they stay at their smallest
  // and run over the end.
  const float part = needed > 0 ? std::clamp((room - min_[axis]) / needed, 0.f, 1.f) : 1;
  const float left = std::max(0.f, room - preferred_[axis]);
  float shares = 0;
  for (const UIRect* item : items) shares += std::max(0.f, Ask(*item, flexible[axis]));
  for (UIRect* item : items) {
    // No opinion (-1) counts as 0. Of 60 left over, items with flexible sizes 1 and 2 get 20 and
    // 40; if none is flexible the space stays free.
    const float share = shares > 0 ? std::max(0.f, Ask(*item, flexible[axis])) / shares : 0;
    item->Size(axis, Lerp(MinSize(*item, axis), PreferredSize(*item, axis), part) + left * share);
  }
}

void LineGroup::Arrange(int axis) {
  const std::vector<UIRect*> items = Items();
  if (sizesItems) Size(items, axis);
  float from = Edges(axis).x;
  for (UIRect* item : items) {
    Put(*item, axis, from);
    if (axis == along_) from += item->Size()[axis] + spacing;
  }
}

// Asks the sources on its own node, among them a group that has just been measured. `ArrangeTree`
// runs this before that group, which then divides the fitted size.
void SizeFitter::Arrange(int axis) {
  const Fit fit = axis == 0 ? horizontal : vertical;
  UIRect& rect = UIRect::Of(Self());
  if (fit != Fit::Free) rect.Size(axis, fit == Fit::Min ? MinSize(rect, axis) : PreferredSize(rect, axis));
}

void SizeFitter::SwitchedOn() {
  MarkLayout(UIRect::Of(Self()));
}

void LayoutElement::Describe() {
  velmora::Describe<LayoutElement>("LayoutElement")
      .Base<Component>()
      .Field("Min", &LayoutElement::min_)
      .Field("Preferred", &LayoutElement::preferred_)
      .Field("Flexible", &LayoutElement::flexible_)
      .Field("ignored", &LayoutElement::ignored);
}

void Padding::Describe() {
  velmora::Describe<host::Padding>("Padding")
      .Field("left", &Padding::left)
      .Field("right", &Padding::right)
      .Field("top", &Padding::top)
      .Field("bottom", &Padding::bottom);
}

void LayoutGroup::Describe() {
  velmora::Describe<LayoutGroup>("LayoutGroup").Base<Component>().Field("Padding", &LayoutGroup::padding_);
}

void GridGroup::Describe() {
  velmora::Describe<GridGroup>("GridGroup")
      .Base<LayoutGroup>()
      .Field("cell", &GridGroup::cell)
      .Field("spacing", &GridGroup::spacing)
      .Field("byColumns", &GridGroup::byColumns);
}

void LineGroup::Describe() {
  velmora::Describe<LineGroup>("LineGroup")
      .Base<LayoutGroup>()
      .Field("spacing", &LineGroup::spacing)
      .Field("sizesItems", &LineGroup::sizesItems);
}

// The axis is no field: the constructor fixes it.
void RowGroup::Describe() {
  velmora::Describe<RowGroup>("RowGroup").Base<LineGroup>();
}

void ColumnGroup::Describe() {
  velmora::Describe<ColumnGroup>("ColumnGroup").Base<LineGroup>();
}

void SizeFitter::Describe() {
  velmora::Describe<SizeFitter>("SizeFitter")
      .Base<Component>()
      .Field("horizontal", &SizeFitter::horizontal)
      .Field("vertical", &SizeFitter::vertical);
}

}  // namespace velmora::host
