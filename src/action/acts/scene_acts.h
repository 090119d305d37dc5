#pragma once

#include "action/acts/act_component.h"
#include "base/for_a_while.h"
#include "render/camera_layers.h"
#include "render/light/light_face_effect.h"
#include "scene/level/game_scene.h"

// Acts that change the whole scene for a while. The game hears of the first two as events with their class names, "1"
// when they begin and "0" when they end.
namespace velmora::Engine::Implement {

/// Only actors are seen. The end is told as often as the component hears of it, also when it never was due.
class ActHideScene : public ActComponent {
 public:
  float MaxTime = 0;  // the act's text: seconds; 0: until the end of the act

  Engine::ActType ActType() const override { return Engine::ActType::HideScene; }
  void OnTrigger() override;
  void Update() override;
  void OnDestroy() override;
  static void Describe();

 private:
  void TellEnd() override;

  ForAWhile<CameraLayers> hidden_;
  float elapsedTime_ = 0;
};

/// Changes the light on all characters. The scene's is up to `ActChangeWeather`.
class ActDarkScene : public ActComponent {
 public:
  // The act's text.
  bool SelfActive = true;                         // only when the player's own hero plays it
  float ChangeTime = 0;                           // seconds of the act until it is done
  float MaxTime = 0;                              // seconds; 0: until the end of the act
  float LightFaceScale = 0, RoleLightAdjust = 0;  // added to what the light has: below 0 it is darker

  Engine::ActType ActType() const override { return Engine::ActType::SceneDark; }
  void OnTrigger() override;
  void Update() override;
  void OnDestroy() override;
  static void Describe();

 private:
  Ref<LightFaceEffect> lightFaceEffect_;
  ForAWhile<Sum<LightFaceEffect, &LightFaceEffect::addedLightFaceScale>> sceneLight_;
  ForAWhile<Sum<LightFaceEffect, &LightFaceEffect::addedRoleLightAdjust>> roleLight_;
  float elapsedTime_ = 0;
};

/// Fades to another light, then switches rain and lightning.
class ActChangeWeather : public ActComponent {
 public:
  // The act's text.
  float ChangeTime = 0;  // seconds; at 0 the light changes at once, and nothing is switched
  float MaxTime = 0;     // seconds; 0: until the end of the act
  bool EnableRain = false, EnableLighting = false;
  float ChangeLightBrightness = 0;  // the value "light" of all shaders; 0 is ordinary light

  Engine::ActType ActType() const override { return Engine::ActType::ChangeWeather; }
  void OnTrigger() override;
  void Update() override;
  void OnDestroy() override;
  static void Describe();

 private:
  struct Light {
    using Owner = GameScene;
    using Value = float;
    static float Get(const GameScene&);
    static void Set(GameScene&, float value);
  };

  ForAWhile<Light> light_;
  ForAWhile<Property<GameScene, bool, &GameScene::RainEnabled, &GameScene::RainEnabled>> rain_;
  ForAWhile<Property<GameScene, bool, &GameScene::FlashEnabled, &GameScene::FlashEnabled>> lightning_;
  float originalLight_ = 0, elapsedTime_ = 0;
};

}  // namespace velmora::Engine::Implement
