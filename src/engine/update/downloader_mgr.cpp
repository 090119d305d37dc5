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
  loadersByName_[loader->Name()] = loader;
  waiting_.push_back(std::move(loader));
}

ResourceDownLoader* DownloaderMgr::GetResourceDownLoader(const std::string& name) const {
  const auto found = loadersByName_.find(name);
  return found == loadersByName_.end() ? nullptr : found->second.get();
}

void DownloaderMgr::SetMaxDownLoader(int count) {
  if (count < 1 || count > 5) return;
  maxRunning_ = count;
  SetPause(isPaused_);
}

void DownloaderMgr::SetPause(bool pause) {
  isPaused_ = pause;
  host::Workers::Downloads().Limit(pause ? 0 : maxRunning_);
}

void DownloaderMgr::AddNeedRelease(const std::string& name) {
  const auto found = loadersByName_.find(name);
  if (found != loadersByName_.end()) releasing_.push_back(found->second);
}

void DownloaderMgr::AddNeedReload(const std::string& name, float time) {
  host::LogError("需要重新下载 == {0}", name);
  if (std::ranges::count(retries_, name, &Retry::name) == 0) retries_.push_back({name, time});
}

void DownloaderMgr::Clear() {
  for (const auto& loader : waiting_) loader->Destroy();
  for (const auto& loader : running_) loader->Destroy();  // they leave their list in the next update
  waiting_.clear();
  loadersByName_.clear();
  retries_.clear();
  SetPause(false);
}

void DownloaderMgr::Update() {
  if (!isPaused_) {
    StartWaiting(UpdateRunning());
    SendAhead();
  }
  for (const auto& loader : std::exchange(releasing_, {})) loader->Destroy();
  UpdateRetries();
}

/// The number of files that are still on their way.
int DownloaderMgr::UpdateRunning() {
  int running = 0;
  for (size_t i = 0; i < running_.size();) {
    const std::shared_ptr<ResourceDownLoader> loader = running_[i];
    if (!loader->IsDestroyed()) {
      loader->Update();
      if (loader->IsLoading()) ++running;
      if (!loader->IsDone()) {
        ++i;
        continue;
      }
      Report(*loader);
    }
    running_.erase(running_.begin() + static_cast<ptrdiff_t>(i));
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
  while (!isPaused_ && running < maxRunning_ && !waiting_.empty()) {
    const std::shared_ptr<ResourceDownLoader> loader = std::move(waiting_.front());
    waiting_.pop_front();
    if (loader->IsDestroyed()) continue;
    loader->Update();
    if (loader->IsAllDone()) {
      loader->Update();
      Report(*loader);
    } else {
      running_.push_back(loader);
      ++running;
    }
  }
}

void DownloaderMgr::SendAhead() {
  constexpr size_t most = 500;  // more than come in a frame
  for (size_t i = 0; i < std::min(most, waiting_.size()) && !isPaused_; ++i) waiting_[i]->BeginLoad();
}

void DownloaderMgr::UpdateRetries() {
  for (Retry& retry : std::exchange(retries_, {})) {
    retry.seconds -= host::Time().Delta();
    if (retry.seconds > 0) {
      retries_.push_back(std::move(retry));
    } else if (const auto found = loadersByName_.find(retry.name); found != loadersByName_.end()) {
      found->second->ReLoadRes();
      waiting_.push_back(found->second);
    }
  }
}

}  // namespace velmora
