#include "action/effects/actor_effects.h"

#include "action/acts/entity_act.h"
#include "action/effects/effect_fit.h"
#include "base/describe.h"
#include "host/app/log.h"
#include "host/draw/camera.h"
#include "scene/actor/actor_entity.h"
#include "scene/level/game_scene.h"

namespace velmora::Engine::Implement {

void ActActorEffect::PreLoad() {
  WarmAsset(GetEffectNameByQuality(), LoadPriority::PostLoad);
}

void ActActorEffect::OnTrigger() {
  if (SelfActive && !IsHeros()) return Enable(false);
  EffectAct::OnTrigger();
  if (!IsTargetActor) {
    ShowOn(*Entity());
    return;
  }
  const auto targets = EntityAct()->TargetList();
  const bool mayStandOnGround = PlayWhenNoTarget && !AttachToActor && !IsHitEffect;
  if (targets.empty() && mayStandOnGround && !BossEffect) PlayOnGround();
  for (const Ref<velmora::Entity>& target : targets) {
    if (BossEffect && !target->IsBoss()) continue;
    if (ShowOn(*target)) continue;
    if (mayStandOnGround) PlayOnGround();
    if (AttachToActor && NeedsAllTargets()) return;
  }
}

void ActActorEffect::OnDestroy() {
  EffectAct::OnDestroy();
  placedAt_ = nullptr;
}

bool ActActorEffect::ShowOn(velmora::Entity& carrier) {
  const Ref<host::Node> bindPoint = carrier.GetBindPoint(BindPoint);
  if (!bindPoint) return false;
  const std::optional<Vec3> facing = Facing(*bindPoint);
  const std::string name = GetEffectNameByQuality();
  Ref<IEntity> effect;
  float size = 1;
  if (AttachToActor) {
    auto* actor = dynamic_cast<ActorEntity*>(&carrier);
    if (!actor) {
      host::LogError("No actor: " + carrier.Name() + " cannot carry " + name);
      return false;
    }
    effect = actor->AddEffect(name, BindPoint);
    if (IsTargetActor) size = Entity()->EffectScaler() * Entity()->Scale().x;
  } else {
    const std::optional<Vec3> place = PlaceAt(*bindPoint);
    if (!place) return true;
    effect = carrier.Scene()->AddEffect(name, *place, bindPoint->Rotation());
    if (!IgnoreLocalScale && !BossEffect) size = carrier.EffectScaler() * bindPoint->Scale().x * carrier.Scale().x;
  }
  if (size != 1 || facing) {
    auto& fit = effect.As<velmora::Entity>()->AddComponent<EffectFit>();
    fit.Size = size;
    fit.Facing = facing;
  }
  Show(effect);
  if (!AttachToActor) placedAt_ = bindPoint;
  effect->SetSpeed(EntityAct()->ActSpeed);
  return true;
}

std::optional<Vec3> ActActorEffect::Facing(const host::Node&) const {
  return IsHitEffect ? std::optional(-Entity()->Orientation()) : std::nullopt;
}

std::optional<Vec3> ActActorEffect::PlaceAt(const host::Node& bindPoint) const {
  const Ref<host::Camera> camera = host::Camera::Main();
  if (!camera) return {};
  const Vec3 place = bindPoint.Position();
  return place + Offset + bindPoint.Rotation() * LocalOffset +
         Normalized(camera->Self().Position() - place) * EntityAct()->DistanceTowardsCamera();
}

void ActActorEffect::PlayOnGround() {
  const Quat rotation = EntityRotation();
  const Vec3 ahead = Entity()->Position() + rotation * Vec3(0, 0, NoTargetDistance);
  GameScene& scene = *Entity()->Scene();
  const Vec3 place(ahead.x, scene.GetHeight(ahead.x, ahead.z, ahead.y), ahead.z);
  const Ref<IEntity> effect =
      scene.AddEffect(GetEffectNameByQuality(), place + NoTargetOffset, rotation, 1, MaxTime > 0 ? MaxTime : -1);
  effect->Scale(Vec3(Scale));
  Show(effect);
  effect->SetSpeed(EntityAct()->ActSpeed);
}

void ActActorEffect::Follow() {
  if (!KeepPosition || AttachToActor) return;
  const std::optional<Vec3> place = placedAt_ ? PlaceAt(*placedAt_) : std::nullopt;
  if (!place) return;
  EffectAct::Follow();
  for (const Ref<velmora::Entity>& effect : mEffect) {
    if (effect) effect->Position(*place);
  }
}

namespace {

/// What the texts of both kinds know.
template <class Act>
velmora::Describe<Act> DescribePlaced(const char* name, ActType kind) {
  return velmora::Describe<Act>(name)
      .template Base<EffectAct>()
      .Note(ActTypeNameAttribute(kind))
      .Field("BindPoint", &Act::BindPoint)
      .Field("SelfActive", &Act::SelfActive)
      .Field("AttachToActor", &Act::AttachToActor)
      .Field("IgnoreLocalScale", &Act::IgnoreLocalScale)
      .Field("KeepPosition", &Act::KeepPosition)
      .Field("Scale", &Act::Scale)
      .Field("Offset", &Act::Offset)
      .Field("LocalOffset", &Act::LocalOffset)
      .Field("PlayWhenNoTarget", &Act::PlayWhenNoTarget)
      .Field("NoTargetDistance", &Act::NoTargetDistance)
      .Field("NoTargetOffset", &Act::NoTargetOffset);
}

}  // namespace

void ActActorEffect::Describe() {
  DescribePlaced<ActActorEffect>("Engine.Implement.ActActorEffect", Engine::ActType::ActorEffect)
      .Field("IsHitEffect", &ActActorEffect::IsHitEffect)
      .Field("BossEffect", &ActActorEffect::BossEffect)
      .Field("IsTargetActor", &ActActorEffect::IsTargetActor);
}

ActRelativeEffect::ActRelativeEffect() {
  EffectName.clear();
  IsTargetActor = true;
}

std::optional<Vec3> ActRelativeEffect::Facing(const host::Node& bindPoint) const {
  const Vec3 way = bindPoint.Position() - Entity()->Position();
  return Vec3(way.x, 0, way.z);
}

void ActRelativeEffect::Describe() {
  DescribePlaced<ActRelativeEffect>("Engine.Implement.ActRelativeEffect", Engine::ActType::ActorRelativeEffect);
}

}  // namespace velmora::Engine::Implement
