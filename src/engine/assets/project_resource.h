/*
 * Declares the facade through which the engine reaches resources: it implements the resource
 * interface over one shared ResourceMgr and holds little state of its own. The root drives it with
 * Start and Update, and callers check IsReady before they send requests. Requests then go through
 * the overrides, with results returned at once or given to callbacks. Tuning values come as
 * overloads or Get and Set pairs that read and write fields of the manager's components, so they
 * outlive this object's use by one caller. Some interface calls have empty or constant bodies.
 */
#pragma once

#include "engine/assets/resource_mgr.h"
#include "engine/cache/resource.h"

namespace velmora {

/// The resource service as the engine root hands it out: each operation goes to the resource manager or to the
/// component of it that knows. `IProjectResource` tells what they do; here stands what is new.
class ProjectResource : public IProjectResource {
 public:
  // Returning from here is not the sign that requests may come; that is IsReady, which reads the
  // manager's own HasInitialized flag.
  void Start() { resourceMgr_.Start(); }
  // Passes one step on to the manager; no time is handed over, so the manager has to find out the
  // elapsed time itself if it needs it.
  void Update() { resourceMgr_.Update(); }
  /// The start-up flow has finished: requests may come.
  bool IsReady() const { return resourceMgr_.HasInitialized; }

  // Known to callers, with nothing to do.
  void Shutdown() {}
  void OnEnterScene() {}
  void OnAdditiveLevelLoaded() {}

  /// How acts are preloaded; the scenes bring it.
  Delegate<void(const std::string& name, Delegate<void(const std::string&)> callback)> DoPreLoadActAsset;

  /// Unloads a scene of `GetAdditiveScene` at once, or takes back the request.
  void UnLoadAdditiveScene(const std::string& name);
  // Names the active scene of the host, which need not be the one asked for last through GetScene.
  std::string GetCurLevelName() const;
  /// A file of the resource server. The request belongs to the callback.
  void getWWWFromServer(const std::string& name, const WebCallback& callback);
  // A second name for the same figure: it calls the virtual GetGlobalTotalSize, so a change there,
  // or in a derived class, shows here too.
  int64_t GetGlobalTotalSizeNew() { return GetGlobalTotalSize(); }

  // Leaving a scene does reach the manager, unlike OnEnterScene and OnAdditiveLevelLoaded, so
  // skipping this call is not harmless in the way skipping those is.
  void OnLeaveScene() override;
  void EnsureDependencies(const std::string& name) override;
  void GetAsset(const std::string& name, AssetCallback callback, LoadPriority priority,
                Delegate<void()> errorAction) override;
  Asset* GetAssetDirect(const std::string& name) override;
  bool IsAssetCached(const std::string& name) override;
  void PreLoadActAsset(const std::string& name, Delegate<void(const std::string&)> callback) override;
  std::string GetBundleName(const std::string& name) override;
  void GetScene(const std::string& name, Delegate<void()> callback, LoadPriority priority) override;
  void GetSceneAsync(const std::string& name, Delegate<void()> callback, LoadPriority priority) override;
  void GetAdditiveScene(const std::string& name, Delegate<void()> callback, LoadPriority priority) override;
  void GetString(const std::string& name, TextCallback callback) override;
  void GetText(const std::string& name, TextCallback callback, bool inStream) override;
  void GetBytes(const std::string& name, BytesCallback callback, bool inStream) override;
  void PreloadBundle(const std::string& bundleName, BundleCallback callback, LoadPriority priority,
                     bool withDependencies) override;
  void ReleaseAsset(const std::string& name, Ref<host::Object> object) override;
  void LoadBundleMap(Delegate<void()> callback) override;
  // `removeInBundleAsset` is accepted for the interface but not read; `name` and `force` alone
  // decide what the manager is asked to do.
  void RemoveAsset(const std::string& name, bool force, bool removeInBundleAsset) override;
  void RemoveAllAsset() override;
  void ForceReleaseAllAsset() override;
  void SetAssetReleasePriority(const std::string& name, int priority, Ref<host::Object> object) override;
  void ReleaseAssetCallback(const std::string& name, const AssetCallback& callback) override;
  void MaxLoaderCount(int value) override;
  void LoadMaxTime(int seconds) override;
  void ScenePoolCount(int value) override;
  void SetProgress(const std::vector<std::string>& bundles, const std::vector<std::string>& assets,
                   Delegate<void(float)> handler, Delegate<void()> end) override;
  void SetDownProgress(const std::vector<std::string>& files, Delegate<void(float, int64_t, int64_t)> handler,
                       Delegate<void()> end) override;
  void RegisterAsset(const std::string& name, Ref<host::Object> object) override;
  void AddLanguageResource(const std::string& text) override;
  // Looks up the plain text without parameters, so placeholders such as "{0}" stay in the result,
  // and an unknown key gives an empty string.
  std::string GetStringByKey(const std::string& key) override;

