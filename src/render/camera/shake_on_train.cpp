#include "render/camera/shake_on_train.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "action/camera/camera_control.h"
#include "base/describe.h"
#include "host/app/app.h"

namespace velmora {

void Shake_on_train::Start() {
  camera_ = Self().Get<CameraControl>();
  swingTo_ = NextSwing();
}

float Shake_on_train::NextSwing() const {
  return host::Random().Between(-0.75f * shake_x_maxswing, shake_x_maxswing);
}

void Shake_on_train::Update() {
  constexpr float halfTurn = std::numbers::pi_v<float>;
  phaseY_ += shake_y_frequency;
  if (phaseY_ >= halfTurn) phaseY_ -= halfTurn;

  swingPart_ += shake_x_frequency;
  if (swingPart_ >= 1) {
    swingPart_ -= 1;
    chance_ += host::Random().Between(shake_x_min_step, shake_x_max_step);
    if (chance_ > 1) chance_ -= 1;
    if (chance_ < shake_x_percent) swingFrom_ = std::exchange(swingTo_, NextSwing());
  }
  if (chance_ <= shake_x_percent) offsetX_ = std::lerp(swingFrom_, swingTo_, swingPart_);
  if (!camera_) return;
  camera_->offSetAdjust = {shake_x ? offsetX_ : 0, shake_y ? shake_y_swing * std::sin(phaseY_) : 0, 0};
}

void Shake_on_train::Describe() {
  velmora::Describe<Shake_on_train>("Shake_on_train")
      .Base<host::Component>()
      .Field("shake_y", &Shake_on_train::shake_y)
      .Field("shake_y_swing", &Shake_on_train::shake_y_swing)
      .Field("shake_y_frequency", &Shake_on_train::shake_y_frequency)
      .Field("shake_x", &Shake_on_train::shake_x)
      .Field("shake_x_maxswing", &Shake_on_train::shake_x_maxswing)
      .Field("shake_x_frequency", &Shake_on_train::shake_x_frequency)
      .Field("shake_x_percent", &Shake_on_train::shake_x_percent)
      .Field("shake_x_min_step", &Shake_on_train::shake_x_min_step)
      .Field("shake_x_max_step", &Shake_on_train::shake_x_max_step);
}

}  // namespace velmora
