#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/object/component_object.h"
#include "engine/root/loading_data.h"
#include "engine/service/i_project_resource.h"
#include "engine/unpack/native_bundles.h"

namespace velmora {

class Bundle;
class BundleRename;
class DeCompress;
class DownloaderMgr;
class DownloadingProgress;
class LevelCompare;
class ResBundleList;
class ResIdxMap;
class VersionCheck;

/// The heart of the resource service: owns its components, each with one concern, and updates them in a fixed order.
/// Main thread only.
class ResourceMgr : public Engine::Implement::ComponentObject {
 public:
  /// Made on first use; one for the process.
  static ResourceMgr& Instance();
  ~ResourceMgr() override;

  void Start() override;
  void Update() override;

  /// Tells the asset index and the bundle list that `assetName` lies in `bundleName`.
  void RegisterBundleIdx(const std::string& assetName, const std::string& bundleName, int size);
  void UnRegisterIdxByBundleName(const std::string& bundleName);
  Bundle* GetBundle(const std::string& bundleName) const;
  /// Empty when no bundle holds the asset.
  const std::string& GetBundleName(const std::string& assetName) const;
  std::vector<Bundle*> GetBundleByBeginName(const std::string& beginName) const;

  /// Names that the game asks to keep cached.
  const std::set<std::string>& CachedAssets() const { return cachedAssets; }
  void AddCacheAsset(const std::string& assetName) { cachedAssets.insert(assetName); }
  velmora::LoadingData& LoadingData() { return loadingData; }

  // What it is made of; all there from the beginning.
  velmora::DownloaderMgr& DownLoaderMgr() const { return *dlm; }
  velmora::DownloadingProgress& DownloadingProgress() const { return *downloadingProgress; }
  velmora::ResBundleList& ResBundleList() const { return *rbl; }
  velmora::ResIdxMap& ResIdxMap() const { return *rim; }
  velmora::BundleRename& BundleRename() const { return *brn; }
  velmora::NativeBundles& NativeBundles() { return nativeBundles; }
  velmora::LevelCompare& LevelCompare() const { return *levelCompare; }
  velmora::VersionCheck& VersionCheck() const { return *versionCheck; }
  velmora::DeCompress& DeCompress() const { return *deCompress; }

  /// The start-up flow has finished: requests may come.
  bool HasInitialized = false;
  bool IsLoadingAddtiveScene = false;
  bool LowAsyncLoadPriority = false;

 private:
  ResourceMgr();

  std::set<std::string> cachedAssets;
  velmora::LoadingData loadingData;
  velmora::DownloaderMgr* dlm;
  velmora::DownloadingProgress* downloadingProgress;
  velmora::ResBundleList* rbl;
  velmora::ResIdxMap* rim;
  velmora::BundleRename* brn;
  velmora::NativeBundles nativeBundles;
  std::unique_ptr<velmora::LevelCompare> levelCompare;
  std::unique_ptr<velmora::VersionCheck> versionCheck;
  std::unique_ptr<velmora::DeCompress> deCompress;
};

}  // namespace velmora
