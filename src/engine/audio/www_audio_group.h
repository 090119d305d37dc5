#pragma once

#include "engine/cache/res_type_group.h"

namespace velmora {

/// Audio files by name. No loader makes a clip of one: every callback gets none.
class WWWAudioGroup : public ResTypeGroup {
 public:
  void GetAudioClip(const std::string& name, const AudioCallback& callback,
                    LoadPriority priority = LoadPriority::Default);
  /// None for a name that is unknown, or no clip.
  Ref<host::AudioClip> GetAudio(const std::string& name);
  std::shared_ptr<Resource> CreateResource(const std::string& name, LoadPriority priority) override;

 private:
  void OnLoadAudio(const std::string& name, Ref<host::AudioClip> clip);
};

}  // namespace velmora
