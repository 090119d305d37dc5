#include "engine/assets/resource_mgr.h"

#include <algorithm>

#include "engine/assets/bundle_map.h"
#include "engine/assets/locale_resource.h"
#include "engine/assets/res_bundle_list.h"
#include "engine/assets/scene_bundle_group.h"
#include "engine/assets/string_delegate.h"
#include "engine/assets/www_file_group.h"
#include "engine/audio/www_audio_group.h"
#include "engine/cache/asset_bundle_group.h"
#include "engine/cache/loader_mgr.h"
#include "engine/update/compress_util.h"
#include "engine/update/downloader_mgr.h"
#include "engine/update/downloading_progress.h"
#include "engine/update/level_compare.h"
#include "engine/update/loading_progress.h"
#include "engine/update/version_check.h"

namespace velmora {

ResourceMgr& ResourceMgr::Instance() {
  static ResourceMgr instance;
  return instance;
}

// The order of the components is the order of their updates: what arrives in one is served by the others in the next
// frame.
ResourceMgr::ResourceMgr() {
  downloaderMgr_ = &AddComponent<velmora::DownloaderMgr>();
  downloadingProgress_ = &AddComponent<velmora::DownloadingProgress>();
  loadingProgress_ = &AddComponent<velmora::LoadingProgress>();
  assetBundleGroup_ = &AddComponent<velmora::AssetBundleGroup>();
  sceneBundleGroup_ = &AddComponent<velmora::SceneBundleGroup>();
  wwwFileGroup_ = &AddComponent<velmora::WWWFileGroup>();
  wwwAudioGroup_ = &AddComponent<velmora::WWWAudioGroup>();
  stringDelegate_ = &AddComponent<velmora::StringDelegate>();
  loaderMgr_ = &AddComponent<velmora::LoaderMgr>();
  resBundleList_ = &AddComponent<velmora::ResBundleList>();
  resIdxMap_ = &AddComponent<velmora::ResIdxMap>();
  bundleRename_ = &AddComponent<velmora::BundleRename>();
  localeResource_ = &AddComponent<velmora::LocaleResource>();
  groups_ = GetComponents<ResTypeGroup>();
  levelCompare_ = std::make_unique<velmora::LevelCompare>(*this);
  versionCheck_ = std::make_unique<velmora::VersionCheck>(*this);
  deCompress_ = std::make_unique<velmora::DeCompress>();
}

ResourceMgr::~ResourceMgr() = default;

void ResourceMgr::Start() {
  versionCheck_->initialize();
}

void ResourceMgr::Update() {
  ComponentObject::Update();
  versionCheck_->Update();
  levelCompare_->Update();
}

void ResourceMgr::OnLeaveScene() {
  for (ResComponent* component : GetComponents<ResComponent>()) {
    component->OnLeaveScene();
    if (auto* group = dynamic_cast<ResTypeGroup*>(component)) {
      group->RemoveAllResource();
      group->RemoveAssetOnLevel();
      group->ReleaseAssetbundle();
    }
  }
}

bool ResourceMgr::IsLoadingScene() const {
  return sceneBundleGroup_->IsLoading();
}

void ResourceMgr::ReleaseAsset(const std::string& name, const Ref<host::Object>& object) {
  for (ResTypeGroup* group : groups_) {
    if (group->ReleaseAssetReference(name, object)) return;
  }
  host::Destroy(object);
}

void ResourceMgr::RemoveAsset(const std::string& name, bool force) {
  for (ResTypeGroup* group : groups_) {
    if (group->RemoveAsset(name, force)) return;
  }
}

void ResourceMgr::ReleaseAndRemoveAsset(const std::string& name, const Ref<host::Object>& object) {
  ReleaseAsset(name, object);
  RemoveAsset(name, true);
}

void ResourceMgr::RemoveAllAsset() {
  for (ResTypeGroup* group : groups_) group->RemoveAllAsset(false);
}

void ResourceMgr::ForceReleaseAllAsset() {
  for (ResTypeGroup* group : groups_) group->ForceReleaseAll();
}

void ResourceMgr::SetAssetReleasePriority(const std::string& name, int priority, const Ref<host::Object>& object) {
  for (ResTypeGroup* group : groups_) group->SetAssetReleasePriority(name, priority, object);
}

void ResourceMgr::ReleaseAssetCallback(const std::string& name, const AssetCallback& callback) {
  assetBundleGroup_->ReleaseAssetCallback(name, callback);
}

bool ResourceMgr::IsResCached(const std::string& name) const {
  return std::any_of(groups_.begin(), groups_.end(),
                     [&](const ResTypeGroup* group) { return group->IsResCached(name); });
}

bool ResourceMgr::IsBundleCached(const std::string& bundleName) const {
  return assetBundleGroup_->IsBundleCached(bundleName);
}

void ResourceMgr::CacheSceneBundleDependency(Bundle& bundle) {
  assetBundleGroup_->CacheSceneBundleDependency(bundle);
}

std::vector<BundleResource*> ResourceMgr::GetAllBundle() const {
  std::vector<BundleResource*> all;
  for (const auto& [name, bundle] : assetBundleGroup_->Cache().CachedBundles()) all.push_back(bundle.get());
  return all;
}

void ResourceMgr::RegisterBundleIdx(const std::string& assetName, const std::string& bundleName, int size) {
  resBundleList_->RegisterBundleIdx(assetName, bundleName, size);
  resIdxMap_->RegResIdx(assetName, bundleName);
}

void ResourceMgr::UnRegisterIdxByBundleName(const std::string& bundleName) {
  if (const Bundle* bundle = resBundleList_->GetBundle(bundleName)) {
    for (const std::string& asset : bundle->Files()) resIdxMap_->UnRegisterByAssetName(asset);
  }
  resBundleList_->UnRegisterByBundleName(bundleName);
}

Bundle* ResourceMgr::GetBundle(const std::string& bundleName) const {
  return resBundleList_->GetBundle(bundleName);
}

const std::string& ResourceMgr::GetBundleName(const std::string& assetName) const {
  return resIdxMap_->GetBundleName(assetName);
}

const std::string& ResourceMgr::GetBundleOf(const std::string& name) const {
  const Bundle* bundle = GetBundle(name);
  return bundle ? bundle->Name() : GetBundleName(name);
}

std::vector<Bundle*> ResourceMgr::GetBundleByBeginName(const std::string& beginName) const {
  return resBundleList_->GetBundleByBeginName(beginName);
}

std::shared_ptr<Resource> ResourceMgr::GetDownloadResource(const std::string& bundleName) const {
  const std::shared_ptr<Resource> fetch = assetBundleGroup_->GetDownloadResource(bundleName);
  return fetch ? fetch : sceneBundleGroup_->GetDownloadResource(bundleName);
}

std::shared_ptr<Resource> ResourceMgr::GetDownloadResourceByAssetName(const std::string& assetName) const {
  return GetDownloadResource(GetBundleName(assetName));
}

}  // namespace velmora
