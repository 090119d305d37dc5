#include "action/effects/flying_effects.h"

#include "action/acts/entity_act.h"
#include "action/effects/entity_effect_move.h"
#include "base/describe.h"
#include "host/app/dice.h"
#include "host/app/log.h"
#include "scene/entity/entity.h"
#include "scene/level/game_scene.h"

namespace velmora::Engine::Implement {

// --- In common

EntityEffectMove& FlyingEffectAct::AddFlight(velmora::Entity& owner, Vec3 start, Vec3 end) {
  auto& flight = owner.AddComponent<EntityEffectMove>();
  flight.EffectName = EffectName;
  flight.StartPos = start;
  flight.EndPos = end;
  flight.MaxTime = Time;
  effects_.push_back(&flight);
  return flight;
}

void FlyingEffectAct::Pause() {
  for (const auto& flight : effects_) {
    if (flight) flight->Pause();
  }
}

void FlyingEffectAct::Restart() {
  for (const auto& flight : effects_) {
    if (flight) flight->Restart();
  }
}

void FlyingEffectAct::OnDestroy() {
  ActComponent::OnDestroy();
  for (const auto& flight : std::exchange(effects_, {})) {
    if (flight) flight->OnDestroy();
  }
}

void FlyingEffectAct::GetResAsset(std::set<std::string>& names) {
  if (!EffectName.empty()) names.insert(EffectName);
}

// --- From the entity

void SentEffectAct::Send(Vec3 start, Vec3 end, float distance, float horizontalRatio) {
  EntityEffectMove& flight = AddFlight(*Entity(), start, end);
  if (FlyBySpeed && Speed > 0) flight.MaxTime = distance / Speed;
  flight.DestructionDelay = DestructionDelay;
  flight.HeightRatio = HeightRatio;
  flight.HorizontalRatio = horizontalRatio;
  flight.StartMove(EntityAct()->ActSpeed);
}

void SentEffectAct::MissSender() const {
  host::LogError(Entity()->Name() + " GetBindPoint failed " + SenderAttachNode);
}

void ActEffectToPos::OnTrigger() {
  Enable(false);
  const Ref<host::Node> sender = Entity()->GetBindPoint(SenderAttachNode);
  if (!sender) MissSender();
  const Vec3 start = sender ? sender->Position() : Entity()->Position();
  Vec3 end = EntityAct()->TargetPos();
  if (KeepHeight) end.y = start.y;
  Send(start, end, glm::distance(start, end));
}

void ActEffectToPos::Describe() {
  velmora::Describe<ActEffectToPos>("Engine.Implement.ActEffectToPos")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::EffectToPos))
      .Field("EffectName", &ActEffectToPos::EffectName)
      .Field("SenderAttachNode", &ActEffectToPos::SenderAttachNode)
      .Field("Time", &ActEffectToPos::Time)
      .Field("FlyBySpeed", &ActEffectToPos::FlyBySpeed)
      .Field("Speed", &ActEffectToPos::Speed)
      .Field("DestructionDelay", &ActEffectToPos::DestructionDelay)
      .Field("KeepHeight", &ActEffectToPos::KeepHeight)
      .Field("HeightRatio", &ActEffectToPos::HeightRatio);
}

void ActEffectToTarget::OnTrigger() {
  Enable(false);
  const auto targets = EntityAct()->TargetList();
  if (targets.empty()) return;
  const Vec3 start = SenderPlace();
  for (const Ref<velmora::Entity>& target : targets) {
    if (target->ResStatus() != ResStatus::OK) return;
    const Ref<host::Node> bindPoint = target->GetBindPoint(TargetAttachNode);
    Send(start, bindPoint ? bindPoint->Position() : target->Position(),
         glm::distance(target->Position(), Entity()->Position()), HorizontalRatio);
  }
}

Vec3 ActEffectToTarget::SenderPlace() const {
  const Ref<host::Node> sender = Entity()->GetBindPoint(SenderAttachNode);
  // The offsets in the texts are made for this: the bind point's own place, taken as one in the entity's space.
  if (sender) return Entity()->GameObject()->PointToWorld(sender->LocalPosition() + SendLocalOffset);
  MissSender();
  return Entity()->Position();
}

void ActEffectToTarget::Describe() {
  using Act = ActEffectToTarget;
  velmora::Describe<Act>("Engine.Implement.ActEffectToTarget")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::EffectToTarget))
      .Field("EffectName", &Act::EffectName)
      .Field("SenderAttachNode", &Act::SenderAttachNode)
      .Field("SendLocalOffset", &Act::SendLocalOffset)
      .Field("mSendLocalOffset", &Act::SendLocalOffset)
      .Field("TargetAttachNode", &Act::TargetAttachNode)
      .Field("Time", &Act::Time)
      .Field("Speed", &Act::Speed)
      .Field("DestructionDelay", &Act::DestructionDelay)
      .Field("FlyBySpeed", &Act::FlyBySpeed)
      .Field("HeightRatio", &Act::HeightRatio)
      .Field("HorizontalRatio", &Act::HorizontalRatio);
}

// --- From around the target

void ActEffectRandomDirToTarget::PreLoad() {
  WarmAsset(EffectName, LoadPriority::Default);
}

void ActEffectRandomDirToTarget::OnTrigger() {
  Enable(false);
  constexpr float distance = 5;
  for (const Ref<velmora::Entity>& target : EntityAct()->TargetList()) {
    const Ref<host::Node> bindPoint = target->GetBindPoint(TargetAttachNode);
    if (!bindPoint) continue;
    Vec3 direction;
    direction.x = static_cast<float>(host::Random().Below(-100, 100));
    direction.z = static_cast<float>(host::Random().Below(-100, 100));
    if (direction == Vec3()) direction.x = 1;
    const Vec3 end = bindPoint->Position();
    AddFlight(*target, end + Normalized(direction) * distance, end).StartMove(EntityAct()->ActSpeed);
  }
}

void ActEffectRandomDirToTarget::Describe() {
  using Act = ActEffectRandomDirToTarget;
  velmora::Describe<Act>("Engine.Implement.ActEffectRandomDirToTarget")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::EffectRandomToTarget))
      .Field("EffectName", &Act::EffectName)
      .Field("TargetAttachNode", &Act::TargetAttachNode)
      .Field("Time", &Act::Time);
}

// --- Thrown

void ActParaCurve::OnTrigger() {
  startPos_ = Entity()->Position() + Vec3(0, Entity()->Bound().size.y, 0);
  effect_ = Entity()->Scene()->AddEntity(EffectName).As<velmora::Entity>();
  effect_->Position(startPos_);
  effect_->Load();
}

void ActParaCurve::Update() {
  if (!effect_) return;
  const float part = FlyTime > 0 ? (LocalTime() - TriggerTime) / FlyTime : 1;
  if (part >= 1) return effect_->Destroy();  // the component goes on: its end would end the play's `UseStraightY`
  const Vec3 way = Pos - startPos_;          // it begins level, and falls or rises ever faster
  effect_->Position(startPos_ + Vec3(way.x * part, way.y * part * part, way.z * part));
}

void ActParaCurve::OnDestroy() {
  ActComponent::OnDestroy();
  if (effect_) effect_->Destroy();
}

void ActParaCurve::Describe() {
  velmora::Describe<ActParaCurve>("Engine.Implement.ActParaCurve")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::ParaCurve))
      .Field("EffectName", &ActParaCurve::EffectName)
      .Field("FlyTime", &ActParaCurve::FlyTime)
      .Field("Pos", &ActParaCurve::Pos);
}

}  // namespace velmora::Engine::Implement
