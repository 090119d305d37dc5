#include "engine/cache/loader_mgr.h"

#include <algorithm>

namespace velmora {

/// The highest priority first, then whoever came first.
LoaderMgr::Place LoaderMgr::PlaceOf(const ResourceLoader& loader) {
  return {-static_cast<int>(loader.Priority), loader.Turn};
}

void LoaderMgr::AddLoader(std::shared_ptr<Resource> resource) {
  ResourceLoader& loader = resource->Loader();
  loader.Stage = LoaderState::Wait;
  loader.Turn = ++lastTurn_;
  waiting_.emplace(PlaceOf(loader), std::move(resource));
}

void LoaderMgr::SetLoaderPriority(Resource& resource, LoadPriority priority) {
  auto waiting = waiting_.extract(PlaceOf(resource.Loader()));
  resource.Loader().Priority = priority;
  if (!waiting) return;
  waiting.key() = PlaceOf(resource.Loader());
  waiting_.insert(std::move(waiting));
}

void LoaderMgr::Wake(const ResourceLoader& loader) {
  active_.insert(sleeping_.extract(loader.Turn));
}

void LoaderMgr::Update() {
  const int loading = UpdateActive();
  if (!Resource::StopLoad) StartWaiting(maxLoaders_ - loading);
}

/// Answers how many are fetching their file.
int LoaderMgr::UpdateActive() {
  int loading = 0;
  // An answer may wake others: those that started later take their turn in this frame, the others in the next one.
  for (auto at = active_.begin(); at != active_.end();) {
    const auto [turn, resource] = *at;
    ResourceLoader& loader = resource->Loader();
    if (!loader.IsDestroyed()) loader.Update();
    if (loader.IsLoading()) ++loading;
    if (loader.IsDestroyed()) {
      active_.erase(at);
    } else if (loader.IsDone()) {
      active_.erase(at);
      loader.Stage = LoaderState::Over;
      resource->OnLoadRes();
    } else if (!loader.PendingDependencies().Empty()) {
      sleeping_.insert(active_.extract(at));
    }
    at = active_.upper_bound(turn);
  }
  return loading;
}

void LoaderMgr::StartWaiting(int places) {
  for (; places > 0 && !waiting_.empty(); --places) {
    const std::shared_ptr<Resource> resource = waiting_.begin()->second;
    waiting_.erase(waiting_.begin());
    ResourceLoader& loader = resource->Loader();
    if (loader.IsDestroyed()) continue;
    loader.Turn = ++lastTurn_;
    active_.emplace(loader.Turn, resource);
    loader.Stage = LoaderState::Loading;
    loader.Update();
  }
}

LoadPriority LoaderMgr::GetDownloadLoaderLowestPrioriy() const {
  LoadPriority lowest = LoadPriority::Default;
  for (const auto* active : {&active_, &sleeping_}) {
    for (const auto& [turn, resource] : *active) lowest = std::min(lowest, resource->Loader().Priority);
  }
  return lowest;
}

}  // namespace velmora
