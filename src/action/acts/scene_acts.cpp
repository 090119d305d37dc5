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
  time = 0;
  if (const Ref<host::Camera> camera = Root::Camera()->Camera()) {
    hidden.Set(*camera, 1 << LayerDef::SceneObj | 1 << LayerDef::SceneEffect);
  }
  EngineDelegate::OnActEvent(Entity(), "ActHideScene", "1", true);
}

void ActHideScene::Update() {
  time += host::Time().Delta();
  if (MaxTime > 0 && time >= MaxTime) LifeOver(true);
}

void ActHideScene::OnDestroy() {
  ActComponent::OnDestroy();
  hidden.End();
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
  time = 0;
  lightfaceEffect = Root::Camera()->GetLightFaceEffect();
  EngineDelegate::OnActEvent(Entity(), "ActDarkScene", "1", true);
}

void ActDarkScene::Update() {
  time += host::Time().Delta();
  if (MaxTime > 0 && time >= MaxTime) return LifeOver(true);
  if (!lightfaceEffect) return;
  const float part = ChangeTime > 0 ? std::min(LocalTime() / ChangeTime, 1.f) : 1;
  scale.Set(*lightfaceEffect, LightFaceScale * part);
  adjust.Set(*lightfaceEffect, RoleLightAdjust * part);
}

void ActDarkScene::OnDestroy() {
  const bool isDark = hasTriggered && Enable();  // the base switches it off
  ActComponent::OnDestroy();
  if (!isDark) return;
  scale.End();
  adjust.End();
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
  time = 0;
  oriLight = Root::Scene()->LightBrightness();
}

void ActChangeWeather::Update() {
  time += host::Time().Delta();
  if (MaxTime > 0 && time >= MaxTime) return LifeOver(true);
  const float part = ChangeTime > 0 ? time / ChangeTime : 1;
  GameScene& scene = *Root::SceneImp();
  if (oriLight != ChangeLightBrightness) light.Set(scene, Lerp(oriLight, ChangeLightBrightness, part));
  if (part <= 1) return;
  lightning.Set(scene, EnableLighting);
  rain.Set(scene, EnableRain);
}

void ActChangeWeather::OnDestroy() {
  ActComponent::OnDestroy();
  light.End();
  lightning.End();
  rain.End();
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
