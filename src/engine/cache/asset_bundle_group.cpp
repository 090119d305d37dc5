#include "engine/cache/asset_bundle_group.h"

#include <unordered_set>

#include "base/text/format.h"
#include "engine/load/loader_mgr.h"
#include "engine/service/resource_mgr.h"
#include "host/app/log.h"

namespace velmora {

void AssetBundleGroup::GetAsset(const std::string& name, const AssetCallback& callback, LoadPriority priority,
                                const Delegate<void()>& errorAction) {
  if (name.empty()) return;
  const std::string& bundleName = ResourceMgr::Instance().GetBundleName(name);
  if (HasLoaded(name)) {
    if (callback) cacheMgr.GetAssetInCache(name, callback, priority);
  } else if (bundleName.empty()) {
    host::Log().Write(host::LogKind::Error, "can not find asset: " + name);
    errorAction();
  } else if (cacheMgr.HasLoadingInfo(bundleName)) {
    cacheMgr.AddCallbackToDic(name, callback);
    cacheMgr.CheckAssetLoading(bundleName, name, priority);
  } else if (!HasCached(bundleName)) {
    cacheMgr.AddCallbackToDic(name, callback);
    Fetch(bundleName, priority, false);
  } else if (callback) {
    cacheMgr.GetAssetInCache(name, callback, priority);
  }
}

ResourceState AssetBundleGroup::PreloadBundle(std::string bundleName, const BundleCallback& callback,
                                              LoadPriority priority, bool dependencyResource) {
  const auto& manager = ResourceMgr::Instance();
  if (!manager.GetBundle(bundleName)) {
    const std::string asset = bundleName;
    bundleName = manager.GetBundleName(asset);
    if (bundleName.empty()) {
      host::Log().Write(host::LogKind::Error,
                        Format("PreloadBundle {0} failed,Cannot find asset {1}", asset, bundleName));
      callback(asset, {});
      return ResourceState::Failed;
    }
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
  cacheMgr.AddCallbackToDic(bundleName, callback);
  if (fetch || !cacheMgr.HasLoadingInfo(bundleName)) Fetch(bundleName, priority, dependencyResource);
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

bool AssetBundleGroup::WaitsFor(const std::string& bundleName, const std::string& wanted) const {
  std::vector<std::string> left{bundleName};
  std::unordered_set<std::string> seen{bundleName};  // many ways may lead to the same bundle
  while (!left.empty()) {
    const std::shared_ptr<Resource> fetch = GetDownloadResource(left.back());
    left.pop_back();
    if (!fetch) continue;
    for (const std::string& needed : fetch->Loader().PendingDependencies()) {
      if (needed == wanted) return true;
      if (seen.insert(needed).second) left.push_back(needed);
    }
  }
  return false;
}

bool AssetBundleGroup::HasLoaded(const std::string& name) const {
  return cacheMgr.Cache().HasLoadedAsset(name);
}

bool AssetBundleGroup::HasCached(const std::string& bundleName) {
  const BundleResource* entry = Cache()[bundleName];
  return entry && entry->AssetBundle;
}

void AssetBundleGroup::Update() {
  if (!ResourceMgr::Instance().IsLoadingScene()) cacheMgr.Update();
}

std::shared_ptr<Resource> AssetBundleGroup::CreateResource(const std::string& name, LoadPriority priority) {
  std::shared_ptr<Resource> resource = ResTypeGroup::CreateResource(name, priority);
  resource->AddGotBundleCallback(Resource::BundleResult::Bind<&AssetBundleGroup::OnLoadAssetBundle>(this));
  return resource;
}

void AssetBundleGroup::OnLoadAssetBundle(const std::string& name, Ref<host::Bundle> bundle, bool dependency,
                                         LoadPriority priority) {
  cacheMgr.OnLoadAssetBundle(name, std::move(bundle), dependency, priority);
}

void AssetBundleGroup::ForceGCCache() {
  cacheMgr.TouchBusyBundles();
  Cache().ForceGC();
}

void AssetBundleGroup::TryGCCache() {
  cacheMgr.TouchBusyBundles();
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
  return entry && (cacheMgr.IsAwaited(name) || entry->RemoveAsset(name, force));
}

}  // namespace velmora
