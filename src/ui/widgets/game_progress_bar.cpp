#include "ui/widgets/game_progress_bar.h"

#include <cmath>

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

}  // namespace velmora::Game::UI
