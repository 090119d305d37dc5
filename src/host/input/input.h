#pragma once

#include <set>
#include <vector>

#include "host/math.h"

namespace velmora::host {

/// A finger on the screen. Pixels from the lower left corner.
struct Touch {
  enum Phase { Began, Moved, Still, Ended };

  int id = 0;
  Vec2 position;
  Phase phase = Began;
};

constexpr int escapeKey = 27;

/// Fingers, keys and the acceleration as the frame sees them. What a window or a test feeds shows from the next input
/// phase on. Main thread only.
class InputState {
 public:
  /// Those that ended in this frame are still among them.
  const std::vector<Touch>& Touches() const { return touches_; }
  // Went down, or up, in this frame.
  bool AnyKeyDown() const { return !down_.empty(); }
  bool Down(int key) const { return down_.contains(key); }
  bool Up(int key) const { return up_.contains(key); }
  /// In units of gravity.
  Vec3 Acceleration() const { return acceleration_; }

  void Press(Vec2 pixel, int id = 0) { fed_.push_back({id, pixel, Touch::Began}); }
  void Move(Vec2 pixel, int id = 0) { fed_.push_back({id, pixel, Touch::Moved}); }
  void Release(int id = 0) { fed_.push_back({id, Vec2(), Touch::Ended}); }
  /// The system takes every finger away, as it does when the player leaves the program. Keys that he holds are
  /// forgotten, and don't count as released.
  void ReleaseAll();
  void Key(int key, bool down);
  void Accelerate(Vec3 g) { acceleration_ = g; }

  /// The input phase of a frame.
  void Advance();

 private:
  std::vector<Touch> touches_, fed_;
  std::set<int> held_, down_, up_, fedDown_, fedUp_;
  Vec3 acceleration_{0, -1, 0};
};
InputState& Input();

}  // namespace velmora::host
