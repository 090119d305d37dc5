#include "engine/update/downloader_mgr.h"

#include <algorithm>
#include <utility>

#include "engine/root/engine_delegate_core.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "host/threads.h"

namespace velmora {

void DownloaderMgr::AddDownLoader(std::shared_ptr<ResourceDownLoader> loader) {
  loader->State(DownLoaderState::Wait);
  mMapLoader[loader->Name()] = loader;
  mListLoader.push_back(std::move(loader));
}

ResourceDownLoader* DownloaderMgr::GetResourceDownLoader(const std::string& name) const {
  const auto found = mMapLoader.find(name);
  return found == mMapLoader.end() ? nullptr : found->second.get();
}

void DownloaderMgr::SetMaxDownLoader(int count) {
  if (count < 1 || count > 5) return;
  mMaxDownLoader = count;
  SetPause(bPauseUpdate);
}

void DownloaderMgr::SetPause(bool pause) {
  bPauseUpdate = pause;
  host::Workers::Downloads().Limit(pause ? 0 : mMaxDownLoader);
}

void DownloaderMgr::AddNeedRelease(const std::string& name) {
  const auto found = mMapLoader.find(name);
  if (found != mMapLoader.end()) mNeedReleaseList.push_back(found->second);
}

void DownloaderMgr::AddNeedReload(const std::string& name, float time) {
  host::LogError("需要重新下载 == {0}", name);
  if (std::ranges::count(mNeedReloadList, name, &Retry::name) == 0) mNeedReloadList.push_back({name, time});
}

void DownloaderMgr::Clear() {
  for (const auto& loader : mListLoader) loader->Destroy();
  for (const auto& loader : mListDownLoader) loader->Destroy();  // they leave their list in the next update
  mListLoader.clear();
  mMapLoader.clear();
  mNeedReloadList.clear();
  SetPause(false);
}

void DownloaderMgr::Update() {
  if (!bPauseUpdate) {
    StartWaiting(UpdateRunning());
    SendAhead();
  }
  for (const auto& loader : std::exchange(mNeedReleaseList, {})) loader->Destroy();
  UpdateRetries();
}

/// The number of files that are still on their way.
int DownloaderMgr::UpdateRunning() {
  int running = 0;
  for (size_t i = 0; i < mListDownLoader.size();) {
    const std::shared_ptr<ResourceDownLoader> loader = mListDownLoader[i];
    if (!loader->IsDestroyed()) {
      loader->Update();
      if (loader->IsLoading()) ++running;
      if (!loader->IsDone()) {
        ++i;
        continue;
      }
      Report(*loader);
    }
    mListDownLoader.erase(mListDownLoader.begin() + static_cast<ptrdiff_t>(i));
  }
  return running;
}

void DownloaderMgr::Report(ResourceDownLoader& loader) {
  if (loader.IsFinished() || loader.ErrorNum() <= EngineDelegateCore::MaxBundleDownError) {
    loader.OnLoadRes();
    return;
  }
  host::LogError("bundle 被舍弃，下载失败次数过多：{0}__{1}", loader.Name(), loader.ErrorNum());
  GivenUp(loader.Name());
}

void DownloaderMgr::StartWaiting(int running) {
  while (!bPauseUpdate && running < mMaxDownLoader && !mListLoader.empty()) {
    const std::shared_ptr<ResourceDownLoader> loader = std::move(mListLoader.front());
    mListLoader.pop_front();
    if (loader->IsDestroyed()) continue;
    loader->Update();
    if (loader->IsAllDone()) {
      loader->Update();
      Report(*loader);
    } else {
      mListDownLoader.push_back(loader);
      ++running;
    }
  }
}

void DownloaderMgr::SendAhead() {
  constexpr size_t most = 500;  // more than come in a frame
  for (size_t i = 0; i < std::min(most, mListLoader.size()) && !bPauseUpdate; ++i) mListLoader[i]->BeginLoad();
}

void DownloaderMgr::UpdateRetries() {
  for (Retry& retry : std::exchange(mNeedReloadList, {})) {
    retry.seconds -= host::Time().Delta();
    if (retry.seconds > 0) {
      mNeedReloadList.push_back(std::move(retry));
    } else if (const auto found = mMapLoader.find(retry.name); found != mMapLoader.end()) {
      found->second->ReLoadRes();
      mListLoader.push_back(found->second);
    }
  }
}

}  // namespace velmora
