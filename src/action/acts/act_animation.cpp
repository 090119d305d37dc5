/*
 * Plays up to three animations on an actor when the act is triggered: the first at once, the
 * others queued behind it. `OnTrigger` decides what may play and which one returns to the stand,
 * and `PlayFirst` chooses between blend, hard cut and crossfade. The speed and the blend last
 * beyond the trigger, so `OnDestroy` takes them back.
 */
#include "action/acts/act_animation.h"

#include <utility>

#include "action/acts/entity_act.h"
#include "base/describe.h"

namespace velmora::Engine::Implement {

using host::PlayMode;
using host::QueueMode;

namespace {

bool IsHit(const std::string& animation) {
  return animation.find("shouji") != std::string::npos;
}

}  // namespace

void ActAnimation::OnTrigger() {
  Enable(false);
  ActorEntity* actor = Actor();
  if (!actor) return;
  const Implement::EntityAct& act = *EntityAct();
  if (act.ActSpeed != 1) speed_.Set(*actor, act.ActSpeed);
  // Passed on to an animation only if the next name is empty: with `Animation1` and `Animation2`
  // set, the first gets false and the second this value.
  const bool backToStand = act.BackToStand && !DoNotReturnToStand;

  if (!Animation1.empty()) {
    if (IsHit(Animation1) && !actor->CanPlayHitAnim()) return;
    PlayFirst(*actor, backToStand && Animation2.empty());
  }
  const auto follows = [actor](const std::string& name, bool isLast) {
    if (IsHit(name) && !actor->IsPlayingIdleOrStandAnim()) return false;
    actor->PlayQueued(name, QueueMode::AfterOthers, PlayMode::StopLayer, isLast);
    return true;
  };
  // A refused hit ends the chain: later animations and the crossfade flag are skipped too.
  if (!Animation2.empty() && !follows(Animation2, backToStand && Animation3.empty())) return;
  if (!Animation3.empty() && !follows(Animation3, backToStand)) return;
  if (IsNextAnimationNoCrossfade) actor->NextAnimationNoCrossfade(true);
}

void ActAnimation::PlayFirst(ActorEntity& actor, bool backToStand) {
  const bool isHit = IsHit(Animation1);
  actor.SetPlayHitAnim(isHit);
  // Returns before `Stop`, so a blend leaves running animations alone. `hasBlend_` remembers it
  // for `OnDestroy`.
  if (IsAnimationBlend && actor.CheckBlendAnim()) {
    hasBlend_ = actor.PlayBlend(Animation1, BlendWeight);
    return;
  }
  actor.Stop();
  if (isHit && Animation2.empty()) {
    actor.CrossFade(Animation1, 0, PlayMode::StopAll, backToStand);
    return;
  }
  // Negative means not set: -1 gives `CrossfadeTime`, while 0 stays 0 and makes a hard cut.
  const float fade = EntityAct()->FadeToLenth < 0 ? CrossfadeTime : EntityAct()->FadeToLenth;
  actor.CrossFade(Animation1, fade, IsStopAllPlayMode ? PlayMode::StopAll : PlayMode::StopLayer, backToStand);
}

void ActAnimation::OnDestroy() {
  ActComponent::OnDestroy();
  speed_.End();
  // The exchange resets the flag, so the blend is cleared once even if this runs again, and the
  // actor may be gone by now.
  if (std::exchange(hasBlend_, false) && Actor()) Actor()->ClearBlend(Animation1);
}

void ActAnimation::Describe() {
  velmora::Describe<ActAnimation>("Engine.Implement.ActAnimation")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::AnimationQueue))
      .Field("Animation1", &ActAnimation::Animation1)
      .Field("Animation2", &ActAnimation::Animation2)
      .Field("Animation3", &ActAnimation::Animation3)
      .Field("DoNotReturnToStand", &ActAnimation::DoNotReturnToStand)
      .Field("IsAnimationBlend", &ActAnimation::IsAnimationBlend)
      .Field("IsNextAnimationNoCrossfade", &ActAnimation::IsNextAnimationNoCrossfade)
      .Field("IsStopAllPlayMode", &ActAnimation::IsStopAllPlayMode)
      .Field("BlendWeight", &ActAnimation::BlendWeight)
      .Field("CrossfadeTime", &ActAnimation::CrossfadeTime);
}

}  // namespace velmora::Engine::Implement
