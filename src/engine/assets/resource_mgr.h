#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/assets/i_project_resource.h"
#include "engine/root/component_object.h"
#include "engine/root/loading_data.h"
#include "engine/update/native_bundles.h"
#include "host/threads.h"

namespace velmora {

class AssetBundleGroup;
class Bundle;
class BundleRename;
class DeCompress;
class DownloaderMgr;
class DownloadingProgress;
class LevelCompare;
class LoaderMgr;
class LoadingProgress;
class LocaleResource;
class ResBundleList;
class ResIdxMap;
class ResTypeGroup;
class Resource;
class SceneBundleGroup;
class StringDelegate;
class VersionCheck;
class WWWAudioGroup;
class WWWFileGroup;

/// The heart of the resource service: owns its components, each with one concern, and updates them in a fixed order.
/// Main thread only.
class ResourceMgr : public Engine::Implement::ComponentObject {
 public:
  /// Made on first use; one for the process.
  static ResourceMgr& Instance();
  ~ResourceMgr() override;

  void Start() override;
  void Update() override;

  /// Nothing is to be done then.
  void OnEnterScene() {}
  /// The game scene is being left: pending requests are dropped, the cache is cleaned.
  void OnLeaveScene();

  /// Gives one reference back. An object that nobody knows is destroyed, or unloaded when it is no scene object.
  void ReleaseAsset(const std::string& name, const Ref<host::Object>& object);
  /// Unloads an asset that nobody refers to; `force`: at least its spare instances.
  void RemoveAsset(const std::string& name, bool force);
  void ReleaseAndRemoveAsset(const std::string& name, const Ref<host::Object>& object);
  void RemoveAllAsset();
  void ForceReleaseAllAsset();
  void SetAssetReleasePriority(const std::string& name, int priority, const Ref<host::Object>& object);
  /// Takes back the callback of a pending request.
  void ReleaseAssetCallback(const std::string& name, const AssetCallback& callback);
  /// The asset can be had at once.
  bool IsResCached(const std::string& name) const;
  /// Its file open or not.
  bool IsBundleCached(const std::string& bundleName) const;
  /// Ties a scene's bundle to the cached ones that it needs.
  void CacheSceneBundleDependency(Bundle& bundle);
  /// In the order of the cache.
  std::vector<BundleResource*> GetAllBundle() const;

  /// Tells the asset index and the bundle list that `assetName` lies in `bundleName`.
  void RegisterBundleIdx(const std::string& assetName, const std::string& bundleName, int size);
  void UnRegisterIdxByBundleName(const std::string& bundleName);
  Bundle* GetBundle(const std::string& bundleName) const;
  /// Empty when no bundle holds the asset.
  const std::string& GetBundleName(const std::string& assetName) const;
  /// Of a bundle its own name, of an asset that of its bundle; else empty.
  const std::string& GetBundleOf(const std::string& name) const;
  std::vector<Bundle*> GetBundleByBeginName(const std::string& beginName) const;
  /// The pending fetch of a bundle, for its assets or as a scene; or none.
  std::shared_ptr<Resource> GetDownloadResource(const std::string& bundleName) const;
  std::shared_ptr<Resource> GetDownloadResourceByAssetName(const std::string& assetName) const;

  /// Names that the game asks to keep cached.
  const std::set<std::string>& CachedAssets() const { return cachedAssets; }
  void AddCacheAsset(const std::string& assetName) { cachedAssets.insert(assetName); }
  velmora::LoadingData& LoadingData() { return loadingData; }

  // What it is made of; all there from the beginning.
  velmora::DownloaderMgr& DownLoaderMgr() const { return *dlm; }
  velmora::DownloadingProgress& DownloadingProgress() const { return *downloadingProgress; }
  velmora::LoadingProgress& LoadingProgress() const { return *loadingProgress; }
  velmora::AssetBundleGroup& AssetBundleGroup() const { return *abg; }
  velmora::SceneBundleGroup& SceneBundleGroup() const { return *sbg; }
  velmora::WWWFileGroup& WWWFileGroup() const { return *wfg; }
  velmora::WWWAudioGroup& WWWAudioGroup() const { return *wag; }
  velmora::StringDelegate& StringDelegate() const { return *gsd; }
  velmora::LoaderMgr& LoaderMgr() const { return *glm; }
  velmora::ResBundleList& ResBundleList() const { return *rbl; }
  velmora::ResIdxMap& ResIdxMap() const { return *rim; }
  /// The bundle map in use: the server's, or without one the packaged map. `LevelCompare::Packaged` is always the
  /// latter.
  velmora::BundleRename& BundleRename() const { return *brn; }
  velmora::LocaleResource& LocaleResource() const { return *lr; }
  velmora::NativeBundles& NativeBundles() { return nativeBundles; }
  velmora::LevelCompare& LevelCompare() const { return *levelCompare; }
  velmora::VersionCheck& VersionCheck() const { return *versionCheck; }
  velmora::DeCompress& DeCompress() const { return *deCompress; }

  /// The start-up flow has finished: requests may come.
  void Ready() { HasInitialized = true; }
  bool HasInitialized = false;
  /// The level is being replaced in single mode: requests wait.
  bool IsLoadingScene() const;
  bool IsLoadingAddtiveScene = false;
  /// Bundles are opened straight from their files: a closed file stays closed until one of its assets is wanted.
  bool UseAssetBundleLoadFromFile = false;
  /// What loads in the background gives way to the game.
  static bool LowAsyncLoadPriority() { return host::Workers::GiveWay; }
  static void LowAsyncLoadPriority(bool low) { host::Workers::GiveWay = low; }

 private:
  ResourceMgr();

  std::set<std::string> cachedAssets;
  velmora::LoadingData loadingData;
  velmora::DownloaderMgr* dlm;
  velmora::DownloadingProgress* downloadingProgress;
  velmora::LoadingProgress* loadingProgress;
  velmora::AssetBundleGroup* abg;
  velmora::SceneBundleGroup* sbg;
  velmora::WWWFileGroup* wfg;
  velmora::WWWAudioGroup* wag;
  velmora::StringDelegate* gsd;
  velmora::LoaderMgr* glm;
  velmora::ResBundleList* rbl;
  velmora::ResIdxMap* rim;
  velmora::BundleRename* brn;
  velmora::LocaleResource* lr;
  std::vector<ResTypeGroup*> groups;  // those of the components that hold assets
  velmora::NativeBundles nativeBundles;
  std::unique_ptr<velmora::LevelCompare> levelCompare;
  std::unique_ptr<velmora::VersionCheck> versionCheck;
  std::unique_ptr<velmora::DeCompress> deCompress;
};

}  // namespace velmora
