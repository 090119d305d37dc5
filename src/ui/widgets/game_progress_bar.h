#pragma once

#include "host/ui/controls.h"
#include "ui/widgets/game_ui_component.h"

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
  float TweenValue = 0;  // for the scripts

  void OnInit() override;

 protected:
  Ref<host::Slider> pb;

 private:
  void OnSlider(float value);

  bool _sendCallback = true;
};

}  // namespace velmora::Game::UI
