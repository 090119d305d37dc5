#pragma once

#include <vector>

#include "ui/frames/lazy_load_image.h"

namespace velmora::Game::UI {

/// Sprites that show one after the other, again and again.
class FlipBook {
 public:
  int FPS = 25;  // holds from the next start on
  std::vector<Ref<host::Sprite>> Sprites;
  float Delay = 0;  // how many seconds the last one stays before the first one comes again
  /// Back to the first one.
  void Reset();

 protected:
  void Begin();
  /// Which of so many sprites shows after `seconds` more.
  int Advance(float seconds, int count);

 private:
  float frameTime_ = 0.04f;  // seconds for one of them
  int index_ = 0;
  float accumulatedTime_ = 0;
  bool delayStarted_ = false;
};

/// A flip-book whose sprites come from its layout or one by one. An empty place shows the sprite before it.
class AnimatedImage : public host::Image, public FlipBook {
 public:
  void AddSprite(Ref<host::Sprite> sp2) { Sprites.push_back(std::move(sp2)); }
  void ClearSpriteArr() { Sprites.clear(); }

  void SwitchedOn() override;
  static void Describe();

 private:
  void Update() override;
};

/// A flip-book that code fills. It plays until it is switched off, and then needs its data again.
class SequenceImage : public LazyLoadImage, public FlipBook {
 public:
  void SetSequenceData(int fps, int frames);
  void SetSequenceData(int fps, int frames, std::vector<Ref<host::Sprite>> sprites);
  int totalFrames = 0;  // 0: it stands still

  /// The first image of its object.
  Ref<host::Image> GetParent() const;

  void SwitchedOff() override;
  static void Describe();

 private:
  void Update() override;
};

}  // namespace velmora::Game::UI
