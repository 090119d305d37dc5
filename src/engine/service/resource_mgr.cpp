#include "engine/service/resource_mgr.h"

#include "engine/index/bundle_map.h"
#include "engine/index/res_bundle_list.h"

namespace velmora {

ResourceMgr& ResourceMgr::Instance() {
  static ResourceMgr instance;
  return instance;
}

// The order of the components is the order of their updates: what arrives in one is served by the others in the next
// frame.
ResourceMgr::ResourceMgr() {
  rbl = &AddComponent<velmora::ResBundleList>();
  rim = &AddComponent<velmora::ResIdxMap>();
  brn = &AddComponent<velmora::BundleRename>();
}

ResourceMgr::~ResourceMgr() = default;

void ResourceMgr::Start() {}

void ResourceMgr::Update() {
  ComponentObject::Update();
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
