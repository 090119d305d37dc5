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

  // See `IProjectResource`.
  void ReleaseAsset(const std::string& name, const Ref<host::Object>& object);
  void RemoveAsset(const std::string& name, bool force);
  /// One after the other.
  void ReleaseAndRemoveAsset(const std::string& name, const Ref<host::Object>& object);
  void RemoveAllAsset();
  void ForceReleaseAllAsset();
  void SetAssetReleasePriority(const std::string& name, int priority, const Ref<host::Object>& object);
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
  /// Forgets the bundle, and with it where its assets lie.
  void UnRegisterIdxByBundleName(const std::string& bundleName);
  /// None when there is no such bundle.
  Bundle* GetBundle(const std::string& bundleName) const;
  /// Empty when no bundle holds the asset.
  const std::string& GetBundleName(const std::string& assetName) const;
  /// Of a bundle its own name, of an asset that of its bundle; else empty.
  const std::string& GetBundleOf(const std::string& name) const;
  /// All whose names begin so.
  std::vector<Bundle*> GetBundleByBeginName(const std::string& beginName) const;
  /// The pending fetch of a bundle, for its assets or as a scene; or none.
  std::shared_ptr<Resource> GetDownloadResource(const std::string& bundleName) const;
  std::shared_ptr<Resource> GetDownloadResourceByAssetName(const std::string& assetName) const;

  /// Names that the game asks to keep cached.
  const std::set<std::string>& CachedAssets() const { return cachedAssets_; }
  void AddCacheAsset(const std::string& assetName) { cachedAssets_.insert(assetName); }
  velmora::LoadingData& LoadingData() { return loadingData_; }

  // What it is made of; all there from the beginning.
  velmora::DownloaderMgr& DownLoaderMgr() const { return *downloaderMgr_; }
  velmora::DownloadingProgress& DownloadingProgress() const { return *downloadingProgress_; }
  velmora::LoadingProgress& LoadingProgress() const { return *loadingProgress_; }
  velmora::AssetBundleGroup& AssetBundleGroup() const { return *assetBundleGroup_; }
  velmora::SceneBundleGroup& SceneBundleGroup() const { return *sceneBundleGroup_; }
  velmora::WWWFileGroup& WWWFileGroup() const { return *wwwFileGroup_; }
  velmora::WWWAudioGroup& WWWAudioGroup() const { return *wwwAudioGroup_; }
  velmora::StringDelegate& StringDelegate() const { return *stringDelegate_; }
  velmora::LoaderMgr& LoaderMgr() const { return *loaderMgr_; }
  velmora::ResBundleList& ResBundleList() const { return *resBundleList_; }
  velmora::ResIdxMap& ResIdxMap() const { return *resIdxMap_; }
  /// The bundle map in use: the server's, or without one the packaged map. `LevelCompare::Packaged` is always the
  /// latter.
  velmora::BundleRename& BundleRename() const { return *bundleRename_; }
  velmora::LocaleResource& LocaleResource() const { return *localeResource_; }
  velmora::NativeBundles& NativeBundles() { return nativeBundles_; }
  velmora::LevelCompare& LevelCompare() const { return *levelCompare_; }
  velmora::VersionCheck& VersionCheck() const { return *versionCheck_; }
  velmora::DeCompress& DeCompress() const { return *deCompress_; }

  /// The start-up flow has finished: requests may come. Nothing else sets the flag.
  void Ready() { HasInitialized = true; }
  bool HasInitialized = false;
  /// The level is being replaced in single mode: requests wait.
  bool IsLoadingScene() const;
  /// The next level loads beside the present one: requests go on.
  bool IsLoadingAddtiveScene = false;
  /// Bundles are opened straight from their files: a closed file stays closed until one of its assets is wanted.
  bool UseAssetBundleLoadFromFile = false;
  /// What loads in the background gives way to the game.
  static bool LowAsyncLoadPriority() { return host::Workers::GiveWay; }
  static void LowAsyncLoadPriority(bool low) { host::Workers::GiveWay = low; }

 private:
  ResourceMgr();

  std::set<std::string> cachedAssets_;
  velmora::LoadingData loadingData_;
  velmora::DownloaderMgr* downloaderMgr_;
  velmora::DownloadingProgress* downloadingProgress_;
  velmora::LoadingProgress* loadingProgress_;
  velmora::AssetBundleGroup* assetBundleGroup_;
  velmora::SceneBundleGroup* sceneBundleGroup_;
  velmora::WWWFileGroup* wwwFileGroup_;
  velmora::WWWAudioGroup* wwwAudioGroup_;
  velmora::StringDelegate* stringDelegate_;
  velmora::LoaderMgr* loaderMgr_;
  velmora::ResBundleList* resBundleList_;
  velmora::ResIdxMap* resIdxMap_;
  velmora::BundleRename* bundleRename_;
  velmora::LocaleResource* localeResource_;
  std::vector<ResTypeGroup*> groups_;  // those of the components that hold assets
  velmora::NativeBundles nativeBundles_;
  std::unique_ptr<velmora::LevelCompare> levelCompare_;
  std::unique_ptr<velmora::VersionCheck> versionCheck_;
  std::unique_ptr<velmora::DeCompress> deCompress_;
};

}  // namespace velmora
