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
  if (mDuration != duration) {
    mDuration = duration;
    mAmountPerDelta = std::copysign(duration > 0 ? 1 / duration : 1000, mAmountPerDelta);
  }
  return mAmountPerDelta;
}

Game::UI::AnimationOrTween::Direction UITweener::direction() {
  using Game::UI::AnimationOrTween::Direction;
  return amountPerDelta() < 0 ? Direction::Reverse : Direction::Forward;
}

void UITweener::tweenFactor(float value) {
  mFactor = std::clamp(value, 0.f, 1.f);
}

void UITweener::Play(bool forward) {
  ++starts_;
  Started();
  mAmountPerDelta = std::copysign(amountPerDelta(), forward ? 1.f : -1.f);
  Enabled(true);
  Advance();
}

void UITweener::PlayWithQuadrant(int quadrant) {
  mQuadrant = quadrant;
  PlayForward();
}

void UITweener::Toggle() {
  mAmountPerDelta = mFactor > 0 ? -amountPerDelta() : std::abs(amountPerDelta());
  Enabled(true);
}

void UITweener::ResetToBeginning() {
  mStarted = false;
  mDuration = 0;
  mAmountPerDelta = 1000;
  mFactor = 0;
  Sample(0, false);
}

void UITweener::Restart(float seconds) {
  mStarted = false;
  duration = seconds;
  mFactor = 0;
  mAmountPerDelta = std::abs(amountPerDelta());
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
  if (!std::exchange(mStarted, true)) mStartTime = now + delay;
  if (now < mStartTime) return;
  mFactor += amountPerDelta() * (ignoreTimeScale ? clock.RealDelta() : clock.Delta());

  const bool isOver = mFactor > 1 || mFactor < 0;
  if (style == Style::Loop && isOver) mFactor -= std::floor(mFactor);
  if (style == Style::PingPong && isOver) {
    mFactor = mFactor > 1 ? 1 - (mFactor - std::floor(mFactor)) : -mFactor - std::floor(-mFactor);
    mAmountPerDelta = -mAmountPerDelta;
  }
  if (style != Style::Once || (!isOver && duration != 0)) return Sample(mFactor, false);

  mFactor = duration == 0 ? Goal() : std::clamp(mFactor, 0.f, 1.f);  // without a duration also while time stands still
  const Ref<UITweener> self = this;
  Sample(mFactor, true);
  if (!self) return;  // who heard of the value has closed the screen
  if (mFactor == Goal()) Enabled(false);
  TellFinished();
}

void UITweener::TellFinished() {
  if (onFinished.empty() || !mTemp.empty()) return;  // the second: a callback has played it to its end
  const Ref<UITweener> outer = std::exchange(current, this);
  mTemp = std::exchange(onFinished, {});
  for (size_t i = 0; i < mTemp.size(); ++i) {
    const Delegate<void()> callback = mTemp[i].callback;
    if (mTemp[i].oneShot) mTemp[i].callback = {};
    host::Safely(callback);
  }
  for (const FinishCallback& entry : std::exchange(mTemp, {})) {
    if (entry.callback) AddOnFinished(entry);
  }
  current = outer;
}

void UITweener::AddOnFinished(const FinishCallback& entry) {
  if (std::find(onFinished.begin(), onFinished.end(), entry) == onFinished.end()) onFinished.push_back(entry);
}

void UITweener::RemoveOnFinished(const FinishCallback& entry) {
  std::erase(onFinished, entry);
  for (FinishCallback& running : mTemp) {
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
  for (const Ref<UITweener>& tweener : tweens) {
    if (!tweener) continue;
    tweener->ResetToBeginning();
    tweener->PlayForward();
  }
}

void TweenGroup::PlayWithQuadrant(int qua) {
  for (const Ref<UITweener>& tweener : tweens) {
    if (!tweener) continue;
    tweener->ResetToBeginning();
    tweener->PlayWithQuadrant(qua);
  }
}

void TweenGroup::Stop() {
  for (const Ref<UITweener>& tweener : tweens) {
    if (tweener) tweener->Enabled(false);
  }
}

}  // namespace velmora
