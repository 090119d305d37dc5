/*
 * Picks one sound from a list by chance, starts it at the entity through the audio manager, and
 * decides at the end of the act whether to cut it off. `OnTrigger` keeps the source that it gets
 * in `audioSource_`, and `OnDestroy` needs it there to remove the sound.
 */
#include "action/acts/act_sound.h"

#include "action/acts/entity_act.h"
#include "base/describe.h"
#include "base/text/split.h"
#include "engine/audio/audio_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/root_core.h"
#include "host/app/dice.h"
#include "scene/entity/entity.h"

namespace velmora::Engine::Implement {

void ActSound::OnTrigger() {
  Enable(false);
  const float chance = host::Random().Unit();
  // A draw of exactly 0 is refused, else a `PlayProbability` of 0 could still play, as 0 is not
  // above 0. With 0.25, a draw of 0.2 plays and one of 0.3 does not.
  if (SoundName.empty() || chance == 0 || chance > PlayProbability) return;

  const std::vector<std::string_view> names = Split(SoundName, ",");
  const auto choice = static_cast<size_t>(host::Random().Below(0, static_cast<int>(names.size())));
  PlayAudioInfo sound{std::string(names[choice]), Entity()->GameObject(), SoundLoop};
  sound.NotFade = true;
  sound.MixerGroup = EngineDelegateCore::DefaultEffectMixerGroup;
  sound.SpatialBlend = SpatialBlend >= 0 ? SpatialBlend : EngineDelegateCore::DefaultEffectSpatialBlend;
  sound.MinDistance = EngineDelegateCore::Default3DAudioMinDistance;
  sound.MaxDistance = EngineDelegateCore::Default3DAudioMaxDistance;
  sound.ReverbZoneMix = EngineDelegateCore::DefaultReverbZoneMix;
  audioSource_ = RootCore::AudioMgr()->AddSound(sound);
  if (!audioSource_) {
    // `Enable` is off by now, so only this makes the component due again. The new try draws the
    // chance and the sound afresh.
    hasTriggered = false;  // it tries again in the next frame
    return;
  }
  audioSource_->volume = AudioMgr::GetVolumeByType(sound.Type) * EntityAct()->AudioVolumeMultiplier();
  // A `PitchFix` of 1 with a `PitchRand` of 0.2 gives a pitch from 1 to 1.2.
  audioSource_->pitch = PitchFix + host::Random().Between(0, PitchRand);
}

void ActSound::OnDestroy() {
  ActComponent::OnDestroy();
  // With the defaults, `StopOnDestroy` set and `DontDestroyTime` 0, a sound without a loop plays
  // out; at -1 it is cut off.
  const bool ends = SoundLoop || (StopOnDestroy && DontDestroyTime < 0);
  IAudioMgr* sounds = RootCore::AudioMgr();
  if (ends && sounds) sounds->RemoveSound(audioSource_);
  audioSource_ = nullptr;
}

void ActSound::GetResAsset(std::set<std::string>& names) {
  for (const std::string_view name : Split(SoundName, ",")) {
    if (!name.empty()) names.emplace(name);
  }
}

void ActSound::Describe() {
  velmora::Describe<ActSound>("Engine.Implement.ActSound")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::ActorSound))
      .Field("SoundName", &ActSound::SoundName)
      .Field("PlayProbability", &ActSound::PlayProbability)
      .Field("VolFix", &ActSound::VolFix)
      .Field("VolRand", &ActSound::VolRand)
      .Field("PitchFix", &ActSound::PitchFix)
      .Field("PitchRand", &ActSound::PitchRand)
      .Field("SpatialBlend", &ActSound::SpatialBlend)
      .Field("MaxTime", &ActSound::MaxTime)
      .Field("DontDestroyTime", &ActSound::DontDestroyTime)
      .Field("SoundLoop", &ActSound::SoundLoop)
      .Field("StopOnDestroy", &ActSound::StopOnDestroy);
}

}  // namespace velmora::Engine::Implement
