#pragma once

#include "action/effects/effect_act.h"

namespace velmora::Engine::Implement {

/// Shows an effect on the ground, at the entity or at the target position.
class ActSceneEffect : public EffectAct {
 public:
  // The act's text.
  Vec3 Offset, Rot;          // the second in degrees
  bool OffsetFollow = true;  // `Offset` is seen from where the entity faces; else it is one of the scene
  bool RotFollow = false;    // the same for `Rot`
  Vec3 Scale{1, 1, 1};
  std::string EffectAnim;  // an animation of the effect that it plays
  bool IsTargetPosition = false;

  Engine::ActType ActType() const override { return Engine::ActType::SceneEffect; }
  void OnTrigger() override;
  void OnDestroy() override;
  void Pause() override;
  void Restart() override;
  static void Describe();

 private:
  void EnableAnimation(bool on);
};

/// Shows an effect on the ground where the entity was when the act began. It outlives the act.
class ActActivePosSceneEffect : public ActComponent {
 public:
  // The act's text.
  std::string EffectName;  // an asset
  // As `ActSceneEffect` has them.
  Vec3 Offset, Rot;
  bool OffsetFollow = true, RotFollow = false;

  Engine::ActType ActType() const override { return Engine::ActType::ActivePosSceneEffect; }
  void Start() override;
  void OnTrigger() override;
  void GetResAsset(std::set<std::string>& names) override;
  static void Describe();

 private:
  Vec3 position_;
  Quat rotation_;
};

}  // namespace velmora::Engine::Implement
