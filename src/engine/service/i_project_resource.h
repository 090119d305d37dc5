#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "base/delegate.h"
#include "base/ordered.h"
#include "base/value.h"

namespace velmora {

namespace host {
class Bundle;
class Object;
}  // namespace host
class Asset;
class BundleMapItem;
class BundleResource;
class LoadingData;

/// Higher values are served first.
enum class LoadPriority { Default = 0, MostPrior = 20, Prior = 10, HighPrior = 15, PostLoad = -10, Low = -15 };
using DownLoadPriority = LoadPriority;

/// How firmly a cached bundle is kept. Callers may use other numbers too: above 0 it is never collected.
struct ReleasePriority {
  static constexpr int Default = 0;
  static constexpr int SaveAsset = 1;
  static constexpr int SaveBundle = 2;  // its open file stays as well
};

// Answers carry the name that was asked for; the result is none (or empty) when there is nothing to give.
using AssetCallback = Delegate<void(const std::string& name, Ref<host::Object> asset)>;
using BundleCallback = Delegate<void(const std::string& name, Ref<host::Bundle> bundle)>;
using TextCallback = Delegate<void(const std::string& name, const std::string& text)>;
using BytesCallback = Delegate<void(const std::string& name, const Bytes& bytes)>;

/// The resource service: assets by name with a priority and a callback, scenes, texts, bundle persistence, the cache
/// budget, and the comparison with and download from the resource server. Names are asset, scene, bundle or file
/// names as the bundle map knows them. A callback never runs inside the call unless the asset is already cached.
/// Main thread only.
class IProjectResource {
 public:
  virtual ~IProjectResource() = default;

  /// The game scene is being left: pending requests are dropped, the cache is cleaned.
  virtual void OnLeaveScene() = 0;
  /// Preloads the bundles that the asset's bundle depends on.
  virtual void EnsureDependencies(const std::string& name) = 0;
  /// Takes one reference, also without a callback; give it back with `ReleaseAsset`.
  virtual void GetAsset(const std::string& name, AssetCallback callback, LoadPriority priority = LoadPriority::Default,
                        Delegate<void()> errorAction = {}) = 0;
  /// The cache entry of a loaded asset, or none; requests nothing.
  virtual Asset* GetAssetDirect(const std::string& name) = 0;
  virtual bool IsAssetCached(const std::string& name) = 0;
  virtual void PreLoadActAsset(const std::string& name, Delegate<void(const std::string&)> callback = {}) = 0;
  /// Empty when no bundle holds the asset.
  virtual std::string GetBundleName(const std::string& name) = 0;

  /// Replaces the level by the scene `name`.
  virtual void GetScene(const std::string& name, Delegate<void()> callback = {},
                        LoadPriority priority = LoadPriority::MostPrior) = 0;
  /// The same, loading beside the current level and unloading that afterwards.
  virtual void GetSceneAsync(const std::string& name, Delegate<void()> callback = {},
                             LoadPriority priority = LoadPriority::MostPrior) = 0;
  /// Loads the scene on top of the current level; the callback comes when its objects exist.
  virtual void GetAdditiveScene(const std::string& name, Delegate<void()> callback = {},
                                LoadPriority priority = LoadPriority::MostPrior) = 0;

  virtual void GetString(const std::string& name, TextCallback callback) = 0;
  virtual void GetText(const std::string& name, TextCallback callback, bool inStream = false) = 0;
  virtual void GetBytes(const std::string& name, BytesCallback callback, bool inStream = false) = 0;

  virtual void PreloadBundle(const std::string& bundleName, BundleCallback callback = {},
                             LoadPriority priority = LoadPriority::Default, bool withDependencies = false) = 0;
  virtual void ReleaseAsset(const std::string& name, Ref<host::Object> object) = 0;
  virtual void LoadBundleMap(Delegate<void()> callback = {}) = 0;
  virtual void RemoveAsset(const std::string& name, bool force = true, bool removeInBundleAsset = true) = 0;
  virtual void RemoveAllAsset() = 0;
  virtual void ForceReleaseAllAsset() = 0;
  virtual void SetAssetReleasePriority(const std::string& name, int priority, Ref<host::Object> object) = 0;
  /// Takes back the callback of a pending `GetAsset`.
  virtual void ReleaseAssetCallback(const std::string& name, const AssetCallback& callback) = 0;
  virtual void MaxLoaderCount(int value) = 0;
  virtual void LoadMaxTime(int seconds) = 0;
  virtual void ScenePoolCount(int value) = 0;

