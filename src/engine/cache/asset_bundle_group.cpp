#include "engine/cache/asset_bundle_group.h"

#include "engine/assets/resource_mgr.h"
#include "engine/cache/loader_mgr.h"
#include "host/app/log.h"

namespace velmora {

void AssetBundleGroup::GetAsset(const std::string& name, const AssetCallback& callback, LoadPriority priority,
                                const Delegate<void()>& errorAction) {
  if (name.empty()) return;
  const std::string& bundleName = ResourceMgr::Instance().GetBundleName(name);
  if (HasLoaded(name)) {
    if (callback) cacheMgr_.GetAssetInCache(name, callback, priority);
  } else if (bundleName.empty()) {
    host::LogError("can not find asset: {0}", name);
    errorAction();
  } else if (cacheMgr_.HasLoadingInfo(bundleName)) {
    cacheMgr_.AddCallbackToDic(name, callback);
    cacheMgr_.CheckAssetLoading(bundleName, name, priority);
  } else if (!HasCached(bundleName)) {
    cacheMgr_.AddCallbackToDic(name, callback);
    Fetch(bundleName, priority, false);
  } else if (callback) {
    cacheMgr_.GetAssetInCache(name, callback, priority);
  }
}

ResourceState AssetBundleGroup::PreloadBundle(const std::string& name, const BundleCallback& callback,
                                              LoadPriority priority, bool dependencyResource) {
  const std::string bundleName = ResourceMgr::Instance().GetBundleOf(name);
  if (bundleName.empty()) {
    host::LogError("PreloadBundle {0} failed,Cannot find asset {1}", name, bundleName);
    callback(name, {});
    return ResourceState::Failed;
  }

  // Who needs the bundle for others needs it open.
  const BundleResource* entry = Cache()[bundleName];
  if (entry && (entry->AssetBundle || !dependencyResource)) {
    callback(bundleName, entry->AssetBundle);
    return ResourceState::OK;
  }
  const std::shared_ptr<Resource> fetch = GetDownloadResource(bundleName);
  if (fetch && fetch->ResOK()) {
    callback(bundleName, fetch->Loader().AssetBundle());
    return ResourceState::OK;
  }
  cacheMgr_.AddCallbackToDic(bundleName, callback);
  if (fetch || !cacheMgr_.HasLoadingInfo(bundleName)) Fetch(bundleName, priority, dependencyResource);
  return ResourceState::Wait;
}

void AssetBundleGroup::Fetch(const std::string& bundleName, LoadPriority priority, bool dependencyResource) {
  const std::shared_ptr<Resource> present = GetDownloadResource(bundleName);
  if (present && !present->ResOK()) {
    if (present->Loader().Priority < priority) {
      ResourceMgr::Instance().LoaderMgr().SetLoaderPriority(*present, priority);
    }
    return;
  }
  const std::shared_ptr<Resource> fresh = CreateResource(bundleName, priority);
  fresh->DependencyResource = dependencyResource;
  fresh->LoadRes();
}

void AssetBundleGroup::EnsureDependencies(const std::string& name) {
  const auto& manager = ResourceMgr::Instance();
  const Bundle* bundle = manager.GetBundle(manager.GetBundleName(name));
  if (!bundle) return;
  for (const std::string& needed : bundle->DependsOn()) {
    const Bundle* other = manager.GetBundle(needed);
    if (other && !HasLoaded(other->FirstAsset)) PreloadBundle(needed);
  }
}

bool AssetBundleGroup::HasLoaded(const std::string& name) const {
  return cacheMgr_.Cache().HasLoadedAsset(name);
}

bool AssetBundleGroup::HasCached(const std::string& bundleName) {
  const BundleResource* entry = Cache()[bundleName];
  return entry && entry->AssetBundle;
}

void AssetBundleGroup::Update() {
  if (!ResourceMgr::Instance().IsLoadingScene()) cacheMgr_.Update();
}

std::shared_ptr<Resource> AssetBundleGroup::CreateResource(const std::string& name, LoadPriority priority) {
  std::shared_ptr<Resource> resource = ResTypeGroup::CreateResource(name, priority);
  resource->AddGotBundleCallback(Bind<&AssetBundleGroup::OnLoadAssetBundle>(this));
  return resource;
}

void AssetBundleGroup::OnLoadAssetBundle(const std::string& name, Ref<host::Bundle> bundle, bool dependency,
                                         LoadPriority priority) {
  cacheMgr_.OnLoadAssetBundle(name, std::move(bundle), dependency, priority);
}

bool AssetBundleGroup::IsResCached(const std::string& name) const {
  const std::shared_ptr<Asset> asset = cacheMgr_.Cache().Find(name);
  return asset && asset->AssetValid();
}

void AssetBundleGroup::TouchBusyBundles() {
  for (const auto& [name, fetch] : mDownResource) cacheMgr_.Touch(name);
  cacheMgr_.TouchBusyBundles();
}

void AssetBundleGroup::ForceGCCache() {
  TouchBusyBundles();
  Cache().ForceGC();
}

void AssetBundleGroup::TryGCCache() {
  TouchBusyBundles();
  Cache().TryGC();
}

Asset& AssetBundleGroup::SetAsset(const std::string& name, Ref<host::Object> object, const std::string& bundleName) {
  auto asset = std::make_shared<Asset>(std::move(object), name, bundleName);
  Cache().AddAsset(name, asset);
  return *asset;
}

bool AssetBundleGroup::ReleaseAssetReference(const std::string& name, const Ref<host::Object>& object) {
  return Cache().ReleaseAssetReference(name, object);
}

void AssetBundleGroup::SetAssetReleasePriority(const std::string& name, int priority, const Ref<host::Object>& object) {
  Cache().SetAssetReleasePriority(name, priority, object);
}

bool AssetBundleGroup::RemoveAsset(const std::string& name, bool force) {
  BundleResource* entry = Cache()[ResourceMgr::Instance().GetBundleName(name)];
  return entry && (cacheMgr_.IsAwaited(name) || entry->RemoveAsset(name, force));
}

}  // namespace velmora
