#include "render/effect/effect_move_this.h"

#include <algorithm>

#include "base/describe.h"
#include "host/app/time.h"

namespace velmora {

void EffectMoveThis::SwitchedOn() {
  host::Node& self = Self();
  self.LocalRotation(_startRotation);
  _basePosition = _lastPosition = self.LocalPosition();
  passTime = _curveTime = 0;
  _wayPoint = 0;
  _backwards = false;
  if (wayPoints.empty()) return;
  const Vec3 facing = Facing(wayPoints.front());
  self.Position(wayPoints.front());
  if (facing != Vec3()) self.Rotation(LookRotation(facing));
}

void EffectMoveThis::SwitchedOff() {
  // Hidden in the middle of its way, it would begin there the next time, and creep away.
  if (Self().LocalPosition() == _lastPosition) Self().LocalPosition(_basePosition);
}

void EffectMoveThis::Update() {
  const float time = host::Time().Delta();
  if (passTime < delayTime) {
    passTime += time;
    return;
  }
  if (!wayPoints.empty()) {
    Patrol();
  } else {
    _curveTime += time;
    if (_curveTime > GraphTimeMultiplier) _curveTime = 0;
    const float part = _curveTime > 0 ? _curveTime / GraphTimeMultiplier : 0;
    Self().LocalPosition(_basePosition + PosCurve.At(part) * Vec3(moveX, moveY, moveZ));
    _lastPosition = Self().LocalPosition();
  }
  if (rotationSpeed != Vec3()) Self().Turn(rotationSpeed * time);
}

void EffectMoveThis::Patrol() {
  host::Node& self = Self();
  const float time = host::Time().Delta();
  _wayPoint = std::min(_wayPoint, wayPoints.size() - 1);  // others may have made the list shorter
  const Vec3 target = wayPoints[_wayPoint], way = target - self.Position();
  if (glm::dot(way, way) < 1) NextWayPoint();
  const Vec3 facing = Facing(target);
  if (facing != Vec3()) self.Rotation(Slerp(self.Rotation(), LookRotation(facing), time * 5));
  self.Position(self.Position() + Normalized(way) * time * GraphTimeMultiplier);
}

void EffectMoveThis::NextWayPoint() {
  if (_wayPoint + 1 == wayPoints.size()) _backwards = true;
  if (_wayPoint == 0) _backwards = false;
  if (wayPoints.size() > 1) _backwards ? --_wayPoint : ++_wayPoint;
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
