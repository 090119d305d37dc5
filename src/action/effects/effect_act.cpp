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

void EffectAct::Show(const Ref<IEntity>& effect) {
  mEffect.push_back(effect.As<velmora::Entity>());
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
  for (const Ref<velmora::Entity>& effect : mEffect) {
    if (effect) effect->Scale(UpdateScaler(time));
  }
}

Vec3 EffectAct::UpdateScaler(float t) const {
  return ScaleDuration <= 0 ? DstScale : Lerp(SrcScale, DstScale, t / ScaleDuration);
}

void EffectAct::Pause() {
  for (const Ref<velmora::Entity>& effect : mEffect) {
    if (effect) effect->Pause();
  }
}

void EffectAct::Restart() {
  for (const Ref<velmora::Entity>& effect : mEffect) {
    if (effect) effect->Restart();
  }
  if (!LifeOver()) Enable(true);  // also before its time: its clock runs from here
}

void EffectAct::OnDestroy() {
  ActComponent::OnDestroy();
  for (const Ref<velmora::Entity>& effect : std::exchange(mEffect, {})) {
    if (effect) effect->Destroy();
  }
}

Quat EffectAct::EntityRotation() const {
  return Actor() ? Actor()->RealRotation() : Entity()->Rotation();
}

std::string EffectAct::GetEffectNameByQuality() {
  const bool isLow = Root::QualityMgr().EffectQuality() == QualityType::Low || EntityAct()->ForceLowQuality();
  if (!isLow) return EffectName;
  if (!std::exchange(knowsLowEffect_, true)) {
    const std::filesystem::path full(EffectName);
    const std::string low = full.stem().string() + "_low" + full.extension().string();
    if (!RootCore::ResMgr()->GetBundleName(low).empty()) lowEffectName_ = low;
  }
  return lowEffectName_.empty() ? EffectName : lowEffectName_;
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
