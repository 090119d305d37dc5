#pragma once

#include "host/ui/controls.h"
#include "ui/tween/tween_looks.h"
#include "ui_content/graphics/game_ui_effect.h"

namespace velmora::Game::UI {

/// A slider that shows how far something is.
class GameProgressBar : public GameUIComponent {
 public:
  virtual float Value() const { return pb ? pb->Value() : 0; }
  /// What is no number counts as 0.
  virtual void Value(float value);
  // `sendCallback` false: `OnValueChanged` hears nothing.
  virtual void SetValue(float input, bool sendCallback);
  void SetMinValue(float input, bool sendCallback);
  void SetMaxValue(float input, bool sendCallback);
  float MinValue() const { return pb ? pb->Min() : 0; }
  void MinValue(float value) { SetMinValue(value, true); }
  float MaxValue() const { return pb ? pb->Max() : 0; }
  void MaxValue(float value) { SetMaxValue(value, true); }
  /// It has left its beginning.
  bool IsValueChanging() const { return pb && pb->Value() != pb->Min(); }
  Delegate<void(float value)> OnValueChanged;
  /// The value that a bar of the other kind moves to. This one only keeps it, for the scripts.
  virtual void TweenValue(float value) { tweenValue_ = value; }
  float TweenValue() const { return tweenValue_; }

  void OnInit() override;

 protected:
  Ref<host::Slider> pb;

 private:
  void OnSlider(float value);

  bool sendsCallback_ = true;
  float tweenValue_ = 0;
};

/// A bar that moves to its new value. One that lies below the present value belongs to the next round: the bar fills
/// up, flashes and begins anew. A light goes with its end while it moves.
class GameTweenProgressBar : public GameProgressBar {
 public:
  using GameProgressBar::TweenValue;
  using GameProgressBar::Value;
  void TweenValue(float value) override;
  /// At once, also when it is moving.
  void Value(float value) override;
  // For the scripts.
  bool showEffect = false;
  float TweenInterval = 0.03f;

  void OnInit() override;

 private:
  std::shared_ptr<GameUIEffect> MakeEffect(const std::string& id, const std::string& asset);
  void OnEnd();

  Ref<TweenExpSlider> tweenSlider_;
  std::shared_ptr<GameUIEffect> light_, flash_;
  bool fillsUpFirst_ = false;
};

}  // namespace velmora::Game::UI
