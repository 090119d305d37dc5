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
  before.Change(0, {});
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
  if (camera && !Before<Hidden>::IsNoted(0)) camera->HideScene(false);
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

void ActDarkScene::Darken(float part) {
  if (!lightfaceEffect) return;
  const auto add = [this](auto& mine, float change, float& value) {
    mine.Set(lightfaceEffect->Id(), change, value, [&value](float sum) { return value = sum; });
  };
  add(scale, LightFaceScale * part, lightfaceEffect->lightFaceScale);
  add(role, RoleLightAdjust * part, lightfaceEffect->roleLightAdjust);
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
  rainChanged = lightningChanged = false;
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
    light.Note(0, oriLight);
    host::ShaderGlobals().Set("light", Lerp(oriLight, ChangeLightBrightness, part));
  }
  if (part <= 1) return;
  if (oriLightning != EnableLighting && !std::exchange(lightningChanged, true)) {
    lightning.Note(0, oriLightning);
    Root::Scene()->FlashEnabled(EnableLighting);
  }
  if (oriRain != EnableRain && !std::exchange(rainChanged, true)) {
    rain.Note(0, oriRain);
    Root::Scene()->RainEnabled(EnableRain);
  }
}

void ActChangeWeather::OnDestroy() {
  ActComponent::OnDestroy();
  const auto putBack = [](auto& before, auto put) {
    const auto found = before.GiveBack();
    if (found && !before.IsNoted(0)) put(*found);
  };
  putBack(light, [](float value) { host::ShaderGlobals().Set("light", value); });
  IGameScene* scene = Root::Scene();
  if (!scene) return;
  putBack(lightning, [scene](bool value) { scene->FlashEnabled(value); });
  putBack(rain, [scene](bool value) { scene->RainEnabled(value); });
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
