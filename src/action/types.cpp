#include "action/types.h"

#include "action/acts/act_animation.h"
#include "action/acts/act_event.h"
#include "action/acts/act_sound.h"
#include "action/acts/act_text.h"
#include "action/acts/attachment_acts.h"
#include "action/acts/look_acts.h"
#include "action/acts/motion_acts.h"
#include "action/acts/scene_acts.h"
#include "action/effects/actor_effects.h"
#include "action/effects/flying_effects.h"
#include "action/effects/material_effects.h"
#include "action/effects/scene_effects.h"

namespace velmora {

using namespace Engine::Implement;

void DescribeActs() {
  ActComponent::Describe();
  ActText::Describe();
  ActEvent::Describe();
  ActAnimation::Describe();
  ActSound::Describe();
  ActActorShake::Describe();
  ActActorScale::Describe();
  ActTurnDegree::Describe();
  ActTurnToTarget::Describe();
  ActMoveTargetToPos::Describe();
  ActActorVisible::Describe();
  ActAttachVisible::Describe();
  ActActorChangeShader::Describe();
  ActAttachTarget::Describe();
  ActDetachBinding::Describe();
  ActHideScene::Describe();
  ActDarkScene::Describe();
  ActChangeWeather::Describe();
  EffectAct::Describe();
  ActActorAttachment::Describe();
  ActActorEffect::Describe();
  ActRelativeEffect::Describe();
  ActSceneEffect::Describe();
  ActActivePosSceneEffect::Describe();
  ActParaCurve::Describe();
  ActEffectToPos::Describe();
  ActEffectToTarget::Describe();
  ActEffectRandomDirToTarget::Describe();
  ActLinkEffectToTarget::Describe();
  ActMotionShadow::Describe();
}

}  // namespace velmora
