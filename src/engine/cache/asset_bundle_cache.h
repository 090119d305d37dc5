#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/ordered.h"
#include "engine/cache/bundle_resource.h"

namespace velmora {

/// Holds the bundles that were opened, with their assets, and lets go of those that nobody needs: a few at a time while
/// the game runs and the budget is exceeded, many when a level is left.
class AssetBundleCache {
 public:
  /// None when no such bundle is cached.
  BundleResource* operator[](const std::string& bundleName) const;
  const OrderedMap<std::string, std::shared_ptr<BundleResource>>& CachedBundles() const { return cachedBundles_; }
  int CachedBundleCount() const { return static_cast<int>(cachedBundles_.Size()); }
  /// In bytes; more than the type holds reads as its highest value.
  int CachedSize() const;

  bool HasLoadedAsset(const std::string& name) const;
  /// The record of an asset, whether it is loaded or not; or none.
  std::shared_ptr<Asset> Find(const std::string& name) const;
  /// The same, as a use of its bundle.
  std::shared_ptr<Asset> GetAssetInCache(const std::string& name);
  /// Enters an asset that came from no bundle; one that had the name before is unloaded.
  void AddAsset(const std::string& name, std::shared_ptr<Asset> asset);
  /// False when no cached bundle holds the asset.
  bool ReleaseAssetReference(const std::string& name, const Ref<host::Object>& object);
  /// False, and nothing happens, when a bundle of that name is cached.
  bool CacheAssetBundle(std::shared_ptr<BundleResource> entry);
  /// Ties a scene's bundle, which has no file here, to those that it needs.
  void CacheSceneBundleDependency(std::shared_ptr<Bundle> info);
  void SetAssetReleasePriority(const std::string& name, int priority, const Ref<host::Object>& object);

  /// The regular collection: releases what the last look at the cache found, then looks again when it is time.
  /// `suppress`: whatever the budget. `force`: at once.
  void DoGC(bool suppress = false, bool force = false);
  /// Whatever the budget, when it is time.
  void TryGC();
  /// Whatever the budget, at once.
  void ForceGC();
  /// One pass of the collection for leaving a level; true when it released something. Bundles that others need go only
  /// after these.
  bool ReleaseCacheHasNoReference();
  /// As many passes as it takes.
  void DoGCOnLoadLevel();

  std::vector<std::string> DumpCacheInfo() const;

  int PreferedCacheSize = 16 * 1024 * 1024;  // the budget, in bytes
  float RegularGCFactor = 0.8f;              // only kept
  float SceneGCFactor = 0.8f;                // the share of the budget that may stay when a level is left
  float MinimalGCInterval = 10;              // seconds
  int MaxUnloadBundlePerFrame = 2;

 private:
  using Entry = std::shared_ptr<BundleResource>;

  /// Releases some of the candidates.
  void Sweep();
  /// Looks for candidates when it is to `collect`, and closes files that nobody needs open.
  void Evaluate(bool collect, bool force);
  /// Releases the entry by its rules and takes it out of the cache when it went; false when it stays. Bundles that need
  /// each other go together or not at all.
  bool Release(const Entry& entry, bool onLevel);
  bool ExceedsSceneShare() const;
  std::vector<Entry> ReleaseLeastUsed(std::vector<Entry> entries);

  OrderedMap<std::string, Entry> cachedBundles_;
  OrderedMap<std::string, std::shared_ptr<Asset>> addedAssets_;
  int64_t cachedSize_ = 0;
  float lastGCTime_ = 0;           // real time
  bool needsGC_ = false;           // something has changed since the last look
  std::vector<Entry> releasable_;  // the candidates: the next one to go stands last
  int gcTriesLeft_ = 0;            // how often they may still be swept, less 2
};

}  // namespace velmora
