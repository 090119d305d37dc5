#include "core/services/anim_util.h"

#include "core/services/timer_mod.h"
#include "ui/tween/ui_tweener.h"

namespace velmora {

void AnimUtil::ResetAndPlayForward(const Ref<UITweener>& tween, float delay) {
  const auto play = [tween] {
    if (!tween) return;
    tween->ResetToBeginning();
    tween->PlayForward();
  };
  TimerMod::SetTimeout(Delegate<void()>(play), delay, false, false);
}

}  // namespace velmora
