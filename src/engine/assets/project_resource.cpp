/*
 * Passes resource requests on to the shared resource manager and the components it gives access
 * to. Asset and bundle calls go mainly to the asset bundle group, whose cache holds the memory
 * settings and whose cache manager holds the loading limits; scenes, text files, locale texts,
 * progress and downloads are served by other components. Results come back as return values or
 * through the callbacks handed on, and this class stores none of them. Some calls do more than
 * forward: they set up progress tracking, look up a bundle before flagging it, or scale a size.
 */
#include "engine/assets/project_resource.h"

#include "engine/assets/bundle_entry.h"
#include "engine/assets/locale_resource.h"
#include "engine/assets/scene_bundle_group.h"
#include "engine/assets/string_delegate.h"
#include "engine/assets/www_file_group.h"
#include "engine/cache/asset_bundle_group.h"
#include "engine/cache/loader_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/update/downloader_mgr.h"
#include "engine/update/downloading_progress.h"
#include "engine/update/level_compare.h"
#include "engine/update/loading_progress.h"
#include "engine/update/version_check.h"
#include "host/app/log.h"
#include "host/device/device.h"
#include "host/scene/levels.h"

namespace velmora {

namespace {

/// None, with `failure` and the name in the log, for an unknown bundle.
Bundle* KnownBundle(const ResourceMgr& manager, const std::string& name, const char* failure) {
  // The result goes back even when null, so callers test it before they write a flag; an unknown
  // name changes nothing and leaves an error in the log.
  Bundle* bundle = manager.GetBundle(name);
  if (!bundle) host::LogError(failure + name);
  return bundle;
}

}  // namespace

// --- Assets

void ProjectResource::EnsureDependencies(const std::string& name) {
  resourceMgr_.AssetBundleGroup().EnsureDependencies(name);
}
void ProjectResource::GetAsset(const std::string& name, AssetCallback callback, LoadPriority priority,
                               Delegate<void()> errorAction) {
  resourceMgr_.AssetBundleGroup().GetAsset(name, callback, priority, errorAction);
}
Asset* ProjectResource::GetAssetDirect(const std::string& name) {
  return resourceMgr_.AssetBundleGroup().GetAssetDirect(name);
}
bool ProjectResource::IsAssetCached(const std::string& name) {
  return resourceMgr_.AssetBundleGroup().IsResCached(name);
}
// Bypasses the resource manager: the work is done by whatever delegate has been assigned to
// DoPreLoadActAsset, and that delegate also decides when `callback` runs.
void ProjectResource::PreLoadActAsset(const std::string& name, Delegate<void(const std::string&)> callback) {
  DoPreLoadActAsset(name, std::move(callback));
}
std::string ProjectResource::GetBundleName(const std::string& name) {
  return resourceMgr_.GetBundleName(name);
}
void ProjectResource::PreloadBundle(const std::string& bundleName, BundleCallback callback, LoadPriority priority,
                                    bool withDependencies) {
  resourceMgr_.AssetBundleGroup().PreloadBundle(bundleName, callback, priority, withDependencies);
}
void ProjectResource::RegisterAsset(const std::string& name, Ref<host::Object> object) {
  resourceMgr_.AssetBundleGroup().SetAsset(name, std::move(object));
}

// --- Scenes

void ProjectResource::OnLeaveScene() {
  resourceMgr_.OnLeaveScene();
}
// The priority is part of the interface but is not used for scenes: this call, GetSceneAsync and
// GetAdditiveScene all drop it, so passing a higher one does not reorder scene loads.
void ProjectResource::GetScene(const std::string& name, Delegate<void()> callback, LoadPriority) {
  resourceMgr_.SceneBundleGroup().GetScene(name, callback);
}
// Takes the same route as GetScene and differs just in the `true` handed on as the last argument;
// a change to one path in the scene group therefore touches both.
void ProjectResource::GetSceneAsync(const std::string& name, Delegate<void()> callback, LoadPriority) {
  resourceMgr_.SceneBundleGroup().GetScene(name, callback, true);
}
void ProjectResource::GetAdditiveScene(const std::string& name, Delegate<void()> callback, LoadPriority) {
  resourceMgr_.SceneBundleGroup().GetAdditiveScene(name, callback);
}
void ProjectResource::ScenePoolCount(int value) {
  resourceMgr_.SceneBundleGroup().PoolCount = value;
}
bool ProjectResource::IsLoadingAddtiveScene() {
  return resourceMgr_.IsLoadingAddtiveScene;
}
void ProjectResource::IsLoadingAddtiveScene(bool value) {
  resourceMgr_.IsLoadingAddtiveScene = value;
}
void ProjectResource::UnLoadAdditiveScene(const std::string& name) {
  resourceMgr_.SceneBundleGroup().UnLoadAdditiveScene(name);
}
// Asks the host for its active scene instead of the manager, so a scene that was requested but is
// not active yet does not show up here.
std::string ProjectResource::GetCurLevelName() const {
  return host::Scenes().Active()->Name();
}

// --- Texts and bytes

void ProjectResource::GetString(const std::string& name, TextCallback callback) {
  resourceMgr_.StringDelegate().GetString(name, callback);
}
void ProjectResource::GetText(const std::string& name, TextCallback callback, bool inStream) {
  resourceMgr_.WWWFileGroup().GetTextFile(name, callback, inStream);
}
void ProjectResource::GetBytes(const std::string& name, BytesCallback callback, bool inStream) {
  resourceMgr_.WWWFileGroup().GetByteFile(name, callback, inStream);
}
void ProjectResource::getWWWFromServer(const std::string& name, const WebCallback& callback) {
  resourceMgr_.WWWFileGroup().getWWWFileFromServer(name, callback);
}
// Uses the default split '=', so "title=Start" stores "Start" under "title", while "a=b=c" is left
// out because it holds two of them.
void ProjectResource::AddLanguageResource(const std::string& text) {
  resourceMgr_.LocaleResource().AddLanguageResource(text);
}
std::string ProjectResource::GetStringByKey(const std::string& key) {
  return resourceMgr_.LocaleResource().GetStringByKey(key);
}

// --- Release and removal

void ProjectResource::ReleaseAsset(const std::string& name, Ref<host::Object> object) {
  resourceMgr_.ReleaseAsset(name, object);
}
void ProjectResource::RemoveAsset(const std::string& name, bool force, bool) {
  resourceMgr_.RemoveAsset(name, force);
}
void ProjectResource::RemoveAllAsset() {
  resourceMgr_.RemoveAllAsset();
}
void ProjectResource::ForceReleaseAllAsset() {
  resourceMgr_.ForceReleaseAllAsset();
}
void ProjectResource::SetAssetReleasePriority(const std::string& name, int priority, Ref<host::Object> object) {
  resourceMgr_.SetAssetReleasePriority(name, priority, object);
}
// An empty name means there is no request to take back, so it is dropped here and the manager does
// not see it.
void ProjectResource::ReleaseAssetCallback(const std::string& name, const AssetCallback& callback) {
  if (!name.empty()) resourceMgr_.ReleaseAssetCallback(name, callback);
}

// --- Loaders and progress

void ProjectResource::LoadBundleMap(Delegate<void()> callback) {
  resourceMgr_.VersionCheck().LoadBundleMap(std::move(callback));
}
void ProjectResource::MaxLoaderCount(int value) {
  resourceMgr_.LoaderMgr().MaxLoader(value);
}
// MaxLoadTime belongs to the ResourceLoader class and not to one loader, so the new value is
// shared by whatever reads it, not just by loaders made after this call.
void ProjectResource::LoadMaxTime(int seconds) {
  ResourceLoader::MaxLoadTime = seconds;
}
// Starts a new round of tracking: the old one is cleared, the names are entered, and the handlers
// are attached last, so that following begins with the full list. Clearing later would throw away
// names just added. With both lists empty the handlers are still attached, to a progress without
// entries.
void ProjectResource::SetProgress(const std::vector<std::string>& bundles, const std::vector<std::string>& assets,
                                  Delegate<void(float)> handler, Delegate<void()> end) {
  LoadingProgress& progress = resourceMgr_.LoadingProgress();
  progress.Clear();
  for (const std::string& name : bundles) progress.AddBundle(name);
  for (const std::string& name : assets) progress.AddAsset(name);
  progress.Follow(handler, end);
}
// Works in two ways. With files, tracking is cleared, filled and started anew; with an empty list
// that part is skipped, and the handlers join whatever is being tracked already. A second screen
// can thus watch a running download by passing no files, without resetting it.
void ProjectResource::SetDownProgress(const std::vector<std::string>& files,
                                      Delegate<void(float, int64_t, int64_t)> handler, Delegate<void()> end) {
  DownloadingProgress& progress = resourceMgr_.DownloadingProgress();
  if (!files.empty()) {
    progress.Clear();
    for (const std::string& name : files) progress.AddRes(name);
    progress.Start();
  }
  // Outside the condition on purpose of both cases: a caller without files still gets its handlers
  // attached.
  progress.AddHandler(handler, end);
}

// --- The cache

int ProjectResource::GetCurrentCacheSize() {
  return resourceMgr_.AssetBundleGroup().Cache().CachedSize();
}
// Counts bundles, where GetCurrentCacheSize gives their size; the two figures are not
// interchangeable when set against PreferedCacheSize.
int ProjectResource::GetCacheCount() {
  return resourceMgr_.AssetBundleGroup().Cache().CachedBundleCount();
}
int ProjectResource::GetPreferedCacheSize() {
  return resourceMgr_.AssetBundleGroup().Cache().PreferedCacheSize;
}
// The value is stored as given, with no range check, and this call starts no collection itself;
// ForceGCCache and TryGCCache are the separate calls for that.
void ProjectResource::SetPreferedCacheSize(int size) {
  resourceMgr_.AssetBundleGroup().Cache().PreferedCacheSize = size;
}
float ProjectResource::GetMinimalGCInterval() {
  return resourceMgr_.AssetBundleGroup().Cache().MinimalGCInterval;
}
void ProjectResource::SetMinimalGCInterval(float seconds) {
  resourceMgr_.AssetBundleGroup().Cache().MinimalGCInterval = seconds;
}
void ProjectResource::SetLowAsyncLoadPriority(bool low) {
  resourceMgr_.LowAsyncLoadPriority(low);
}
std::vector<std::string> ProjectResource::DumpAssetBundleCacheInfo() {
  return resourceMgr_.AssetBundleGroup().Cache().DumpCacheInfo();
}
// Handed on by reference without a copy here, so a caller that wants a lasting snapshot must make
// its own.
const OrderedMap<std::string, int>& ProjectResource::GetLoadedBundle() {
  return resourceMgr_.AssetBundleGroup().GetLoadedBundle();
}
// Bundle and asset persistence are two separate flags. This sets the first and leaves
// AssetPersistent as it was; the bundle must already be known to the manager, or the call has no
// effect beyond the log.
void ProjectResource::SetAssetBundlePersistent(const std::string& bundleName) {
  Bundle* bundle = KnownBundle(resourceMgr_, bundleName, "SetAssetBundlePersistent error,bundle not found:");
  if (bundle) bundle->BundlePersistent = true;
}
// Clears both flags in one step, so it also undoes an earlier SetAssetPersistent. There is no call
// here that clears one and keeps the other.
void ProjectResource::UnSetAssetBundlePersistent(const std::string& bundleName) {
  Bundle* bundle = KnownBundle(resourceMgr_, bundleName, "SetAssetPersistent error,bundle not found:");
  if (bundle) bundle->BundlePersistent = bundle->AssetPersistent = false;
}
// Sets the asset flag alone; a bundle that should have both needs SetAssetBundlePersistent as
// well, in either order.
void ProjectResource::SetAssetPersistent(const std::string& bundleName) {
  Bundle* bundle = KnownBundle(resourceMgr_, bundleName, "SetAssetPersistent error,bundle not found:");
  if (bundle) bundle->AssetPersistent = true;
}
void ProjectResource::ForceGCCache() {
  resourceMgr_.AssetBundleGroup().ForceGCCache();
}
void ProjectResource::TryGCCache() {
  resourceMgr_.AssetBundleGroup().TryGCCache();
}
std::vector<BundleResource*> ProjectResource::GetAllBundle() {
  return resourceMgr_.GetAllBundle();
}
// Read from the cache manager, which also holds the two Maximal limits below, and not from the
// cache that answers the size and GC calls.
int ProjectResource::GetPendingBundleCount() {
  return resourceMgr_.AssetBundleGroup().CacheManager().PendingBundles();
}
int ProjectResource::MaximalInstantiationPerFrame() {
  return resourceMgr_.AssetBundleGroup().CacheManager().MaximalInstantiationPerFrame;
}
void ProjectResource::MaximalInstantiationPerFrame(int value) {
  resourceMgr_.AssetBundleGroup().CacheManager().MaximalInstantiationPerFrame = value;
}
int ProjectResource::MaximalLoadingAssetBundles() {
  return resourceMgr_.AssetBundleGroup().CacheManager().MaximalLoadingAssetBundles;
}
void ProjectResource::MaximalLoadingAssetBundles(int value) {
  resourceMgr_.AssetBundleGroup().CacheManager().MaximalLoadingAssetBundles = value;
}
// The GC factors follow the pattern of the other tuning values: the overload without an argument
// reads, the one with an argument writes the same field, so a value set here is what the next read
// returns.
float ProjectResource::RegularGCFactor() {
  return resourceMgr_.AssetBundleGroup().Cache().RegularGCFactor;
}
void ProjectResource::RegularGCFactor(float value) {
  resourceMgr_.AssetBundleGroup().Cache().RegularGCFactor = value;
}
float ProjectResource::SceneGCFactor() {
  return resourceMgr_.AssetBundleGroup().Cache().SceneGCFactor;
}
void ProjectResource::SceneGCFactor(float value) {
  resourceMgr_.AssetBundleGroup().Cache().SceneGCFactor = value;
}
bool ProjectResource::UseAssetBundleLoadFromFile() {
  return resourceMgr_.UseAssetBundleLoadFromFile;
}
void ProjectResource::UseAssetBundleLoadFromFile(bool value) {
  resourceMgr_.UseAssetBundleLoadFromFile = value;
}
// A std::set, so names come in sorted order and once each, whatever the order in which they were
// added.
const std::set<std::string>& ProjectResource::GetCachedAssets() {
  return resourceMgr_.CachedAssets();
}
void ProjectResource::AddCacheAssets(const std::string& name) {
  resourceMgr_.AddCacheAsset(name);
}
// Equals one AddCacheAssets call per name, in list order; an empty list does nothing, and names
// added earlier are not cleared first.
void ProjectResource::AddCacheAssetsList(const std::vector<std::string>& names) {
  for (const std::string& name : names) resourceMgr_.AddCacheAsset(name);
}

// --- Comparison and downloads

bool ProjectResource::CompareWithLevelSmooth(int level, int id, bool total) {
  resourceMgr_.LevelCompare().CompareWithLevelSmooth(level, id, total);
  return true;
}
bool ProjectResource::CompareWithLevel(int level, int id, bool total, bool needLoading, bool fast) {
  return resourceMgr_.LevelCompare().CompareWithLevel(level, id, total, needLoading, fast);
}
// The callback is moved on, so this function must not touch it after the call; `data` travels by
// reference alongside it.
bool ProjectResource::CompareWithLevel_Confirm(int level, int id, bool total, bool needLoading, bool fast,
                                               Delegate<void(const Value&)> callback, const Value& data) {
  return resourceMgr_.LevelCompare().CompareWithLevel_Confirm(level, id, total, needLoading, fast, std::move(callback),
                                                              data);
}
bool ProjectResource::OnlyCompareWithLevel(int level, bool total) {
  return resourceMgr_.LevelCompare().OnlyCompareWithLevel(level, total);
}
// Gives out the manager's own object and not a copy: what a caller writes into it is seen by the
// other users of the manager.
LoadingData& ProjectResource::GetLoadingData() {
  return resourceMgr_.LoadingData();
}
// Aborting goes through the level comparison, whereas pausing and the pause query go to the
// downloader manager, so the two are not steps of one switch.
void ProjectResource::SetAbortDownloader() {
  resourceMgr_.LevelCompare().Abort();
}
void ProjectResource::SetPauseDownloader(bool pause) {
  resourceMgr_.DownLoaderMgr().SetPause(pause);
  resourceMgr_.LoadingData().InLoading = pause;
}
void ProjectResource::SetLimitDownLoad(int number, float speed) {
  host::LogError("设置下载限速 == {0} == {1}", number, speed);
  resourceMgr_.LevelCompare().limitDownLoadNum = number;
  resourceMgr_.LevelCompare().limitSpeed = speed;
}
bool ProjectResource::IsDownloaderPaused() {
  return resourceMgr_.DownLoaderMgr().IsPaused();
}
const BundleMapItem* ProjectResource::GetBundleMapItem(const std::string& bundleName) {
  // Until the level comparison reports Adopted, the answer is null even for a valid name, so
  // callers must test the pointer and may ask again later. After that, the lookup takes the
  // original bundle name, not a renamed one.
  if (!resourceMgr_.LevelCompare().Adopted()) return nullptr;
  return resourceMgr_.BundleRename().GetBundleItemFromOriginalName(bundleName);
}
// Reads the packaged side of the level comparison and, unlike GetBundleMapItem, does not wait for
// Adopted.
const OrderedMap<std::string, BundleMapItem>& ProjectResource::GetLBR() {
  return resourceMgr_.LevelCompare().Packaged().bundlemap.BundleMapDict();
}
// Both conditions must hold. With WifiFlag off the answer is false on any network, and the device
// is not asked at all.
bool ProjectResource::InWifi() {
  return EngineDelegateCore::WifiFlag && host::Device().network == host::Network::Local;
}
std::vector<int> ProjectResource::GetGlobalLevelLocalSize() {
  return resourceMgr_.LevelCompare().GlobalLevelLocalSize();
}
// The size is divided by 1024 with the remainder dropped: 1023 gives 0 and 3145728 gives 3072. The
// minimum is taken in 64 bits before the cast, so a quotient too large for int becomes INT_MAX
// instead of wrapping to a wrong number.
int ProjectResource::GetGlobalLocalSize() {
  return static_cast<int>(std::min<int64_t>(resourceMgr_.LevelCompare().GlobalLocalSize() / 1024, INT_MAX));
}
int64_t ProjectResource::GetGlobalTotalSize() {
  return resourceMgr_.LevelCompare().GlobalTotalSize();
}
// This and SetUpdateIvl store the number unchecked in the level comparison; any limits on sensible
// values are up to the caller.
void ProjectResource::SetSmoothTaskNum(int value) {
  resourceMgr_.LevelCompare().SmoothTaskNum = value;
}
void ProjectResource::SetUpdateIvl(int frames) {
  resourceMgr_.LevelCompare().UpdateIvl = frames;
}

}  // namespace velmora
