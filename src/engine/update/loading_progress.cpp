#include "engine/update/loading_progress.h"

#include <algorithm>

#include "engine/assets/bundle_entry.h"
#include "engine/assets/resource_mgr.h"
#include "engine/cache/asset_bundle_group.h"
#include "engine/root/engine_log.h"
#include "host/app/log.h"

namespace velmora {

void LoadingProgress::Follow(const Delegate<void(float)>& handler, const Delegate<void()>& end) {
  ILog& log = Logger::GetFile(LogFile::Res);
  if (mListRes.Empty()) log.LogError(" mListRes.Count == 0");
  for (const std::string& name : mListRes) {
    progressMap[name] = 0;
    if (const Bundle* bundle = ResourceMgr()->GetBundle(name)) {
      mTotalSize += bundle->Size();
    } else {
      log.LogError(name + " not find in VintorBundle");
    }
  }
  ProgressHandler = handler;
  OnEnd = end;
}

void LoadingProgress::Update() {
  if (mDone) {
    const Delegate<void()> end = OnEnd;
    Clear();
    end();  // it may name the next set
  }
  if (mListRes.Empty()) return;

  int64_t loaded = 0;
  for (const std::string& name : mListRes) {
    const Bundle* bundle = ResourceMgr()->GetBundle(name);
    if (bundle) loaded += static_cast<int64_t>(ProgressOf(name) * static_cast<float>(bundle->Size()));
  }
  mDone = loaded >= mTotalSize;
  ProgressHandler(mTotalSize == 0 ? 0 : mDone ? 1 : static_cast<float>(loaded) / static_cast<float>(mTotalSize));
}

float LoadingProgress::ProgressOf(const std::string& name) {
  float& best = progressMap[name];
  if (ResourceMgr()->AssetBundleGroup().IsBundleCached(name)) return best = 1;
  const std::shared_ptr<Resource> fetch = ResourceMgr()->GetDownloadResource(name);
  if (!fetch) return best;
  const float now = fetch->Loader().Progress();
  best = std::max(best, now);
  return now;
}

void LoadingProgress::UpdateProgress(const std::string& name, float progress) {
  const auto known = progressMap.find(name);
  if (known == progressMap.end()) {
    host::LogError("progressMap中没有该资源 = {0}", name);
  } else {
    known->second = std::max(known->second, progress);
  }
}

void LoadingProgress::Clear() {
  mListRes.Clear();
  mListAsset.clear();
  progressMap.clear();
  mTotalSize = 0;
  mDone = false;
  ProgressHandler = nullptr;
  OnEnd = nullptr;
}

}  // namespace velmora
