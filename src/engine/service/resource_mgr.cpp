#include "engine/service/resource_mgr.h"

#include "engine/download/downloader_mgr.h"
#include "engine/index/bundle_map.h"
#include "engine/index/res_bundle_list.h"
#include "engine/unpack/compress_util.h"
#include "engine/update/downloading_progress.h"
#include "engine/update/level_compare.h"
#include "engine/update/version_check.h"

namespace velmora {

ResourceMgr& ResourceMgr::Instance() {
  static ResourceMgr instance;
  return instance;
}

// The order of the components is the order of their updates: what arrives in one is served by the others in the next
// frame.
ResourceMgr::ResourceMgr() {
  dlm = &AddComponent<velmora::DownloaderMgr>();
  downloadingProgress = &AddComponent<velmora::DownloadingProgress>();
  rbl = &AddComponent<velmora::ResBundleList>();
  rim = &AddComponent<velmora::ResIdxMap>();
  brn = &AddComponent<velmora::BundleRename>();
  levelCompare = std::make_unique<velmora::LevelCompare>(*this);
  versionCheck = std::make_unique<velmora::VersionCheck>(*this);
  deCompress = std::make_unique<velmora::DeCompress>();
}

ResourceMgr::~ResourceMgr() = default;

void ResourceMgr::Start() {
  versionCheck->initialize();
}

void ResourceMgr::Update() {
  ComponentObject::Update();
  versionCheck->Update();
  levelCompare->Update();
}

void ResourceMgr::RegisterBundleIdx(const std::string& assetName, const std::string& bundleName, int size) {
  rbl->RegisterBundleIdx(assetName, bundleName, size);
  rim->RegResIdx(assetName, bundleName);
}

void ResourceMgr::UnRegisterIdxByBundleName(const std::string& bundleName) {
  if (const Bundle* bundle = rbl->GetBundle(bundleName)) {
    for (const std::string& asset : bundle->Files()) rim->UnRegisterByAssetName(asset);
  }
  rbl->UnRegisterByBundleName(bundleName);
}

Bundle* ResourceMgr::GetBundle(const std::string& bundleName) const {
  return rbl->GetBundle(bundleName);
}

const std::string& ResourceMgr::GetBundleName(const std::string& assetName) const {
  return rim->GetBundleName(assetName);
}

std::vector<Bundle*> ResourceMgr::GetBundleByBeginName(const std::string& beginName) const {
  return rbl->GetBundleByBeginName(beginName);
}

}  // namespace velmora
