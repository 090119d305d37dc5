#pragma once

#include "action/acts/act_component.h"
#include "base/for_a_while.h"
#include "scene/entity/entity.h"

namespace velmora {
class EntityMoveToDirect;
class EntityShake;
}  // namespace velmora

// Acts that move and turn who plays them, or a target.
namespace velmora::Engine::Implement {

/// Shakes the entity up and down, or makes it jump. At the end of the act it stands where it stood.
class ActActorShake : public ActComponent {
 public:
  // The act's text.
  float Force = 1024, Spring = 256, Attenuation = 8;
  float LifeTime = 1;        // seconds
  bool GravityMode = false;  // a jump, with these two
  float InitialSpeed = 5, Gravity = 9;

  Engine::ActType ActType() const override { return Engine::ActType::ActorShake; }
  void OnTrigger() override;
  void OnDestroy() override;
  void Pause() override;
  void Restart() override;
  static void Describe();

 private:
  Ref<EntityShake> shake_;
};

/// Gives the entity another size: an actor until the end of the act, or a growing one for good.
class ActActorScale : public ActComponent {
 public:
  // The act's text.
  Vec3 Scale{1, 1, 1};
  bool MbNeedUpdateScale = false;  // it grows, with these three
  Vec3 SrcScale{1, 1, 1}, DstScale{1, 1, 1};
  float ScaleDuration = 1;  // seconds

  Engine::ActType ActType() const override { return Engine::ActType::ActorScale; }
  void OnTrigger() override;
  void Update() override;
  void OnDestroy() override;
  static void Describe();

 private:
  ForAWhile<Property<velmora::Entity, Vec3, &velmora::Entity::Scale, &velmora::Entity::Scale>> size_;
  float elapsedTime_ = 0;
};

/// Turns the entity to its right, once.
class ActTurnDegree : public ActComponent {
 public:
  float Degree = 0;  // the act's text

  Engine::ActType ActType() const override { return Engine::ActType::TurnDegree; }
  void OnTrigger() override;
  static void Describe();
};

/// Turns the entity to the first target, or to the target position when there is one. It comes before all else that
/// its act does.
class ActTurnToTarget : public ActComponent {
 public:
  // The act's text.
  float TotalTime = 0;      // of actors that turn smoothly: as their rotation speed; 0: at once
  bool Continuous = false;  // again in every frame

  Engine::ActType ActType() const override { return Engine::ActType::TurnToTarget; }
  void OnTrigger() override;
  void Update() override { OnTrigger(); }
  static void Describe();
};

/// Moves the first target to the target position.
class ActMoveTargetToPos : public ActComponent {
 public:
  float MoveTime = 0;  // the act's text: seconds

  Engine::ActType ActType() const override { return Engine::ActType::MoveTargetToPos; }
  void OnTrigger() override;
  void OnDestroy() override;
  void Pause() override;
  void Restart() override;
  static void Describe();

 private:
  Ref<EntityMoveToDirect> move_;
};

}  // namespace velmora::Engine::Implement
