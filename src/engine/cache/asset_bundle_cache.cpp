#include "engine/cache/asset_bundle_cache.h"

#include <algorithm>
#include <limits>

#include "base/text/format.h"
#include "engine/assets/res_bundle_list.h"
#include "engine/assets/resource_mgr.h"
#include "engine/cache/loader_mgr.h"
#include "host/app/time.h"

namespace velmora {

namespace {

const std::string& BundleNameOf(const std::string& asset) {
  return ResourceMgr::Instance().GetBundleName(asset);
}

std::string InMegabytes(int64_t bytes) {
  return NumberText(static_cast<double>(bytes) / 1024 / 1024, "0.##") + "MB";
}

/// For the log: the bundle, and those that need it.
std::string Lines(const BundleResource& entry, int number) {
  std::string text = Format(
      "{0} AssetBundle:{1} Size:{2} CanRelease:{3} AssetCount:{4} HasAssetBundle:{5} ReferenceCount:{6} "
      "SurvivalTimeExpired:{7} IsSceneBundle:{8}\n",
      number, entry.Name(), InMegabytes(entry.Size()), entry.CanRelease(), static_cast<int>(entry.Assets().Size()),
      static_cast<bool>(entry.AssetBundle), static_cast<int>(entry.ReferencedBy().size()), entry.SurvivalTimeExpired(),
      entry.IsSceneBundle);
  for (const auto& [id, user] : entry.ReferencedBy()) {
    text += "    -" + user->Name() + "  " + InMegabytes(user->Size()) + "\n";
  }
  return text;
}

}  // namespace

BundleResource* AssetBundleCache::operator[](const std::string& bundleName) const {
  const Entry* found = cachedBundles_.Find(bundleName);
  return found ? found->get() : nullptr;
}

int AssetBundleCache::CachedSize() const {
  return static_cast<int>(std::min<int64_t>(cachedSize_, std::numeric_limits<int>::max()));
}

bool AssetBundleCache::HasLoadedAsset(const std::string& name) const {
  const BundleResource* entry = (*this)[BundleNameOf(name)];
  if (!entry) {
    const std::shared_ptr<Asset>* added = addedAssets_.Find(name);
    return added && (*added)->AssetValid();
  }
  const Asset* asset = (*entry)[name];
  return asset && (asset->AssetValid() || entry->AssetBundle);
}

std::shared_ptr<Asset> AssetBundleCache::Find(const std::string& name) const {
  if (const BundleResource* entry = (*this)[BundleNameOf(name)]) {
    if (const std::shared_ptr<Asset>* asset = entry->Assets().Find(name)) return *asset;
  }
  const std::shared_ptr<Asset>* added = addedAssets_.Find(name);
  return added ? *added : nullptr;
}

std::shared_ptr<Asset> AssetBundleCache::GetAssetInCache(const std::string& name) {
  if (BundleResource* entry = (*this)[BundleNameOf(name)]) entry->Touch();
  return Find(name);
}

void AssetBundleCache::AddAsset(const std::string& name, std::shared_ptr<Asset> asset) {
  if (const std::shared_ptr<Asset>* old = addedAssets_.Find(name)) (*old)->ReleaseAsset(true);
  addedAssets_[name] = std::move(asset);
}

bool AssetBundleCache::ReleaseAssetReference(const std::string& name, const Ref<host::Object>& object) {
  const BundleResource* entry = (*this)[BundleNameOf(name)];
  Asset* asset = entry ? (*entry)[name] : nullptr;
  if (asset) asset->ReleaseAssetReference(object);
  return asset;
}

bool AssetBundleCache::CacheAssetBundle(Entry entry) {
  entry->Touch();
  const int size = entry->Size();
  if (!cachedBundles_.Add(entry->Name(), entry)) return false;
  cachedSize_ += size;
  needsGC_ = true;
  return true;
}

void AssetBundleCache::CacheSceneBundleDependency(std::shared_ptr<Bundle> info) {
  const auto entry = std::make_shared<BundleResource>(std::move(info));
  entry->IsSceneBundle = true;
  if (!CacheAssetBundle(entry)) return;
  for (const std::string& name : entry->BundleInfo->DependsOn()) {
    if (BundleResource* needed = (*this)[name]) entry->AddDependency(*needed);
  }
}

void AssetBundleCache::SetAssetReleasePriority(const std::string& name, int priority, const Ref<host::Object>& object) {
  BundleResource* entry = (*this)[BundleNameOf(name)];
  if (!entry) return;
  entry->ReleasePriority = priority;
  if (Asset* asset = (*entry)[name]) {
    asset->ReleaseAssetReference(object);
  } else {
    host::Destroy(object);
  }
}

void AssetBundleCache::TryGC() {
  needsGC_ = true;
  DoGC(true, false);
}

void AssetBundleCache::ForceGC() {
  needsGC_ = true;
  DoGC(true, true);
}

void AssetBundleCache::DoGC(bool suppress, bool force) {
  const bool idle = ResourceMgr::Instance().LoaderMgr().IsFree();
  if (idle) Sweep();
  if (!(needsGC_ && idle) && !force) return;

  const float now = host::Time().Real();
  const bool due = force || now - lastGCTime_ > MinimalGCInterval;
  const bool collect = suppress || cachedSize_ > PreferedCacheSize;
  if (due) Evaluate(collect, force);
  needsGC_ = false;
  if (!due || collect) lastGCTime_ = now;
}

void AssetBundleCache::Sweep() {
  if (releasable_.empty() || gcTriesLeft_ < -1) return;
  --gcTriesLeft_;
  int released = 0;
  for (size_t i = releasable_.size(); i-- > 0;) {
    const Entry entry = releasable_[i];
    const bool wentBefore = entry->Released();            // with a level, since it was chosen
    if (!wentBefore && !Release(entry, false)) continue;  // it is needed again
    releasable_.erase(releasable_.begin() + static_cast<ptrdiff_t>(i));
    if (wentBefore || ++released != MaxUnloadBundlePerFrame) continue;
    if (i == 0) releasable_.clear();  // all have had their turn
    return;
  }
}

void AssetBundleCache::Evaluate(bool collect, bool force) {
  const bool fromFiles = ResourceMgr::Instance().UseAssetBundleLoadFromFile;
  releasable_.clear();
  for (const auto& [name, entry] : cachedBundles_) {
    const bool keepsFile = entry->ReleasePriority == ReleasePriority::SaveBundle;
    if (!keepsFile && (!fromFiles || entry->BundleInfo->CanForceRelease)) entry->ReleaseAssetBundle(false);
    if (collect && entry->CanRelease()) {
      if (entry->ReleasePriority <= 0) releasable_.push_back(entry);
    } else if (collect || force) {
      entry->ReleaseRedudantInstance(force);
    }
  }
  // What is least worth keeping comes last, and goes first.
  std::sort(releasable_.begin(), releasable_.end(), [](const Entry& a, const Entry& b) {
    return std::pair(a->ReleasePriority, a->HitTime()) > std::pair(b->ReleasePriority, b->HitTime());
  });
  if (!releasable_.empty()) gcTriesLeft_ = static_cast<int>(releasable_.size());
}

bool AssetBundleCache::Release(const Entry& entry, bool onLevel) {
  if (entry->Released()) return true;
  std::vector<Entry> circle{entry};
  for (const Bundle* bundle : ResourceMgr::Instance().ResBundleList().CircleOf(entry->Name())) {
    const Entry* other = cachedBundles_.Find(bundle->Name());
    if (other && *other != entry) circle.push_back(*other);
  }
  const auto mayGo = [onLevel](const Entry& other) {
    if (other->HasReference() || other->ReleasePriority > 0) return false;
    return onLevel ? other->CanReleaseOnLevel() : other->CanRelease();
  };
  if (circle.size() > 1 && !std::ranges::all_of(circle, mayGo)) return false;

  for (const Entry& other : circle) {
    other->Release(onLevel);
    if (!other->Released()) continue;
    cachedSize_ -= other->Size();
    cachedBundles_.Remove(other->Name());
  }
  return entry->Released();
}

bool AssetBundleCache::ExceedsSceneShare() const {
  return static_cast<float>(cachedSize_) >= static_cast<float>(PreferedCacheSize) * SceneGCFactor;
}

bool AssetBundleCache::ReleaseCacheHasNoReference() {
  const bool wasOver = ExceedsSceneShare();  // counts for all entries, also when some have gone
  const int before = CachedBundleCount();

  std::vector<Entry> all, candidates;
  for (const auto& [name, entry] : cachedBundles_) all.push_back(entry);
  for (const Entry& entry : all) {
    if (entry->Released()) continue;  // together with another one
    if (entry->IsSceneBundle && !wasOver) {
      entry->IsSceneBundle = false;  // an ordinary bundle from now on
      entry->Touch();
    } else if (wasOver && (entry->HasReference() || !entry->CanReleaseOnLevel())) {
      entry->ReleaseRedudantInstance(true);
    } else if (entry->IsSceneBundle) {
      Release(entry, true);
    } else if (wasOver && entry->ReleasePriority <= 0) {
      candidates.push_back(entry);
    }
    if (entry->CanReleaseOnLevel()) entry->ReleaseInstances();
  }

  while (!candidates.empty()) candidates = ReleaseLeastUsed(std::move(candidates));
  return CachedBundleCount() < before;
}

/// Until the rest fits. Answers those that may go next, since only these needed them.
std::vector<AssetBundleCache::Entry> AssetBundleCache::ReleaseLeastUsed(std::vector<Entry> entries) {
  std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) {
    return std::pair(a->ReleasePriority, a->HitTime()) < std::pair(b->ReleasePriority, b->HitTime());
  });
  std::vector<Entry> next;
  for (const Entry& entry : entries) {
    const std::vector<Ref<BundleResource>> needed = entry->DependsOn();
    Release(entry, true);
    if (!ExceedsSceneShare()) return {};
    for (const Ref<BundleResource>& other : needed) {
      const bool free = other && !other->Released() && !other->IsSceneBundle && !other->HasReference();
      if (free && other->ReleasePriority <= 0 && other->CanReleaseOnLevel()) {
        next.push_back(*cachedBundles_.Find(other->Name()));
      }
    }
  }
  return next;
}

