#include "engine/assets/res_bundle_list.h"

#include <algorithm>

namespace velmora {

void ResBundleList::RegisterBundleIdx(const std::string& asset, const std::string& bundleName, int size) {
  Bundle*& record = mDicBundle[bundleName];
  if (!record) record = mListBundle.emplace_back(std::make_shared<Bundle>(bundleName, size)).get();
  record->AddFile(asset);
}

void ResBundleList::UnRegisterByBundleName(const std::string& bundleName) {
  mDicBundle.erase(bundleName);
  std::erase_if(mListBundle, [&](const auto& bundle) { return bundle->Name() == bundleName; });
}

void ResBundleList::Clear() {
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
