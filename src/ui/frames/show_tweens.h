#pragma once

#include <optional>
#include <vector>

#include "ui/frames/alarm.h"
#include "ui/tween/ui_tweener.h"

namespace velmora::Game::UI {

/// The tweeners with which a layout shows and hides a screen or a widget: those of the styles `OnShow` and `OnHide`
/// below an object. They never end by themselves, so whoever plays them waits for the time that they take.
class ShowTweens {
 public:
  /// Looks for them below `root`, inactive objects included, the first time only.
  void Collect(const Ref<host::Node>& root);

  // Each plays its kind from the beginning, where the object is active, and stops all others. They answer the seconds
  // until the last one has come to its end: 0 without any.
  float PlayShow(float delay = 0) { return Play(UITweener::Style::OnShow, delay); }
  float PlayHide() { return Play(UITweener::Style::OnHide, 0); }
  void Stop();

 private:
  float Play(UITweener::Style style, float delay);

  std::optional<std::vector<Ref<UITweener>>> all_;
  Alarm starting_, ending_;
};

}  // namespace velmora::Game::UI
