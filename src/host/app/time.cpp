#include "host/app/time.h"

#include <algorithm>

#include "base/clock.h"

namespace velmora::host {

GameTime::GameTime() : started_(Clock::Main().Seconds()) {}

void GameTime::Scale(float scale) {
  scale_ = std::max(scale, 0.f);
}

float GameTime::Real() const {
  return static_cast<float>(Clock::Main().Seconds() - started_);
}

void GameTime::Begin(float realSeconds) {
  ++frame_;
  realDelta_ = realSeconds;
  delta_ = realSeconds * scale_;
  now_ += delta_;
  smooth_ = frame_ == 1 ? delta_ : smooth_ + (delta_ - smooth_) * 0.2f;
}

}  // namespace velmora::host