  /// Load progress, 0 to 1, over the named bundles and assets.
  virtual void SetProgress(const std::vector<std::string>& bundles, const std::vector<std::string>& assets,
                           Delegate<void(float)> handler, Delegate<void()> end = {}) = 0;
  virtual void SetDownProgress(const std::vector<std::string>& files,
                               Delegate<void(float progress, int64_t done, int64_t total)> handler,
                               Delegate<void()> end = {}) = 0;
  /// Enters an object that the caller holds: later requests for the name get it.
  virtual void RegisterAsset(const std::string& name, Ref<host::Object> object) = 0;
  /// Locale lines "key=value".
  virtual void AddLanguageResource(const std::string& text) = 0;
  virtual std::string GetStringByKey(const std::string& key) = 0;

  // The bundle cache; sizes in bytes.
  virtual int GetCurrentCacheSize() = 0;
  virtual int GetCacheCount() = 0;
  virtual int GetPreferedCacheSize() = 0;
  virtual void SetPreferedCacheSize(int size) = 0;
  virtual float GetMinimalGCInterval() = 0;
  virtual void SetMinimalGCInterval(float seconds) = 0;
  virtual void SetLowAsyncLoadPriority(bool low) = 0;
  virtual std::vector<std::string> DumpAssetBundleCacheInfo() = 0;
  virtual const OrderedMap<std::string, int>& GetLoadedBundle() = 0;

  /// A persistent bundle stays in the cache with its file open; with persistent assets its file may close.
  virtual void SetAssetBundlePersistent(const std::string& bundleName) = 0;
  virtual void UnSetAssetBundlePersistent(const std::string& bundleName) = 0;
  virtual void SetAssetPersistent(const std::string& bundleName) = 0;

  virtual void ForceGCCache() = 0;
  virtual void TryGCCache() = 0;
  virtual void ResetCacheProfiler() = 0;
  virtual std::string DumpCacheProfilerInfo() = 0;
  virtual std::vector<BundleResource*> GetAllBundle() = 0;
  virtual int GetPendingBundleCount() = 0;
  virtual int GetLoadingBundleIn10Seconds() = 0;

  virtual int MaximalInstantiationPerFrame() = 0;
  virtual void MaximalInstantiationPerFrame(int value) = 0;
  virtual int MaximalLoadingAssetBundles() = 0;
  virtual void MaximalLoadingAssetBundles(int value) = 0;
  virtual float RegularGCFactor() = 0;
  virtual void RegularGCFactor(float value) = 0;
  /// The share of the budget that may stay after a scene change.
  virtual float SceneGCFactor() = 0;
  virtual void SceneGCFactor(float value) = 0;
  /// Bundles are opened straight from their local files.
  virtual bool UseAssetBundleLoadFromFile() = 0;
  virtual void UseAssetBundleLoadFromFile(bool value) = 0;

  // Comparison with the resource server and downloads, by level. `id` comes back in the download's record.
  virtual bool CompareWithLevelSmooth(int level, int id, bool total = true) = 0;
  virtual bool CompareWithLevel(int level, int id, bool total = true, bool needLoading = true, bool fast = true) = 0;
  virtual bool CompareWithLevel_Confirm(int level, int id, bool total = true, bool needLoading = true, bool fast = true,
                                        Delegate<void(const Value&)> callback = {}, const Value& data = {}) = 0;
  /// True when the level lacks files.
  virtual bool OnlyCompareWithLevel(int level, bool total = true) = 0;
  virtual void SynchronizeBundleMap() = 0;
  virtual LoadingData& GetLoadingData() = 0;
  virtual void SetAbortDownloader() = 0;
  virtual void SetPauseDownloader(bool pause) = 0;
  virtual void SetLimitDownLoad(int number, float speed) = 0;
  virtual bool IsDownloaderPaused() = 0;
  virtual const BundleMapItem* GetBundleMapItem(const std::string& bundleName) = 0;
  /// The packaged bundle map's lines.
  virtual const OrderedMap<std::string, BundleMapItem>& GetLBR() = 0;
  virtual bool InWifi() = 0;
  virtual std::vector<int> GetGlobalLevelLocalSize() = 0;
  virtual int GetGlobalLocalSize() = 0;      // kilobytes
  virtual int64_t GetGlobalTotalSize() = 0;  // bytes
  virtual void SetSmoothTaskNum(int value) = 0;
  virtual void SetUpdateIvl(int frames) = 0;
  virtual void SetNeedCompareSizeInSmoothMode(bool value) = 0;

  virtual const std::set<std::string>& GetCachedAssets() = 0;
  virtual void AddCacheAssets(const std::string& name) = 0;
  virtual void AddCacheAssetsList(const std::vector<std::string>& names) = 0;
  virtual bool IsLoadingAddtiveScene() = 0;
  virtual void IsLoadingAddtiveScene(bool value) = 0;
};

}  // namespace velmora
