#pragma once

#include <string>
#include <vector>

#include "action/acts/act_component.h"
#include "host/math.h"

namespace velmora {
class EntityEffectMove;
}

// Acts whose effects fly: see `EntityEffectMove`. What is still in the air at the end of the act vanishes.
namespace velmora::Engine::Implement {

/// What they have in common.
class FlyingEffectAct : public ActComponent {
 public:
  std::string EffectName;  // the act's text: an asset
  float Time = 0.3f;       // and the seconds of a flight

  void OnDestroy() override;
  void Pause() override;
  void Restart() override;
  void GetResAsset(std::set<std::string>& names) override;

 protected:
  /// It waits for its `StartMove`.
  EntityEffectMove& AddFlight(velmora::Entity& owner, Vec3 start, Vec3 end);

 private:
  std::vector<Ref<EntityEffectMove>> effects_;
};

/// Sends them from the entity.
class SentEffectAct : public FlyingEffectAct {
 public:
  // The act's text.
  std::string SenderAttachNode;  // a bind point
  bool FlyBySpeed = false;       // the distance and `Speed`, a second, make the time
  float Speed = 0;
  float DestructionDelay = 0, HeightRatio = 0;

 protected:
  /// `distance`: counts for the time.
  void Send(Vec3 start, Vec3 end, float distance, float horizontalRatio = 0);
  /// The log tells that the entity has no such bind point.
  void MissSender() const;
};

/// To the target position.
class ActEffectToPos : public SentEffectAct {
 public:
  bool KeepHeight = false;  // the act's text: it flies level

  Engine::ActType ActType() const override { return Engine::ActType::EffectToPos; }
  void OnTrigger() override;
  static void Describe();
};

/// To each target.
class ActEffectToTarget : public SentEffectAct {
 public:
  // The act's text.
  std::string TargetAttachNode;  // a bind point
  Vec3 SendLocalOffset;
  float HorizontalRatio = 0;

  Engine::ActType ActType() const override { return Engine::ActType::EffectToTarget; }
  void OnTrigger() override;
  static void Describe();

 private:
  Vec3 SenderPlace() const;
};

/// Into each target, from somewhere around it.
class ActEffectRandomDirToTarget : public FlyingEffectAct {
 public:
  ActEffectRandomDirToTarget() { Time = 0.15f; }

  std::string TargetAttachNode = "t_chesthit";  // the act's text: a bind point

  Engine::ActType ActType() const override { return Engine::ActType::EffectRandomToTarget; }
  void OnTrigger() override;
  void PreLoad() override;
  static void Describe();
};

/// Throws an object from above the entity to a place in the scene. It follows the act's clock.
class ActParaCurve : public ActComponent {
 public:
  // The act's text.
  std::string EffectName = "gui_huoqujineng_guiji.prefab";  // an asset
  float FlyTime = 1;                                        // seconds
  Vec3 Pos;

  Engine::ActType ActType() const override { return Engine::ActType::ParaCurve; }
  void OnTrigger() override;
  void Update() override;
  void OnDestroy() override;
  static void Describe();

 private:
  Ref<velmora::Entity> effect_;
  Vec3 startPos_;
};

}  // namespace velmora::Engine::Implement
