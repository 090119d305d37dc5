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
  before.Take(nullptr, {});
  Root::Camera()->HideScene(true);
  EngineDelegate::OnActEvent(Entity(), "ActHideScene", "1", true);
}

void ActHideScene::Update() {
  time += host::Time().Delta();
  if (MaxTime > 0 && time >= MaxTime) LifeOver(true);
}

void ActHideScene::OnDestroy() {
  ActComponent::OnDestroy();
  before.GiveBack();
}

void ActHideScene::TellEnd() {
  ICamera* camera = Root::Camera();
  if (camera && !Before<Hidden>::Of(nullptr)) camera->HideScene(false);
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
  Darken(ChangeTime > 0 ? std::min(LocalTime() / ChangeTime, 1.f) : 1);
}

// Several may darken the scene, and scripts change its light: each adds and takes back only its own part.
void ActDarkScene::Darken(float part) {
  if (!lightfaceEffect) return;
  lightfaceEffect->lightFaceScale += LightFaceScale * part - addedLightFaceScale;
  lightfaceEffect->roleLightAdjust += RoleLightAdjust * part - addedRoleLightAdjust;
  addedLightFaceScale = LightFaceScale * part;
  addedRoleLightAdjust = RoleLightAdjust * part;
}

void ActDarkScene::OnDestroy() {
  const bool isDark = hasTriggered && Enable();  // the base switches it off
  ActComponent::OnDestroy();
  if (!isDark) return;
  Darken(0);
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
  before.Take(nullptr, {scene.LightBrightness(), scene.RainEnabled(), scene.FlashEnabled()});
}

void ActChangeWeather::Update() {
  time += host::Time().Delta();
  if (MaxTime > 0 && time >= MaxTime) return LifeOver(true);
  const float part = ChangeTime > 0 ? time / ChangeTime : 1;
  Weather& now = *Before<Weather>::Of(nullptr);
  if (now.light != ChangeLightBrightness) {
    host::ShaderGlobals().Set("light", Lerp(now.light, ChangeLightBrightness, part));
    now.isLightChanged = true;
  }
  if (part <= 1) return;
  if (now.flashes != EnableLighting && !std::exchange(lightningChanged, true)) {
    Root::Scene()->FlashEnabled(EnableLighting);
  }
  if (now.rains != EnableRain && !std::exchange(rainChanged, true)) Root::Scene()->RainEnabled(EnableRain);
}

void ActChangeWeather::OnDestroy() {
  ActComponent::OnDestroy();
  lightningChanged = rainChanged = false;
  const std::optional<Weather> weather = before.GiveBack();
  if (!weather) return;
  if (weather->isLightChanged) host::ShaderGlobals().Set("light", weather->light);
  if (IGameScene* scene = Root::Scene()) {
    scene->FlashEnabled(weather->flashes);
    scene->RainEnabled(weather->rains);
  }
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
