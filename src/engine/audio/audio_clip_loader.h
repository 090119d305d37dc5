#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/assets/asset_loan.h"
#include "host/media/sound.h"
#include "host/tree/node.h"

namespace velmora {

/// One audio source on its node, with the clip that it got from the resource service.
class AudioClipLoader : public host::Component {
 public:
  std::string ResName;  // of the clip; `LoadSound` reads it
  /// None when somebody has destroyed it.
  Ref<host::AudioSource> AudioSource() const { return audioSource_; }

  /// Asks for the clip in place of the one before. The source plays when it comes, and stays silent when there is none.
  void LoadSound();
  /// Gives the clip back, or no longer waits for it.
  void Reset();

  void Created() override;
  void Removed() override;

 private:
  void OnLoadSound(Ref<host::Object> asset);

  Ref<host::AudioSource> audioSource_;
  AssetLoan loan_;  // the clip
};

/// Keeps the idle loaders of each node for reuse.
class AudioClipLoaderCache {
 public:
  /// An idle loader of that node, or a new one. None for a node that is gone.
  static Ref<AudioClipLoader> GetFree(Ref<host::Node> obj);
  /// Takes its clip away, and keeps it for the next sound of its node.
  static void Free(Ref<AudioClipLoader> loader);
  /// The same with the loader of that source. A source that has none is destroyed.
  static void Free(Ref<host::AudioSource> source);
  /// Notes whose source it is, for `Free`.
  static void RegistFast(const host::AudioSource& source, Ref<AudioClipLoader> loader);
  /// For a loader that is being destroyed: forgets it.
  static void Clear(AudioClipLoader& loader);
  /// Forgets all.
  static void ClearAll();

 private:
  // By the ids of nodes and sources, which outlive them.
  static inline std::map<uint64_t, std::vector<Ref<AudioClipLoader>>> idleLoaders_;
  static inline std::map<uint64_t, Ref<AudioClipLoader>> loadersBySource_;
};

}  // namespace velmora
