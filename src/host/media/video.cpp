#include "host/media/video.h"

#include <cmath>
#include <utility>

#include "base/describe.h"
#include "host/app/time.h"
#include "host/device/files.h"

namespace velmora::host {

void VideoPlayer::Prepare() {
  if (prepared_ || preparing_) return;
  preparing_ = true;
  askedIn_ = Time().Frame();
}

void VideoPlayer::Play() {
  Prepare();
  playing_ = true;
}

void VideoPlayer::Stop() {
  preparing_ = prepared_ = playing_ = started_ = false;
  time_ = 0;
}

void VideoPlayer::SwitchedOn() {
  if (playAtStart && !url.empty()) Play();
}

void VideoPlayer::Animate() {
  if (preparing_ && askedIn_ < Time().Frame()) {
    preparing_ = false;
    const std::string path = url.starts_with("file://") ? url.substr(7) : url;
    if (FileSize(path) < 0) {
      Stop();
      return Failed(*this, "There is no video " + path);
    }
    prepared_ = true;
    Ready(*this);
  }
  if (!playing_ || !prepared_ || !Running()) return;

  if (!std::exchange(started_, true)) return Started(*this);
  time_ += Time().Delta() * speed;
  if (time_ < length) return;
  if (loop && length > 0) {
    time_ = std::fmod(time_, length);
  } else {
    playing_ = started_ = false;
    time_ = 0;
  }
  EndReached(*this);
}

void VideoPlayer::Describe() {
  velmora::Describe<VideoPlayer>("VideoPlayer")
      .Base<Component>()
      .Field("Url", &VideoPlayer::url)
      .Field("PlayAtStart", &VideoPlayer::playAtStart)
      .Field("Loop", &VideoPlayer::loop)
      .Field("Speed", &VideoPlayer::speed)
      .Field("Length", &VideoPlayer::length)
      .Field("Source", &VideoPlayer::source);
}

}  // namespace velmora::host
