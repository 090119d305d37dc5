#pragma once

#include <vector>

#include "host/tree/component.h"

namespace velmora::host {

class AudioClip final : public Object {
 public:
  static Ref<AudioClip> Create(std::string name, float length);

  float length = 0;  // seconds
  int channels = 1, rate = 44100;
  std::vector<float> samples;  // may be missing

  static void Describe();
};

/// A named way to the speakers with a volume of its own.
class MixerGroup final : public Object {
 public:
  static Ref<MixerGroup> Create(std::string name);
};

/// The ears in the world.
class AudioListener : public Component {
 public:
  static void Describe();
};

/// Plays one clip by the game's clock. It needs to be enabled on an active node; switched off, it falls silent.
class AudioSource : public Component {
 public:
  Ref<AudioClip> clip;
  Ref<MixerGroup> output;
  float volume = 1;
  float pitch = 1;  // also the speed
  bool loop = false, mute = false;
  bool playAtStart = true;  // whenever it is switched on with a clip

  // How it sounds in space.
  float spatialBlend = 0;  // 0: everywhere the same
  float minDistance = 1, maxDistance = 500, doppler = 1, reverbMix = 1;
  int rollOff = 0;
  bool bypassReverb = false;

  /// From the beginning.
  void Play();
  void Stop() { playing_ = nullptr; }
  bool Playing() const { return playing_ && playing_ == clip; }

  void SwitchedOn() override;
  void SwitchedOff() override { Stop(); }
  static void Describe();

 private:
  void Animate() override;

  Ref<AudioClip> playing_;
  float position_ = 0;  // in the clip, in seconds
};

}  // namespace velmora::host
