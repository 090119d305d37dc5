#include "ui/widgets/game_progress_bar.h"

#include <cmath>
#include <utility>

namespace velmora::Game::UI {

void GameProgressBar::OnInit() {
  GameUIComponent::OnInit();
  pb = GetComponent<host::Slider>();
  if (pb) pb->Changed += Delegate<void(float)>::Bind<&GameProgressBar::OnSlider>(this);
}

void GameProgressBar::OnSlider(float value) {
  if (_sendCallback) OnValueChanged(value);
}

void GameProgressBar::Value(float value) {
  if (pb) pb->Value(std::isnan(value) ? 0 : value);
}

void GameProgressBar::SetValue(float input, bool sendCallback) {
  _sendCallback = sendCallback;
  Value(input);
  _sendCallback = true;
}

void GameProgressBar::SetMinValue(float input, bool sendCallback) {
  _sendCallback = sendCallback;
  if (pb) pb->Min(input);
  _sendCallback = true;
}

void GameProgressBar::SetMaxValue(float input, bool sendCallback) {
  _sendCallback = sendCallback;
  if (pb) pb->Max(input);
  _sendCallback = true;
}

void GameTweenProgressBar::OnInit() {
  GameProgressBar::OnInit();
  SliderUIEffect = Make<GameUIComponent>("Handle Slide Area/Handle/Effect");
  SlidermanUIEffect = Make<GameUIComponent>("Background/Effect");
  SliderUIEffect->Visible(false);
  SlidermanUIEffect->Visible(false);
  if (!pb) return;
  tweenSlider = pb->Self().Add<TweenExpSlider>();
  tweenSlider->Enabled(false);
  tweenSlider->SetOnFinished(Delegate<void()>::Bind<&GameTweenProgressBar::OnEnd>(this));
}

void GameTweenProgressBar::TweenValue(float value) {
  if (!tweenSlider) return;
  const float target = std::isnan(value) ? 0 : value;
  const float now = Value();
  if (target == now) return Value(now);
  changeLine = target < now;
  SliderUIEffect->Visible(true);
  tweenSlider->value(now);
  tweenSlider->BeginTo(target);
}

void GameTweenProgressBar::Value(float value) {
  if (tweenSlider) tweenSlider->Enabled(false);
  if (SliderUIEffect) SliderUIEffect->Visible(false);
  GameProgressBar::Value(value);
}

void GameTweenProgressBar::OnEnd() {
  if (std::exchange(changeLine, false)) {
    SlidermanUIEffect->Visible(false);
    SlidermanUIEffect->Visible(true);
  }
  if (!tweenSlider->Enabled()) SliderUIEffect->Visible(false);
}

}  // namespace velmora::Game::UI
