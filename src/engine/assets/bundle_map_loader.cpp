#include "engine/assets/bundle_map_loader.h"

#include "base/clock.h"
#include "engine/assets/www_util.h"
#include "host/app/log.h"

namespace velmora {

void BundleMapLoaderMgr::GetTextFromStream(const std::string& name, float delay, TextCallback callback) {
  Add({name, std::move(callback), 0, false, {}}, delay);
}

void BundleMapLoaderMgr::GetTextFormFile(const std::string& name, float delay, TextCallback callback) {
  GetTextFromStream(name, delay, std::move(callback));
}

void BundleMapLoaderMgr::GetTextFormServer(const std::string& name, float delay, TextCallback callback) {
  Add({name, std::move(callback), 0, true, {}}, delay);
}

void BundleMapLoaderMgr::Add(Loader loader, float delay) {
  loader.start = Clock::Main().Seconds() + delay;
  if (delay <= 0) Start(loader);
  loaders_.push_back(std::move(loader));
}

void BundleMapLoaderMgr::Start(Loader& loader) {
  loader.request = WWWUtil::CreateWWW(loader.name, false, false, loader.fromWeb);
}

void BundleMapLoaderMgr::Update() {
  for (size_t i = 0; i < loaders_.size();) {
    Loader& loader = loaders_[i];
    if (!loader.request && Clock::Main().Seconds() >= loader.start) Start(loader);
    if (!loader.request || !loader.request.Done()) {
      ++i;
      continue;
    }
    // The callback may add loaders, or drop them all.
    const Loader done = std::move(loader);
    loaders_.erase(loaders_.begin() + static_cast<std::ptrdiff_t>(i));
    if (!done.request.Error().empty()) {
      host::LogError("{0}: {1}", WWWUtil::GetPath(done.name, false, done.fromWeb, true), done.request.Error());
    }
    done.callback(done.name, done.request.Text());
  }
}

}  // namespace velmora
