#include "action/effects/scene_effects.h"

#include "action/acts/entity_act.h"
#include "base/describe.h"
#include "host/motion/animation.h"
#include "scene/entity/entity.h"
#include "scene/level/game_scene.h"

namespace velmora::Engine::Implement {

// --- Where it happens

void ActSceneEffect::OnTrigger() {
  EffectAct::OnTrigger();
  const Implement::EntityAct& act = *EntityAct();
  GameScene& scene = *Entity()->Scene();
  const Quat rotation = EntityRotation();
  Vec3 place = IsTargetPosition ? act.TargetPos() : Entity()->Position();
  place.y = act.UseStraightY() ? act.StraightY() : scene.GetHeight(place.x, place.z, place.y);
  const Ref<velmora::Entity> effect =
      scene
          .AddEffect(GetEffectNameByQuality(), place + (OffsetFollow ? rotation * Offset : Offset),
                     RotFollow ? rotation * Euler(Rot) : Euler(Rot), 1, MaxTime > 0 ? MaxTime : -1)
          .As<velmora::Entity>();
  effect->Scale(Scale);
  if (!EffectAnim.empty()) {
    effect->OnLoadResource([effect, name = EffectAnim] {
      if (const Ref<host::Animation> animation = effect->Animation()) animation->Play(name);
    });
  }
  Show(effect);
}

void ActSceneEffect::EnableAnimation(bool on) {
  for (const Ref<velmora::Entity>& effect : mEffect) {
    const Ref<host::Animation> animation = effect ? effect->Animation() : nullptr;
    if (animation && !EffectAnim.empty()) animation->Enabled(on);
  }
}

void ActSceneEffect::Pause() {
  EffectAct::Pause();
  EnableAnimation(false);
}

void ActSceneEffect::Restart() {
  EffectAct::Restart();
  EnableAnimation(true);
}

void ActSceneEffect::OnDestroy() {
  Restart();                         // the act may end during a pause
  if (MaxTime > 0) mEffect.clear();  // it has a life of its own
  EffectAct::OnDestroy();
}

void ActSceneEffect::Describe() {
  velmora::Describe<ActSceneEffect>("Engine.Implement.ActSceneEffect")
      .Base<EffectAct>()
      .Note(ActTypeNameAttribute(Engine::ActType::SceneEffect))
      .Field("Offset", &ActSceneEffect::Offset)
      .Field("Rot", &ActSceneEffect::Rot)
      .Field("OffsetFollow", &ActSceneEffect::OffsetFollow)
      .Field("RotFollow", &ActSceneEffect::RotFollow)
      .Field("Scale", &ActSceneEffect::Scale)
      .Field("EffectAnim", &ActSceneEffect::EffectAnim)
      .Field("IsTargetPosition", &ActSceneEffect::IsTargetPosition);
}

// --- Where it began

void ActActivePosSceneEffect::Start() {
  ActComponent::Start();
  const Quat rotation = Entity()->Rotation();
  position_ = Entity()->Position();
  position_.y = Entity()->Scene()->GetHeight(position_.x, position_.z, position_.y);
  position_ += OffsetFollow ? rotation * Offset : Offset;
  rotation_ = RotFollow ? rotation * Euler(Rot) : Euler(Rot);
}

void ActActivePosSceneEffect::OnTrigger() {
  Enable(false);
  constexpr float longest = 30;  // seconds: the effect plays out, and nobody else ends it
  const Ref<IEntity> effect = Entity()->Scene()->AddEffect(EffectName, position_, rotation_, 1, longest);
  effect->Priority(LoadPriority::PostLoad);
  effect->Load();
}

void ActActivePosSceneEffect::GetResAsset(std::set<std::string>& names) {
  if (!EffectName.empty()) names.insert(EffectName);
}

void ActActivePosSceneEffect::Describe() {
  using Act = ActActivePosSceneEffect;
  velmora::Describe<Act>("Engine.Implement.ActActivePosSceneEffect")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::ActivePosSceneEffect))
      .Field("EffectName", &Act::EffectName)
      .Field("Offset", &Act::Offset)
      .Field("OffsetFollow", &Act::OffsetFollow)
      .Field("Rot", &Act::Rot)
      .Field("RotFollow", &Act::RotFollow);
}

}  // namespace velmora::Engine::Implement
