#include "ui/tween/tween_looks.h"

#include <algorithm>
#include <cmath>

#include "base/text/format.h"
#include "core/debug_log.h"
#include "host/draw/material.h"
#include "ui/tween/describe_ends.h"

namespace velmora {

namespace {

float Clamped(float factor) {
  return std::clamp(factor, 0.f, 1.f);
}
int Between(int from, int to, float factor) {
  const auto a = static_cast<float>(from), b = static_cast<float>(to);
  return static_cast<int>(RoundEven(a * (1 - factor) + b * factor));
}

}  // namespace

// --- Colours

const Ref<host::CanvasGroup>& TweenAlpha::Group() const {
  if (!std::exchange(hasSoughtGroup_, true)) group_ = Self().GetBelow<host::CanvasGroup>();
  return group_;
}

float TweenAlpha::value() const {
  if (Group()) return group_->alpha;
  const auto& shown = graphic_.On(Self(), true);
  return shown ? shown->Colour().a : 0;
}

void TweenAlpha::value(float alpha) {
  if (Group()) {
    group_->alpha = alpha;
  } else if (const auto& shown = graphic_.On(Self(), true)) {
    const Rgba colour = shown->Colour();
    shown->Colour({colour.r, colour.g, colour.b, alpha});
  }
}

void TweenAlpha::OnUpdate(float factor, bool isFinished) {
  if (++frameIdx < UpdateFrame && !isFinished) return;
  frameIdx = 0;
  value(Mixed(from, to, Clamped(factor)));
}

Rgba TweenColor::value() const {
  if (const auto& shown = graphic_.On(Self())) return shown->Colour();
  if (const auto& lit = light_.On(Self())) return lit->colour;
  const auto& drawn = renderer_.On(Self());
  if (drawn && drawn->SharedMaterial()) return drawn->SharedMaterial()->Colour("_Color");
  const auto& below = graphic_.On(Self(), true);
  return below ? below->Colour() : Rgba{0, 0, 0, 1};
}

void TweenColor::value(Rgba colour) {
  const auto& lit = light_.On(Self());
  const auto& own = graphic_.On(Self());
  const auto& drawn = renderer_.On(Self());
  if (lit) {
    lit->colour = colour;
    lit->Enabled(colour.r + colour.g + colour.b > 0.01f);
  }
  if (drawn && drawn->SharedMaterial()) drawn->Own()[0]->Set("_Color", colour);
  const auto& shown = own || lit || drawn ? own : graphic_.On(Self(), true);
  if (shown) shown->Colour(colour);
}

void TweenColor::OnUpdate(float factor, bool) {
  value(Mixed(from, to, Clamped(factor)));
}

float TweenFillAmount::value() const {
  const auto& shown = image_.On(Self());
  return shown ? shown->Filled() : 0;
}
void TweenFillAmount::value(float part) {
  if (const auto& shown = image_.On(Self())) shown->Filled(part);
}

// --- Sizes

template <class T, int Axis>
int TweenSize<T, Axis>::value() const {
  const auto& area = rect_.On(this->Self());
  return area ? static_cast<int>(area->SizeDelta()[Axis]) : 0;
}
template <class T, int Axis>
void TweenSize<T, Axis>::value(int units) {
  const auto& area = rect_.On(this->Self());
  if (!area) return;
  Vec2 size = area->SizeDelta();
  size[Axis] = static_cast<float>(units);
  area->SizeDelta(size);
}
template <class T, int Axis>
void TweenSize<T, Axis>::OnUpdate(float factor, bool) {
  value(Between(this->from, this->to, factor));
}
template class TweenSize<TweenWidth, 0>;
template class TweenSize<TweenHeight, 1>;

template <class T, int Axis, bool Smallest>
int TweenLayout<T, Axis, Smallest>::value() const {
  const auto& asks = element_.On(this->Self());
  return asks ? static_cast<int>((Smallest ? asks->Min() : asks->Preferred())[Axis]) : 0;
}
template <class T, int Axis, bool Smallest>
void TweenLayout<T, Axis, Smallest>::value(int units) {
  const auto& asks = element_.On(this->Self());
  if (!asks || value() == units) return;
  Vec2 size = Smallest ? asks->Min() : asks->Preferred();
  size[Axis] = static_cast<float>(units);
  Smallest ? asks->Min(size) : asks->Preferred(size);
}
template <class T, int Axis, bool Smallest>
void TweenLayout<T, Axis, Smallest>::OnUpdate(float factor, bool) {
  value(Between(this->from, this->to, factor));
}
template class TweenLayout<TweenLayoutWidth, 0, false>;
template class TweenLayout<TweenLayoutHeight, 1, false>;
template class TweenLayout<TweenLayoutMinWidth, 0, true>;

// --- Bars and views

float TweenScrollRect::value() const {
  const auto& shown = view_.On(Self());
  return !shown ? 0 : shown->horizontal ? shown->Place().x : shown->Place().y;
}
void TweenScrollRect::value(float place) {
  const auto& shown = view_.On(Self());
  if (!shown) return;
  const Vec2 now = shown->Place();
  shown->Place(shown->horizontal ? Vec2(place, now.y) : Vec2(now.x, place));
}

float TweenProgressBarValue::value() const {
  const auto& bar = slider_.On(Self(), true);
  return bar ? bar->Value() : 0;
}
void TweenProgressBarValue::value(float part) {
  if (const auto& bar = slider_.On(Self(), true)) bar->Value(part);
}
void TweenProgressBarValue::OnUpdate(float factor, bool) {
  value(Mixed(from, to, Clamped(factor)));
}
template <class T>
void SliderTweener<T>::Show(float v) {
  const auto& bar = slider_.On(Self());
  bar ? bar->Value(v) : D::error("Slider null");
}

void TweenSlider::OnUpdate(float factor, bool) {
  mValue = from + (to - from) * factor;
  Show(mValue);
}

void TweenExpSlider::sliderValue(float v) {
  Show((NeedCarry && v >= 1) || v > 1 ? v - std::floor(v) : v);
}

void TweenExpSlider::BeginTo(float target) {
  if (target == mValue) return;
  targetValue = target;
  from = mValue;
  to = target < mValue ? 1 : target;
  duration = 0.2f;
  ResetToBeginning();
  PlayForward();
}

void TweenExpSlider::OnUpdate(float factor, bool isFinished) {
  const Ref<TweenExpSlider> self = this;
  mValue = from + (to - from) * factor;
  const float shown = mValue;
  sliderValue(shown);
  if (!self) return;  // who heard of it has closed the screen
  if (isFinished && shown == 1 && targetValue >= 0 && targetValue < 1) {
    sliderValue(0);
    mValue = 0;
    BeginTo(targetValue);
  }
  updateAction_(shown);
}

void TweenText::OnUpdate(float factor, bool) {
  const auto& label = text_.On(Self());
  if (!label) return D::error("Text null");
  label->text(ToText(RoundEven(from + (to - from) * factor, digits)));
}
float TweenVolume::value() const {
  const auto& sound = source_.On(Self());
  return sound ? sound->volume : 0;
}
void TweenVolume::value(float volume) {
  const auto& sound = source_.On(Self());
  if (!sound) {
    D::error("TweenVolume needs an AudioSource to work with");
    return Enabled(false);
  }
  sound->volume = volume;
  sound->Enabled(volume > 0.01f);
}

// --- For layouts

void TweenAlpha::Describe() {
  DescribeEnds<TweenAlpha>("TweenAlpha");
}
void TweenColor::Describe() {
  DescribeEnds<TweenColor>("TweenColor");
}
void TweenFillAmount::Describe() {
  DescribeEnds<TweenFillAmount>("TweenFillAmount");
}
void TweenWidth::Describe() {
  DescribeEnds<TweenWidth>("TweenWidth");
}
void TweenHeight::Describe() {
  DescribeEnds<TweenHeight>("TweenHeight");
}
void TweenLayoutWidth::Describe() {
  DescribeEnds<TweenLayoutWidth>("TweenLayoutWidth");
}
void TweenLayoutHeight::Describe() {
  DescribeEnds<TweenLayoutHeight>("TweenLayoutHeight");
}
void TweenLayoutMinWidth::Describe() {
  DescribeEnds<TweenLayoutMinWidth>("TweenLayoutMinWidth");
}
void TweenScrollRect::Describe() {
  DescribeEnds<TweenScrollRect>("TweenScrollRect");
}
void TweenProgressBarValue::Describe() {
  DescribeEnds<TweenProgressBarValue>("TweenProgressBarValue");
}
void TweenSlider::Describe() {
  DescribeEnds<TweenSlider>("TweenSlider");
}
void TweenExpSlider::Describe() {
  DescribeEnds<TweenExpSlider>("TweenExpSlider").Field("NeedCarry", &TweenExpSlider::NeedCarry);
}
void TweenText::Describe() {
  DescribeEnds<TweenText>("TweenText").Field("digits", &TweenText::digits);
}
void TweenVolume::Describe() {
  DescribeEnds<TweenVolume>("TweenVolume");
}

}  // namespace velmora
