#include "engine/assets/res_bundle_list.h"

#include <algorithm>

#include "engine/assets/resource_mgr.h"

namespace velmora {

void ResBundleList::RegisterBundleIdx(const std::string& asset, const std::string& bundleName, int size) {
  Bundle*& record = bundlesByName_[bundleName];
  if (!record) record = bundles_.emplace_back(std::make_shared<Bundle>(bundleName, size)).get();
  record->AddFile(asset);
  ForgetCircles();
}

void ResBundleList::UnRegisterByBundleName(const std::string& bundleName) {
  ForgetCircles();
  bundlesByName_.erase(bundleName);
  std::erase_if(bundles_, [&](const auto& bundle) { return bundle->Name() == bundleName; });
}

void ResBundleList::Clear() {
  ForgetCircles();
  bundlesByName_.clear();
  bundles_.clear();
}

Bundle* ResBundleList::GetBundle(const std::string& name) const {
  const auto found = bundlesByName_.find(name);
  return found == bundlesByName_.end() ? nullptr : found->second;
}

std::vector<Bundle*> ResBundleList::GetBundleByBeginName(const std::string& beginName) const {
  std::vector<Bundle*> matches;
  for (const auto& bundle : bundles_) {
    if (bundle->Name().starts_with(beginName)) matches.push_back(bundle.get());
  }
  return matches;
}

Bundle* ResBundleList::GetBundleByIndex(int index) const {
  return index >= 0 && index < GetCount() ? bundles_[static_cast<size_t>(index)].get() : nullptr;
}

bool ResBundleList::NeedEachOther(const std::string& one, const std::string& other) {
  const Bundle *a = GetBundle(one), *b = GetBundle(other);
  return a && b && NumberOf(*a) == NumberOf(*b);
}

const std::vector<const Bundle*>& ResBundleList::CircleOf(const std::string& name) {
  static const std::vector<const Bundle*> none;
  const Bundle* bundle = GetBundle(name);
  return bundle ? circles_[NumberOf(*bundle)] : none;
}

size_t ResBundleList::NumberOf(const Bundle& bundle) {
  if (!numbers_.contains(&bundle)) FindCircles(bundle);
  return numbers_.at(&bundle);
}

void ResBundleList::ForgetCircles() {
  circles_.clear();
  numbers_.clear();
}

/// Numbers all bundles that `first` leads to: depth first, each once, and without recursion, since chains may be long.
void ResBundleList::FindCircles(const Bundle& first) {
  struct Step {
    const Bundle* bundle;
    OrderedSet<std::string>::const_iterator next;
    size_t earliest;  // the place of the first open one that it leads back to
  };
  std::vector<Step> way;
  std::vector<const Bundle*> open;  // whose circle is not known yet
  std::unordered_map<const Bundle*, size_t> places;
  const auto enter = [&](const Bundle& bundle) {
    places[&bundle] = open.size();
    way.push_back({&bundle, bundle.DependsOn().begin(), open.size()});
    open.push_back(&bundle);
  };

  enter(first);
  while (!way.empty()) {
    Step& step = way.back();
    if (step.next != step.bundle->DependsOn().end()) {
      const auto& manager = velmora::ResourceMgr::Instance();
      const Bundle* needed = GetBundle(manager.GetBundleOf(*step.next++));
      if (!needed || numbers_.contains(needed)) continue;
      if (const auto known = places.find(needed); known != places.end()) {
        step.earliest = std::min(step.earliest, known->second);
      } else {
        enter(*needed);
      }
      continue;
    }
    const Step done = step;
    way.pop_back();
    if (!way.empty()) way.back().earliest = std::min(way.back().earliest, done.earliest);
    if (done.earliest < places[done.bundle]) continue;  // an earlier one closes its circle
    const auto circle = open.begin() + static_cast<ptrdiff_t>(done.earliest);
    for (const Bundle* bundle : circles_.emplace_back(circle, open.end())) numbers_[bundle] = circles_.size() - 1;
    open.erase(circle, open.end());
  }
}

void ResIdxMap::RegResIdx(const std::string& assetname, const std::string& bundlename) {
  bundlesByAsset_.try_emplace(assetname, bundlename);
}

void ResIdxMap::UnRegisterByAssetName(const std::string& assetname) {
  bundlesByAsset_.erase(assetname);
}

const std::string& ResIdxMap::GetBundleName(const std::string& assetname) const {
  static const std::string none;
  const auto found = bundlesByAsset_.find(assetname);
  return found == bundlesByAsset_.end() ? none : found->second;
}

}  // namespace velmora
