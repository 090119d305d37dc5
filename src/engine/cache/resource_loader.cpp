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
  switch (state_) {
    case State::None:
      BeginPreload();
      state_ = State::Preload;
      break;
    case State::Preload:
      if (pendingDependencies_.Empty()) BeginLoad();
      break;
    case State::Load:
      if (webRequest_ ? webRequest_.Done() : bundleOpening_.Done()) {
        OnEnded();
      } else if (IsStalled()) {
        StartOver();
      }
      break;
    case State::Repair:
      if (repair_.Done() && repair_.Status() == 200 && repair_.Error().empty()) {
        BeginLoad();
      } else if (repair_.Done() || IsStalled()) {
        state_ = State::Done;  // the damaged copy is still there: the next request tries again
      }
      break;
    case State::Done:
      break;
  }
}

void ResourceLoader::BeginPreload() {
  pendingDependencies_.Clear();
  const ResourceMgr& manager = ResourceMgr::Instance();
  const Bundle* bundle = manager.GetBundle(name_);
  if (!bundle) return;
  OrderedSet<std::string> all;
  for (const std::string& name : bundle->DependsOn()) {
    const std::string& needed = manager.GetBundleOf(name);
    if (needed != name_) all.Add(needed.empty() ? name : needed);
  }
  // All are awaited before the first is asked for: an answer may come at once. Those that need this one as well would
  // wait for ever: they come beside it, and the cache takes them together.
  for (const std::string& needed : all) {
    if (!manager.ResBundleList().NeedEachOther(needed, name_)) pendingDependencies_.Add(needed);
  }
  for (const std::string& needed : all) {
    manager.AssetBundleGroup().PreloadBundle(needed, Bind<&ResourceLoader::OnPreloadBundle>(this), Priority, true);
  }
}

void ResourceLoader::OnPreloadBundle(const std::string& name, Ref<host::Bundle>) {
  pendingDependencies_.Remove(name);
  if (pendingDependencies_.Empty()) ResourceMgr::Instance().LoaderMgr().Wake(*this);
}

void ResourceLoader::BeginLoad() {
  const ResourceMgr& manager = ResourceMgr::Instance();
  const BundleMapItem* item = IsFromWeb ? nullptr : manager.BundleRename().GetBundleItemFromOriginalName(name_);
  realName_ = item ? item->FinalName : name_;
  if (Type == WWWType::AssetBundle) {
    const BundleMapItem* packaged = manager.LevelCompare().Packaged().GetBundleItemFromOriginalName(name_);
    const BundleDigests digests{item ? item->MD5 : "", packaged ? packaged->MD5 : ""};
    bundleOpening_ = WWWUtil::CreateAssetbundleAsync(realName_, digests, IsFromStream, IsFromWeb);
  } else {
    webRequest_ = WWWUtil::CreateWWW(realName_, true, IsFromStream, IsFromWeb);
  }
  state_ = State::Load;
  stalledTime_ = 0;
}

void ResourceLoader::OnEnded() {
  state_ = State::Done;
  if (webRequest_ || bundleOpening_.Result()) return;
  Logger::GetFile(LogFile::Res).LogError(name_ + " 加载失败！！！");
  Repair();
}

/// Nothing has moved for `MaxLoadTime`.
bool ResourceLoader::IsStalled() {
  const std::pair moved(Progress(), webRequest_.Received() + repair_.Received());  // a length may be unknown
  stalledTime_ = moved == lastProgress_ ? stalledTime_ + host::Time().Delta() : 0;
  lastProgress_ = moved;
  return stalledTime_ >= static_cast<float>(MaxLoadTime);
}

void ResourceLoader::StartOver() {
  Logger::GetFile(LogFile::Res).LogError("dead link: " + name_);
  webRequest_.Dispose();
  bundleOpening_ = {};
  state_ = State::None;
}

/// A downloaded copy that is not what the map promises is fetched again, once for each request. It stays until another
/// one takes its place. Files that are missing are left to the comparison of their level, which asks the player.
void ResourceLoader::Repair() {
  const std::string copy = host::Places().persistent + "/" + realName_;
  const BundleMapItem* item = ResourceMgr::Instance().BundleRename().GetBundleItemFromOriginalName(name_);
  const bool downloaded = EngineDelegateCore::DynamicResource && item && host::FileSize(copy) >= 0;
  if (!downloaded || !bundleOpening_.Damaged() || repair_) return;
  repair_ = host::Web().Download(WWWUtil::GetPath(realName_, false, true), copy, item->Size, item->MD5);
  state_ = State::Repair;
  stalledTime_ = 0;
}

void ResourceLoader::Destroy() {
  if (Type != WWWType::WWW) webRequest_.Dispose();  // a plain web request belongs to whoever got it
  if (IsLoading() && bundleOpening_.Result()) bundleOpening_.Result()->Close(true);  // nobody has got it yet
  webRequest_ = repair_ = {};
  bundleOpening_ = {};
  isDestroyed_ = true;
  state_ = State::None;
  ResourceMgr::Instance().LoaderMgr().Wake(*this);
}

float ResourceLoader::Progress() const {
  if (IsDone()) return 1;
  return webRequest_ ? webRequest_.Progress() : bundleOpening_.Progress();
}

Ref<host::Bundle> ResourceLoader::AssetBundle() const {
  CheckDone("AssetBundle.Get");
  return bundleOpening_.Result();
}

std::string ResourceLoader::Text() const {
  CheckDone("Text.Get");
  return webRequest_.Text();
}

Bytes ResourceLoader::Byte() const {
  CheckDone("Byte.Get");
  return webRequest_.Bytes();
}

Ref<host::AudioClip> ResourceLoader::AudioClip() const {
  CheckDone("AudioClip.Get");
  return {};
}

host::WebRequest ResourceLoader::WWW() const {
  CheckDone("www Get");
  return webRequest_;
}

void ResourceLoader::CheckDone(const char* property) const {
  if (!IsDone()) Logger::GetFile(LogFile::Res).LogError(property + std::string(" where !IsDone"));
}

}  // namespace velmora
