#pragma once

#include <optional>

#include "action/effects/effect_act.h"

namespace velmora::Engine::Implement {

/// Shows an effect on the entity, or on each target: it hangs on a bind point, or stands there in the scene.
class ActActorEffect : public EffectAct {
 public:
  ActActorEffect() { EffectName = "dunji.prefab"; }

  // The act's text.

  std::string BindPoint = "self";
  bool SelfActive = false;     // only when the player's own hero plays it
  bool IsTargetActor = false;  // on the targets,
  bool BossEffect = false;     // but only on bosses
  bool IsHitEffect = false;    // it faces the entity

  bool AttachToActor = true;
  // Of one that stands in the scene.
  bool KeepPosition = false;      // it goes with the bind point all the same: of several targets, with the last one's
  bool IgnoreLocalScale = false;  // it has its own size, not that of who carries it
  Vec3 Offset, LocalOffset;       // in the scene, and as the bind point stands

  /// An effect that is to stand in the scene, but finds no target or no bind point, stands on the ground ahead of the
  /// entity.
  bool PlayWhenNoTarget = true;
  float NoTargetDistance = 5;
  Vec3 NoTargetOffset;
  float Scale = 1;

  Engine::ActType ActType() const override { return Engine::ActType::ActorEffect; }
  void OnTrigger() override;
  void OnDestroy() override;
  void PreLoad() override;
  static void Describe();

 protected:
  /// Where the effect looks; none: as the bind point does.
  virtual std::optional<Vec3> Facing(const host::Node& bindPoint) const;
  /// Whether the targets behind the first one that lacks the bind point get no effects. Only for those that hang on
  /// actors.
  virtual bool NeedsAllTargets() const { return false; }

 private:
  /// False when there is no such bind point.
  bool ShowOn(velmora::Entity& carrier);
  void PlayOnGround();
  void Follow() override;
  /// At the bind point, but as much nearer to the camera as the play wants. None without a main camera.
  std::optional<Vec3> PlaceAt(const host::Node& bindPoint) const;

  Ref<host::Node> placedAt_;
};

/// Shows an effect on each target that faces away from the entity.
class ActRelativeEffect : public ActActorEffect {
 public:
  ActRelativeEffect();
  static void Describe();

 private:
  std::optional<Vec3> Facing(const host::Node& bindPoint) const override;
  bool NeedsAllTargets() const override { return true; }
};

}  // namespace velmora::Engine::Implement
