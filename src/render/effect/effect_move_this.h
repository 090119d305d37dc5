#pragma once

#include <optional>
#include <vector>

#include "host/curve.h"
#include "render/effect/effect_transform_animation.h"

namespace velmora {

/// Moves its object along a curve again and again, or patrols between waypoints; and turns it.
class EffectMoveThis : public EffectBaseBehaviour {
 public:
  Vec3 rotationSpeed;  // degrees a second, about its own axes
  Curve PosCurve = Curve::Ease({0, 0}, {1, 1});
  float moveX = 0, moveY = 0, moveZ = 0;  // how far, at the curve's value 1
  float GraphTimeMultiplier = 1;          // seconds of a run along the curve; units a second between waypoints
  float delayTime = 0;
  std::vector<Vec3> wayPoints;  // in the world
  bool moveDirtect = false;     // faces the next waypoint also up and down

  void SwitchedOn() override;
  void SwitchedOff() override;
  static void Describe();

 private:
  void Update() override;
  void Patrol();
  void NextWayPoint();
  Vec3 Facing(Vec3 target) const;

  float waitedTime_ = 0, curveTime_ = 0;
  Vec3 basePosition_, lastPosition_;   // where the curve begins; where it has put the object
  std::optional<Quat> startRotation_;  // as it was first switched on
  size_t wayPoint_ = 0;
  bool backwards_ = false;
};

}  // namespace velmora
