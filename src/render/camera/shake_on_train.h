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

  Ref<CameraControl> _camera;
  float shakeLoop_y = 0, shakeLoop_x = 0, shakeLoop_xx = 0;
  float shake_x_left = 0, shake_x_right = 0, shake_x_preoffset = 0;
};

}  // namespace velmora
