#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/assets/bundle_entry.h"
#include "engine/root/base_component.h"

namespace velmora {

/// The bundles that the bundle map names, in order of first registration.
class ResBundleList : public ResComponent {
 public:
  /// Adds the asset to the bundle's record, made with `size` when there is none.
  void RegisterBundleIdx(const std::string& asset, const std::string& bundleName, int size = 0);
  void UnRegisterByBundleName(const std::string& bundleName);
  void Clear();

  /// None when there is no such bundle.
  Bundle* GetBundle(const std::string& name) const;
  /// All whose names begin so.
  std::vector<Bundle*> GetBundleByBeginName(const std::string& beginName) const;
  int GetCount() const { return static_cast<int>(bundles_.size()); }
  /// None for a place that doesn't exist.
  Bundle* GetBundleByIndex(int index) const;
  /// Each needs the other one, directly or through others.
  bool NeedEachOther(const std::string& one, const std::string& other);
  /// All bundles that need each other and this one, which is among them: mostly alone. Empty when there is no such one.
  const std::vector<const Bundle*>& CircleOf(const std::string& name);

 private:
  size_t NumberOf(const Bundle& bundle);
  void FindCircles(const Bundle& first);
  void ForgetCircles();

  std::vector<std::shared_ptr<Bundle>> bundles_;  // the cache keeps those that it holds
  std::unordered_map<std::string, Bundle*> bundlesByName_;
  // Found on demand.
  std::vector<std::vector<const Bundle*>> circles_;
  std::unordered_map<const Bundle*, size_t> numbers_;  // of the bundle's circle
};

/// Which bundle holds an asset. The first registration of an asset wins.
class ResIdxMap : public ResComponent {
 public:
  void RegResIdx(const std::string& assetname, const std::string& bundlename);
  void UnRegisterByAssetName(const std::string& assetname);
  void Clear() { bundlesByAsset_.clear(); }
  /// Empty for an unknown asset.
  const std::string& GetBundleName(const std::string& assetname) const;

 private:
  std::unordered_map<std::string, std::string> bundlesByAsset_;
};

}  // namespace velmora
