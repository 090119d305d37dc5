#include "engine/cache/resource_loader.h"

#include "engine/assets/bundle_map.h"
#include "engine/assets/res_bundle_list.h"
#include "engine/assets/resource_mgr.h"
#include "engine/assets/www_util.h"
#include "engine/cache/asset_bundle_group.h"
#include "engine/cache/loader_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/engine_log.h"
#include "engine/update/level_compare.h"
#include "host/app/time.h"
#include "host/device/files.h"
#include "host/media/sound.h"

namespace velmora {

void ResourceLoader::Update() {
  if (IsPaused) return;
  switch (mState) {
    case State::None:
      BeginPreload();
      mState = State::Preload;
      break;
    case State::Preload:
      if (pendingDependencies.Empty()) BeginLoad();
      break;
    case State::Load:
      if (loadWWW ? loadWWW.Done() : abRequest.Done()) {
        OnEnded();
      } else if (IsStalled()) {
        StartOver();
      }
      break;
    case State::Repair:
      if (repair.Done() && repair.Status() == 200 && repair.Error().empty()) {
        BeginLoad();
      } else if (repair.Done() || IsStalled()) {
        mState = State::Done;  // the damaged copy is still there: the next request tries again
      }
      break;
    case State::Done:
      break;
  }
}

void ResourceLoader::BeginPreload() {
  pendingDependencies.Clear();
  const ResourceMgr& manager = ResourceMgr::Instance();
  const Bundle* bundle = manager.GetBundle(mName);
  if (!bundle) return;
  OrderedSet<std::string> all;
  for (const std::string& name : bundle->DependsOn()) {
    const std::string& needed = manager.GetBundleOf(name);
    if (needed != mName) all.Add(needed.empty() ? name : needed);
  }
  // All are awaited before the first is asked for: an answer may come at once. Those that need this one as well would
  // wait for ever: they come beside it, and the cache takes them together.
  for (const std::string& needed : all) {
    if (!manager.ResBundleList().NeedEachOther(needed, mName)) pendingDependencies.Add(needed);
  }
  for (const std::string& needed : all) {
    manager.AssetBundleGroup().PreloadBundle(needed, Bind<&ResourceLoader::OnPreloadBundle>(this), Priority, true);
  }
}

void ResourceLoader::OnPreloadBundle(const std::string& name, Ref<host::Bundle>) {
  pendingDependencies.Remove(name);
  if (pendingDependencies.Empty()) ResourceMgr::Instance().LoaderMgr().Wake(*this);
}

void ResourceLoader::BeginLoad() {
  const ResourceMgr& manager = ResourceMgr::Instance();
  const BundleMapItem* item = IsFromWeb ? nullptr : manager.BundleRename().GetBundleItemFromOriginalName(mName);
  mRealName = item ? item->FinalName : mName;
  if (Type == WWWType::AssetBundle) {
    const BundleMapItem* packaged = manager.LevelCompare().Packaged().GetBundleItemFromOriginalName(mName);
    const BundleDigests digests{item ? item->MD5 : "", packaged ? packaged->MD5 : ""};
    abRequest = WWWUtil::CreateAssetbundleAsync(mRealName, digests, IsFromStream, IsFromWeb);
  } else {
    loadWWW = WWWUtil::CreateWWW(mRealName, true, IsFromStream, IsFromWeb);
  }
  mState = State::Load;
  mStalled = 0;
}

void ResourceLoader::OnEnded() {
  mState = State::Done;
  if (loadWWW || abRequest.Result()) return;
  Logger::GetFile(LogFile::Res).LogError(mName + " 加载失败！！！");
  Repair();
}

/// Nothing has moved for `MaxLoadTime`.
bool ResourceLoader::IsStalled() {
  const std::pair moved(Progress(), loadWWW.Received() + repair.Received());  // a length may be unknown
  mStalled = moved == mMoved ? mStalled + host::Time().Delta() : 0;
  mMoved = moved;
  return mStalled >= static_cast<float>(MaxLoadTime);
}

void ResourceLoader::StartOver() {
  Logger::GetFile(LogFile::Res).LogError("dead link: " + mName);
  loadWWW.Dispose();
  abRequest = {};
  mState = State::None;
}

/// A downloaded copy that is not what the map promises is fetched again, once for each request. It stays until another
/// one takes its place. Files that are missing are left to the comparison of their level, which asks the player.
void ResourceLoader::Repair() {
  const std::string copy = host::Places().persistent + "/" + mRealName;
  const BundleMapItem* item = ResourceMgr::Instance().BundleRename().GetBundleItemFromOriginalName(mName);
  const bool downloaded = EngineDelegateCore::DynamicResource && item && host::FileSize(copy) >= 0;
  if (!downloaded || !abRequest.Damaged() || repair) return;
  repair = host::Web().Download(WWWUtil::GetPath(mRealName, false, true), copy, item->Size, item->MD5);
  mState = State::Repair;
  mStalled = 0;
}

void ResourceLoader::Destroy() {
  if (Type != WWWType::WWW) loadWWW.Dispose();  // a plain web request belongs to whoever got it
  if (IsLoading() && abRequest.Result()) abRequest.Result()->Close(true);  // it came, but nobody has got it yet
  loadWWW = repair = {};
  abRequest = {};
  mDestroyed = true;
  mState = State::None;
  ResourceMgr::Instance().LoaderMgr().Wake(*this);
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

Ref<host::AudioClip> ResourceLoader::AudioClip() const {
  CheckDone("AudioClip.Get");
  return {};
}

host::WebRequest ResourceLoader::WWW() const {
  CheckDone("www Get");
  return loadWWW;
}

void ResourceLoader::CheckDone(const char* property) const {
  if (!IsDone()) Logger::GetFile(LogFile::Res).LogError(property + std::string(" where !IsDone"));
}

}  // namespace velmora
