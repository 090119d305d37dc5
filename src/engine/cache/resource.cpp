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

Resource::Resource(std::string name, LoadPriority priority) : mName(name), mResLoader(std::move(name), priority) {}

void Resource::LoadRes() {
  if (mResLoader.Stage != LoaderState::None) return;
  mResLoader.IsPaused = false;
  ResourceMgr::Instance().LoaderMgr().AddLoader(shared_from_this());
}

void Resource::AddGotTextCallback(const TextCallback& callback) {
  AddOnce(mTextLoadCalback, callback);
}
void Resource::AddGotBytesCallback(const BytesCallback& callback) {
  AddOnce(mBytesLoadCalback, callback);
}
void Resource::AddGotAudioCallback(const AudioCallback& callback) {
  AddOnce(mAudioLoadCalback, callback);
}
void Resource::AddGotWWWCallback(const WebCallback& callback) {
  AddOnce(mWWWLoadCalback, callback);
}
void Resource::AddGotBundleCallback(const BundleResult& callback) {
  AddOnce(mBundleLoadCallback, callback);
}

void Resource::AddGotSceneCallback(const Delegate<void()>& callback) {
  AddOnce(mSceneResourceLoadCallabck, callback);
}

void Resource::OnLoadRes() {
  mResOK = true;
  const std::string name = mName;
  if (!mTextLoadCalback.empty()) Tell(mTextLoadCalback, name, mResLoader.Text());
  if (!mBytesLoadCalback.empty()) Tell(mBytesLoadCalback, name, mResLoader.Byte());
  if (!mAudioLoadCalback.empty()) Tell(mAudioLoadCalback, name, mResLoader.AudioClip());
  if (!mBundleLoadCallback.empty()) {
    Tell(mBundleLoadCallback, name, mResLoader.AssetBundle(), DependencyResource, mResLoader.Priority);
  }
  Tell(mSceneResourceLoadCallabck);
  // The last ones: among them is the group, which ends this fetch.
  if (!mWWWLoadCalback.empty()) Tell(mWWWLoadCalback, name, mResLoader.WWW());
}

void Resource::Destroy() {
  mResLoader.Destroy();
  mTextLoadCalback = {};
  mBytesLoadCalback = {};
  mAudioLoadCalback = {};
  mBundleLoadCallback = {};
  mSceneResourceLoadCallabck = {};
  mWWWLoadCalback = {};
}

}  // namespace velmora
