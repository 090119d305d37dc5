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
  void InterruptRotation() { m_bBegin = false; }
  /// Jumps to the end.
  void Abort();
  bool IsBegin() const { return m_bBegin; }
  Quat Target() const { return mTarget; }
  void IsRotationSpeedUniform(bool value) { uniform = value; }

  void Update() override;

 private:
  float mTotalTime = 0, mCurTime = 0;
  Quat mTarget = Quat(1, 0, 0, 0), mStart = Quat(1, 0, 0, 0);
  bool m_bBegin = false, uniform = false;
};

}  // namespace velmora
