#pragma once

#include <utility>
#include <vector>

#include "base/delegate.h"
#include "host/curve.h"
#include "host/tree/node.h"
#include "ui/tween/ease_manager.h"

namespace velmora {

namespace Game::UI::AnimationOrTween {

enum class Direction { Reverse = -1, Toggle = 0, Forward = 1 };

}  // namespace Game::UI::AnimationOrTween

/// Moves one property of its object from a start to an end value. Subclasses say which, and get the eased factor. Runs
/// while it is enabled.
class UITweener : public host::Component {
 public:
  /// `OnShow` and `OnHide` are played by screens and widgets. Only a `Once` ends by itself; the others go on, or stay
  /// at their end, until they are disabled.
  enum class Style { Once = 0, Loop = 1, PingPong = 2, OnShow = 3, OnHide = 4 };
  struct FinishCallback {
    Delegate<void()> callback;
    bool oneShot = false;
    bool operator==(const FinishCallback& other) const { return callback == other.callback; }
  };

  UITweener();

  void PlayForward() { Play(true); }
  void PlayReverse() { Play(false); }
  /// From where it is. The first step happens at once.
  void Play(bool forward);
  /// How often it has been played.
  int Starts() const { return starts_; }
  /// For tweeners that know directions: 1 to 4, counted from the upper right.
  void PlayWithQuadrant(int quadrant);
  /// Turns round.
  void Toggle();
  /// Back to the start, with the delay before it. It neither starts nor stops.
  void ResetToBeginning();
  /// Applies the value at `factor`, from 0 to 1.
  void Sample(float factor, bool isFinished);

  // Callbacks for the end of a `Once`, each held once.
  void SetOnFinished(const Delegate<void()>& callback) { SetOnFinished(FinishCallback{callback}); }
  void SetOnFinished(const FinishCallback& entry) { onFinished = {entry}; }
  void AddOnFinished(const Delegate<void()>& callback) { AddOnFinished(FinishCallback{callback}); }
  void AddOnFinished(const FinishCallback& entry);
  void RemoveOnFinished(const FinishCallback& entry);

  /// The first `T` of group 0 on the object, added when missing, running forward for so many seconds from 0 on. Without
  /// a duration it is at its end already; none when somebody who heard of that has destroyed it.
  template <class T>
  static Ref<T> Begin(const Ref<host::Node>& go, float duration) {
    Ref<T> tweener;
    for (const Ref<T>& present : go->GetAll<T>()) {
      if (!tweener && present->tweenGroup == 0) tweener = present;
    }
    if (!tweener) tweener = go->Add<T>();
    tweener->Restart(duration);
    return tweener;
  }
  /// The same for a `T` that gets both its ends and a delay.
  template <class T, class V>
  static Ref<T> Begin(const Ref<host::Node>& go, float duration, float delay, V from, V to) {
    const Ref<T> tweener = Begin<T>(go, duration);
    if (!tweener) return tweener;
    tweener->delay = delay;
    tweener->from = std::move(from);
    tweener->to = std::move(to);
    tweener->EndWithoutDuration();
    return tweener;
  }

  EaseType easeType = EaseType::linear;
  Style style = Style::Once;
  Curve animationCurve;         // on top of the easing; none: as it is
  bool ignoreTimeScale = true;  // runs by real time
  float delay = 0, duration = 1;
  int tweenGroup = 0;
  int UpdateFrame = 0;  // for those that apply only every so many samples
  std::vector<FinishCallback> onFinished;
  /// The one whose callbacks are running.
  static inline Ref<UITweener> current;

  float tweenFactor() const { return factor_; }
  void tweenFactor(float value);
  /// The part of the way in a second; negative when it runs in reverse.
  float amountPerDelta();
  Game::UI::AnimationOrTween::Direction direction();

  // For the property that it moves.
  virtual void OnUpdate(float factor, bool isFinished) = 0;
  virtual void SetStartToCurrentValue() {}
  virtual void SetEndToCurrentValue() {}
  /// It is being played.
  virtual void Started() {}

  void Start() override { Advance(); }
  void SwitchedOff() override { hasStarted_ = false; }
  static void Describe();

 protected:
  /// For those whose `Begin` sets the ends: what takes no time is at its end already.
  void EndWithoutDuration();

  int mQuadrant = 1;
  int frameIdx = 0;  // samples since the last one that was applied

 private:
  void Update() override { Advance(); }
  void Advance();
  /// The end that it runs to.
  float Goal() { return amountPerDelta() < 0 ? 0.f : 1.f; }
  void Restart(float seconds);
  void TellFinished();

  std::vector<FinishCallback> calling_;
  int starts_ = 0;
  bool hasStarted_ = false;
  float startTime_ = 0, duration_ = 0, amountPerDelta_ = 1000, factor_ = 0;
};

/// The tweeners of an object that have the same group number.
class TweenGroup {
 public:
  std::vector<Ref<UITweener>>& Tweens() { return tweens_; }
  void ResetAndPlayForward();
  void PlayWithQuadrant(int qua);
  void Stop();

 private:
  std::vector<Ref<UITweener>> tweens_;
};

}  // namespace velmora