void AssetBundleCache::DoGCOnLoadLevel() {
  while (ReleaseCacheHasNoReference()) {
  }
  // What is left of the level is there for others: it goes after them, as an ordinary bundle.
  for (const auto& [name, entry] : cachedBundles_) entry->IsSceneBundle = false;
}

std::vector<std::string> AssetBundleCache::DumpCacheInfo() const {
  constexpr size_t longest = 10000;
  std::vector<Entry> all;
  for (const auto& [name, entry] : cachedBundles_) all.push_back(entry);
  std::stable_sort(all.begin(), all.end(), [](const Entry& a, const Entry& b) { return a->Size() > b->Size(); });
  const auto releasable = std::count_if(all.begin(), all.end(), [](const Entry& entry) { return entry->CanRelease(); });

  std::vector<std::string> texts;
  std::string text =
      "Current Cache:" + InMegabytes(cachedSize_) + "\n" +
      Format("Cached Bundles: {0}\nCanReleaseCount:{1}\n", CachedBundleCount(), static_cast<int>(releasable));
  struct Group {
    int64_t size = 0;
    int count = 0;
  };
  OrderedMap<std::string, Group> groups;
  int number = 0;
  for (const Entry& entry : all) {
    text += Lines(*entry, ++number);
    if (text.size() > longest) texts.push_back(std::exchange(text, {}));

    Group& group = groups[entry->Name().substr(0, entry->Name().find('_'))];
    group.size += entry->Size();
    ++group.count;
  }
  text += "Groups:\n";
  for (const auto& [name, group] : groups) {
    text += Format(" Name:{0} Size:{1} Count:{2}\n", name, InMegabytes(group.size), group.count);
  }
  texts.push_back(std::move(text));
  return texts;
}

}  // namespace velmora
