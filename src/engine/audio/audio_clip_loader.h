#pragma once

#include <map>
#include <string>
#include <vector>

#include "host/media/sound.h"
#include "host/tree/node.h"

namespace velmora {

/// One audio source on its node, with the clip that it got from the resource service.
class AudioClipLoader : public host::Component {
 public:
  std::string ResName;
  Ref<host::AudioSource> AudioSource() const { return mAudioSource; }

  /// Asks for the clip `ResName`; the source plays when it comes.
  void LoadSound();
  /// Gives the clip back.
  void Reset();

  void Created() override;
  void Removed() override;

 private:
  void OnLoadSound(const std::string& name, Ref<host::Object> asset);

  Ref<host::AudioSource> mAudioSource;
  Ref<host::Object> clip;
  std::string clipName;
};

/// Keeps the idle loaders of each node for reuse.
class AudioClipLoaderCache {
 public:
  /// None for a node that is gone.
  static Ref<AudioClipLoader> GetFree(Ref<host::Node> obj);
  static void Free(Ref<AudioClipLoader> loader);
  /// A source that has no loader is destroyed.
  static void Free(Ref<host::AudioSource> source);
  static void RegistFast(const host::AudioSource& source, Ref<AudioClipLoader> loader);
  static void Clear(AudioClipLoader& loader);
  static void ClearAll();

 private:
  // By the ids of nodes and sources, which outlive them.
  static inline std::map<uint64_t, std::vector<Ref<AudioClipLoader>>> glCache;
  static inline std::map<uint64_t, Ref<AudioClipLoader>> glFast;
};

}  // namespace velmora
