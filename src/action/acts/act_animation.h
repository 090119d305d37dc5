#pragma once

#include <string>

#include "action/acts/act_component.h"
#include "base/for_a_while.h"
#include "scene/actor/actor_entity.h"

namespace velmora::Engine::Implement {

/// Plays up to three animations on the actor, one after the other, and leads back to its stand animation. Hit
/// animations don't interrupt one another, nor what the actor is doing.
class ActAnimation : public ActComponent {
 public:
  // The act's text.
  std::string Animation1, Animation2, Animation3;
  float CrossfadeTime = 0.3f;      // seconds, unless the play has its own
  bool IsStopAllPlayMode = false;  // the first one ends the animations of all layers
  bool DoNotReturnToStand = false;
  bool IsNextAnimationNoCrossfade = false;  // what the actor plays after this begins at once
  /// The first one is laid over a running animation that allows it.
  bool IsAnimationBlend = false;
  float BlendWeight = 0;

  Engine::ActType ActType() const override { return Engine::ActType::AnimationQueue; }
  void OnTrigger() override;
  void OnDestroy() override;
  static void Describe();

 private:
  void PlayFirst(ActorEntity& actor, bool backToStand);

  bool hasBlend_ = false;  // there is a blend to take back
  ForAWhile<Property<ActorEntity, float, &ActorEntity::AnimationSpeed, &ActorEntity::AnimationSpeed>> speed_;
};

}  // namespace velmora::Engine::Implement
