#include "action/acts/motion_acts.h"

#include "action/acts/entity_act.h"
#include "base/describe.h"
#include "host/app/time.h"
#include "scene/actor/actor_entity.h"
#include "scene/movement/entity_move_to_direct.h"
#include "scene/movement/entity_shake.h"

namespace velmora::Engine::Implement {

// --- Shakes

void ActActorShake::OnTrigger() {
  shake_ = &Entity()->AddComponent<EntityShake>();
  shake_->Force = Force;
  shake_->Spring = Spring;
  shake_->Attenuation = Attenuation;
  shake_->ExistTime = LifeTime;
  shake_->GravityMode = GravityMode;
  shake_->InitialSpeed = InitialSpeed;
  shake_->Gravity = Gravity;
  shake_->StartShake();
}

void ActActorShake::Pause() {
  if (shake_) shake_->Pause();
}

void ActActorShake::Restart() {
  if (shake_) shake_->Restart();
}

void ActActorShake::OnDestroy() {
  ActComponent::OnDestroy();
  if (!shake_) return;
  shake_->OnDestroy();  // at once: from here on others may have placed the entity anew
  shake_->Owner()->DelComponent(*shake_);
}

void ActActorShake::Describe() {
  velmora::Describe<ActActorShake>("Engine.Implement.ActActorShake")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::ActorShake))
      .Field("Force", &ActActorShake::Force)
      .Field("Spring", &ActActorShake::Spring)
      .Field("Attenuation", &ActActorShake::Attenuation)
      .Field("LifeTime", &ActActorShake::LifeTime)
      .Field("InitialSpeed", &ActActorShake::InitialSpeed)
      .Field("Gravity", &ActActorShake::Gravity)
      .Field("GravityMode", &ActActorShake::GravityMode);
}

// --- Sizes

void ActActorScale::OnTrigger() {
  elapsedTime_ = 0;
  size_.Set(*Entity(), MbNeedUpdateScale ? SrcScale : Scale);
}

void ActActorScale::Update() {
  if (!MbNeedUpdateScale) return;
  elapsedTime_ += host::Time().Delta();
  size_.Set(*Entity(), ScaleDuration <= 0 ? DstScale : Lerp(SrcScale, DstScale, elapsedTime_ / ScaleDuration));
  if (elapsedTime_ >= ScaleDuration) Enable(false);
}

void ActActorScale::OnDestroy() {
  ActComponent::OnDestroy();
  Actor() && !MbNeedUpdateScale ? size_.End() : size_.Keep();
}

void ActActorScale::Describe() {
  velmora::Describe<ActActorScale>("Engine.Implement.ActActorScale")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::ActorScale))
      .Field("Scale", &ActActorScale::Scale)
      .Field("MbNeedUpdateScale", &ActActorScale::MbNeedUpdateScale)
      .Field("SrcScale", &ActActorScale::SrcScale)
      .Field("DstScale", &ActActorScale::DstScale)
      .Field("ScaleDuration", &ActActorScale::ScaleDuration);
}

// --- Turns

void ActTurnDegree::OnTrigger() {
  Enable(false);
  Entity()->Rotation(Entity()->Rotation() * Euler({0, Degree, 0}));
}

void ActTurnDegree::Describe() {
  velmora::Describe<ActTurnDegree>("Engine.Implement.ActTurnDegree")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::TurnDegree))
      .Field("Degree", &ActTurnDegree::Degree);
}

void ActTurnToTarget::OnTrigger() {
  Enable(Continuous);
  const auto targets = EntityAct()->TargetList();
  const Vec3 goal = targets.empty() ? EntityAct()->TargetPos() : targets.front()->Position();
  if (targets.empty() && goal == Vec3()) return;
  Vec3 way = goal - Entity()->Position();
  way.y = 0;
  if (glm::length(way) <= 0.01f) return;

  ActorEntity* actor = Actor();
  if (!actor) {
    Entity()->Orientation(Normalized(way));
  } else if (actor->RotateSmooth() && TotalTime > 0) {
    actor->StartSmoothRotation(LookRotation(way), TotalTime);
  } else {
    actor->InterruptRotation(LookRotation(way));
  }
}

void ActTurnToTarget::Describe() {
  velmora::Describe<ActTurnToTarget>("Engine.Implement.ActTurnToTarget")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::TurnToTarget))
      .Field("TotalTime", &ActTurnToTarget::TotalTime)
      .Field("Continuous", &ActTurnToTarget::Continuous);
}

// --- Moved targets

void ActMoveTargetToPos::OnTrigger() {
  Enable(false);
  const auto targets = EntityAct()->TargetList();
  if (targets.empty() || EntityAct()->TargetPos() == Vec3()) return;
  move_ = &targets.front()->AddComponent<EntityMoveToDirect>();
  move_->MaxTime(MoveTime);
  move_->StartPos(targets.front()->Position());
  move_->EndPos(EntityAct()->TargetPos());
}

void ActMoveTargetToPos::Pause() {
  if (move_) move_->Pause();
}

void ActMoveTargetToPos::Restart() {
  if (move_) move_->Restart();
}

void ActMoveTargetToPos::OnDestroy() {
  ActComponent::OnDestroy();
  if (move_) move_->StopMove();
  move_ = nullptr;
}

void ActMoveTargetToPos::Describe() {
  velmora::Describe<ActMoveTargetToPos>("Engine.Implement.ActMoveTargetToPos")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::MoveTargetToPos))
      .Field("MoveTime", &ActMoveTargetToPos::MoveTime);
}

}  // namespace velmora::Engine::Implement
