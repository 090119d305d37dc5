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
class ResBundleList;
class ResIdxMap;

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

  // The components. They exist from the beginning.
  velmora::ResBundleList& ResBundleList() const { return *rbl; }
  velmora::ResIdxMap& ResIdxMap() const { return *rim; }
  velmora::BundleRename& BundleRename() const { return *brn; }
  velmora::NativeBundles& NativeBundles() { return nativeBundles; }

  /// The start-up flow has finished: requests may come.
  bool HasInitialized = false;
  bool IsLoadingAddtiveScene = false;
  bool LowAsyncLoadPriority = false;

 private:
  ResourceMgr();

  std::set<std::string> cachedAssets;
  velmora::LoadingData loadingData;
  velmora::ResBundleList* rbl;
  velmora::ResIdxMap* rim;
  velmora::BundleRename* brn;
  velmora::NativeBundles nativeBundles;
};

}  // namespace velmora
