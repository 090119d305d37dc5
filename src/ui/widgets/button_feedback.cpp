#include "ui/widgets/button_feedback.h"

#include "base/describe.h"
#include "host/draw/material.h"
#include "ui/frames/ui_extensions.h"

namespace velmora::Game::UI {

namespace {

template <class Motion>
Describe<Motion> DescribeMotion(std::string_view name) {
  return Describe<Motion>(name)
      .template Base<host::Component>()
      .Field("tweenTarget", &Motion::tweenTarget)
      .Field("hover", &Motion::hover)
      .Field("pressed", &Motion::pressed)
      .Field("duration", &Motion::duration);
}

}  // namespace

template <class Tween>
void ButtonMotion<Tween>::Start() {
  if (!tweenTarget) tweenTarget = &Self();
  rest_ = RestOf(*tweenTarget);
  hasStarted_ = true;
}

template <class Tween>
void ButtonMotion<Tween>::Move(Vec3 by) {
  if (hasStarted_ && tweenTarget && MayMove()) Play(Goal(rest_, by));
}

template <class Tween>
void ButtonMotion<Tween>::Return() {
  if (Present()) Play(rest_);
}

template <class Tween>
void ButtonMotion<Tween>::Play(Vec3 goal) {
  Tween::Begin(tweenTarget, duration, goal)->easeType = EaseType::linear;
}

template <class Tween>
void ButtonMotion<Tween>::SwitchedOff() {
  const Ref<Tween> tween = Present();
  if (!tween) return;
  tween->value(rest_);
  tween->Enabled(false);
}

template class ButtonMotion<TweenScale>;
template class ButtonMotion<TweenPosition>;
template class ButtonMotion<TweenRotation>;

UIButtonScale::UIButtonScale() {
  hover = Vec3(1.1f);
  pressed = Vec3(1.05f);
}

bool UIButtonScale::MayMove() const {
  const Ref<host::Button> button = Self().Get<host::Button>();
  const Ref<host::Image> image = Self().Get<host::Image>();
  return (!button || button->Interactable()) && (!image || image->Material()->Name() != "UI/Gray");
}

Vec3 UIButtonScale::RestOf(const host::Node& target) const {
  return target.Scale() == Vec3() ? Vec3(1) : target.Scale();
}

Vec3 UIButtonOffset::RestOf(const host::Node& target) const {
  const Ref<host::UIRect> rect = target.Get<host::UIRect>();
  return rect ? rect->At3() : target.LocalPosition();
}

void UIButtonActivate::OnPointerClick(host::PointerEvent&) {
  UIExtensions::SetActiveIf(target, state);
}

void UIButtonScale::Describe() {
  DescribeMotion<UIButtonScale>("Game.UI.UIButtonScale").Field("normal", &UIButtonScale::normal);
}
void UIButtonOffset::Describe() {
  DescribeMotion<UIButtonOffset>("Game.UI.UIButtonOffset");
}
void UIButtonRotation::Describe() {
  DescribeMotion<UIButtonRotation>("Game.UI.UIButtonRotation");
}
void UIButtonActivate::Describe() {
  velmora::Describe<UIButtonActivate>("Game.UI.UIButtonActivate")
      .Base<host::Component>()
      .Field("target", &UIButtonActivate::target)
      .Field("state", &UIButtonActivate::state);
}

}  // namespace velmora::Game::UI
