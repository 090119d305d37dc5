#include "host/ui/controls.h"

#include <algorithm>
#include <cmath>

#include "base/describe.h"
#include "base/text/utf16.h"
#include "host/app/log.h"
#include "host/draw/sprite.h"
#include "host/tree/node.h"
#include "host/ui/stage.h"
#include "host/ui/text.h"

namespace velmora::host {

void Button::OnPointerClick(PointerEvent&) {
  if (Interactable()) Clicked();
}

std::vector<Ref<Toggle>> Toggle::Others() const {
  if (!group_) return {};
  std::vector<Ref<Toggle>> others = FindAll<Toggle>();
  std::erase_if(others, [this](const Ref<Toggle>& other) { return other.Get() == this || other->group_ != group_; });
  return others;
}

void Toggle::On(bool v) {
  if (on_ == v) return;
  on_ = v;
  Show();
  if (on_) {
    for (const Ref<Toggle>& other : Others()) {
      if (other) other->On(false);
    }
  }
  Safely(Changed, on_);
}

void Toggle::Group(Ref<ToggleGroup> g) {
  group_ = std::move(g);
  const std::vector<Ref<Toggle>> others = Others();
  if (on_ && std::any_of(others.begin(), others.end(), [](const auto& other) { return other->on_; })) On(false);
}

void Toggle::Flip() {
  if (!on_ || !group_) On(!on_);
}

void Toggle::OnPointerClick(PointerEvent&) {
  if (Interactable()) Flip();
}

void Toggle::SwitchedOn() {
  Show();
}

void Toggle::Show() const {
  if (check) check->Element().alpha = on_ ? 1.f : 0.f;
}

void Slider::Value(float v) {
  v = std::max(min_, std::min(v, max_));
  if (value_ == v) return;
  value_ = v;
  Show();
  Safely(Changed, value_);
}

void Slider::Min(float v) {
  min_ = v;
  Value(value_);
  Show();
}

void Slider::Max(float v) {
  max_ = v;
  Value(value_);
  Show();
}

void Slider::Follow(const PointerEvent& event) {
  if (!Interactable()) return;
  const UIRect& rect = UIRect::Of(Self());
  const std::optional<Vec2> point = rect.ToLocal(event.position, event.pressCamera);
  const Rect area = rect.Area();
  if (point && area.width > 0) Value(min_ + (max_ - min_) * std::clamp((point->x - area.x) / area.width, 0.f, 1.f));
}

void Slider::Show() const {
  const float part = max_ > min_ ? (value_ - min_) / (max_ - min_) : 0;
  if (fill) fill->AnchorMax({part, fill->AnchorMax().y});
  if (!handle) return;
  handle->AnchorMin({part, handle->AnchorMin().y});
  handle->AnchorMax({part, handle->AnchorMax().y});
}

void InputField::Content(std::string t) {
  if (content_ == t) return;
  content_ = std::move(t);
  if (label) label->text(content_);
  Safely(Changed, content_);
}

void InputField::Type(std::string_view text) {
  if (!Interactable()) return;
  const size_t lineEnd = multiLine ? text.npos : text.find('\n');
  Content(content_ + std::string(text.substr(0, lineEnd)));
  if (lineEnd != text.npos) End();
}

void InputField::End() {
  Ended(content_);
}

void InputField::SwitchedOn() {
  if (label) label->text(content_);
}

const UIRect& ScrollView::Window() const {
  return viewport ? *viewport : UIRect::Of(Self());
}

std::optional<ScrollView::Room> ScrollView::Look() const {
  if (!content) return std::nullopt;
  const Rect window = Window().Area(), area = content->Area();
  Vec3 low(area.x, area.y, 0), high(area.x + area.width, area.y + area.height, 0);
  const Node* node = &content->Self();
  for (const Node* top = &Window().Self(); node != top;) {
    for (Vec3* corner : {&low, &high}) *corner = node->LocalPosition() + *corner * node->Scale();
    const Ref<Node> above = node->Parent();
    if (!above) return std::nullopt;
    node = above.Get();
  }
  return Room{{window.x, window.y}, {window.width, window.height}, low, Vec2(high - low)};
}

Vec2 ScrollView::Place() const {
  Vec2 place(0, 1);
  const std::optional<Room> room = Look();
  for (int axis = 0; room && axis < 2; ++axis) {
    const float hidden = room->Hidden()[axis];
    if (hidden > 0.01f) place[axis] = std::clamp((room->window[axis] - room->content[axis]) / hidden, 0.f, 1.f);
  }
  return place;
}

void ScrollView::Place(Vec2 normalised) {
  const std::optional<Room> room = Look();
  if (!room) return;
  const Vec2 hidden = room->Hidden();
  const Vec2 shift = room->window - hidden * normalised - room->content;
  content->At(content->At() + shift * Vec2(hidden.x > 0, hidden.y > 0));
}

Vec2 ScrollView::Hidden() const {
  const std::optional<Room> room = Look();
  return room ? room->Hidden() : Vec2();
}

void ScrollView::OnBeginDrag(PointerEvent& event) {
  const std::optional<Vec2> point = Window().ToLocal(event.position, event.pressCamera);
  if (IsDragged() || !content || !point) return;
  finger_ = event.shared_from_this();
  grip_ = *point - content->At();
}

void ScrollView::OnDrag(PointerEvent& event) {
  const std::optional<Vec2> point = Window().ToLocal(event.position, event.pressCamera);
  if (finger_.get() != &event || !content || !point) return;
  const Vec2 to = *point - grip_, from = content->At();
  content->At({horizontal ? to.x : from.x, vertical ? to.y : from.y});
}

void ScrollView::OnEndDrag(PointerEvent& event) {
  if (finger_.get() == &event) finger_ = nullptr;
}

void ScrollView::SwitchedOn() {
  TheStage().scrollViews.push_back(this);
}

void ScrollView::SwitchedOff() {
  finger_ = nullptr;
  std::erase_if(TheStage().scrollViews, [this](const Ref<ScrollView>& view) { return !view || view == this; });
}

void ScrollView::Settle() {
  if (!IsDragged()) Clamp();
  const std::optional<Room> now = Look();
  if (now == seen_) return;
  const bool first = !std::exchange(seen_, now);
  if (!first && now) Changed(Place());
}

void ScrollView::Clamp() {
  const std::optional<Room> room = Look();
  if (!room) return;
  Vec2 at = content->At();
  for (const int axis : {0, 1}) {
    if (!(axis == 0 ? horizontal : vertical)) continue;
    const float hidden = room->contentSize[axis] - room->windowSize[axis];
    const float from = room->window[axis] - room->content[axis];  // 0 to `hidden` is in range
    if (hidden > 0) {
      at[axis] += from - std::clamp(from, 0.f, hidden);
    } else {
      at[axis] += from - hidden * content->Pivot()[axis];
    }
  }
  if (glm::distance(at, content->At()) > 0.001f) content->At(at);
}

void Control::Colours::Describe() {
  velmora::Describe<Colours>("Colours")
      .Field("normal", &Colours::normal)
      .Field("highlighted", &Colours::highlighted)
      .Field("pressed", &Colours::pressed)
      .Field("disabled", &Colours::disabled);
}

void Control::Describe() {
  velmora::Describe<Control>("Control")
      .Base<Component>()
      .Field("Interactable", &Control::interactable_)
      .Field("Palette", &Control::palette_)
      .Field("PressedSprite", &Control::pressedSprite_);
}

void Button::Describe() {
  velmora::Describe<Button>("Button").Base<Control>();
}

void ToggleGroup::Describe() {
  velmora::Describe<ToggleGroup>("ToggleGroup").Base<Component>();
}

void Toggle::Describe() {
  velmora::Describe<Toggle>("Toggle")
      .Base<Control>()
      .Field("On", &Toggle::on_)
      .Field("Group", &Toggle::group_)
      .Field("check", &Toggle::check);
}

void Slider::Describe() {
  velmora::Describe<Slider>("Slider")
      .Base<Control>()
      .Field("Min", &Slider::min_)
      .Field("Max", &Slider::max_)
      .Field("Value", &Slider::value_)
      .Field("fill", &Slider::fill)
      .Field("handle", &Slider::handle);
}

void InputField::Describe() {
  velmora::Describe<InputField>("InputField")
      .Base<Control>()
      .Field("Content", &InputField::content_)
      .Field("multiLine", &InputField::multiLine)
      .Field("label", &InputField::label);
}

void ScrollView::Describe() {
  velmora::Describe<ScrollView>("ScrollView")
      .Base<Component>()
      .Field("content", &ScrollView::content)
      .Field("viewport", &ScrollView::viewport)
      .Field("horizontal", &ScrollView::horizontal)
      .Field("vertical", &ScrollView::vertical);
}

}  // namespace velmora::host
