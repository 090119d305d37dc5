#include "engine/load/res_list.h"

#include <algorithm>

#include "engine/index/bundle.h"
#include "engine/index/bundle_map.h"
#include "engine/log/engine_log.h"
#include "engine/service/resource_mgr.h"
#include "host/app/log.h"

namespace velmora {

bool ResList::Lists(const std::string& name) const {
  return std::find(mListRes.begin(), mListRes.end(), name) != mListRes.end();
}

void ResList::AddBundle(const std::string& name, const std::string& asset) {
  if (Lists(name)) return;
  const Bundle* bundle = ResourceMgr::Instance().GetBundle(name);
  if (name.empty() || !bundle) {
    host::Log().Write(host::LogKind::Error,
                      name.empty() ? " ResList:AddBundle name can't empty" : "Cannot find bundle " + name);
    return;
  }
  std::string listed = asset;
  if (listed.empty() && !bundle->Files().Empty()) listed = *std::prev(bundle->Files().end());
  mListRes.push_back(name);
  mListAsset.push_back(std::move(listed));
  for (const std::string& needed : bundle->DependsOn()) AddBundle(needed);
}

void ResList::AddAsset(const std::string& name) {
  const std::string& bundle = ResourceMgr::Instance().GetBundleName(name);
  if (!bundle.empty()) AddBundle(bundle, name);
}

void ResList::AddWWW(const std::string& name) {
  if (Lists(name)) return;
  if (name.empty()) {
    Logger::GetFile(LogFile::Res).LogError(" ResList:AddBundle name can't empty");
    return;
  }
  const std::string* finalName = ResourceMgr::Instance().BundleRename().GetBundleNameFromOriginalName(name);
  mListRes.push_back(name);
  mListAsset.push_back(finalName ? *finalName : name);
}

}  // namespace velmora
