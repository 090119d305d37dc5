#pragma once

#include <string>

#include "action/acts/act_component.h"

namespace velmora {
namespace host {
class AudioSource;
}
}  // namespace velmora

namespace velmora::Engine::Implement {

/// Plays one of some sounds where the entity is. The end of the act ends a looping sound; others play out.
class ActSound : public ActComponent {
 public:
  // The act's text.
  std::string SoundName;  // assets with "," between them: one by chance
  float PlayProbability = 1;
  float PitchFix = 1, PitchRand = 0;  // from the first up to so much more
  float SpatialBlend = -1;            // 0: flat, 1: in space; below 0: as the settings say
  bool SoundLoop = false;
  /// With a `DontDestroyTime` below 0 the end of the act ends every sound.
  bool StopOnDestroy = true;
  float DontDestroyTime = 0;
  float VolFix = 1, VolRand = 0, MaxTime = 0;  // known, not applied

  Engine::ActType ActType() const override { return Engine::ActType::ActorSound; }
  void OnTrigger() override;
  void OnDestroy() override;
  void GetResAsset(std::set<std::string>& names) override;
  static void Describe();

 private:
  Ref<host::AudioSource> audioSource_;
};

}  // namespace velmora::Engine::Implement
