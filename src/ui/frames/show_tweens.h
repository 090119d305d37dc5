#pragma once

#include <optional>
#include <vector>

#include "host/tree/node.h"

namespace velmora {

class UITweener;

namespace Game::UI {

/// The tweeners with which a layout shows and hides a screen or a widget: those of the styles `OnShow` and `OnHide`
/// below an object. They never end by themselves, so whoever plays them waits for the time that they take.
class ShowTweens {
 public:
  /// Looks for them below `root`, inactive objects included, the first time only.
  void Collect(const Ref<host::Node>& root);

  // Each plays its kind from the beginning, where the object is active, and stops all others. They answer the seconds
  // until the last one has come to its end: 0 without any.
  float PlayShow(float delay = 0);
  float PlayHide();
  void Stop();
  /// Puts what was moved by showing exactly to the end of its way.
  void FinishPositions();

 private:
  float Play(int style, float delay);

  std::optional<std::vector<Ref<UITweener>>> tweens_;
};

}  // namespace Game::UI
}  // namespace velmora
