#include "ui/tween/ui_tweener.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/describe.h"
#include "host/app/log.h"
#include "host/app/time.h"

namespace velmora {

UITweener::UITweener() : animationCurve(Curve::Line({0, 0}, {1, 1})) {}

float UITweener::amountPerDelta() {
  if (duration_ != duration) {
    duration_ = duration;
    amountPerDelta_ = std::copysign(duration > 0 ? 1 / duration : 1000, amountPerDelta_);
  }
  return amountPerDelta_;
}

Game::UI::AnimationOrTween::Direction UITweener::direction() {
  using Game::UI::AnimationOrTween::Direction;
  return amountPerDelta() < 0 ? Direction::Reverse : Direction::Forward;
}

void UITweener::tweenFactor(float value) {
  factor_ = std::clamp(value, 0.f, 1.f);
}

void UITweener::Play(bool forward) {
  ++starts_;
  Started();
  amountPerDelta_ = std::copysign(amountPerDelta(), forward ? 1.f : -1.f);
  Enabled(true);
  Advance();
}

void UITweener::PlayWithQuadrant(int quadrant) {
  mQuadrant = quadrant;
  PlayForward();
}

void UITweener::Toggle() {
  amountPerDelta_ = factor_ > 0 ? -amountPerDelta() : std::abs(amountPerDelta());
  Enabled(true);
}

void UITweener::ResetToBeginning() {
  hasStarted_ = false;
  duration_ = 0;
  amountPerDelta_ = 1000;
  factor_ = 0;
  Sample(0, false);
}

void UITweener::Restart(float seconds) {
  hasStarted_ = false;
  duration = seconds;
  factor_ = 0;
  amountPerDelta_ = std::abs(amountPerDelta());
  style = Style::Once;
  animationCurve = Curve::Line({0, 0}, {1, 1});
  Enabled(true);
  EndWithoutDuration();
}

void UITweener::EndWithoutDuration() {
  if (duration > 0) return;
  Sample(1, true);
  Enabled(false);
}

void UITweener::Sample(float factor, bool isFinished) {
  if (!Ref<UITweener>(this)) return;  // who heard of the last value has destroyed it
  float value = EaseManager::EasingFromType(0, 1, std::clamp(factor, 0.f, 1.f), easeType);
  const float within = std::clamp(value, 0.f, 1.f);  // what swings beyond the ends does so after the curve, too
  if (!animationCurve.Keys().empty()) value = animationCurve.At(within) + (value - within);
  OnUpdate(value, isFinished);
}

void UITweener::Advance() {
  const host::GameTime& clock = host::Time();
  const float now = ignoreTimeScale ? clock.Real() : clock.Now();
  if (!std::exchange(hasStarted_, true)) startTime_ = now + delay;
  if (now < startTime_) return;
  factor_ += amountPerDelta() * (ignoreTimeScale ? clock.RealDelta() : clock.Delta());

  const bool isOver = factor_ > 1 || factor_ < 0;
  if (style == Style::Loop && isOver) factor_ -= std::floor(factor_);
  if (style == Style::PingPong && isOver) {
    factor_ = factor_ > 1 ? 1 - (factor_ - std::floor(factor_)) : -factor_ - std::floor(-factor_);
    amountPerDelta_ = -amountPerDelta_;
  }
  if (style != Style::Once || (!isOver && duration != 0)) return Sample(factor_, false);

  factor_ = duration == 0 ? Goal() : std::clamp(factor_, 0.f, 1.f);  // without a duration also while time stands still
  const Ref<UITweener> self = this;
  Sample(factor_, true);
  if (!self) return;  // who heard of the value has closed the screen
  if (factor_ == Goal()) Enabled(false);
  TellFinished();
}

void UITweener::TellFinished() {
  if (onFinished.empty() || !calling_.empty()) return;  // the second: a callback has played it to its end
  const Ref<UITweener> outer = std::exchange(current, this);
  calling_ = std::exchange(onFinished, {});
  for (size_t i = 0; i < calling_.size(); ++i) {
    const Delegate<void()> callback = calling_[i].callback;
    if (calling_[i].oneShot) calling_[i].callback = {};
    host::Safely(callback);
  }
  for (const FinishCallback& entry : std::exchange(calling_, {})) {
    if (entry.callback) AddOnFinished(entry);
  }
  current = outer;
}

void UITweener::AddOnFinished(const FinishCallback& entry) {
  if (std::find(onFinished.begin(), onFinished.end(), entry) == onFinished.end()) onFinished.push_back(entry);
}

void UITweener::RemoveOnFinished(const FinishCallback& entry) {
  std::erase(onFinished, entry);
  for (FinishCallback& running : calling_) {
    if (running == entry) running.callback = {};
  }
}

void UITweener::Describe() {
  velmora::Describe<UITweener>("UITweener")
      .Base<host::Component>()
      .Field("easeType", &UITweener::easeType)
      .Field("style", &UITweener::style)
      .Field("animationCurve", &UITweener::animationCurve)
      .Field("ignoreTimeScale", &UITweener::ignoreTimeScale)
      .Field("delay", &UITweener::delay)
      .Field("duration", &UITweener::duration)
      .Field("tweenGroup", &UITweener::tweenGroup)
      .Field("UpdateFrame", &UITweener::UpdateFrame);
}

void TweenGroup::ResetAndPlayForward() {
  for (const Ref<UITweener>& tweener : tweens_) {
    if (!tweener) continue;
    tweener->ResetToBeginning();
    tweener->PlayForward();
  }
}

void TweenGroup::PlayWithQuadrant(int qua) {
  for (const Ref<UITweener>& tweener : tweens_) {
    if (!tweener) continue;
    tweener->ResetToBeginning();
    tweener->PlayWithQuadrant(qua);
  }
}

void TweenGroup::Stop() {
  for (const Ref<UITweener>& tweener : tweens_) {
    if (tweener) tweener->Enabled(false);
  }
}

}  // namespace velmora
