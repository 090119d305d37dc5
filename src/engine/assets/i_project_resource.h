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
/// budget, and the comparison with and download from the resource server. Names are asset, scene, bundle or file names
/// as the bundle map knows them. A callback runs inside the call only when the answer is there already; requests for
/// assets that are still open when the game scene is left are never answered. Main thread only.
///
/// `RootCore::ResMgr()` gives it. Who needs one asset for a while takes an `AssetLoan`, which gives it back in any
/// case. The hooks with which interface, effects and configuration ask for assets lead here, too; nobody else needs
/// them.
class IProjectResource {
 public:
  virtual ~IProjectResource() = default;

  /// The game scene is being left: open requests are dropped, the cache is cleaned.
  virtual void OnLeaveScene() = 0;
  /// Preloads the bundles that the asset's bundle depends on.
  virtual void EnsureDependencies(const std::string& name) = 0;
  /// Hands out one object of the asset, to be given back with `ReleaseAsset`: of a template an instance of its own,
  /// else the asset itself. The callback gets none when the bundle has no such asset, or a damaged one; `errorAction`
  /// comes in its place when no bundle holds the name. While the bundle can't be had, the callback waits for
  /// the next request of the asset. Without a callback the reference is taken only when the asset has yet to be loaded.
  virtual void GetAsset(const std::string& name, AssetCallback callback, LoadPriority priority = LoadPriority::Default,
                        Delegate<void()> errorAction = {}) = 0;
  /// The cache entry of an asset, loaded or not, or none; requests nothing, but counts as a use.
  virtual Asset* GetAssetDirect(const std::string& name) = 0;
  /// `GetAsset` would find the asset loaded. The question is no use.
  virtual bool IsAssetCached(const std::string& name) = 0;
  /// Loads the text of an act and what that needs; the callback gets the name. Nothing happens before the scenes have
  /// been started.
  virtual void PreLoadActAsset(const std::string& name, Delegate<void(const std::string&)> callback = {}) = 0;
  /// Empty when no bundle holds the asset.
  virtual std::string GetBundleName(const std::string& name) = 0;

  // Scenes always come first: their `priority` has no effect. What can't be had is never answered.
  /// Replaces the level by the scene `name`. The callback comes when its bundle is there.
  virtual void GetScene(const std::string& name, Delegate<void()> callback = {},
                        LoadPriority priority = LoadPriority::MostPrior) = 0;
  /// The same, loading beside the current level and unloading that afterwards.
  virtual void GetSceneAsync(const std::string& name, Delegate<void()> callback = {},
                             LoadPriority priority = LoadPriority::MostPrior) = 0;
  /// Loads the scene on top of the current level; the callback comes when its objects exist.
  virtual void GetAdditiveScene(const std::string& name, Delegate<void()> callback = {},
                                LoadPriority priority = LoadPriority::MostPrior) = 0;

  /// The text of a text asset; empty when there is none. Kept until the game scene is left.
  virtual void GetString(const std::string& name, TextCallback callback) = 0;
  // A whole file, downloaded or packaged; empty when there is none. An empty name is never answered. `inStream`: the
  // packaged files also on a desktop, which has others for trying things out.
  virtual void GetText(const std::string& name, TextCallback callback, bool inStream = false) = 0;
  virtual void GetBytes(const std::string& name, BytesCallback callback, bool inStream = false) = 0;

