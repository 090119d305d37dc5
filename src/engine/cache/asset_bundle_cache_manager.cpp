#include "engine/cache/asset_bundle_cache_manager.h"

#include <algorithm>

#include "engine/assets/res_bundle_list.h"
#include "engine/assets/resource_mgr.h"
#include "engine/cache/resource.h"
#include "host/app/log.h"

namespace velmora {

namespace {

/// Behind the first one with a lower priority, else last.
template <class T>
void Enqueue(std::vector<T>& queue, T item) {
  auto place =
      std::find_if(queue.begin(), queue.end(), [&](const T& other) { return other->Priority < item->Priority; });
  if (place != queue.end()) ++place;
  queue.insert(place, std::move(item));
}

/// The first one keeps its place until all who wait for it have theirs, unless the next one is urgent.
void LetUrgentPass(std::vector<std::shared_ptr<Asset>>& queue) {
  if (queue.size() < 2 || queue[1]->Priority <= std::max(queue[0]->Priority, LoadPriority::Default)) return;
  std::swap(queue[0], queue[1]);
}

template <class T>
T TakeFirst(std::vector<T>& queue) {
  T first = std::move(queue.front());
  queue.erase(queue.begin());
  return first;
}

host::AssetRequest LoadAsset(const Ref<host::Bundle>& bundle, const std::string& name) {
  const bool sprite = name.find('.') == std::string::npos;
  return bundle->Load(name, sprite ? host::AssetKind::Sprite : host::AssetKind::Any);
}

}  // namespace

bool AssetBundleCacheManager::AssetBundleAssetLoadingInfo::AllDone() const {
  return std::all_of(Requests.begin(), Requests.end(),
                     [](const AssetRequestInfo& asset) { return !asset.Request || asset.Request.Done(); });
}

// --- Every frame

void AssetBundleCacheManager::Update() {
  while (static_cast<int>(loadingBundles_.size()) < MaximalLoadingAssetBundles && !pendingBundles_.empty()) {
    StartLoadAssets(TakeFirst(pendingBundles_));
  }

  // Whoever is answered may change all of these lists.
  for (size_t i = 0; i < loadingBundles_.size();) {
    const Loading info = loadingBundles_[i];
    if (!info->AllDone()) {
      ++i;
      continue;
    }
    loadingBundles_.erase(loadingBundles_.begin() + static_cast<ptrdiff_t>(i));
    Finish(*info);
    if (MaximalInstantiationPerFrame < 2) break;
  }

  int instantiated = 0;
  while (!instantiationQueue_.empty()) {
    const std::shared_ptr<Asset> asset = instantiationQueue_.front();
    const std::shared_ptr<Asset> present = asset->AssetValid() ? asset : Successor(asset);
    if (present && InvokeAssetLoaded(*present, instantiated)) {
      LetUrgentPass(instantiationQueue_);
      break;
    }
    std::erase(instantiationQueue_, asset);
  }

  if (loadingBundles_.empty() && pendingBundles_.empty() && instantiationQueue_.empty()) cache_.DoGC();
}

/// Who answers for an asset that went while others waited for it: the one that has its name now, else it says itself
/// that there is nothing. None when its bundle brings it anew.
std::shared_ptr<Asset> AssetBundleCacheManager::Successor(const std::shared_ptr<Asset>& gone) {
  const std::string& bundleName = gone->BundleName();
  if (HasLoadingInfo(bundleName) || ResourceMgr::Instance().GetDownloadResource(bundleName)) return nullptr;
  const std::shared_ptr<Asset> present = cache_.Find(gone->Name());
  return present ? present : gone;
}

void AssetBundleCacheManager::StartLoadAssets(const Loading& info) {
  const std::string& name = info->BundleName;
  if (!info->AssetBundle) return host::LogError("AssetBundle {0} is null", name);
  try {
    RequestAssets(*info);
    loadingBundles_.push_back(info);
  } catch (const std::exception& error) {
    host::LogError("Cannot load assetbundle:{0} Exception:{1}", name, error.what());
  }
}

void AssetBundleCacheManager::RequestAssets(AssetBundleAssetLoadingInfo& info) {
  const ResourceMgr& manager = ResourceMgr::Instance();
  const Bundle* bundle = manager.GetBundle(info.BundleName);
  if (!bundle) return;
  const BundleResource* entry = cache_[info.BundleName];
  const bool loadAll = bundleLoadedCallbacks_.contains(info.BundleName) || !manager.UseAssetBundleLoadFromFile;
  for (const std::string& asset : bundle->Files()) {
    const bool wanted = assetLoadedCallbacks_.contains(asset);
    const Asset* known = entry ? (*entry)[asset] : nullptr;
    if (known && known->AssetValid()) {
      if (wanted) info.Requests.push_back({asset, {}, known->AssetObj()});
    } else {
      info.Requests.push_back({asset});
      if (wanted || loadAll) info.Requests.back().Request = LoadAsset(info.AssetBundle, asset);
    }
  }
}

void AssetBundleCacheManager::Finish(const AssetBundleAssetLoadingInfo& info) {
  // First all is in its place, then the first one hears of it.
  BundleResource& entry = CacheBundle(info.BundleName, info.AssetBundle);
  std::vector<std::shared_ptr<Asset>> arrived;
  for (const AssetRequestInfo& request : info.Requests) {
    if (std::shared_ptr<Asset> asset = TakeAsset(entry, info, request)) arrived.push_back(std::move(asset));
  }

  const int level = levelsLeft_;
  for (const std::shared_ptr<Asset>& asset : arrived) {
    int instantiated = 0;
    const bool ready = !asset->NeedInstance() || asset->PoolCount() > 0;
    const bool more = ready ? InvokeAssetLoaded(*asset, instantiated) : assetLoadedCallbacks_.contains(asset->Name());
    if (level != levelsLeft_) return;
    if (more) EnqueueInstantiateAsset(asset);
  }
  InvokeBundleLoaded(info.BundleName, info.AssetBundle);
}

/// The cache's record of an asset, up to date; none when it was not asked for. One that the bundle lacks has no object:
/// that is the answer, then.
std::shared_ptr<Asset> AssetBundleCacheManager::TakeAsset(BundleResource& entry,
                                                          const AssetBundleAssetLoadingInfo& info,
                                                          const AssetRequestInfo& request) {
  const Ref<host::Object> result = request.Result();
  if (!entry[request.AssetName]) {
    entry.AddAsset(request.AssetName, std::make_shared<Asset>(result, request.AssetName, info.BundleName));
  }
  const std::shared_ptr<Asset> asset = *entry.Assets().Find(request.AssetName);
  if (result && asset->AssetValid() && asset->AssetObj() != result) {
    host::LogError("Exception: load bundle error,for asset:{0}", request.AssetName);
    host::LogError("{0}  cnt :{1} has StartLoad:{2}", info.BundleName, static_cast<int>(info.Requests.size()), true);
    host::LogError("req : assetname:{0}, ispending{1},req.request:{2},req.Asset:{3}", request.AssetName,
                   static_cast<bool>(request.Request), request.Request.Text(),
                   request.Asset ? request.Asset->Name() : "");
    return nullptr;
  }
  if (result) asset->AssetObj(result);
  asset->Priority = info.Priority;
  return result || request.Request ? asset : nullptr;
}

// --- Arrivals

void AssetBundleCacheManager::OnLoadAssetBundle(const std::string& name, Ref<host::Bundle> bundle, bool dependency,
                                                LoadPriority priority) {
  if (!bundle) host::LogError("AssetBundle {0} is null", name);
  const Loading info = std::make_shared<AssetBundleAssetLoadingInfo>();
  *info = {name, bundle, priority, {}};
  const std::vector<const Bundle*>& circle = ResourceMgr::Instance().ResBundleList().CircleOf(name);
  if (bundle && !dependency && circle.size() <= 1) return EnqueuePendingAssetBunlde(info);
  const auto isOnItsWay = [](const Bundle* other) {
    const std::shared_ptr<Resource> fetch = ResourceMgr::Instance().GetDownloadResource(other->Name());
    return fetch && !fetch->ResOK();
  };
  incomplete_.push_back(info);
  if (std::ranges::none_of(circle, isOnItsWay)) CacheCircleOf(name);
}

/// Those that have arrived. The assets that somebody waits for are loaded next.
void AssetBundleCacheManager::CacheCircleOf(const std::string& name) {
  ResBundleList& list = ResourceMgr::Instance().ResBundleList();
  std::vector<Loading> arrived;
  std::erase_if(incomplete_, [&](const Loading& info) {
    const bool isOfThese = info->BundleName == name || list.NeedEachOther(info->BundleName, name);
    if (isOfThese) arrived.push_back(info);
    return isOfThese;
  });
  for (const Loading& info : arrived) {
    if (!info->AssetBundle) continue;
    const OrderedSet<std::string>& assets = CacheBundle(info->BundleName, info->AssetBundle).BundleInfo->Files();
    const bool wanted = std::any_of(assets.begin(), assets.end(),
                                    [&](const std::string& asset) { return assetLoadedCallbacks_.contains(asset); });
    if (wanted) DoEnqueuePending(info->BundleName, info->Priority);
  }
  const int level = levelsLeft_;
  for (const Loading& info : arrived) {
    if (level == levelsLeft_) InvokeBundleLoaded(info->BundleName, info->AssetBundle);
  }
}

/// The cache's entry of the bundle, with its file open.
BundleResource& AssetBundleCacheManager::CacheBundle(const std::string& name, const Ref<host::Bundle>& bundle) {
  if (BundleResource* known = cache_[name]) {
    if (!known->AssetBundle) known->AssetBundle = bundle;
    return *known;
  }
  Bundle* info = ResourceMgr::Instance().GetBundle(name);
  const auto entry =
      std::make_shared<BundleResource>(info ? info->shared_from_this() : std::make_shared<Bundle>(name, 0), bundle);
  cache_.CacheAssetBundle(entry);
  MarkBundleDependency(*entry);
  return *entry;
}

void AssetBundleCacheManager::MarkBundleDependency(BundleResource& entry) {
  const ResourceMgr& manager = ResourceMgr::Instance();
  for (const std::string& name : entry.BundleInfo->DependsOn()) {
    const std::string& bundleName = manager.GetBundleOf(name);
    if (bundleName == entry.Name()) continue;
    if (manager.ResBundleList().NeedEachOther(bundleName, entry.Name())) {
      entry.BundleInfo->IsDependency = true;  // the cache releases them together
    } else if (BundleResource* needed = cache_[bundleName]) {
      entry.AddDependency(*needed);
    } else {
      host::LogError("Cannot find dependency bundle {0} for bundle {1}.", name, entry.Name());
    }
  }
}

// --- Requests

void AssetBundleCacheManager::GetAssetInCache(const std::string& name, const AssetCallback& callback,
                                              LoadPriority priority) {
  const std::shared_ptr<Asset> asset = cache_.GetAssetInCache(name);
  if (asset && asset->AssetValid()) {
    if (!asset->NeedInstance() || asset->PoolCount() > 0) {
      asset->GetAsset(callback);
    } else {
      AddCallbackToDic(name, callback);
      EnqueueInstantiateAsset(asset);
    }
    return;
  }
  const std::string& bundleName = ResourceMgr::Instance().GetBundleName(name);
  if (!asset) {
    const BundleResource* entry = cache_[bundleName];
    if (!entry || !entry->AssetBundle) return;
    host::LogError("GetAssetInCache asset is null asset:{0} bundle:{1}", name, bundleName);
  }
  AddCallbackToDic(name, callback);
  if (!CheckAssetLoading(bundleName, name, priority)) DoEnqueuePending(bundleName, priority);
}

bool AssetBundleCacheManager::CheckAssetLoading(const std::string& bundleName, const std::string& name,
                                                LoadPriority priority) {
  const auto found = std::find_if(loadingBundles_.begin(), loadingBundles_.end(),
                                  [&](const Loading& info) { return info->BundleName == bundleName; });
  if (found == loadingBundles_.end()) return false;
  AssetBundleAssetLoadingInfo& info = **found;
  const auto request = std::find_if(info.Requests.begin(), info.Requests.end(),
                                    [&](const AssetRequestInfo& asset) { return asset.AssetName == name; });
  if (info.AllDone() || request == info.Requests.end()) {
    DoEnqueuePending(bundleName, priority, info.AssetBundle);
  } else if (!request->Request && !request->Asset) {
    request->Request = LoadAsset(info.AssetBundle, name);
  }
  return true;
}

bool AssetBundleCacheManager::HasLoadingInfo(const std::string& bundleName) const {
  const auto same = [&](const Loading& info) { return info->BundleName == bundleName; };
  return std::any_of(pendingBundles_.begin(), pendingBundles_.end(), same) ||
         std::any_of(loadingBundles_.begin(), loadingBundles_.end(), same) ||
         std::any_of(incomplete_.begin(), incomplete_.end(), same);
}

void AssetBundleCacheManager::DoEnqueuePending(const std::string& bundleName, LoadPriority priority,
                                               Ref<host::Bundle> bundle) {
  const BundleResource* entry = cache_[bundleName];
  if (entry && entry->AssetBundle) bundle = entry->AssetBundle;
  if (!bundle) return host::LogError("Cannot find Bundle for {0}", bundleName);
  const AssetBundleAssetLoadingInfo info{bundleName, bundle, priority, {}};
  EnqueuePendingAssetBunlde(std::make_shared<AssetBundleAssetLoadingInfo>(info));
}

void AssetBundleCacheManager::EnqueuePendingAssetBunlde(Loading info) {
  const bool known = std::any_of(pendingBundles_.begin(), pendingBundles_.end(),
                                 [&](const Loading& other) { return other->BundleName == info->BundleName; });
  if (!known) Enqueue(pendingBundles_, std::move(info));
}

void AssetBundleCacheManager::EnqueueInstantiateAsset(const std::shared_ptr<Asset>& asset) {
  const bool known =
      std::find(instantiationQueue_.begin(), instantiationQueue_.end(), asset) != instantiationQueue_.end();
  if (!known) Enqueue(instantiationQueue_, asset);
}

// --- Those who wait

void AssetBundleCacheManager::AddCallbackToDic(const std::string& name, const AssetCallback& callback) {
  assetLoadedCallbacks_[name].push_back(callback);  // an empty one takes its reference, too
}

void AssetBundleCacheManager::AddCallbackToDic(const std::string& bundleName, const BundleCallback& callback) {
  if (callback) bundleLoadedCallbacks_[bundleName].push_back(callback);
}

void AssetBundleCacheManager::RemoveAssetLoadCallback(const std::string& name, const AssetCallback& callback) {
  const auto waiting = assetLoadedCallbacks_.find(name);
  if (waiting == assetLoadedCallbacks_.end()) return;
  const auto found = std::find(waiting->second.begin(), waiting->second.end(), callback);
  if (found != waiting->second.end()) waiting->second.erase(found);
}

bool AssetBundleCacheManager::IsAwaited(const std::string& asset) const {
  const auto waiting = assetLoadedCallbacks_.find(asset);
  return waiting != assetLoadedCallbacks_.end() && !waiting->second.empty();
}

/// True when the frame's share of new instances is used up, or the level was left: the others go on waiting.
bool AssetBundleCacheManager::InvokeAssetLoaded(Asset& asset, int& instantiated) {
  const int level = levelsLeft_;
  for (;;) {
    const auto waiting = assetLoadedCallbacks_.find(asset.Name());
    if (waiting == assetLoadedCallbacks_.end()) return false;
    if (waiting->second.empty()) {
      assetLoadedCallbacks_.erase(waiting);
      return false;
    }
    const AssetCallback callback = TakeFirst(waiting->second);
    bool fromPool = false;
    host::Safely([&] { fromPool = asset.GetAsset(callback); });
    if (!fromPool && asset.NeedInstance()) ++instantiated;
    if (instantiated >= MaximalInstantiationPerFrame || level != levelsLeft_) return true;
  }
}

void AssetBundleCacheManager::InvokeBundleLoaded(const std::string& name, const Ref<host::Bundle>& bundle) {
  const auto waiting = bundleLoadedCallbacks_.extract(name);
  if (waiting.empty()) return;
  const int level = levelsLeft_;
  for (const BundleCallback& callback : waiting.mapped()) {
    if (level == levelsLeft_) host::Safely(callback, name, bundle);
  }
}

void AssetBundleCacheManager::Touch(const std::string& bundleName) {
  const auto touch = [this](const std::string& name) {
    if (BundleResource* entry = cache_[name]) entry->Touch();
  };
  touch(bundleName);
  const ResourceMgr& manager = ResourceMgr::Instance();
  const Bundle* bundle = manager.GetBundle(bundleName);
  if (!bundle) return;
  for (const std::string& needed : bundle->DependsOn()) touch(manager.GetBundleOf(needed));
}

void AssetBundleCacheManager::TouchBusyBundles() {
  for (const std::vector<Loading>* list : {&incomplete_, &pendingBundles_, &loadingBundles_}) {
    for (const Loading& info : *list) Touch(info->BundleName);
  }
  for (const std::shared_ptr<Asset>& asset : instantiationQueue_) Touch(asset->BundleName());
}

void AssetBundleCacheManager::ReleaseAssetbundleOnLevelLoad() {
  ++levelsLeft_;
  cache_.DoGCOnLoadLevel();
  for (const std::vector<Loading>& list :
       {std::exchange(incomplete_, {}), std::exchange(pendingBundles_, {}), std::exchange(loadingBundles_, {})}) {
    for (const Loading& info : list) {
      const BundleResource* entry = cache_[info->BundleName];
      const bool cached = entry && entry->AssetBundle == info->AssetBundle;
      if (info->AssetBundle && !cached) info->AssetBundle->Close(true);
    }
  }
  instantiationQueue_.clear();
  assetLoadedCallbacks_.clear();
  bundleLoadedCallbacks_.clear();
}

}  // namespace velmora
