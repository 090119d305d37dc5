#pragma once

#include "host/math.h"
#include "scene/entity/entity_component.h"

namespace velmora {

/// Turns its entity over some time. It stays for the next turn.
class EntityRotation : public EntityComponent {
 public:
  /// `total`: seconds, for half a turn when it is uniform.
  void StartRotation(Quat target, float total);
  /// Stops where it is.
  void InterruptRotation() { isTurning_ = false; }
  /// Jumps to the end.
  void Abort();
  bool IsBegin() const { return isTurning_; }
  Quat Target() const { return target_; }
  void IsRotationSpeedUniform(bool value) { isUniform_ = value; }

  void Update() override;

 private:
  float duration_ = 0, elapsedTime_ = 0;
  Quat target_ = Quat(1, 0, 0, 0), start_ = Quat(1, 0, 0, 0);
  bool isTurning_ = false, isUniform_ = false;
};

}  // namespace velmora
