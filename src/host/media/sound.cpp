#include "host/media/sound.h"

#include <cmath>

#include "base/describe.h"
#include "host/app/time.h"

namespace velmora::host {

Ref<AudioClip> AudioClip::Create(std::string name, float length) {
  auto clip = std::make_shared<AudioClip>();
  clip->Name(std::move(name));
  clip->length = length;
  return Held(clip);
}

void AudioClip::Describe() {
  velmora::Describe<AudioClip>("AudioClip")
      .Field("Length", &AudioClip::length)
      .Field("Channels", &AudioClip::channels)
      .Field("Rate", &AudioClip::rate)
      .Field("Samples", &AudioClip::samples);
}

Ref<MixerGroup> MixerGroup::Create(std::string name) {
  auto group = std::make_shared<MixerGroup>();
  group->Name(std::move(name));
  return Held(group);
}

void AudioListener::Describe() {
  velmora::Describe<AudioListener>("AudioListener").Base<Component>();
}

void AudioSource::Play() {
  if (!Running()) return;
  playing_ = clip;
  position_ = 0;
}

void AudioSource::SwitchedOn() {
  if (playAtStart) Play();
}

void AudioSource::Animate() {
  if (!Playing()) return;
  position_ += Time().Delta() * std::abs(pitch);
  if (position_ < clip->length) return;
  if (loop && clip->length > 0) {
    position_ = std::fmod(position_, clip->length);
  } else {
    Stop();
  }
}

void AudioSource::Describe() {
  velmora::Describe<AudioSource>("AudioSource")
      .Base<Component>()
      .Field("Clip", &AudioSource::clip)
      .Field("Output", &AudioSource::output)
      .Field("Volume", &AudioSource::volume)
      .Field("Pitch", &AudioSource::pitch)
      .Field("Loop", &AudioSource::loop)
      .Field("Mute", &AudioSource::mute)
      .Field("PlayAtStart", &AudioSource::playAtStart)
      .Field("SpatialBlend", &AudioSource::spatialBlend)
      .Field("MinDistance", &AudioSource::minDistance)
      .Field("MaxDistance", &AudioSource::maxDistance)
      .Field("Doppler", &AudioSource::doppler)
      .Field("ReverbMix", &AudioSource::reverbMix)
      .Field("RollOff", &AudioSource::rollOff)
      .Field("BypassReverb", &AudioSource::bypassReverb);
}

}  // namespace velmora::host
