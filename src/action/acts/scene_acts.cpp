#include "action/acts/scene_acts.h"

#include <algorithm>
#include <utility>

#include "action/acts/engine_delegate.h"
#include "action/camera/i_camera.h"
#include "base/describe.h"
#include "host/app/time.h"
#include "host/draw/material.h"
#include "render/light/light_face_effect.h"
#include "scene/entity/entity.h"
#include "scene/level/game_scene.h"
#include "scene/root.h"

namespace velmora::Engine::Implement {

// --- Hidden

void ActHideScene::OnTrigger() {
  time = 0;
  Root::Camera()->HideScene(true);
  EngineDelegate::OnActEvent(Entity(), "ActHideScene", "1", true);
}

void ActHideScene::Update() {
  time += host::Time().Delta();
  if (MaxTime > 0 && time >= MaxTime) LifeOver(true);
}

void ActHideScene::OnDestroy() {
  const bool isHidden = hasTriggered;
  ActComponent::OnDestroy();
  if (!isHidden) return;
  if (ICamera* camera = Root::Camera()) camera->HideScene(false);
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
  if (lightfaceEffect) {
    oldLightFaceScaleValue = lightfaceEffect->lightFaceScale;
    oldRoleLightAdjust = lightfaceEffect->roleLightAdjust;
  }
  EngineDelegate::OnActEvent(Entity(), "ActDarkScene", "1", true);
}

void ActDarkScene::Update() {
  time += host::Time().Delta();
  if (MaxTime > 0 && time >= MaxTime) return LifeOver(true);
  if (!lightfaceEffect) return;
  const float part = ChangeTime > 0 ? std::min(LocalTime() / ChangeTime, 1.f) : 1;
  if (LightFaceScale != 0) lightfaceEffect->lightFaceScale = oldLightFaceScaleValue + LightFaceScale * part;
  if (RoleLightAdjust != 0) lightfaceEffect->roleLightAdjust = oldRoleLightAdjust + RoleLightAdjust * part;
}

void ActDarkScene::OnDestroy() {
  const bool isDark = hasTriggered && Enable();
  ActComponent::OnDestroy();
  if (!isDark) return;
  if (lightfaceEffect) {
    lightfaceEffect->lightFaceScale = oldLightFaceScaleValue;
    lightfaceEffect->roleLightAdjust = oldRoleLightAdjust;
  }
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

void ActChangeWeather::OnTrigger() {
  time = 0;
  const IGameScene& scene = *Root::Scene();
  oriLight = scene.LightBrightness();
  oriRain = scene.RainEnabled();
  oriLightning = scene.FlashEnabled();
}

void ActChangeWeather::Update() {
  time += host::Time().Delta();
  if (MaxTime > 0 && time >= MaxTime) return LifeOver(true);
  const float part = ChangeTime > 0 ? time / ChangeTime : 1;
  if (oriLight != ChangeLightBrightness) {
    host::ShaderGlobals().Set("light", Lerp(oriLight, ChangeLightBrightness, part));
  }
  if (part <= 1) return;
  if (oriLightning != EnableLighting && !std::exchange(lightningChanged, true)) {
    Root::Scene()->FlashEnabled(EnableLighting);
  }
  if (oriRain != EnableRain && !std::exchange(rainChanged, true)) Root::Scene()->RainEnabled(EnableRain);
}

void ActChangeWeather::OnDestroy() {
  const bool isChanged = hasTriggered;
  ActComponent::OnDestroy();
  if (isChanged && oriLight != ChangeLightBrightness) host::ShaderGlobals().Set("light", oriLight);
  IGameScene* scene = Root::Scene();
  if (std::exchange(lightningChanged, false) && scene) scene->FlashEnabled(oriLightning);
  if (std::exchange(rainChanged, false) && scene) scene->RainEnabled(oriRain);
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
