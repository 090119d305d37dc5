#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/cache/resource_loader.h"

namespace velmora {

using AudioCallback = Delegate<void(const std::string& name, Ref<host::AudioClip> clip)>;
using WebCallback = Delegate<void(const std::string& name, host::WebRequest request)>;

/// One fetch of a file: its loader, and everybody who waits for the result. A callback stands in it at most once.
class Resource : public Tracked, public std::enable_shared_from_this<Resource> {
 public:
  using BundleResult =
      Delegate<void(const std::string& name, Ref<host::Bundle> bundle, bool dependency, LoadPriority priority)>;

  Resource(std::string name, LoadPriority priority);

  /// Queues the loader. One that was queued before is left alone.
  void LoadRes();
  void Resume() { loader_.IsPaused = false; }

  // Empty ones are ignored. All are told once; what could not be had is empty or none.
  void AddGotTextCallback(const TextCallback& callback);
  void AddGotBytesCallback(const BytesCallback& callback);
  void AddGotAudioCallback(const AudioCallback& callback);
  void AddGotWWWCallback(const WebCallback& callback);
  void AddGotBundleCallback(const BundleResult& callback);
  void AddGotSceneCallback(const Delegate<void()>& callback);
  void ReleaseWWWCallback(const WebCallback& callback) { std::erase(wwwCallbacks_, callback); }
  void ReleaseBundleCallback(const BundleResult& callback) { std::erase(bundleCallbacks_, callback); }

  /// The loader is done: tells everybody.
  void OnLoadRes();
  /// Ends the loader and forgets the callbacks. What is still on its way is thrown away.
  void Destroy();

  const std::string& Name() const { return name_; }
  ResourceLoader& Loader() { return loader_; }
  /// The result has arrived.
  bool ResOK() const { return resOK_; }

  int Size = 1000;  // bytes
  /// It loads a bundle because another one needs it.
  bool DependencyResource = false;
  /// While set, no loader starts.
  static inline bool StopLoad = false;

 private:
  std::string name_;
  ResourceLoader loader_;
  std::vector<TextCallback> textCallbacks_;
  std::vector<BytesCallback> bytesCallbacks_;
  std::vector<AudioCallback> audioCallbacks_;
  std::vector<BundleResult> bundleCallbacks_;
  std::vector<Delegate<void()>> sceneCallbacks_;
  std::vector<WebCallback> wwwCallbacks_;
  bool resOK_ = false;
};

}  // namespace velmora
