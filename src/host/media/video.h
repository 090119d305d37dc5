#pragma once

#include <string>

#include "base/delegate.h"
#include "host/media/sound.h"
#include "host/tree/component.h"

namespace velmora::host {

class RenderTarget;

/// How a film fits a picture of another shape.
enum class VideoFit { None, Vertically, Horizontally, Inside, Outside, Stretch };

/// Plays a video file by game time, without a picture. It may be destroyed inside its own events.
class VideoPlayer : public Component {
 public:
  std::string url;          // a path, or "file://" and a path
  bool playAtStart = true;  // when it is switched on with a film
  bool loop = false;
  float speed = 1;
  float length = 10;  // seconds
  // Settings that are only kept.
  bool waitForFirst = false;
  VideoFit aspect = VideoFit::Horizontally;
  Ref<RenderTarget> target;
  Ref<AudioSource> source;  // of its sound; none: straight to the speakers

  /// Opens the file in the next frame: `Ready`, or `Failed` when there is none.
  void Prepare();
  /// Prepares it first when that was not done.
  void Play();
  void Pause() { playing_ = false; }
  /// Back to the beginning; it has to be prepared again.
  void Stop();
  bool Prepared() const { return prepared_; }
  bool Playing() const { return playing_; }

  Delegate<void(VideoPlayer&)> Ready;
  Delegate<void(VideoPlayer&)> Started;     // with the first played frame
  Delegate<void(VideoPlayer&)> EndReached;  // at every end of a loop too
  Delegate<void(VideoPlayer&, std::string)> Failed;

  void SwitchedOn() override;
  static void Describe();

 private:
  void Animate() override;

  bool preparing_ = false, prepared_ = false, playing_ = false, started_ = false;
  uint64_t askedIn_ = 0;  // the frame of `Prepare`
  float time_ = 0;
};

}  // namespace velmora::host
