#include "engine/audio/audio_mgr.h"

#include <algorithm>

#include "engine/audio/audio_clip_loader.h"
#include "engine/root/engine_delegate_core.h"

namespace velmora {

using Settings = EngineDelegateCore;

float AudioMgr::GetVolumeByType(AudioType type) {
  return type == AudioType::AUDIO_TYPE_BGM ? Settings::MaxBGMVolume : Settings::MaxSoundVolume;
}

Ref<host::AudioSource> AudioMgr::AddSound(const std::string& name, Ref<host::Node> obj, bool loop, bool removeAtEnd,
                                          AudioType type, bool notFade) {
  PlayAudioInfo info(name, obj, loop, removeAtEnd, type, notFade);
  if (type == AudioType::AUDIO_TYPE_BGM) {
    info.MixerGroup = Settings::DefaultBGMMixerGroup;
    info.MaxDistance = info.ReverbZoneMix = 0;
  } else {
    info.MixerGroup = Settings::DefaultEffectMixerGroup;
    info.SpatialBlend = Settings::DefaultEffectSpatialBlend;
    info.MinDistance = Settings::Default3DAudioMinDistance;
    info.MaxDistance = Settings::Default3DAudioMaxDistance;
    info.ReverbZoneMix = Settings::DefaultReverbZoneMix;
  }
  return AddSound(info);
}

Ref<host::AudioSource> AudioMgr::AddSound(const PlayAudioInfo& info) {
  const Ref<AudioClipLoader> loader = AudioClipLoaderCache::GetFree(info.GameObject);
  if (!loader) return {};
  loader->ResName = info.Name;
  const Ref<host::AudioSource> source = loader->AudioSource();
  if (!source) {
    host::DestroyNow(loader);
    return {};
  }
  constexpr int linear = 1;
  source->playAtStart = !IsMute;
  source->loop = info.Loop;
  source->pitch = 1;
  source->volume = GetVolumeByType(info.Type);
  source->mute = source->volume <= 0;
  source->output = info.MixerGroup;
  source->spatialBlend = info.SpatialBlend;
  source->minDistance = info.MinDistance;
  source->maxDistance = info.MaxDistance;
  source->rollOff = linear;
  source->doppler = 0;
  source->bypassReverb = info.ReverbZoneMix == 0;
  source->reverbMix = info.ReverbZoneMix;
  loader->LoadSound();

  if (info.Loop) {
    if (!IsMute && !info.NotFade) FadeIn(source);
  } else if (info.RemoveAtEnd) {
    oneShots_.push_back({source});
  }
  return source;
}

void AudioMgr::RemoveSound(Ref<host::AudioSource> aus, bool needFade) {
  if (!aus) return;
  std::erase_if(oneShots_, [&aus](const OneShot& sound) { return sound.source == aus; });
  if (needFade && aus->loop && aus->Playing()) return FadeOut(aus, true);
  AudioClipLoaderCache::Free(aus);
  std::erase_if(fades_, [&aus](const Fade& fade) { return fade.source == aus; });
}

void AudioMgr::Update(float dt) {
  // Removing a sound changes these lists: collect first.
  std::vector<Ref<host::AudioSource>> over;
  std::erase_if(oneShots_, [&](OneShot& sound) {
    if (!sound.source || OneShotGoesOn(sound, dt)) return !sound.source;
    over.push_back(sound.source);
    return true;
  });
  for (const auto& source : std::exchange(over, {})) RemoveSound(source, true);
  std::erase_if(fades_, [&](Fade& fade) {
    if (!fade.source || FadeGoesOn(fade, dt)) return !fade.source;
    if (fade.removeAtEnd || !fade.source->clip) over.push_back(fade.source);
    return true;
  });
  for (const auto& source : over) RemoveSound(source, false);
}

bool AudioMgr::OneShotGoesOn(OneShot& sound, float dt) {
  const bool arrived = static_cast<bool>(sound.source->clip);
  float& left = arrived ? sound.timeLeft : sound.delayLeft;
  if (left < 0) {
    left = arrived ? sound.source->clip->length : 1;
    return true;
  }
  left -= dt;
  return left >= 0;
}

// --- Fades

AudioMgr::Fade* AudioMgr::FadeOf(const Ref<host::AudioSource>& source) {
  const auto found =
      std::find_if(fades_.begin(), fades_.end(), [&source](const Fade& fade) { return fade.source == source; });
  return found != fades_.end() ? &*found : nullptr;
}

void AudioMgr::FadeIn(const Ref<host::AudioSource>& source) {
  if (Fade* fade = FadeOf(source)) {
    fade->in = true;
  } else {
    fades_.push_back({source, source->volume, 0, true});
    source->volume = 0;
  }
}

void AudioMgr::FadeOut(const Ref<host::AudioSource>& source, bool removeAtEnd) {
  Fade* fade = FadeOf(source);
  if (!fade) fade = &fades_.emplace_back(Fade{source, source->volume, Settings::VolumeDuration, false});
  fade->in = false;
  fade->removeAtEnd |= removeAtEnd;
}

bool AudioMgr::FadeGoesOn(Fade& fade, float dt) {
  host::AudioSource& source = *fade.source;
  if (!source.Playing()) return fade.in;  // it waits for its clip, or for its node
  fade.time += fade.in ? dt : -dt;
  if (fade.in ? fade.time < Settings::VolumeDuration : fade.time > 0) {
    source.volume = fade.volume * fade.time / Settings::VolumeDuration;
    return true;
  }
  if (!fade.in) source.Stop();
  source.volume = fade.volume;
  return false;
}

// --- All sounds

void AudioMgr::StopAudio(bool fade) {
  IsMute = true;
  for (const Ref<host::AudioSource>& source : host::FindAll<host::AudioSource>()) {
    if (!source->clip) {
      source->playAtStart = false;
    } else if (source->Playing()) {
      source->loop&& fade ? FadeOut(source, false) : source->Stop();
    }
  }
}

void AudioMgr::PlayAudio() {
  IsMute = false;
  for (const Ref<host::AudioSource>& source : host::FindAll<host::AudioSource>()) {
    if (!source->Enabled()) continue;
    if (!source->loop || !source->clip) {
      source->playAtStart = true;
      continue;
    }
    const Fade* fade = FadeOf(source);
    if (fade ? fade->removeAtEnd : source->Playing()) continue;
    FadeIn(source);
    if (!source->Playing()) source->Play();
  }
}

void AudioMgr::SetBGMusicVolume() {
  for (const Ref<host::AudioSource>& source : host::FindAll<host::AudioSource>()) {
    if (!source->clip || !source->loop || !source->Playing()) continue;
    Fade* fade = FadeOf(source);
    float& volume = fade ? fade->volume : source->volume;
    if (volume <= 0) source->mute = false;  // it began while the music was off
    volume = Settings::MaxBGMVolume;
  }
}

}  // namespace velmora
