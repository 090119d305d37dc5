/*
 * Turns the loading state of a list of bundles into one fraction weighted by bytes. Follow sums up
 * the sizes, each Update looks at some of the bundles and reports, and the frame after the full
 * report clears everything and calls the end handler. The names have to be in the list before
 * Follow, which reads it just once.
 */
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
    shares_.Add(name, {});
    if (const Bundle* bundle = ResourceMgr()->GetBundle(name)) {
      totalSize_ += bundle->Size();
    } else {
      log.LogError(name + " not find in VintorBundle");
    }
  }
  // Set only after the last Add, so that the round starts at the first entry of the full map.
  next_ = shares_.begin();
  onProgress_ = handler;
  onEnd_ = end;
}

void LoadingProgress::Update() {
  if (isDone_) {
    // Copied first because Clear empties onEnd_, and called last so that a new set named by the
    // handler isn't wiped.
    const Delegate<void()> end = onEnd_;
    Clear();
    end();  // it may name the next set
  }
  if (shares_.Empty()) return;

  constexpr size_t looks = 1000;  // in one frame: a long list must not hold it up
  // No entry is looked at twice in a frame, and next_ carries the round over to the next one: 2500
  // bundles take three frames, 300 just one.
  for (size_t left = std::min(looks, shares_.Size()); left > 0; --left, ++next_) {
    if (next_ == shares_.end()) next_ = shares_.begin();
    LookAt(next_->first, next_->second);
  }
  isDone_ = loadedSize_ >= totalSize_;
  onProgress_(totalSize_ == 0 ? 0 : isDone_ ? 1 : static_cast<float>(loadedSize_) / static_cast<float>(totalSize_));
}

void LoadingProgress::LookAt(const std::string& name, Share& share) {
  const Bundle* bundle = ResourceMgr()->GetBundle(name);
  if (!bundle) return;
  const auto loaded = static_cast<int64_t>(ProgressOf(name, share.best) * static_cast<float>(bundle->Size()));
  // Only the change since the last look is added, so the sum needs no recount: with 100 bytes
  // noted and 250 now, it grows by 150.
  loadedSize_ += loaded - std::exchange(share.loaded, loaded);
}

float LoadingProgress::ProgressOf(const std::string& name, float& best) {
  if (ResourceMgr()->AssetBundleGroup().IsBundleCached(name)) return best = 1;
  const std::shared_ptr<Resource> fetch = ResourceMgr()->GetDownloadResource(name);
  // With neither a cached bundle nor a fetch to ask, the best value so far stands in.
  if (!fetch) return best;
  const float now = fetch->Loader().Progress();
  best = std::max(best, now);
  return now;
}

void LoadingProgress::UpdateProgress(const std::string& name, float progress) {
  if (Share* share = shares_.Find(name)) {
    share->best = std::max(share->best, progress);
  } else {
    host::LogError("progressMap中没有该资源 = {0}", name);
  }
}

void LoadingProgress::Clear() {
  mListRes.Clear();
  mListAsset.clear();
  shares_.Clear();
  totalSize_ = loadedSize_ = 0;
  isDone_ = false;
  onProgress_ = nullptr;
  onEnd_ = nullptr;
}

}  // namespace velmora
