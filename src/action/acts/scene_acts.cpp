#include "action/acts/scene_acts.h"

#include <algorithm>

#include "action/acts/engine_delegate.h"
#include "action/camera/i_camera.h"
#include "base/describe.h"
#include "host/app/time.h"
#include "host/draw/material.h"
#include "render/layer_def.h"
#include "scene/entity/entity.h"
#include "scene/root.h"

namespace velmora::Engine::Implement {

// --- Hidden

void ActHideScene::OnTrigger() {
  elapsedTime_ = 0;
  if (const Ref<host::Camera> camera = Root::Camera()->Camera()) {
    hidden_.Set(*camera, 1 << LayerDef::SceneObj | 1 << LayerDef::SceneEffect);
  }
  EngineDelegate::OnActEvent(Entity(), "ActHideScene", "1", true);
}

void ActHideScene::Update() {
  elapsedTime_ += host::Time().Delta();
  if (MaxTime > 0 && elapsedTime_ >= MaxTime) LifeOver(true);
}

void ActHideScene::OnDestroy() {
  ActComponent::OnDestroy();
  hidden_.End();
}

void ActHideScene::TellEnd() {
  EngineDelegate::OnActEvent(Entity(), "ActHideScene", "0", false);
}

void ActHideScene::Describe() {
  velmora::Describe<ActHideScene>("Engine.Implement.ActHideScene")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::HideScene))
      .Field("MaxTime", &ActHideScene::MaxTime);
}

// --- Dark

void ActDarkScene::OnTrigger() {
  if (SelfActive && !IsHeros()) return Enable(false);
  elapsedTime_ = 0;
  lightFaceEffect_ = Root::Camera()->GetLightFaceEffect();
  EngineDelegate::OnActEvent(Entity(), "ActDarkScene", "1", true);
}

void ActDarkScene::Update() {
  elapsedTime_ += host::Time().Delta();
  if (MaxTime > 0 && elapsedTime_ >= MaxTime) return LifeOver(true);
  if (!lightFaceEffect_) return;
  const float part = ChangeTime > 0 ? std::min(LocalTime() / ChangeTime, 1.f) : 1;
  sceneLight_.Set(*lightFaceEffect_, LightFaceScale * part);
  roleLight_.Set(*lightFaceEffect_, RoleLightAdjust * part);
}

void ActDarkScene::OnDestroy() {
  const bool isDark = hasTriggered && Enable();  // the base switches it off
  ActComponent::OnDestroy();
  if (!isDark) return;
  sceneLight_.End();
  roleLight_.End();
  EngineDelegate::OnActEvent(Entity(), "ActDarkScene", "0", false);
}

void ActDarkScene::Describe() {
  velmora::Describe<ActDarkScene>("Engine.Implement.ActDarkScene")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::SceneDark))
      .Field("ChangeTime", &ActDarkScene::ChangeTime)
      .Field("MaxTime", &ActDarkScene::MaxTime)
      .Field("LightFaceScale", &ActDarkScene::LightFaceScale)
      .Field("RoleLightAdjust", &ActDarkScene::RoleLightAdjust)
      .Field("SelfActive", &ActDarkScene::SelfActive);
}

// --- Weather

float ActChangeWeather::Light::Get(const GameScene&) {
  return host::ShaderGlobals().Float("light");
}

void ActChangeWeather::Light::Set(GameScene&, float value) {
  host::ShaderGlobals().Set("light", value);
}

void ActChangeWeather::OnTrigger() {
  elapsedTime_ = 0;
  originalLight_ = Root::Scene()->LightBrightness();
}

void ActChangeWeather::Update() {
  elapsedTime_ += host::Time().Delta();
  if (MaxTime > 0 && elapsedTime_ >= MaxTime) return LifeOver(true);
  const float part = ChangeTime > 0 ? elapsedTime_ / ChangeTime : 1;
  GameScene& scene = *Root::SceneImp();
  if (originalLight_ != ChangeLightBrightness) light_.Set(scene, Lerp(originalLight_, ChangeLightBrightness, part));
  if (part <= 1) return;
  lightning_.Set(scene, EnableLighting);
  rain_.Set(scene, EnableRain);
}

void ActChangeWeather::OnDestroy() {
  ActComponent::OnDestroy();
  light_.End();
  lightning_.End();
  rain_.End();
}

void ActChangeWeather::Describe() {
  velmora::Describe<ActChangeWeather>("Engine.Implement.ActChangeWeather")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::ChangeWeather))
      .Field("ChangeTime", &ActChangeWeather::ChangeTime)
      .Field("MaxTime", &ActChangeWeather::MaxTime)
      .Field("ChangeLightBrightness", &ActChangeWeather::ChangeLightBrightness)
      .Field("EnableRain", &ActChangeWeather::EnableRain)
      .Field("EnableLighting", &ActChangeWeather::EnableLighting);
}

}  // namespace velmora::Engine::Implement
