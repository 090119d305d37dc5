#include "engine/load/resource_loader.h"

#include "engine/cache/asset_bundle_group.h"
#include "engine/index/bundle_map.h"
#include "engine/index/www_util.h"
#include "engine/log/engine_log.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/service/resource_mgr.h"
#include "host/app/time.h"
#include "host/device/files.h"

namespace velmora {

void ResourceLoader::Update() {
  if (IsPaused) return;
  switch (mState) {
    case State::None:
      BeginPreload();
      mState = State::Preload;
      break;
    case State::Preload:
      if (!pendingDependencies.Empty()) break;
      BeginLoad();
      mState = State::Load;
      break;
    case State::Load:
      if (loadWWW ? loadWWW.Done() : abRequest.Done()) {
        mState = State::Done;
        if (!loadWWW && abRequest.Progress() == 0) {
          Logger::GetFile(LogFile::Res).LogError(mName + " 加载失败！！！");
          Repair();
        }
      } else {
        WatchProgress();
      }
      break;
    case State::Repair:
      if (!repair.Done()) break;
      mState = State::Done;
      if (!repair.Error().empty()) break;
      BeginLoad();
      mState = State::Load;
      break;
    case State::Done:
      break;
  }
}

void ResourceLoader::BeginPreload() {
  pendingDependencies.Clear();
  ResourceMgr& manager = ResourceMgr::Instance();
  const Bundle* bundle = manager.GetBundle(mName);
  if (!bundle) return;
  // All are awaited before the first is asked for: an answer may come at once.
  for (const std::string& needed : bundle->DependsOn()) {
    const bool circle = needed == mName || manager.AssetBundleGroup().WaitsFor(needed, mName);
    if (!circle) pendingDependencies.Add(needed);
  }
  for (const std::string& needed : OrderedSet(pendingDependencies)) {
    manager.AssetBundleGroup().PreloadBundle(needed, BundleCallback::Bind<&ResourceLoader::OnPreloadBundle>(this),
                                             Priority, true);
  }
}

void ResourceLoader::OnPreloadBundle(const std::string& name, Ref<host::Bundle>) {
  pendingDependencies.Remove(name);
}

void ResourceLoader::BeginLoad() {
  const BundleMapItem* item =
      IsFromWeb ? nullptr : ResourceMgr::Instance().BundleRename().GetBundleItemFromOriginalName(mName);
  mRealName = item ? item->FinalName : mName;
  mStalled = 0;
  if (Type == WWWType::AssetBundle) {
    abRequest = WWWUtil::CreateAssetbundleAsync(mRealName, item ? item->MD5 : "", IsFromStream, IsFromWeb);
  } else {
    loadWWW = WWWUtil::CreateWWW(mRealName, true, IsFromStream, IsFromWeb);
  }
}

void ResourceLoader::WatchProgress() {
  const float progress = Progress();
  mStalled = progress == mLastProgress ? mStalled + host::Time().Delta() : 0;
  mLastProgress = progress;
  if (mStalled < static_cast<float>(MaxLoadTime)) return;
  Logger::GetFile(LogFile::Res).LogError("dead link: " + mName);
  loadWWW.Dispose();
  abRequest = {};
  mState = State::None;
}

/// A downloaded bundle that is not what the map promises is deleted and fetched again, once; if that fails, the next
/// comparison does it.
void ResourceLoader::Repair() {
  const std::string copy = host::Places().persistent + "/" + mRealName;
  const BundleMapItem* item = ResourceMgr::Instance().BundleRename().GetBundleItemFromOriginalName(mName);
  if (!item || !abRequest.Damaged() || !EngineDelegateCore::DynamicResource || !host::DeleteFile(copy) || repair)
    return;
  repair = host::Web().Download(WWWUtil::GetPath(mRealName, false, true), copy, item->Size, item->MD5);
  mState = State::Repair;
}

void ResourceLoader::Destroy() {
  if (Type != WWWType::WWW) loadWWW.Dispose();  // a plain web request belongs to whoever got it
  if (IsLoading() && abRequest.Result()) abRequest.Result()->Close(true);  // it came, but nobody has got it yet
  loadWWW = repair = {};
  abRequest = {};
  mDestroyed = true;
  mState = State::None;
}

float ResourceLoader::Progress() const {
  if (IsDone()) return 1;
  return loadWWW ? loadWWW.Progress() : abRequest.Progress();
}

Ref<host::Bundle> ResourceLoader::AssetBundle() const {
  CheckDone("AssetBundle.Get");
  return abRequest.Result();
}

std::string ResourceLoader::Text() const {
  CheckDone("Text.Get");
  return loadWWW.Text();
}

Bytes ResourceLoader::Byte() const {
  CheckDone("Byte.Get");
  return loadWWW.Bytes();
}

host::WebRequest ResourceLoader::WWW() const {
  CheckDone("www Get");
  return loadWWW;
}

void ResourceLoader::CheckDone(const char* property) const {
  if (!IsDone()) Logger::GetFile(LogFile::Res).LogError(property + std::string(" where !IsDone"));
}

}  // namespace velmora
