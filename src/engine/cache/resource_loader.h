#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "engine/assets/i_project_resource.h"
#include "host/assets/bundle.h"
#include "host/web/web.h"

namespace velmora {

namespace host {
class AudioClip;
}

/// Where a loader stands in the queue of the loader manager.
enum class LoaderState { None, Wait, Loading, Over };
/// What is fetched.
enum class WWWType { AssetBundle, Text, Audio, Byte, WWW };

/// Fetches one file: waits for the bundles that its own bundle needs, then opens the bundle or asks for the file. When
/// nothing moves for `MaxLoadTime`, it starts over. A downloaded bundle that has been damaged since is fetched anew;
/// when that fails, the loader is done without a result.
class ResourceLoader : public Tracked {
 public:
  ResourceLoader(std::string name, LoadPriority priority) : Priority(priority), name_(std::move(name)) {}

  /// Once per frame, from the moment when its turn has come.
  void Update();
  /// Ends it: what is on its way is thrown away, and the result goes unless it is a plain web request.
  void Destroy();

  // The result; reading it before the loader is done logs an error.
  Ref<host::Bundle> AssetBundle() const;
  std::string Text() const;
  Bytes Byte() const;
  /// No loader makes one: none.
  Ref<host::AudioClip> AudioClip() const;
  host::WebRequest WWW() const;

  /// The file itself is on its way.
  bool IsLoading() const { return state_ == State::Load; }
  bool IsDone() const { return state_ == State::Done; }
  float Progress() const;
  bool IsDestroyed() const { return isDestroyed_; }
  /// The bundles that it waits for.
  const OrderedSet<std::string>& PendingDependencies() const { return pendingDependencies_; }

  LoaderState Stage = LoaderState::None;
  WWWType Type = WWWType::AssetBundle;
  LoadPriority Priority;
  uint64_t Turn = 0;       // the manager's: its place in the queue
  bool IsFromWeb = false;  // from the resource server
  /// The packaged copy also on a desktop.
  bool IsFromStream = false;
  bool IsPaused = false;

  static inline int MaxLoadTime = 30;  // seconds of game time

 private:
  enum class State {
    None,
    Preload,  // waits for the bundles that its own one needs
    Load,
    Repair,  // fetches a damaged copy anew
    Done,
  };

  void BeginPreload();
  void OnPreloadBundle(const std::string& name, Ref<host::Bundle> bundle);
  void BeginLoad();
  void OnEnded();
  bool IsStalled();
  void StartOver();
  void Repair();
  void CheckDone(const char* property) const;

  std::string name_, realName_;  // of the bundle or file; of the file as it is stored
  State state_ = State::None;
  // One of these two, by the type.
  host::WebRequest webRequest_;
  host::BundleOpening bundleOpening_;
  host::WebRequest repair_;  // none until a damaged copy is found; it is tried once
  OrderedSet<std::string> pendingDependencies_;
  std::pair<float, int64_t> lastProgress_;  // progress and bytes at the last look
  float stalledTime_ = 0;                   // seconds without any
  bool isDestroyed_ = false;
};

}  // namespace velmora
