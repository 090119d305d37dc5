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
  resources_.Add(*file);
}

void DownloadingProgress::Start() {
  totalSize_ = 0;
  for (const std::string& name : resources_) {
    if (const auto* loader = ResourceMgr()->DownLoaderMgr().GetResourceDownLoader(name)) totalSize_ += loader->Size();
  }
  lastUpdateTime_ = host::Time().Real();
}

void DownloadingProgress::AddHandler(const Handler& handler, const Delegate<void()>& end) {
  onProgress_ -= handler;
  onProgress_ += handler;
  onEnd_ -= end;
  onEnd_ += end;
}

void DownloadingProgress::Update() {
  if (resources_.Empty()) return;
  if (isDone_) {
    const Delegate<void()> end = onEnd_;
    Clear();
    return end();
  }
  const float now = host::Time().Real();
  if (now - lastUpdateTime_ < secondsBetweenLooks) return;
  lastUpdateTime_ = now;
  int64_t done = 0;
  for (const std::string& name : resources_) {
    if (const auto* loader = ResourceMgr()->DownLoaderMgr().GetResourceDownLoader(name)) {
      done += static_cast<int64_t>(static_cast<double>(loader->Progress()) * loader->Size());
    }
  }
  isDone_ = done >= totalSize_;
  const float progress = totalSize_ == 0 ? 0 : isDone_ ? 1 : static_cast<float>(done) / static_cast<float>(totalSize_);
  ResourceMgr()->LoadingData().SetDownSize(done, totalSize_);
  onProgress_(progress, done, totalSize_);
}

void DownloadingProgress::Clear() {
  resources_.Clear();
  totalSize_ = 0;
  isDone_ = false;
  onProgress_ = nullptr;
  onEnd_ = nullptr;
}

}  // namespace velmora
