#include "engine/cache/res_type_group.h"

#include <algorithm>

#include "engine/assets/bundle_entry.h"
#include "engine/assets/resource_mgr.h"

namespace velmora {

std::shared_ptr<Resource> ResTypeGroup::CreateResource(const std::string& name, LoadPriority priority) {
  auto resource = std::make_shared<Resource>(name, priority);
  if (const Bundle* bundle = ResourceMgr::Instance().GetBundle(name)) resource->Size = bundle->Size();
  resource->AddGotWWWCallback(Bind<&ResTypeGroup::OnLoadWWW>(this));
  return mDownResource.emplace(name, std::move(resource))->second;
}

std::shared_ptr<Resource> ResTypeGroup::GetDownloadResource(const std::string& name) const {
  const auto [first, last] = mDownResource.equal_range(name);
  if (first == last) return nullptr;
  const auto busy = std::find_if(first, last, [](const auto& entry) { return !entry.second->ResOK(); });
  return (busy == last ? first : busy)->second;
}

void ResTypeGroup::OnLoadWWW(const std::string& name, host::WebRequest) {
  for (auto [at, last] = mDownResource.equal_range(name); at != last;) {
    const std::shared_ptr<Resource> resource = at->second;
    at = resource->ResOK() ? mDownResource.erase(at) : std::next(at);
    if (resource->ResOK()) resource->Destroy();
  }
}

void ResTypeGroup::RemoveAllResource() {
  const bool webStays = ResourceMgr::Instance().UseAssetBundleLoadFromFile;
  std::erase_if(mDownResource, [webStays](const auto& entry) {
    Resource& resource = *entry.second;
    if (webStays && resource.Loader().IsFromWeb) return false;
    resource.Destroy();
    return true;
  });
}

void ResTypeGroup::Clear() {
  assets_.Clear();
  std::erase_if(mDownResource, [](const auto& entry) { return entry.second->ResOK(); });
}

Asset& ResTypeGroup::SetAsset(const std::string& name, Ref<host::Object> object, const std::string& bundleName) {
  std::shared_ptr<Asset>& asset = assets_[name];
  if (asset) asset->ReleaseAsset(true);
  asset = std::make_shared<Asset>(std::move(object), name, bundleName);
  return *asset;
}

Ref<host::Object> ResTypeGroup::GetAsset(const std::string& name) {
  const std::shared_ptr<Asset>* asset = assets_.Find(name);
  bool fromPool = false;
  return asset ? (*asset)->GetAsset(fromPool) : nullptr;
}

bool ResTypeGroup::ReleaseAssetReference(const std::string& name, const Ref<host::Object>& object) {
  const std::shared_ptr<Asset>* asset = assets_.Find(name);
  if (asset) (*asset)->ReleaseAssetReference(object);
  return asset;
}

bool ResTypeGroup::RemoveAsset(const std::string& name, bool force) {
  const std::shared_ptr<Asset>* asset = assets_.Find(name);
  if (!asset) return false;
  const bool free = (*asset)->CanRelease(false);
  if (free || force) {
    (*asset)->ReleaseAsset(free);
    assets_.Remove(name);
  }
  return true;
}

void ResTypeGroup::RemoveAllAsset(bool onLevel) {
  for (const auto& [name, asset] : OrderedMap(assets_)) {
    const bool free = asset->CanRelease(onLevel);
    asset->ReleaseAsset(free);
    if (free) assets_.Remove(name);
  }
}

void ResTypeGroup::ForceReleaseAll() {
  for (const auto& [name, asset] : assets_) asset->ReleaseAsset(true);
  assets_.Clear();
}

}  // namespace velmora
