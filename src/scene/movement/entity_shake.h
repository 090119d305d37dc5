#pragma once

#include "host/math.h"
#include "scene/entity/entity_component.h"

namespace velmora {

/// Shakes its entity up and down on a spring, or throws it up, and ends.
class EntityShake : public EntityComponent {
 public:
  void StartShake();
  void Pause() { Enable(false); }
  void Restart() { Enable(true); }

  void Update() override;
  /// The entity is back at its height.
  void OnDestroy() override;

  float Force = 60;  // the first acceleration
  float Spring = 250;
  float Attenuation = 30;  // of the speed, by the second
  float Timescale = 1;
  bool GravityMode = false;  // thrown, with these two
  float InitialSpeed = 0, Gravity = 0;
  float ExistTime = 1;  // seconds

 private:
  float pull = 0, velociy = 0, accel = 0, time = 0;
  Vec3 mStartPos;
  float mLastShiftY = 0;
};

}  // namespace velmora
