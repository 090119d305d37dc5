#include "render/effect/effect_move_this.h"

#include <algorithm>

#include "base/describe.h"
#include "host/app/time.h"

namespace velmora {

void EffectMoveThis::SwitchedOn() {
  host::Node& self = Self();
  if (!startRotation_) startRotation_ = self.LocalRotation();
  self.LocalRotation(*startRotation_);
  basePosition_ = lastPosition_ = self.LocalPosition();
  waitedTime_ = curveTime_ = 0;
  wayPoint_ = 0;
  backwards_ = false;
  if (wayPoints.empty()) return;
  const Vec3 facing = Facing(wayPoints.front());
  self.Position(wayPoints.front());
  if (facing != Vec3()) self.Rotation(LookRotation(facing));
}

void EffectMoveThis::SwitchedOff() {
  // Hidden in the middle of its way, it would begin there the next time, and creep away.
  if (Self().LocalPosition() == lastPosition_) Self().LocalPosition(basePosition_);
}

void EffectMoveThis::Update() {
  const float time = host::Time().Delta();
  if (waitedTime_ < delayTime) {
    waitedTime_ += time;
    return;
  }
  if (!wayPoints.empty()) {
    Patrol();
  } else {
    curveTime_ += time;
    if (curveTime_ > GraphTimeMultiplier) curveTime_ = 0;
    const float part = curveTime_ > 0 ? curveTime_ / GraphTimeMultiplier : 0;
    Self().LocalPosition(basePosition_ + PosCurve.At(part) * Vec3(moveX, moveY, moveZ));
    lastPosition_ = Self().LocalPosition();
  }
  if (rotationSpeed != Vec3()) Self().Turn(rotationSpeed * time);
}

void EffectMoveThis::Patrol() {
  host::Node& self = Self();
  const float time = host::Time().Delta();
  wayPoint_ = std::min(wayPoint_, wayPoints.size() - 1);  // others may have made the list shorter
  const Vec3 target = wayPoints[wayPoint_], way = target - self.Position();
  if (glm::dot(way, way) < 1) NextWayPoint();
  const Vec3 facing = Facing(target);
  if (facing != Vec3()) self.Rotation(Slerp(self.Rotation(), LookRotation(facing), time * 5));
  self.Position(self.Position() + Normalized(way) * time * GraphTimeMultiplier);
}

void EffectMoveThis::NextWayPoint() {
  if (wayPoint_ + 1 == wayPoints.size()) backwards_ = true;
  if (wayPoint_ == 0) backwards_ = false;
  if (wayPoints.size() > 1) backwards_ ? --wayPoint_ : ++wayPoint_;
}

Vec3 EffectMoveThis::Facing(Vec3 target) const {
  const Vec3 way = target - Self().Position();
  return moveDirtect ? way : Vec3(way.x, 0, way.z);
}

void EffectMoveThis::Describe() {
  velmora::Describe<EffectMoveThis>("EffectMoveThis")
      .Base<host::Component>()
      .Field("rotationSpeed", &EffectMoveThis::rotationSpeed)
      .Field("PosCurve", &EffectMoveThis::PosCurve)
      .Field("moveX", &EffectMoveThis::moveX)
      .Field("moveY", &EffectMoveThis::moveY)
      .Field("moveZ", &EffectMoveThis::moveZ)
      .Field("GraphTimeMultiplier", &EffectMoveThis::GraphTimeMultiplier)
      .Field("delayTime", &EffectMoveThis::delayTime)
      .Field("wayPoints", &EffectMoveThis::wayPoints)
      .Field("moveDirtect", &EffectMoveThis::moveDirtect);
}

}  // namespace velmora
