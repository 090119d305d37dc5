#include "ui/frames/show_tweens.h"

#include <algorithm>

#include "core/services/anim_util.h"

namespace velmora::Game::UI {

void ShowTweens::Collect(const Ref<host::Node>& root) {
  if (!all_) all_ = root->GetAllBelow<UITweener>();
}

void ShowTweens::Stop() {
  starting_.Cancel();
  ending_.Cancel();
  for (const Ref<UITweener>& tweener : all_.value_or(std::vector<Ref<UITweener>>())) {
    using Style = UITweener::Style;
    if (tweener && (tweener->style == Style::OnShow || tweener->style == Style::OnHide)) tweener->Enabled(false);
  }
}

float ShowTweens::Play(UITweener::Style style, float delay) {
  Stop();
  float seconds = 0;
  std::vector<Ref<UITweener>> playing;
  for (const Ref<UITweener>& tweener : all_.value_or(std::vector<Ref<UITweener>>())) {
    if (!tweener || tweener->style != style || !tweener->Self().ActiveInTree()) continue;
    playing.push_back(tweener);
    seconds = std::max(seconds, tweener->duration + tweener->delay);
  }
  if (playing.empty()) return 0;

  const auto starts = std::make_shared<std::vector<int>>();
  const Delegate<void()> play([playing, starts] {
    for (const Ref<UITweener>& tweener : playing) {
      AnimUtil::ResetAndPlayForward(tweener);
      starts->push_back(tweener ? tweener->Starts() : 0);
    }
  });
  starting_.Set(play, delay, false);
  // At rest they cost nothing. Whoever has been started anew meanwhile, by a widget that was shown, goes on.
  const Delegate<void()> end([playing, starts] {
    for (size_t n = 0; n < starts->size(); ++n) {
      const Ref<UITweener>& tweener = playing[n];
      if (!tweener || !tweener->Enabled() || tweener->Starts() != (*starts)[n]) continue;
      for (int i = 0; i < std::max(1, tweener->UpdateFrame); ++i) tweener->Sample(1, false);  // one of them is applied
      tweener->Enabled(false);
    }
  });
  if (style == UITweener::Style::OnShow) ending_.Set(end, delay + seconds, true);
  return seconds;
}

}  // namespace velmora::Game::UI
