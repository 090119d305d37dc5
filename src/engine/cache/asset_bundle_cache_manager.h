#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/cache/asset_bundle_cache.h"
#include "host/assets/bundle.h"

namespace velmora {

/// The way from an open bundle file to the answered request. Bundles wait in line by priority, a few at a time load the
/// assets that are wanted, and enter the cache; then those who asked are answered, with a limited number of new
/// instances per frame. Callbacks may request, release and leave the scene as they like.
class AssetBundleCacheManager {
 public:
  /// Once per frame.
  void Update();
  /// The file of a bundle has arrived; none when it could not be had. A bundle that only others need (`dependency`) is
  /// cached as it is, unless somebody waits for one of its assets. Bundles that need each other are cached together.
  void OnLoadAssetBundle(const std::string& name, Ref<host::Bundle> bundle, bool dependency, LoadPriority priority);

  /// Answers at once when the asset is loaded and needs no new instance, else soon.
  void GetAssetInCache(const std::string& name, const AssetCallback& callback, LoadPriority priority);
  /// Joins the asset loads of a bundle that are under way; false when there are none.
  bool CheckAssetLoading(const std::string& bundleName, const std::string& name, LoadPriority priority);
  /// The bundle waits for its assets to be loaded, or loads them.
  bool HasLoadingInfo(const std::string& bundleName) const;

  void AddCallbackToDic(const std::string& name, const AssetCallback& callback);
  void AddCallbackToDic(const std::string& bundleName, const BundleCallback& callback);
  void RemoveAssetLoadCallback(const std::string& name, const AssetCallback& callback);
  /// Somebody waits for the asset.
  bool IsAwaited(const std::string& asset) const;

  /// The bundle and those that it needs count as used now.
  void Touch(const std::string& bundleName);
  /// The same for all from whose files assets are on their way.
  void TouchBusyBundles();

  /// The game scene is being left: nobody waits any more, and the cache is cleared of what can go.
  void ReleaseAssetbundleOnLevelLoad();

  AssetBundleCache& Cache() { return cache_; }
  const AssetBundleCache& Cache() const { return cache_; }
  int PendingBundles() const { return static_cast<int>(pendingBundles_.size()); }

  // See `IProjectResource`.
  int MaximalLoadingAssetBundles = 1;
  int MaximalInstantiationPerFrame = 1;  // below 2 only one bundle in a frame is done with, too

 private:
  struct AssetRequestInfo {
    std::string AssetName;
    host::AssetRequest Request;  // none: nobody wants it yet, or it was there already
    Ref<host::Object> Asset;     // when it was there already

    Ref<host::Object> Result() const { return Request ? Request.Result() : Asset; }
  };
  struct AssetBundleAssetLoadingInfo {
    std::string BundleName;
    Ref<host::Bundle> AssetBundle;
    LoadPriority Priority;
    std::vector<AssetRequestInfo> Requests;

    bool AllDone() const;
  };
  using Loading = std::shared_ptr<AssetBundleAssetLoadingInfo>;

  void EnqueuePendingAssetBunlde(Loading info);
  void DoEnqueuePending(const std::string& bundleName, LoadPriority priority, Ref<host::Bundle> bundle = {});
  void EnqueueInstantiateAsset(const std::shared_ptr<Asset>& asset);
  std::shared_ptr<Asset> Successor(const std::shared_ptr<Asset>& gone);
  void StartLoadAssets(const Loading& info);
  void RequestAssets(AssetBundleAssetLoadingInfo& info);
  void Finish(const AssetBundleAssetLoadingInfo& info);
  void CacheCircleOf(const std::string& name);
  BundleResource& CacheBundle(const std::string& name, const Ref<host::Bundle>& bundle);
  void MarkBundleDependency(BundleResource& entry);
  std::shared_ptr<Asset> TakeAsset(BundleResource& entry, const AssetBundleAssetLoadingInfo& info,
                                   const AssetRequestInfo& request);
  bool InvokeAssetLoaded(Asset& asset, int& instantiated);
  void InvokeBundleLoaded(const std::string& name, const Ref<host::Bundle>& bundle);

  AssetBundleCache cache_;
  std::vector<Loading> incomplete_;      // arrived; others that need them and that they need have not
  std::vector<Loading> pendingBundles_;  // open, and next in line to load their assets
  std::vector<Loading> loadingBundles_;  // those that load them
  std::vector<std::shared_ptr<Asset>> instantiationQueue_;  // loaded: those who wait need new instances
  // Those who wait, by the name of the asset or of the bundle.
  std::unordered_map<std::string, std::vector<AssetCallback>> assetLoadedCallbacks_;
  std::unordered_map<std::string, std::vector<BundleCallback>> bundleLoadedCallbacks_;
  int levelsLeft_ = 0;  // a callback may leave one: who asks after that doesn't wait for what had arrived before
};

}  // namespace velmora
