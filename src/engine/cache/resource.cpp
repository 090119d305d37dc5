#include "engine/cache/resource.h"

#include "engine/assets/resource_mgr.h"
#include "engine/cache/loader_mgr.h"
#include "host/app/log.h"
#include "host/media/sound.h"

namespace velmora {

namespace {

/// One that was there before moves to the end.
template <class Callback>
void AddOnce(std::vector<Callback>& all, const Callback& callback) {
  std::erase(all, callback);
  if (callback) all.push_back(callback);
}

/// Calls all, whoever fails, and forgets them.
template <class Callback, class... A>
void Tell(std::vector<Callback>& all, const A&... arguments) {
  for (const Callback& callback : std::exchange(all, {})) host::Safely(callback, arguments...);
}

}  // namespace

Resource::Resource(std::string name, LoadPriority priority) : name_(name), loader_(std::move(name), priority) {}

void Resource::LoadRes() {
  if (loader_.Stage != LoaderState::None) return;
  loader_.IsPaused = false;
  ResourceMgr::Instance().LoaderMgr().AddLoader(shared_from_this());
}

void Resource::AddGotTextCallback(const TextCallback& callback) {
  AddOnce(textCallbacks_, callback);
}
void Resource::AddGotBytesCallback(const BytesCallback& callback) {
  AddOnce(bytesCallbacks_, callback);
}
void Resource::AddGotAudioCallback(const AudioCallback& callback) {
  AddOnce(audioCallbacks_, callback);
}
void Resource::AddGotWWWCallback(const WebCallback& callback) {
  AddOnce(wwwCallbacks_, callback);
}
void Resource::AddGotBundleCallback(const BundleResult& callback) {
  AddOnce(bundleCallbacks_, callback);
}

void Resource::AddGotSceneCallback(const Delegate<void()>& callback) {
  AddOnce(sceneCallbacks_, callback);
}

void Resource::OnLoadRes() {
  resOK_ = true;
  const std::string name = name_;
  if (!textCallbacks_.empty()) Tell(textCallbacks_, name, loader_.Text());
  if (!bytesCallbacks_.empty()) Tell(bytesCallbacks_, name, loader_.Byte());
  if (!audioCallbacks_.empty()) Tell(audioCallbacks_, name, loader_.AudioClip());
  if (!bundleCallbacks_.empty()) {
    Tell(bundleCallbacks_, name, loader_.AssetBundle(), DependencyResource, loader_.Priority);
  }
  Tell(sceneCallbacks_);
  // The last ones: among them is the group, which ends this fetch.
  if (!wwwCallbacks_.empty()) Tell(wwwCallbacks_, name, loader_.WWW());
}

void Resource::Destroy() {
  loader_.Destroy();
  textCallbacks_ = {};
  bytesCallbacks_ = {};
  audioCallbacks_ = {};
  bundleCallbacks_ = {};
  sceneCallbacks_ = {};
  wwwCallbacks_ = {};
}

}  // namespace velmora
