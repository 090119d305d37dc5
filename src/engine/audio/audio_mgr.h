#pragma once

#include <string>
#include <vector>

#include "host/media/sound.h"
#include "host/tree/node.h"

namespace velmora {

enum class AudioType { AUDIO_TYPE_EFFECT = 10, AUDIO_TYPE_BGM = 20 };

/// Which sound to play, where and how.
struct PlayAudioInfo {
  PlayAudioInfo(std::string name, Ref<host::Node> object, bool loop = false, bool removeAtEnd = true,
                AudioType type = AudioType::AUDIO_TYPE_EFFECT, bool notFade = false, Ref<host::MixerGroup> group = {})
      : GameObject(object),
        Type(type),
        Name(std::move(name)),
        Loop(loop),
        RemoveAtEnd(removeAtEnd),
        NotFade(notFade),
        MixerGroup(group) {}

  Ref<host::Node> GameObject;
  AudioType Type;
  std::string Name;
  bool Loop;
  bool RemoveAtEnd;  // a sound that doesn't loop goes with its clip's end
  bool NotFade;      // a looping sound starts at full volume
  Ref<host::MixerGroup> MixerGroup;
  float SpatialBlend = 0;  // 0: flat, 1: in space
  float MinDistance = 0, MaxDistance = 5;
  float ReverbZoneMix = 1;  // 0 bypasses reverb zones
};

/// Plays sounds by the names of their assets. The clip loads in the background; its source is there at once.
class IAudioMgr {
 public:
  virtual ~IAudioMgr() = default;
  /// None when there is no place to play it.
  virtual Ref<host::AudioSource> AddSound(const std::string& name, Ref<host::Node> obj, bool loop = false,
                                          bool removeAtEnd = true, AudioType type = AudioType::AUDIO_TYPE_EFFECT,
                                          bool notFade = false) = 0;
  virtual Ref<host::AudioSource> AddSound(const PlayAudioInfo& info) = 0;
  /// A looping sound fades out first, from the volume that it has.
  virtual void RemoveSound(Ref<host::AudioSource> aus, bool needFade = true) = 0;
  /// Ends the silence that `StopAudio` began.
  virtual void PlayAudio() = 0;
  virtual void StopAudio(bool fade = true) = 0;
  /// Gives playing music the volume of the settings.
  virtual void SetBGMusicVolume() = 0;
};

class AudioMgr : public IAudioMgr {
 public:
  Ref<host::AudioSource> AddSound(const std::string& name, Ref<host::Node> obj, bool loop, bool removeAtEnd,
                                  AudioType type, bool notFade) override;
  Ref<host::AudioSource> AddSound(const PlayAudioInfo& info) override;
  void RemoveSound(Ref<host::AudioSource> aus, bool needFade) override;
  void PlayAudio() override;
  void StopAudio(bool fade) override;
  void SetBGMusicVolume() override;

  /// Once per frame; `dt` in seconds of real time.
  void Update(float dt);
  static float GetVolumeByType(AudioType type);

  bool IsMute = false;

 private:
  /// A one-shot sound that waits for its clip, then for its end.
  struct OneShot {
    Ref<host::AudioSource> source;
    float delayLeft = -1, timeLeft = -1;  // below 0: not yet known
  };
  /// A sound on its way from silence to its own volume, or back.
  struct Fade {
    Ref<host::AudioSource> source;
    float volume;  // its own
    float time;    // seconds from silence
    bool in, removeAtEnd = false;
  };
  /// None for a sound that doesn't fade.
  Fade* FadeOf(const Ref<host::AudioSource>& source);
  // One that fades already turns round where it is.
  void FadeIn(const Ref<host::AudioSource>& source);
  void FadeOut(const Ref<host::AudioSource>& source, bool removeAtEnd);
  bool OneShotGoesOn(OneShot& sound, float dt);
  bool FadeGoesOn(Fade& fade, float dt);

  std::vector<OneShot> oneShots_;
  std::vector<Fade> fades_;  // one for each source
};

}  // namespace velmora
