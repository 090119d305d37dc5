#pragma once

#include "base/tracked.h"

namespace velmora {

class UITweener;

struct AnimUtil {
  /// Plays the tweener from its start, after `delay` seconds. None is fine.
  static void ResetAndPlayForward(const Ref<UITweener>& tween, float delay = 0);
};

}  // namespace velmora