  /// Loads a bundle by its name, or by that of one of its assets, and all assets of it. The callback gets none when it
  /// can't be had, or when its file has been closed since. `withDependencies`: it is wanted because others need it; its
  /// file is opened, and none of its assets loaded.
  virtual void PreloadBundle(const std::string& bundleName, BundleCallback callback = {},
                             LoadPriority priority = LoadPriority::Default, bool withDependencies = false) = 0;
  /// Gives back an object that `GetAsset` has handed out. One that nobody knows is destroyed.
  virtual void ReleaseAsset(const std::string& name, Ref<host::Object> object) = 0;
  /// Reads the packaged bundle map again, and calls back when that is done. The server's map stays in use.
  virtual void LoadBundleMap(Delegate<void()> callback = {}) = 0;
  /// Unloads an asset that nobody refers to or waits for. `force`: of one in use, the spare instances go.
  /// `removeInBundleAsset` has no effect.
  virtual void RemoveAsset(const std::string& name, bool force = true, bool removeInBundleAsset = true) = 0;
  // Both concern audio files alone. Assets of bundles go with the cache's collections.
  virtual void RemoveAllAsset() = 0;
  virtual void ForceReleaseAllAsset() = 0;
  /// How firmly the cache keeps the asset's bundle, see `ReleasePriority`. Gives `object` back as well.
  virtual void SetAssetReleasePriority(const std::string& name, int priority, Ref<host::Object> object) = 0;
  /// Takes back the callback of an open `GetAsset`.
  virtual void ReleaseAssetCallback(const std::string& name, const AssetCallback& callback) = 0;
  /// How many files are fetched at once.
  virtual void MaxLoaderCount(int value) = 0;
  /// A load in which nothing has moved for so long starts over.
  virtual void LoadMaxTime(int seconds) = 0;
  /// Without effect: no scene bundles are kept beside the cache.
  virtual void ScenePoolCount(int value) = 0;

  /// Load progress, 0 to 1, over the named bundles and assets with all that they need; in place of those before. `end`
  /// comes in the frame after the last report.
  virtual void SetProgress(const std::vector<std::string>& bundles, const std::vector<std::string>& assets,
                           Delegate<void(float)> handler, Delegate<void()> end = {}) = 0;
  /// How much of these files of the running download has arrived, in bytes; in place of those before. Without names the
  /// handlers join the present ones.
  virtual void SetDownProgress(const std::vector<std::string>& files,
                               Delegate<void(float progress, int64_t done, int64_t total)> handler,
                               Delegate<void()> end = {}) = 0;
  /// Enters an object that the caller holds: later requests for the name get it.
  virtual void RegisterAsset(const std::string& name, Ref<host::Object> object) = 0;
  /// Locale lines "key=value". The first value of a key stays.
  virtual void AddLanguageResource(const std::string& text) = 0;
  /// Empty for an unknown key.
  virtual std::string GetStringByKey(const std::string& key) = 0;

  // The bundle cache; sizes in bytes. Above its budget it lets go of what nobody needs, at most once in each interval.
  virtual int GetCurrentCacheSize() = 0;
  virtual int GetCacheCount() = 0;
  virtual int GetPreferedCacheSize() = 0;
  virtual void SetPreferedCacheSize(int size) = 0;
  virtual float GetMinimalGCInterval() = 0;
  virtual void SetMinimalGCInterval(float seconds) = 0;
  /// While it is set, threads that load in the background give way to the game.
  virtual void SetLowAsyncLoadPriority(bool low) = 0;
  /// Some lines for each cached bundle, in pieces for the log.
  virtual std::vector<std::string> DumpAssetBundleCacheInfo() = 0;
  /// Sizes of bundles that somebody recorded; nobody does.
  virtual const OrderedMap<std::string, int>& GetLoadedBundle() = 0;

  // A persistent bundle stays in the cache with its file open; with persistent assets its file may close. An unknown
  // bundle is told to the log.
  virtual void SetAssetBundlePersistent(const std::string& bundleName) = 0;
  /// Ends both.
  virtual void UnSetAssetBundlePersistent(const std::string& bundleName) = 0;
  virtual void SetAssetPersistent(const std::string& bundleName) = 0;

  // Both let go of what nobody needs, whatever the budget. What was used within the last seconds stays.
  /// At once, with all spare instances.
  virtual void ForceGCCache() = 0;
  /// When nothing loads and the interval is over.
  virtual void TryGCCache() = 0;
  /// Without effect: there is no profiler.
  virtual void ResetCacheProfiler() = 0;
  /// Always "Profiler Off".
  virtual std::string DumpCacheProfilerInfo() = 0;
  /// Those in the cache.
  virtual std::vector<BundleResource*> GetAllBundle() = 0;
  /// Bundles that are open and wait for their assets to be loaded.
  virtual int GetPendingBundleCount() = 0;
  /// Always 0.
  virtual int GetLoadingBundleIn10Seconds() = 0;

