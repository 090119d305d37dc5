#include "action/effects/material_effects.h"

#include <utility>

#include "action/acts/entity_act.h"
#include "base/describe.h"
#include "host/app/time.h"
#include "render/effect/ghost.h"
#include "render/effect/link_effect.h"
#include "scene/entity/entity.h"

namespace velmora::Engine::Implement {

// --- In common

void MaterialEffectAct::PreLoad() {
  if (!loan.Asset() && !loan.IsOnItsWay()) loan.Request(EffectName);
}

Ref<host::Material> MaterialEffectAct::Material() const {
  return loan.Asset().As<host::Material>();
}

void MaterialEffectAct::OnDestroy() {
  ActComponent::OnDestroy();
  loan.GiveBack();
}

void MaterialEffectAct::GetResAsset(std::set<std::string>& names) {
  if (!EffectName.empty()) names.insert(EffectName);
}

// --- Ribbons

void ActLinkEffectToTarget::OnTrigger() {
  PreLoad();
  const Ref<host::Node> sender = Entity()->GetBindPoint(SenderAttachNode);
  if (!sender) return;
  for (const Ref<velmora::Entity>& target : EntityAct()->TargetList()) {
    const Ref<host::Node> end = target->GetBindPoint(TargetAttachNode);
    if (!end) continue;
    const Ref<LinkEffect> link = Entity()->AddEngineComponent<LinkEffect>();
    link->startGo = sender;
    link->endGo = end;
    link->m_fScrollSpeedX = ScrollSpeedX;
    link->m_fScrollSpeedY = ScrollSpeedY;
    link->m_fTilingX = TilingX;
    link->m_fTilingY = TilingY;
    link->m_fOffsetX = OffsetX;
    link->m_fOffsetY = OffsetY;
    link->width = Width;
    effects_.push_back(link);
  }
}

void ActLinkEffectToTarget::Update() {
  if (loan.IsOnItsWay()) return;
  Enable(false);
  for (const Ref<LinkEffect>& link : effects_) {
    if (link) link->material = Material();
  }
}

void ActLinkEffectToTarget::OnDestroy() {
  MaterialEffectAct::OnDestroy();
  for (const Ref<LinkEffect>& link : std::exchange(effects_, {})) host::Destroy(link);
}

void ActLinkEffectToTarget::Describe() {
  using Act = ActLinkEffectToTarget;
  velmora::Describe<Act>("Engine.Implement.ActLinkEffectToTarget")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::LinkEffect))
      .Field("EffectName", &Act::EffectName)
      .Field("SenderAttachNode", &Act::SenderAttachNode)
      .Field("TargetAttachNode", &Act::TargetAttachNode)
      .Field("ScrollSpeedX", &Act::ScrollSpeedX)
      .Field("ScrollSpeedY", &Act::ScrollSpeedY)
      .Field("TilingX", &Act::TilingX)
      .Field("TilingY", &Act::TilingY)
      .Field("OffsetX", &Act::OffsetX)
      .Field("OffsetY", &Act::OffsetY)
      .Field("Width", &Act::Width)
      .Field("width", &Act::Width);
}

// --- Images

void ActMotionShadow::OnTrigger() {
  PreLoad();
  elapsedTime_ = 0;
  effect_ = Entity()->AddEngineComponent<Ghost>();
  for (const Ref<host::Renderer>& renderer : Entity()->Renderers()) {
    if (const Ref<host::SkinnedRenderer> skin = renderer.As<host::SkinnedRenderer>()) effect_->mRenders.push_back(skin);
  }
  effect_->mClearTime = ClearTime;
  effect_->mTimeLong = TimeLong;
  effect_->mTimeInterval = TimeInterval;
}

void ActMotionShadow::Update() {
  elapsedTime_ += host::Time().Delta();
  if (effect_ && !loan.IsOnItsWay() && !std::exchange(triggered_, true)) {
    effect_->mMaterial = Material();
    if (effect_->mMaterial) effect_->Active();
  }
  if (MaxTime > 0 && elapsedTime_ >= MaxTime) LifeOver(true);
}

void ActMotionShadow::OnDestroy() {
  MaterialEffectAct::OnDestroy();
  triggered_ = false;
  host::Destroy(std::exchange(effect_, {}));
}

void ActMotionShadow::Describe() {
  using Act = ActMotionShadow;
  velmora::Describe<Act>("Engine.Implement.ActMotionShadow")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::MotionShadow))
      .Field("EffectName", &Act::EffectName)
      .Field("ClearTime", &Act::ClearTime)
      .Field("TimeLong", &Act::TimeLong)
      .Field("TimeInterval", &Act::TimeInterval)
      .Field("MaxTime", &Act::MaxTime);
}

}  // namespace velmora::Engine::Implement
