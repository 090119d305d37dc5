#include "engine/update/downloading_progress.h"

#include "engine/assets/resource_mgr.h"
#include "engine/root/engine_log.h"
#include "engine/update/downloader_mgr.h"
#include "engine/update/level_compare.h"
#include "host/app/time.h"

namespace velmora {

namespace {

constexpr float secondsBetweenLooks = 0.2f;

}  // namespace

void DownloadingProgress::AddRes(const std::string& name) {
  const std::string* file = ResourceMgr()->LevelCompare().GetFileNameByBundleName(name);
  if (!file) return Logger::GetFile(LogFile::Res).LogError(" ResList:AddWWW name can't empty");
  mListRes.Add(*file);
}

void DownloadingProgress::Start() {
  mTotalSize = 0;
  for (const std::string& name : mListRes) {
    if (const auto* loader = ResourceMgr()->DownLoaderMgr().GetResourceDownLoader(name)) mTotalSize += loader->Size();
  }
  mUpdateTime = host::Time().Real();
}

void DownloadingProgress::AddHandler(const Handler& handler, const Delegate<void()>& end) {
  ProgressHandler -= handler;
  ProgressHandler += handler;
  OnEnd -= end;
  OnEnd += end;
}

void DownloadingProgress::Update() {
  if (mListRes.Empty()) return;
  if (mDone) {
    const Delegate<void()> end = OnEnd;
    Clear();
    return end();
  }
  const float now = host::Time().Real();
  if (now - mUpdateTime < secondsBetweenLooks) return;
  mUpdateTime = now;
  int64_t done = 0;
  for (const std::string& name : mListRes) {
    if (const auto* loader = ResourceMgr()->DownLoaderMgr().GetResourceDownLoader(name)) {
      done += static_cast<int64_t>(static_cast<double>(loader->Progress()) * loader->Size());
    }
  }
  mDone = done >= mTotalSize;
  const float progress = mTotalSize == 0 ? 0 : mDone ? 1 : static_cast<float>(done) / static_cast<float>(mTotalSize);
  ResourceMgr()->LoadingData().SetDownSize(done, mTotalSize);
  ProgressHandler(progress, done, mTotalSize);
}

void DownloadingProgress::Clear() {
  mListRes.Clear();
  mTotalSize = 0;
  mDone = false;
  ProgressHandler = nullptr;
  OnEnd = nullptr;
}

}  // namespace velmora
