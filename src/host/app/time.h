#pragma once

#include <cstdint>

#include "base/tracked.h"

namespace velmora::host {

/// The time of the frame. All in seconds; it stands still within a frame, but for `Real`.
class GameTime : public Tracked {
 public:
  GameTime();

  /// 1 in the first frame.
  uint64_t Frame() const { return frame_; }

  // Game time runs `Scale` times as fast as real time.
  float Delta() const { return delta_; }
  float Now() const { return static_cast<float>(now_); }
  /// `Delta` without its jumps; equal to it while it is constant.
  float SmoothDelta() const { return smooth_; }
  float Scale() const { return scale_; }
  /// Holds from the next frame on; never below 0.
  void Scale(float scale);

  float RealDelta() const { return realDelta_; }
  /// Since the start of the App, and live within the frame.
  float Real() const;

  // For the host's own parts.
  void Begin(float realSeconds);
  double Exact() const { return now_; }

 private:
  uint64_t frame_ = 0;
  double now_ = 0;
  float delta_ = 0, realDelta_ = 0, smooth_ = 0, scale_ = 1;
  double started_;  // by the clock
};
GameTime& Time();

}  // namespace velmora::host
