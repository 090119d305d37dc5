#include "render/camera/shake_on_train.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "action/camera/camera_control.h"
#include "base/describe.h"
#include "host/app/app.h"

namespace velmora {

void Shake_on_train::Start() {
  _camera = Self().Get<CameraControl>();
  shake_x_right = NextSwing();
}

float Shake_on_train::NextSwing() const {
  return host::Random().Between(-0.75f * shake_x_maxswing, shake_x_maxswing);
}

void Shake_on_train::Update() {
  constexpr float halfTurn = std::numbers::pi_v<float>;
  shakeLoop_y += shake_y_frequency;
  if (shakeLoop_y >= halfTurn) shakeLoop_y -= halfTurn;

  shakeLoop_x += shake_x_frequency;
  if (shakeLoop_x >= 1) {
    shakeLoop_x -= 1;
    shakeLoop_xx += host::Random().Between(shake_x_min_step, shake_x_max_step);
    if (shakeLoop_xx > 1) shakeLoop_xx -= 1;
    if (shakeLoop_xx < shake_x_percent) shake_x_left = std::exchange(shake_x_right, NextSwing());
  }
  if (shakeLoop_xx <= shake_x_percent) shake_x_preoffset = std::lerp(shake_x_left, shake_x_right, shakeLoop_x);
  if (!_camera) return;
  _camera->offSetAdjust = {shake_x ? shake_x_preoffset : 0, shake_y ? shake_y_swing * std::sin(shakeLoop_y) : 0, 0};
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
