#pragma once

#include <utility>
#include <vector>

#include "base/delegate.h"
#include "host/math.h"
#include "host/tree/component.h"

namespace velmora::host {

/// What one or two fingers are doing.
struct Gesture {
  int fingers = 1;
  Vec2 position, start, delta;
  float time = 0;                          // since the first touch, in seconds
  float length = 0, twist = 0, pinch = 0;  // of the way, in degrees, of the change in distance
  Ref<Node> picked;
  bool overUI = false;
};

/// Turns touches into gestures.
class Gestures : public Component {
 public:
  using Event = Delegate<void(const Gesture&)>;
  Event SimpleTap, DoubleTap, LongTap, LongTapStart, LongTapEnd;
  Event DragStart, Drag, DragEnd, SwipeStart, Swipe, SwipeEnd;
  Event Twist, TwistEnd, PinchIn, PinchOut, PinchEnd;
  Event UIElementTouchUp;

  /// Fills `Gesture::picked` with the nearest object of `pickLayers` that a camera sees under the finger.
  bool picks = false;
  int pickLayers = 0, uiLayers = 0;
  std::vector<std::pair<Ref<Camera>, bool>> cameras;  // true: of the UI
  std::vector<Ref<Camera>> uiCameras;

  /// What positions are divided by: the picture may be drawn smaller than the screen.
  static inline float ratio = 1;
};

}  // namespace velmora::host
