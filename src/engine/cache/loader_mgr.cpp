#include "engine/cache/loader_mgr.h"

#include <algorithm>

namespace velmora {

void LoaderMgr::AddLoader(std::shared_ptr<Resource> resource) {
  resource->Loader().Stage = LoaderState::Wait;
  mListLoader.push_back(std::move(resource));
  mSortDirty = true;
}

void LoaderMgr::SetLoaderPriority(Resource& resource, LoadPriority priority) {
  if (std::exchange(resource.Loader().Priority, priority) != priority) mSortDirty = true;
}

void LoaderMgr::Update() {
  const int loading = UpdateActive();
  if (!Resource::StopLoad) StartWaiting(mMaxLoader - loading);
}

/// Answers how many are fetching their file.
int LoaderMgr::UpdateActive() {
  int loading = 0;
  for (size_t i = 0; i < mDownLoader.size();) {
    const std::shared_ptr<Resource> resource = mDownLoader[i];
    ResourceLoader& loader = resource->Loader();
    if (!loader.IsDestroyed()) loader.Update();
    if (loader.IsLoading()) ++loading;
    if (!loader.IsDestroyed() && !loader.IsDone()) {
      ++i;
      continue;
    }
    mDownLoader.erase(mDownLoader.begin() + static_cast<ptrdiff_t>(i));
    if (loader.IsDestroyed()) continue;
    loader.Stage = LoaderState::Over;
    resource->OnLoadRes();
  }
  return loading;
}

void LoaderMgr::StartWaiting(int places) {
  if (places > 0 && std::exchange(mSortDirty, false)) {
    std::stable_sort(mListLoader.begin(), mListLoader.end(),
                     [](const auto& a, const auto& b) { return a->Loader().Priority > b->Loader().Priority; });
  }
  for (; places > 0 && !mListLoader.empty(); --places) {
    const std::shared_ptr<Resource> resource = mListLoader.front();
    mListLoader.erase(mListLoader.begin());
    if (resource->Loader().IsDestroyed()) continue;
    mDownLoader.push_back(resource);
    resource->Loader().Stage = LoaderState::Loading;
    resource->Loader().Update();
  }
}

LoadPriority LoaderMgr::GetDownloadLoaderLowestPrioriy() const {
  LoadPriority lowest = LoadPriority::Default;
  for (const auto& resource : mDownLoader) lowest = std::min(lowest, resource->Loader().Priority);
  return lowest;
}

}  // namespace velmora