  int GetCurrentCacheSize() override;
  int GetCacheCount() override;
  int GetPreferedCacheSize() override;
  void SetPreferedCacheSize(int size) override;
  float GetMinimalGCInterval() override;
  void SetMinimalGCInterval(float seconds) override;
  void SetLowAsyncLoadPriority(bool low) override;
  std::vector<std::string> DumpAssetBundleCacheInfo() override;
  const OrderedMap<std::string, int>& GetLoadedBundle() override;
  void SetAssetBundlePersistent(const std::string& bundleName) override;
  void UnSetAssetBundlePersistent(const std::string& bundleName) override;
  void SetAssetPersistent(const std::string& bundleName) override;
  void ForceGCCache() override;
  void TryGCCache() override;
  // There is no profiler state behind this class, so there is nothing to reset, and the dump below
  // is a fixed text that callers should not parse for figures.
  void ResetCacheProfiler() override {}
  std::string DumpCacheProfilerInfo() override { return "Profiler Off"; }
  std::vector<BundleResource*> GetAllBundle() override;
  int GetPendingBundleCount() override;
  // A constant and not a measurement; GetPendingBundleCount is the call that asks the cache
  // manager for a live number.
  int GetLoadingBundleIn10Seconds() override { return 0; }
  // The overloads here differ by argument: without one they read, with one they write. A derived
  // class that overrides one of a pair hides the other unless it brings it in again.
  int MaximalInstantiationPerFrame() override;
  void MaximalInstantiationPerFrame(int value) override;
  int MaximalLoadingAssetBundles() override;
  void MaximalLoadingAssetBundles(int value) override;
  float RegularGCFactor() override;
  void RegularGCFactor(float value) override;
  float SceneGCFactor() override;
  void SceneGCFactor(float value) override;
  bool UseAssetBundleLoadFromFile() override;
  void UseAssetBundleLoadFromFile(bool value) override;

  bool CompareWithLevelSmooth(int level, int id, bool total) override;
  bool CompareWithLevel(int level, int id, bool total, bool needLoading, bool fast) override;
  bool CompareWithLevel_Confirm(int level, int id, bool total, bool needLoading, bool fast,
                                Delegate<void(const Value&)> callback, const Value& data) override;
  bool OnlyCompareWithLevel(int level, bool total) override;
  // Safe to leave out of a sequence of calls, as it changes nothing and gives no sign of
  // completion to wait for.
  void SynchronizeBundleMap() override {}
  LoadingData& GetLoadingData() override;
  void SetAbortDownloader() override;
  void SetPauseDownloader(bool pause) override;
  void SetLimitDownLoad(int number, float speed) override;
  bool IsDownloaderPaused() override;
  const BundleMapItem* GetBundleMapItem(const std::string& bundleName) override;
  const OrderedMap<std::string, BundleMapItem>& GetLBR() override;
  bool InWifi() override;
  std::vector<int> GetGlobalLevelLocalSize() override;
  // Scaled down by 1024 and capped at INT_MAX, while GetGlobalTotalSize passes its 64-bit value on
  // unscaled; bring both to one unit before working out a share or a remainder.
  int GetGlobalLocalSize() override;
  int64_t GetGlobalTotalSize() override;
  void SetSmoothTaskNum(int value) override;
  void SetUpdateIvl(int frames) override;
  // The argument is ignored, so neither value changes how CompareWithLevelSmooth behaves.
  void SetNeedCompareSizeInSmoothMode(bool) override {}
  const std::set<std::string>& GetCachedAssets() override;
  void AddCacheAssets(const std::string& name) override;
  void AddCacheAssetsList(const std::vector<std::string>& names) override;
  bool IsLoadingAddtiveScene() override;
  void IsLoadingAddtiveScene(bool value) override;

 private:
  // Bound when the object is built and fixed from then on, which also rules out assigning one
  // ProjectResource to another. Since it refers to the single instance, two objects of this class
  // would share loads, caches and settings; just DoPreLoadActAsset is separate for each.
  ResourceMgr& resourceMgr_ = ResourceMgr::Instance();
};

}  // namespace velmora
