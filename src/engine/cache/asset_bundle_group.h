#pragma once

#include <string>

#include "engine/cache/asset_bundle_cache_manager.h"
#include "engine/cache/res_type_group.h"

namespace velmora {

/// What `PreloadBundle` answers: nobody knows the bundle, it is on its way, it is there. The other two are not in use.
enum class ResourceState { Failed = 0, NotCreate = 1, Create = 2, Wait = 3, OK = 4 };

/// Answers every request for an asset or a bundle: from the cache, or by loading the bundle with all that it needs.
/// Loaded assets are in the cache; the asset table of the base stays empty. So its `GetAsset` by name finds nothing
/// here, and `RemoveAllAsset` and `ForceReleaseAll` remove nothing.
class AssetBundleGroup : public ResTypeGroup {
 public:
  using ResTypeGroup::GetAsset;
  /// See `IProjectResource::GetAsset`.
  void GetAsset(const std::string& name, const AssetCallback& callback, LoadPriority priority = LoadPriority::Default,
                const Delegate<void()>& errorAction = {});
  /// Takes the name of a bundle, or of one of its assets. The callback gets none when the bundle cannot be had, or when
  /// its file is closed while its assets are cached. `dependencyResource`: no asset of it is wanted for its own sake.
  ResourceState PreloadBundle(const std::string& name, const BundleCallback& callback = {},
                              LoadPriority priority = LoadPriority::Default, bool dependencyResource = false);
  /// Preloads the bundles that the asset's bundle needs.
  void EnsureDependencies(const std::string& name);

  /// None when it isn't loaded.
  Asset* GetAssetDirect(const std::string& name) { return Cache().GetAssetInCache(name).get(); }
  bool HasLoaded(const std::string& name) const override;
  /// `GetAsset` would find it now. The question is no use of its bundle.
  bool IsResCached(const std::string& name) const override;
  /// With its file open.
  bool HasCached(const std::string& bundleName);
  bool IsBundleCached(const std::string& bundleName) { return Cache()[bundleName]; }
  /// Ties a scene's bundle, which has no file here, to the cached ones that it needs.
  void CacheSceneBundleDependency(Bundle& bundle) { Cache().CacheSceneBundleDependency(bundle.shared_from_this()); }
  void ReleaseAssetCallback(const std::string& name, const AssetCallback& callback) {
    cacheMgr_.RemoveAssetLoadCallback(name, callback);
  }

  void Update() override;
  std::shared_ptr<Resource> CreateResource(const std::string& name, LoadPriority priority) override;
  Asset& SetAsset(const std::string& name, Ref<host::Object> object, const std::string& bundleName = {}) override;
  bool ReleaseAssetReference(const std::string& name, const Ref<host::Object>& object) override;
  void SetAssetReleasePriority(const std::string& name, int priority, const Ref<host::Object>& object) override;
  bool RemoveAsset(const std::string& name, bool force = true) override;
  void ReleaseAssetbundle() override { cacheMgr_.ReleaseAssetbundleOnLevelLoad(); }

  AssetBundleCacheManager& CacheManager() { return cacheMgr_; }
  AssetBundleCache& Cache() { return cacheMgr_.Cache(); }
  // The cache's own collections. What is being loaded counts as used now, and so does what it needs: loads may take
  // longer than unused bundles live.
  void ForceGCCache();
  void TryGCCache();
  /// Sizes by name, of those that somebody recorded.
  const OrderedMap<std::string, int>& GetLoadedBundle() const { return loadedBundles_; }
  void TryRecordBundle(const std::string& name, int size) { loadedBundles_.Add(name, size); }

 private:
  void OnLoadAssetBundle(const std::string& name, Ref<host::Bundle> bundle, bool dependency, LoadPriority priority);
  void TouchBusyBundles();
  /// Starts to load the bundle, or raises its priority when it is under way.
  void Fetch(const std::string& bundleName, LoadPriority priority, bool dependencyResource);

  AssetBundleCacheManager cacheMgr_;
  OrderedMap<std::string, int> loadedBundles_;  // for `GetLoadedBundle`
};

}  // namespace velmora
