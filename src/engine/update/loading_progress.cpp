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
    progressMap.Add(name, {});
    if (const Bundle* bundle = ResourceMgr()->GetBundle(name)) {
      mTotalSize += bundle->Size();
    } else {
      log.LogError(name + " not find in VintorBundle");
    }
  }
  mNext = progressMap.begin();
  ProgressHandler = handler;
  OnEnd = end;
}

void LoadingProgress::Update() {
  if (mDone) {
    const Delegate<void()> end = OnEnd;
    Clear();
    end();  // it may name the next set
  }
  if (progressMap.Empty()) return;

  constexpr size_t looks = 1000;  // in one frame: a long list must not hold it up
  for (size_t left = std::min(looks, progressMap.Size()); left > 0; --left, ++mNext) {
    if (mNext == progressMap.end()) mNext = progressMap.begin();
    LookAt(mNext->first, mNext->second);
  }
  mDone = mDownSize >= mTotalSize;
  ProgressHandler(mTotalSize == 0 ? 0 : mDone ? 1 : static_cast<float>(mDownSize) / static_cast<float>(mTotalSize));
}

void LoadingProgress::LookAt(const std::string& name, Share& share) {
  const Bundle* bundle = ResourceMgr()->GetBundle(name);
  if (!bundle) return;
  const auto loaded = static_cast<int64_t>(ProgressOf(name, share.best) * static_cast<float>(bundle->Size()));
  mDownSize += loaded - std::exchange(share.loaded, loaded);
}

float LoadingProgress::ProgressOf(const std::string& name, float& best) {
  if (ResourceMgr()->AssetBundleGroup().IsBundleCached(name)) return best = 1;
  const std::shared_ptr<Resource> fetch = ResourceMgr()->GetDownloadResource(name);
  if (!fetch) return best;
  const float now = fetch->Loader().Progress();
  best = std::max(best, now);
  return now;
}

void LoadingProgress::UpdateProgress(const std::string& name, float progress) {
  if (Share* share = progressMap.Find(name)) {
    share->best = std::max(share->best, progress);
  } else {
    host::LogError("progressMap中没有该资源 = {0}", name);
  }
}

void LoadingProgress::Clear() {
  mListRes.Clear();
  mListAsset.clear();
  progressMap.Clear();
  mTotalSize = mDownSize = 0;
  mDone = false;
  ProgressHandler = nullptr;
  OnEnd = nullptr;
}

}  // namespace velmora
