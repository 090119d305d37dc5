#pragma once

#include "host/tree/component.h"

namespace velmora {

class CameraControl;

/// Shakes the main camera as on a ride: it jolts up and down and now and then sways to a side. All steps are a frame's.
class Shake_on_train : public host::Component {
 public:
  bool shake_y = true;
  float shake_y_swing = 0.4f, shake_y_frequency = 0.8f;
  bool shake_x = true;
  float shake_x_maxswing = 8, shake_x_frequency = 0.02f;
  float shake_x_percent = 0.5f;  // how often it sways
  float shake_x_min_step = 0.05f, shake_x_max_step = 0.1f;

  void Start() override;
  static void Describe();

 private:
  void Update() override;
  float NextSwing() const;

  Ref<CameraControl> camera_;
  float phaseY_ = 0, swingPart_ = 0, chance_ = 0;
  float swingFrom_ = 0, swingTo_ = 0, offsetX_ = 0;
};

}  // namespace velmora
