#include "engine/cache/res_list.h"

#include <algorithm>

#include "engine/assets/bundle_entry.h"
#include "engine/assets/bundle_map.h"
#include "engine/assets/resource_mgr.h"
#include "engine/root/engine_log.h"
#include "host/app/log.h"

namespace velmora {

void ResList::AddBundle(const std::string& name, const std::string& asset) {
  // Each bundle stands before those that it needs. A list of what is left, since chains may be long.
  std::vector<std::string> left{name};
  while (!left.empty()) {
    const std::string next = std::move(left.back());
    left.pop_back();
    if (mListRes.Has(next)) continue;
    const Bundle* bundle = ResourceMgr::Instance().GetBundle(next);
    if (next.empty() || !bundle) {
      host::LogError(next.empty() ? " ResList:AddBundle name can't empty" : "Cannot find bundle " + next);
      continue;
    }
    std::string listed = next == name ? asset : "";
    if (listed.empty() && !bundle->Files().Empty()) listed = *std::prev(bundle->Files().end());
    mListRes.Add(next);
    mListAsset.push_back(std::move(listed));
    const size_t known = left.size();
    left.insert(left.end(), bundle->DependsOn().begin(), bundle->DependsOn().end());
    std::reverse(left.begin() + static_cast<ptrdiff_t>(known), left.end());
  }
}

void ResList::AddAsset(const std::string& name) {
  const std::string& bundle = ResourceMgr::Instance().GetBundleName(name);
  if (!bundle.empty()) AddBundle(bundle, name);
}

void ResList::AddWWW(const std::string& name) {
  if (mListRes.Has(name)) return;
  if (name.empty()) {
    Logger::GetFile(LogFile::Res).LogError(" ResList:AddBundle name can't empty");
    return;
  }
  const std::string* finalName = ResourceMgr::Instance().BundleRename().GetBundleNameFromOriginalName(name);
  mListRes.Add(name);
  mListAsset.push_back(finalName ? *finalName : name);
}

}  // namespace velmora
