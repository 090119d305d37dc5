#include "action/effects/effect_act.h"

#include <filesystem>
#include <utility>

#include "action/acts/entity_act.h"
#include "base/describe.h"
#include "engine/root/root_core.h"
#include "host/app/time.h"
#include "scene/actor/actor_entity.h"
#include "scene/root.h"

namespace velmora::Engine::Implement {

void EffectAct::Show(const Ref<IEntity>& effect, const Ref<host::Node>& bindPoint) {
  mEffect.push_back({effect.As<velmora::Entity>(), bindPoint});
  effect->Priority(LoadPriority::PostLoad);
  if (ForceRenderAnimation) effect->AniCullingType(0);
  effect->Load();
}

void EffectAct::Update() {
  time += host::Time().Delta();
  Follow();
  if (MaxTime > 0 && time > MaxTime) LifeOver(true);
}

void EffectAct::Follow() {
  if (!MbNeedUpdateScale) return;
  for (const Shown& shown : mEffect) {
    if (shown.effect) shown.effect->Scale(UpdateScaler(time));
  }
}

Vec3 EffectAct::UpdateScaler(float t) const {
  return ScaleDuration <= 0 ? DstScale : Lerp(SrcScale, DstScale, t / ScaleDuration);
}

void EffectAct::Pause() {
  for (const Shown& shown : mEffect) {
    if (shown.effect) shown.effect->Pause();
  }
}

void EffectAct::Restart() {
  for (const Shown& shown : mEffect) {
    if (shown.effect) shown.effect->Restart();
  }
}

void EffectAct::OnDestroy() {
  ActComponent::OnDestroy();
  for (const Shown& shown : std::exchange(mEffect, {})) {
    if (shown.effect) shown.effect->Destroy();
  }
}

Quat EffectAct::EntityRotation() const {
  return Actor() ? Actor()->RealRotation() : Entity()->Rotation();
}

std::string EffectAct::GetEffectNameByQuality() {
  const bool isLow = Root::QualityMgr().EffectQuality() == QualityType::Low || EntityAct()->ForceLowQuality();
  if (!isLow) return EffectName;
  if (!std::exchange(effectLowGot, true)) {
    const std::filesystem::path full(EffectName);
    const std::string low = full.stem().string() + "_low" + full.extension().string();
    if (!RootCore::ResMgr()->GetBundleName(low).empty()) effectLow = low;
  }
  return effectLow.empty() ? EffectName : effectLow;
}

void EffectAct::GetResAsset(std::set<std::string>& names) {
  if (!EffectName.empty()) names.insert(GetEffectNameByQuality());
}

void EffectAct::Describe() {
  velmora::Describe<EffectAct>("Engine.Implement.EffectAct")
      .Base<ActComponent>()
      .Field("EffectName", &EffectAct::EffectName)
      .Field("MaxTime", &EffectAct::MaxTime)
      .Field("MbNeedUpdateScale", &EffectAct::MbNeedUpdateScale)
      .Field("SrcScale", &EffectAct::SrcScale)
      .Field("DstScale", &EffectAct::DstScale)
      .Field("ScaleDuration", &EffectAct::ScaleDuration)
      .Field("ForceRenderAnimation", &EffectAct::ForceRenderAnimation);
}

}  // namespace velmora::Engine::Implement
