#include "ui/widgets/game_progress_bar.h"

#include <cmath>
#include <utility>

#include "host/ui/canvas.h"
#include "ui/frames/ui_logic_base.h"

namespace velmora::Game::UI {

namespace {

void Restart(GameUIEffect& effect) {
  effect.Visible(false);
  effect.Visible(true);
}

}  // namespace

void GameProgressBar::OnInit() {
  GameUIComponent::OnInit();
  pb = GetComponent<host::Slider>();
  if (pb) pb->Changed += Bind<&GameProgressBar::OnSlider>(this);
}

void GameProgressBar::OnSlider(float value) {
  if (sendsCallback_) OnValueChanged(value);
}

void GameProgressBar::Value(float value) {
  if (pb) pb->Value(std::isnan(value) ? 0 : value);
}

void GameProgressBar::SetValue(float input, bool sendCallback) {
  sendsCallback_ = sendCallback;
  Value(input);
  sendsCallback_ = true;
}

void GameProgressBar::SetMinValue(float input, bool sendCallback) {
  sendsCallback_ = sendCallback;
  if (pb) pb->Min(input);
  sendsCallback_ = true;
}

void GameProgressBar::SetMaxValue(float input, bool sendCallback) {
  sendsCallback_ = sendCallback;
  if (pb) pb->Max(input);
  sendsCallback_ = true;
}

void GameTweenProgressBar::OnInit() {
  GameProgressBar::OnInit();
  light_ = MakeEffect("Handle Slide Area/Handle/Effect", "ui_jiemian_jindutiaozhang.prefab");
  flash_ = MakeEffect("Background/Effect", "ui_jiemian_jindutiaoshanguang.prefab");
  if (!pb) return;
  tweenSlider_ = pb->Self().Add<TweenExpSlider>();
  tweenSlider_->Enabled(false);
  tweenSlider_->SetOnFinished(Bind<&GameTweenProgressBar::OnEnd>(this));
}

std::shared_ptr<GameUIEffect> GameTweenProgressBar::MakeEffect(const std::string& id, const std::string& asset) {
  const auto effect = Make<GameUIEffect>(id);
  const Ref<host::Canvas> canvas = LogicHandler ? LogicHandler->Canvas() : nullptr;
  effect->PrefabName(asset);
  effect->SetScale(1);
  effect->SetOrder(canvas ? canvas->Order() + 1 : 1);
  effect->Visible(false);
  return effect;
}

void GameTweenProgressBar::TweenValue(float value) {
  const float target = std::isnan(value) ? 0 : value;
  GameProgressBar::TweenValue(target);
  if (!tweenSlider_) return;
  const float now = Value();
  if (target == now) return Value(now);
  fillsUpFirst_ = target < now;
  Restart(*light_);
  if (!tweenSlider_) return;  // who heard of the light has closed the screen
  tweenSlider_->value(now);
  tweenSlider_->BeginTo(target);
}

void GameTweenProgressBar::Value(float value) {
  if (tweenSlider_) tweenSlider_->Enabled(false);
  if (light_) light_->Visible(false);
  GameProgressBar::Value(value);
}

void GameTweenProgressBar::OnEnd() {
  if (std::exchange(fillsUpFirst_, false)) {
    Restart(*flash_);
    Restart(*light_);
  }
  if (tweenSlider_ && !tweenSlider_->Enabled()) light_->Visible(false);
}

}  // namespace velmora::Game::UI
