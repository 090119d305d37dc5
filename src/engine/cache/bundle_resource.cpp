#include "engine/cache/bundle_resource.h"

#include "engine/assets/resource_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "host/assets/bundle.h"

namespace velmora {

namespace {

constexpr float survivalTime = 15;  // seconds

bool FromFiles() {
  return ResourceMgr::Instance().UseAssetBundleLoadFromFile;
}

}  // namespace

BundleResource::BundleResource(std::shared_ptr<Bundle> info, Ref<host::Bundle> file)
    : BundleInfo(std::move(info)), AssetBundle(std::move(file)) {
  Touch();
}

Asset* BundleResource::operator[](const std::string& assetName) const {
  const std::shared_ptr<Asset>* found = loadedAssets_.Find(assetName);
  return found ? found->get() : nullptr;
}

void BundleResource::AddAsset(const std::string& assetName, std::shared_ptr<Asset> asset) {
  loadedAssets_.Add(assetName, std::move(asset));
}

bool BundleResource::RemoveAsset(const std::string& assetName, bool force) {
  Asset* asset = (*this)[assetName];
  if (!asset) return false;
  const bool free = asset->CanRelease(false);
  if (free || force) asset->ReleaseAsset(free);
  return true;
}

void BundleResource::AddDependency(BundleResource& other) {
  if (other.referencedBy_.emplace(Id(), this).second) dependsOn_.emplace_back(&other);
  other.BundleInfo->IsDependency = true;
}

void BundleResource::Touch() {
  hitTime_ = host::Time().Real();
}

bool BundleResource::SurvivalTimeExpired() const {
  return host::Time().Real() - hitTime_ > survivalTime;
}

bool BundleResource::CanRelease() const {
  if (IsSceneBundle || BundleInfo->BundlePersistent || BundleInfo->AssetPersistent) return false;
  for (const auto& [name, asset] : loadedAssets_) {
    if (!asset->CanRelease(false)) return false;
  }
  return !HasReference() && SurvivalTimeExpired();
}

bool BundleResource::CanReleaseOnLevel() const {
  if (BundleInfo->BundlePersistent || BundleInfo->AssetPersistent) return false;
  if (!EngineDelegateCore::ReleaseBundleOnLoadLevel && !IsSceneBundle && !loadedAssets_.Empty()) return false;
  for (const auto& [name, asset] : loadedAssets_) {
    if (!asset->CanRelease(true)) return false;
  }
  return true;
}

void BundleResource::ReleaseAssetBundle(bool forceRelease) {
  if (BundleInfo->BundlePersistent || BundleInfo->IsDependency || !AssetBundle) return;
  if (forceRelease || (!HasReference() && SurvivalTimeExpired())) std::exchange(AssetBundle, {})->Close(false);
}

void BundleResource::Release(bool forceRelease) {
  if (!FromFiles()) ReleaseAssetBundle(forceRelease);
  if (released_ || !(forceRelease ? CanReleaseOnLevel() : CanRelease())) return;

  // With the file still open, its assets go with it below.
  for (const auto& [name, asset] : loadedAssets_) asset->ReleaseAsset(!AssetBundle);
  loadedAssets_.Clear();

  for (const Ref<BundleResource>& other : dependsOn_) {
    if (other) other->referencedBy_.erase(Id());
  }
  dependsOn_.clear();
  if (HasReference()) {
    host::LogLine(host::LogKind::Warning, "Releasing bundle {0} while still referenced by {1} other bundles", Name(),
                  static_cast<int>(referencedBy_.size()));
  }
  referencedBy_.clear();

  released_ = true;
  if (AssetBundle) std::exchange(AssetBundle, {})->Close(true);
}

void BundleResource::ReleaseRedudantInstance(bool releaseAll) {
  for (const auto& [name, asset] : loadedAssets_) asset->ReleaseRedudantAsset(releaseAll);
}

void BundleResource::ReleaseInstances() {
  for (const auto& [name, asset] : loadedAssets_) {
    if (asset->NeedInstance()) asset->Reference(0);
  }
}

}  // namespace velmora
