#include "engine/load/res_type_group.h"

#include <algorithm>

#include "engine/index/bundle.h"
#include "engine/service/resource_mgr.h"

namespace velmora {

std::shared_ptr<Resource> ResTypeGroup::CreateResource(const std::string& name, LoadPriority priority) {
  auto resource = std::make_shared<Resource>(name, priority);
  if (const Bundle* bundle = ResourceMgr::Instance().GetBundle(name)) resource->Size = bundle->Size();
  resource->AddGotWWWCallback(WebCallback::Bind<&ResTypeGroup::OnLoadWWW>(this));
  return mDownResource.emplace_back(std::move(resource));
}

std::shared_ptr<Resource> ResTypeGroup::GetDownloadResource(const std::string& name) const {
  const auto found = std::find_if(mDownResource.begin(), mDownResource.end(),
                                  [&](const auto& resource) { return resource->Name() == name; });
  return found == mDownResource.end() ? nullptr : *found;
}

void ResTypeGroup::OnLoadWWW(const std::string& name, host::WebRequest) {
  std::erase_if(mDownResource, [&](const std::shared_ptr<Resource>& resource) {
    const bool over = resource->Name() == name && resource->ResOK();
    if (over) resource->Destroy();
    return over;
  });
}

void ResTypeGroup::RemoveAllResource() {
  const bool webStays = ResourceMgr::Instance().UseAssetBundleLoadFromFile;
  std::erase_if(mDownResource, [webStays](const std::shared_ptr<Resource>& resource) {
    if (webStays && resource->Loader().IsFromWeb) return false;
    resource->Destroy();
    return true;
  });
}

void ResTypeGroup::Clear() {
  mDicAsset.Clear();
  std::erase_if(mDownResource, [](const auto& resource) { return resource->ResOK(); });
}

Asset& ResTypeGroup::SetAsset(const std::string& name, Ref<host::Object> object, const std::string& bundleName) {
  std::shared_ptr<Asset>& asset = mDicAsset[name];
  if (asset) asset->ReleaseAsset(true);
  asset = std::make_shared<Asset>(std::move(object), name, bundleName);
  return *asset;
}

Ref<host::Object> ResTypeGroup::GetAsset(const std::string& name) {
  const std::shared_ptr<Asset>* asset = mDicAsset.Find(name);
  bool fromPool = false;
  return asset ? (*asset)->GetAsset(fromPool) : nullptr;
}

bool ResTypeGroup::ReleaseAssetReference(const std::string& name, const Ref<host::Object>& object) {
  const std::shared_ptr<Asset>* asset = mDicAsset.Find(name);
  if (asset) (*asset)->ReleaseAssetReference(object);
  return asset;
}

bool ResTypeGroup::RemoveAsset(const std::string& name, bool force) {
  const std::shared_ptr<Asset>* asset = mDicAsset.Find(name);
  if (!asset) return false;
  const bool free = (*asset)->CanRelease(false);
  if (free || force) {
    (*asset)->ReleaseAsset(free);
    mDicAsset.Remove(name);
  }
  return true;
}

void ResTypeGroup::RemoveAllAsset(bool onLevel) {
  for (const auto& [name, asset] : OrderedMap(mDicAsset)) {
    const bool free = asset->CanRelease(onLevel);
    asset->ReleaseAsset(free);
    if (free) mDicAsset.Remove(name);
  }
}

void ResTypeGroup::ForceReleaseAll() {
  for (const auto& [name, asset] : mDicAsset) asset->ReleaseAsset(true);
  mDicAsset.Clear();
}

}  // namespace velmora
