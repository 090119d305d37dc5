// How an actor walks and turns. The work is done by its components.

#include "scene/actor/actor_entity.h"
#include "scene/movement/entity_move_to.h"
#include "scene/movement/entity_move_to_direct.h"
#include "scene/movement/entity_rotation.h"

namespace velmora {

// --- Walking

EntityMoveTo& ActorEntity::Walk(bool byPath) {
  isPathfinding_ = byPath;
  return *moveTo_;
}

void ActorEntity::MoveDir(float degree) {
  Walk(false).MoveDir(degree);
}

IActorEntity::PathPoints ActorEntity::MoveTo(float x, float y, Delegate<void()> onReach) {
  return Walk(true).MoveTo(x, y, std::move(onReach));
}

IActorEntity::PathPoints ActorEntity::MoveTo(Vec3 position, Delegate<void()> onReach) {
  return Walk(true).MoveTo(position, std::move(onReach));
}

void ActorEntity::MoveTo(const PathPoints& path, Delegate<void()> onReach) {
  Walk(true).MoveTo(path, std::move(onReach));
}

IActorEntity::PathPoints ActorEntity::MoveClose(Vec3 position, Delegate<void()> onClose, float dis) {
  return Walk(true).MoveClose(position, std::move(onClose), dis);
}

void ActorEntity::MoveStraight(Vec3 end, float speed, bool keeFace, bool keepAni, Delegate<void()> onReach) {
  Walk(true).MoveStraight(end, speed, keeFace, keepAni, std::move(onReach));
}

void ActorEntity::MoveStraightByTime(Vec3 end, float time, bool keepface, bool, Delegate<void()> onReach) {
  if (!IsFinite(end)) return;
  isPathfinding_ = true;
  auto& move = AddComponent<EntityMoveToDirect>();
  move.KeepFace(keepface);
  move.Restart();
  move.EndPos(end);
  move.MaxTime(time);
  move.StartPos(Position());
  move.ReachTargetAction(std::move(onReach));
}

void ActorEntity::StopMove() {
  moveTo_->StopMove();
  if (auto* move = GetComponent<EntityMoveToDirect>()) move->StopMove();
}

bool ActorEntity::IsMoving() const {
  return moveTo_->IsMoving();
}

void ActorEntity::PauseMove() {
  moveTo_->PauseMove();
  if (auto* move = GetComponent<EntityMoveToDirect>()) move->Pause();
}

void ActorEntity::RestartMove() {
  moveTo_->RestartMove();
  if (auto* move = GetComponent<EntityMoveToDirect>()) move->Restart();
}

void ActorEntity::ResetRotation() {
  moveTo_->ResetRotation();
}

// --- Turning

bool ActorEntity::IsRotateSmoothing() const {
  return rotateSmooth_ && turn_ && turn_->IsBegin();
}

Quat ActorEntity::RealRotation() const {
  return IsRotateSmoothing() ? turn_->Target() : Rotation();
}

void ActorEntity::StartSmoothRotation(Quat target, float rotationSpeed) {
  if (!turn_) turn_ = &AddComponent<EntityRotation>();
  turn_->IsRotationSpeedUniform(isRotationSpeedUniform_);
  turn_->StartRotation(target, rotationSpeed < 0 ? RotationSpeed() : rotationSpeed);
}

void ActorEntity::InterruptRotation(Quat target) {
  if (turn_) turn_->InterruptRotation();
  Rotation(target);
}

void ActorEntity::AbortSmoothRotation() {
  if (turn_) turn_->Abort();
}

void ActorEntity::FaceTo(const IEntity& target) {
  const Vec3 way = target.Position() - Position();
  InterruptRotation(LookRotation({way.x, 0, way.z}));
}

}  // namespace velmora
