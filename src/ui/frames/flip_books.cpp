#include "ui/frames/flip_books.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "base/describe.h"
#include "host/app/time.h"
#include "host/draw/sprite.h"
#include "host/tree/node.h"

namespace velmora::Game::UI {

namespace {

constexpr int fastest = 1000;  // sprites in a second

}  // namespace

void FlipBook::Reset() {
  index_ = 0;
  accumulatedTime_ = 0;
  delayStarted_ = false;
}

void FlipBook::Begin() {
  frameTime_ = FPS > 0 ? 1 / static_cast<float>(std::min(FPS, fastest)) : std::numeric_limits<float>::infinity();
  Reset();
}

int FlipBook::Advance(float seconds, int count) {
  accumulatedTime_ += seconds;
  while (!delayStarted_ && accumulatedTime_ >= frameTime_) {
    accumulatedTime_ -= frameTime_;
    ++index_;
    delayStarted_ = Delay > 0 && index_ >= count;
  }
  if (delayStarted_) {
    if (accumulatedTime_ < Delay) return count - 1;
    accumulatedTime_ -= Delay;
    delayStarted_ = false;
    index_ = 0;
  }
  return index_ %= count;
}

void AnimatedImage::SwitchedOn() {
  Image::SwitchedOn();
  Begin();
}

void AnimatedImage::Update() {
  if (Sprites.empty()) return;
  const int shown = Advance(host::Time().Delta(), static_cast<int>(Sprites.size()));
  if (const Ref<host::Sprite>& sprite = Sprites[static_cast<size_t>(shown)]) Sprite(sprite);
}

void SequenceImage::SetSequenceData(int fps, int frames) {
  FPS = fps;
  totalFrames = frames;
  Begin();
}

void SequenceImage::SetSequenceData(int fps, int frames, std::vector<Ref<host::Sprite>> sprites) {
  Sprites = std::move(sprites);
  SetSequenceData(fps, frames);
}

Ref<host::Image> SequenceImage::GetParent() const {
  return Self().Get<host::Image>();
}

void SequenceImage::SwitchedOff() {
  LazyLoadImage::SwitchedOff();
  totalFrames = 0;
}

void SequenceImage::Update() {
  if (totalFrames < 1) return;
  const auto shown = static_cast<size_t>(Advance(host::Time().Delta(), totalFrames));
  Sprite(shown < Sprites.size() ? Sprites[shown] : nullptr);
}

void AnimatedImage::Describe() {
  velmora::Describe<AnimatedImage>("Game.UI.AnimatedImage")
      .Base<host::Image>()
      .Field("FPS", &AnimatedImage::FPS)
      .Field("Sprites", &AnimatedImage::Sprites)
      .Field("Delay", &AnimatedImage::Delay);
}

void SequenceImage::Describe() {
  velmora::Describe<SequenceImage>("Game.UI.SequenceImage")
      .Base<LazyLoadImage>()
      .Field("FPS", &SequenceImage::FPS)
      .Field("Sprites", &SequenceImage::Sprites)
      .Field("Delay", &SequenceImage::Delay);
}

}  // namespace velmora::Game::UI
