#pragma once

#include "base/tracked.h"
#include "host/math.h"

namespace velmora {
class IEntity;
}

namespace velmora::Engine {

/// One play of an act. What is set here holds for this play; references read as none once it is over.
class IEntityAct {
 public:
  virtual ~IEntityAct() = default;

  /// Each counts once. Those that need a single target take the first.
  virtual void AddTarget(const Ref<IEntity>& entity) = 0;
  virtual void Stop() = 0;
  virtual Vec3 TargetPos() const = 0;
  virtual void TargetPos(Vec3 value) = 0;
  /// How far effects at bind points are pulled towards the camera.
  virtual float DistanceTowardsCamera() const = 0;
  virtual void DistanceTowardsCamera(float value) = 0;
  /// Seconds; 0 or less: until it is stopped.
  virtual float LiftTime() const = 0;
  virtual void LiftTime(float value) = 0;
  virtual bool ForceLowQuality() const = 0;
  virtual void ForceLowQuality(bool value) = 0;
  virtual float AudioVolumeMultiplier() const = 0;
  virtual void AudioVolumeMultiplier(float value) = 0;
  /// Effects in the scene stand at the height `StraightY`, not on the ground.
  virtual bool UseStraightY() const = 0;
  virtual void UseStraightY(bool value) = 0;
  virtual float StraightY() const = 0;
  virtual void StraightY(float value) = 0;
};

}  // namespace velmora::Engine
