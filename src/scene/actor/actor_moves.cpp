// How an actor walks and turns.

#include "scene/actor/actor_entity.h"

namespace velmora {

void ActorEntity::MoveDir(float) {}
IActorEntity::PathPoints ActorEntity::MoveTo(float, float, Delegate<void()>) {
  return {};
}
IActorEntity::PathPoints ActorEntity::MoveTo(Vec3, Delegate<void()>) {
  return {};
}
void ActorEntity::MoveTo(const PathPoints&, Delegate<void()>) {}
IActorEntity::PathPoints ActorEntity::MoveClose(Vec3, Delegate<void()>, float) {
  return {};
}
void ActorEntity::MoveStraight(Vec3, float, bool, bool, Delegate<void()>) {}
void ActorEntity::MoveStraightByTime(Vec3, float, bool, bool, Delegate<void()>) {}
void ActorEntity::StopMove() {}
bool ActorEntity::IsMoving() const {
  return false;
}
void ActorEntity::PauseMove() {}
void ActorEntity::RestartMove() {}
void ActorEntity::ResetRotation() {}
void ActorEntity::InterruptRotation(Quat target) {
  Rotation(target);
}
Quat ActorEntity::RealRotation() const {
  return Rotation();
}
void ActorEntity::StartSmoothRotation(Quat, float) {}
void ActorEntity::AbortSmoothRotation() {}
bool ActorEntity::IsRotateSmoothing() const {
  return false;
}
void ActorEntity::FaceTo(const IEntity& target) {
  const Vec3 way = target.Position() - Position();
  InterruptRotation(LookRotation({way.x, 0, way.z}));
}

}  // namespace velmora