  /// How many new instances of one template are made in a frame.
  virtual int MaximalInstantiationPerFrame() = 0;
  virtual void MaximalInstantiationPerFrame(int value) = 0;
  /// From how many bundles assets are loaded at once.
  virtual int MaximalLoadingAssetBundles() = 0;
  virtual void MaximalLoadingAssetBundles(int value) = 0;
  /// Kept without effect.
  virtual float RegularGCFactor() = 0;
  virtual void RegularGCFactor(float value) = 0;
  /// The share of the budget that may stay after a scene change.
  virtual float SceneGCFactor() = 0;
  virtual void SceneGCFactor(float value) = 0;
  /// Bundles are opened straight from their local files: of each only the assets that are wanted are loaded, and some
  /// files may close while their assets are in use.
  virtual bool UseAssetBundleLoadFromFile() = 0;
  virtual void UseAssetBundleLoadFromFile(bool value) = 0;

  // Comparison with the resource server and downloads, by level; `total`: with all lower levels. `id` comes back in the
  // download's record. One that finds something takes the place of a running download.
  /// In the background: some entries per frame, then a slow download. Always true.
  virtual bool CompareWithLevelSmooth(int level, int id, bool total = true) = 0;
  /// Starts to fetch what the level lacks; false when nothing is missing. `needLoading`: the player is shown how far it
  /// is. `fast`: at full speed.
  virtual bool CompareWithLevel(int level, int id, bool total = true, bool needLoading = true, bool fast = true) = 0;
  /// Asks the player first, whose consent is `callback(data)`, or without a callback starts the download. False when
  /// nothing is missing.
  virtual bool CompareWithLevel_Confirm(int level, int id, bool total = true, bool needLoading = true, bool fast = true,
                                        Delegate<void(const Value&)> callback = {}, const Value& data = {}) = 0;
  /// True when the level lacks files; fetches nothing.
  virtual bool OnlyCompareWithLevel(int level, bool total = true) = 0;
  /// Without effect: the maps are brought up to date when the program starts.
  virtual void SynchronizeBundleMap() = 0;
  /// The record of the download that runs, or of the last one.
  virtual LoadingData& GetLoadingData() = 0;
  /// Ends the comparison or the download that runs; nobody hears how.
  virtual void SetAbortDownloader() = 0;
  /// Files that are under way go on. The record's `InLoading` takes the same value.
  virtual void SetPauseDownloader(bool pause) = 0;
  /// Files at once (1 to 5) and kilobytes per second, for a background download that is still comparing: every
  /// comparison begins with limits of its own.
  virtual void SetLimitDownLoad(int number, float speed) = 0;
  virtual bool IsDownloaderPaused() = 0;
  /// The line of the server's bundle map; none for an unknown bundle, and before that map has been read.
  virtual const BundleMapItem* GetBundleMapItem(const std::string& bundleName) = 0;
  /// The packaged bundle map's lines.
  virtual const OrderedMap<std::string, BundleMapItem>& GetLBR() = 0;
  virtual bool InWifi() = 0;
  /// Kilobytes of each level that are not in the package, whether they have been downloaded or not.
  virtual std::vector<int> GetGlobalLevelLocalSize() = 0;
  // What is downloaded of them, in kilobytes, and all of them, in bytes.
  virtual int GetGlobalLocalSize() = 0;
  virtual int64_t GetGlobalTotalSize() = 0;
  /// How many lines of the bundle map a background comparison looks at per frame.
  virtual void SetSmoothTaskNum(int value) = 0;
  /// Frames between two looks at the end of a background download.
  virtual void SetUpdateIvl(int frames) = 0;
  /// Without effect: sizes are always compared.
  virtual void SetNeedCompareSizeInSmoothMode(bool value) = 0;

  // Names of assets that shall stay cached: their bundles are passed over once when they could go.
  virtual const std::set<std::string>& GetCachedAssets() = 0;
  virtual void AddCacheAssets(const std::string& name) = 0;
  virtual void AddCacheAssetsList(const std::vector<std::string>& names) = 0;
  /// A level is on its way by `GetSceneAsync`.
  virtual bool IsLoadingAddtiveScene() = 0;
  virtual void IsLoadingAddtiveScene(bool value) = 0;
};

}  // namespace velmora
