#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/ordered.h"
#include "engine/assets/bundle_entry.h"
#include "engine/cache/asset.h"

namespace velmora {

/// A cached bundle: its open file, the assets loaded from it, and its ties to other cached bundles.
class BundleResource : public Tracked {
 public:
  explicit BundleResource(std::shared_ptr<Bundle> info, Ref<host::Bundle> file = {});

  const std::string& Name() const { return BundleInfo->Name(); }
  int Size() const { return BundleInfo->Size(); }

  /// None when it has no asset of that name.
  Asset* operator[](const std::string& assetName) const;
  /// Ignored when the name is present.
  void AddAsset(const std::string& assetName, std::shared_ptr<Asset> asset);
  /// Unloads the asset when it may go, its spare instances also when it is forced to. False when there is none.
  bool RemoveAsset(const std::string& assetName, bool force);
  const OrderedMap<std::string, std::shared_ptr<Asset>>& Assets() const { return loadedAssets_; }

  /// This one needs `other`.
  void AddDependency(BundleResource& other);
  bool HasReference() const { return !referencedBy_.empty(); }
  /// The cached bundles that need this one, by their ids.
  const std::map<uint64_t, Ref<BundleResource>>& ReferencedBy() const { return referencedBy_; }
  /// Those that this one needs.
  const std::vector<Ref<BundleResource>>& DependsOn() const { return dependsOn_; }

  /// It was used just now.
  void Touch();
  float HitTime() const { return hitTime_; }
  bool SurvivalTimeExpired() const;

  // Whether it may go: while the game runs; when a level is being left.
  bool CanRelease() const;
  bool CanReleaseOnLevel() const;
  /// Lets everything go when the rules allow: those for leaving a level with `forceRelease`.
  void Release(bool forceRelease);
  bool Released() const { return released_; }
  /// Closes the file; the assets stay. `forceRelease`: also when it was used a moment ago.
  void ReleaseAssetBundle(bool forceRelease);
  void ReleaseRedudantInstance(bool releaseAll);
  /// The instances went with their level: nothing is handed out any more.
  void ReleaseInstances();

  std::shared_ptr<Bundle> BundleInfo;
  Ref<host::Bundle> AssetBundle;
  bool IsSceneBundle = false;
  int ReleasePriority = velmora::ReleasePriority::Default;

 private:
  OrderedMap<std::string, std::shared_ptr<Asset>> loadedAssets_;
  std::vector<Ref<BundleResource>> dependsOn_;
  std::map<uint64_t, Ref<BundleResource>> referencedBy_;
  float hitTime_ = 0;
  bool released_ = false;
};

}  // namespace velmora
