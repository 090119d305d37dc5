#include "engine/assets/res_bundle_list.h"

#include <algorithm>

#include "engine/assets/resource_mgr.h"

namespace velmora {

void ResBundleList::RegisterBundleIdx(const std::string& asset, const std::string& bundleName, int size) {
  Bundle*& record = mDicBundle[bundleName];
  if (!record) record = mListBundle.emplace_back(std::make_shared<Bundle>(bundleName, size)).get();
  record->AddFile(asset);
  ForgetCircles();
}

void ResBundleList::UnRegisterByBundleName(const std::string& bundleName) {
  ForgetCircles();
  mDicBundle.erase(bundleName);
  std::erase_if(mListBundle, [&](const auto& bundle) { return bundle->Name() == bundleName; });
}

void ResBundleList::Clear() {
  ForgetCircles();
  mDicBundle.clear();
  mListBundle.clear();
}

Bundle* ResBundleList::GetBundle(const std::string& name) const {
  const auto found = mDicBundle.find(name);
  return found == mDicBundle.end() ? nullptr : found->second;
}

std::vector<Bundle*> ResBundleList::GetBundleByBeginName(const std::string& beginName) const {
  std::vector<Bundle*> matches;
  for (const auto& bundle : mListBundle) {
    if (bundle->Name().starts_with(beginName)) matches.push_back(bundle.get());
  }
  return matches;
}

Bundle* ResBundleList::GetBundleByIndex(int index) const {
  return index >= 0 && index < GetCount() ? mListBundle[static_cast<size_t>(index)].get() : nullptr;
}

bool ResBundleList::NeedEachOther(const std::string& one, const std::string& other) {
  const Bundle *a = GetBundle(one), *b = GetBundle(other);
  return a && b && NumberOf(*a) == NumberOf(*b);
}

const std::vector<const Bundle*>& ResBundleList::CircleOf(const std::string& name) {
  static const std::vector<const Bundle*> none;
  const Bundle* bundle = GetBundle(name);
  return bundle ? mCircles[NumberOf(*bundle)] : none;
}

size_t ResBundleList::NumberOf(const Bundle& bundle) {
  if (!mNumbers.contains(&bundle)) FindCircles(bundle);
  return mNumbers.at(&bundle);
}

void ResBundleList::ForgetCircles() {
  mCircles.clear();
  mNumbers.clear();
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
      if (!needed || mNumbers.contains(needed)) continue;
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
    for (const Bundle* bundle : mCircles.emplace_back(circle, open.end())) mNumbers[bundle] = mCircles.size() - 1;
    open.erase(circle, open.end());
  }
}

void ResIdxMap::RegResIdx(const std::string& assetname, const std::string& bundlename) {
  mDicIdx.try_emplace(assetname, bundlename);
}

void ResIdxMap::UnRegisterByAssetName(const std::string& assetname) {
  mDicIdx.erase(assetname);
}

const std::string& ResIdxMap::GetBundleName(const std::string& assetname) const {
  static const std::string none;
  const auto found = mDicIdx.find(assetname);
  return found == mDicIdx.end() ? none : found->second;
}

}  // namespace velmora
