#pragma once

#include <map>
#include <vector>

#include "base/delegate.h"
#include "host/math.h"
#include "host/tree/component.h"

namespace velmora::host {

/// What one finger does, or two together. Places are pixels of the picture that the world is drawn to.
struct Gesture {
  int fingers = 1;
  Vec2 position, start;  // of two fingers: the middle between them
  Vec2 delta;            // of the position, since the last frame
  float time = 0;        // since the start, in seconds
  float length = 0;      // from the start to the position
  float twist = 0;       // since the last frame, in degrees, against the clock
  float pinch = 0;       // since the last frame: how much farther apart the fingers are
  Ref<Node> picked;      // what lay under the finger when it came down
  bool overUI = false;   // that was a part of the user interface
};

/// Turns touches into gestures. One finger taps, holds, drags what it picked or swipes over the rest; two of them twist
/// and pinch. A finger that comes down on the user interface belongs to that and only raises `UIElementTouchUp`, so one
/// hand can steer while the other plays with the world. Whatever has begun ends, also when this is switched off.
class Gestures : public Component {
 public:
  using Event = Delegate<void(const Gesture&)>;
  Event SimpleTap, DoubleTap;  // the second tap of two is a double one only
  Event LongTapStart, LongTap, LongTapEnd;
  Event DragStart, Drag, DragEnd, SwipeStart, Swipe, SwipeEnd;
  Event Twist, TwistEnd, PinchIn, PinchOut, PinchEnd;
  Event UIElementTouchUp;

  /// Fills `Gesture::picked` with the nearest object on `pickLayers` that one of `cameras` sees under the finger; the
  /// first that sees any counts. Without cameras the main one looks.
  bool picks = false;
  int pickLayers = 0;
  std::vector<Ref<Camera>> cameras;
  /// Canvases are always user interface; so are objects on `uiLayers` that one of these sees.
  std::vector<Ref<Camera>> uiCameras;
  int uiLayers = 0;

  /// How large the picture of the world is drawn, in parts of the screen.
  static inline float ratio = 1;

  void SwitchedOff() override;

 private:
  /// A gesture that goes on for some frames.
  struct Course {
    Event Gestures::*start, Gestures::*during, Gestures::*end;
  };
  static const Course holding_, dragging_, swiping_;
  struct Finger {
    Gesture gesture;
    bool lands, lifts;
  };

  void Update() override;
  Gesture Land(Vec2 pixel) const;
  void OneFinger(const Finger& finger);
  void TwoFingers(const Finger& first, const Finger& second);
  void Begin(const Course& course);
  void Tap();
  void End();

  std::map<int, Gesture> fingers_;  // that came down while this was on, by the id of their touch

  Gesture now_;
  int hand_ = 0;                    // how many fingers make it; 0: there is none
  const Course* course_ = nullptr;  // what the one finger does, as soon as that is clear
  bool twists_ = false, pinches_ = false;
  Vec2 apart_, firstApart_;  // from one finger to the other
  float lastTap_ = -1;       // when
  Vec2 lastTapAt_;
};

}  // namespace velmora::host
