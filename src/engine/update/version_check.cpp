#include "engine/update/version_check.h"

#include "base/clock.h"
#include "engine/assets/bundle_map.h"
#include "engine/assets/resource_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/engine_log.h"
#include "engine/root/root_core.h"
#include "engine/root/sys_conf.h"
#include "engine/update/compress_util.h"
#include "engine/update/level_compare.h"
#include "host/app/log.h"
#include "host/app/on_main.h"
#include "host/device/files.h"
#include "host/tree/node.h"
#include "host/web/url.h"

namespace velmora {

namespace {

using Settings = EngineDelegateCore;
using host::LogError;  // also for what the day log is to tell
using host::LogInfo;
using host::Safely;

constexpr int serverAttempts = 6, packageAttempts = 3;
constexpr float mapRetryDelay = 0.5f;

/// Ends a start that cannot go on; `alert` tells the player why.
struct GaveUp {
  int alert;
};

std::string Persistent(const std::string& name) {
  return host::Places().persistent + "/" + name;
}

/// Another address for every request: no cache answers it.
std::string GetBundleMapURL(const std::string& orgin) {
  return orgin + "?" + Clock::Main().Local().Text("yyyy%MM%dd%hh%mm%ss%fff");
}

/// False, with the reason in the log, for a map that is missing or damaged.
template <class F>
bool TryRead(F read) {
  try {
    read();
    return true;
  } catch (const BadBundleMap& error) {
    LogError("[versionlog] {0}", error.what());
    return false;
  }
}

void CountServerFailure(const std::string& failure, int errors) {
  LogError(failure);
  if (errors < serverAttempts) return;
  Safely(Settings::CDNError, failure);
  throw GaveUp{VersionCheck::serverUnreadable};
}

}  // namespace

void VersionCheck::initialize() {
  const bool editor = RootCore::IsResEditor();
  LogInfo("IsResEditor:{0} NeedCheckResUpdate:{1} NeedCompress:{2}", editor, Settings::DynamicResource,
          Settings::NeedCompress);
  if (editor) {
    manager_.Ready();
  } else if (Settings::DynamicResource) {
    const auto root = RootCore::Context()->Get<RootCore>();
    root->Stop(updating_);
    bundleMapLoader_.Destroy();
    updating_ = root->Run(BringUpToDate());
  } else {
    for (const std::string& path : host::ListFiles(host::Places().persistent, "*.bundle")) host::DeleteFile(path);
    LoadBundleMap({});
  }
}

void VersionCheck::LoadBundleMap(Delegate<void()> callback) {
  onBundleMapEnd_ += callback;
  bundleMapLoader_.GetTextFromStream(SysConf::BUNDLEMAP_FILE, 0,
                                     [this](const std::string&, const std::string& map) { OnLoadBundleMap(map); });
}

void VersionCheck::OnLoadBundleMap(const std::string& map) {
  LevelCompare& levels = manager_.LevelCompare();
  const auto read = [&] {
    levels.ReadPackaged(map);
    // Once the server's map is in use, downloaded bundles are found by it only.
    if (!levels.Adopted()) manager_.BundleRename().Read(map);
  };
  if (map.empty() || !TryRead(read)) {
    Logger::GetFile(LogFile::Res).LogError("load bundlemap failed");
    return;
  }
  std::exchange(onBundleMapEnd_, {})();
  manager_.Ready();
}

Routine VersionCheck::BringUpToDate() {
  int alert = filesMissing;
  try {
    co_await CheckDepress();
    // In the middle of an update a server may lack files that its map names, or the saved one. The map that it has by
    // then is tried, too.
    for (int round = 0; round < 2; ++round) {
      co_await synchronizeRes();
      co_await synchronizeBundleMap(round > 0);
      co_await FetchStartLevel();
      if (manager_.HasInitialized) co_return;
    }
  } catch (const GaveUp& reason) {
    alert = reason.alert;
  } catch (...) {
    host::LogCaught();
  }
  Settings::ShowCDNAlert(alert);
}

/// Unpacks what was packaged compressed, once. When that fails, what is missing is downloaded, and the next start tries
/// again.
Routine VersionCheck::CheckDepress() {
  const std::string marker = Persistent("depressmark.txt");
  if (host::FileSize(marker) >= 0) co_return;
  if (Settings::NeedCompress) {
    const std::string inPath = host::Places().packaged + "/compress", outPath = host::Places().persistent;
    LogInfo("BeginDepress");
    LogInfo("inPath:{0}", inPath);
    LogInfo("outPath:{0}", outPath);
    struct Progress {
      int64_t all = 0;
      bool ended = false, failed = false;
    };
    const auto progress = std::make_shared<Progress>();
    manager_.DeCompress().DeCompressFolderAsync(inPath, outPath, [progress](int64_t all, int64_t now) {
      host::OnMain([progress, all, now] {
        progress->ended = now >= all;
        progress->failed = all < 0;
        if (progress->failed) return;
        progress->all = all;
        Settings::OnUpdateDepress(all, now);
      });
    });
    while (!progress->ended) co_await NextFrame{};
    Safely(Settings::OnUpdateDepress, progress->all, progress->all + 10);  // ends the display
    if (progress->failed) co_return;
  }
  try {
    host::WriteFile(marker, {});
  } catch (const host::FileError& error) {
    LogError("{0}", error.what());  // the next start unpacks once more
  }
}

/// Fetches the server's version.
Routine VersionCheck::synchronizeRes() {
  for (int errors = 1;; ++errors) {
    const std::string name = GetBundleMapURL(SysConf::VERSION_FILE);
    LogInfo("[versionlog] versionCodeServerUrl：{0}", name);
    const ComingText version;
    bundleMapLoader_.GetTextFormServer(name, 0, version.Taker());
    co_await version;
    versionCode_ = version.Get();
    if (!versionCode_.empty()) co_return;
    CountServerFailure("ResourceMgr.VersionError: map is null or empty!", errors);
  }
}

/// Fetches and takes over both bundle maps; that of the server from the saved copy when that is still good. `anew`: no
/// cache on the way may answer either.
Routine VersionCheck::synchronizeBundleMap(bool anew) {
  const bool saved = SavedMapServes();
  LogError(saved ? "[versionlog] synchronizeBundleMapFromLocal" : "[versionlog] synchronizeBundleMapFromServer");
  LogError(SysConf::BUNDLEMAP_FILE);
  const ComingText packagedMap, serverMap;
  bundleMapLoader_.GetTextFromStream(SysConf::BUNDLEMAP_FILE, 0, packagedMap.Taker());
  if (saved) {
    bundleMapLoader_.GetTextFormFile(SysConf::BUNDLEMAP_FILE_SERVER_LOCAL, 0, serverMap.Taker());
  } else {
    const std::string& file = SysConf::BUNDLEMAP_FILE_SERVER;
    const std::string name = anew ? GetBundleMapURL(file) : file + "?" + host::EscapeUrl(versionCode_);
    LogError("bundleServerUrl：{0}", name);
    bundleMapLoader_.GetTextFormServer(name, 0, serverMap.Taker());
  }
  co_await onLoadBundleFromStream(packagedMap);
  co_await onLoadBundleFromServer(serverMap, saved);
}

bool VersionCheck::SavedMapServes() const {
  LogError("[versionlog] FinishGetServerVersionCode:{0}", versionCode_);
  const std::string localCode = host::ReadTextFile(Persistent(SysConf::VERSION_FILE)).value_or("");
  LogError("[versionlog] localVersionCode is:{0}", localCode);
  if (localCode != versionCode_) {
    LogError("[versionlog] versioncode not equal");
    return false;
  }
  LogError("[versionlog] versioncode same");
  const bool present = host::FileSize(Persistent(SysConf::BUNDLEMAP_FILE_SERVER_LOCAL)) >= 0;
  LogError(present ? "[versionlog] local has bundlemapserver" : "[versionlog] no bundlemapserver");
  return present;
}

Routine VersionCheck::onLoadBundleFromStream(ComingText map) {
  for (int errors = 1;; ++errors) {
    co_await map;
    if (!map.Get().empty() && TryRead([&] { manager_.LevelCompare().ReadPackaged(map.Get()); })) co_return;
    LogError("ResourceMgr.onLoadBundleFromStream: map is null or empty!");
    if (errors == packageAttempts) {
      LogError("localErrorNum:{0}", errors);
      throw GaveUp{packagedMapUnreadable};
    }
    map = ComingText();
    bundleMapLoader_.GetTextFromStream(SysConf::BUNDLEMAP_FILE, mapRetryDelay, map.Taker());
  }
}

Routine VersionCheck::onLoadBundleFromServer(ComingText map, bool saved) {
  for (int errors = 1;; ++errors) {
    co_await map;
    if (!map.Get().empty() && TryRead([&] { manager_.LevelCompare().Adopt(map.Get()); })) break;
    CountServerFailure("ResourceMgr.onLoadBundleFromServer: map is null or empty!", errors);
    saved = false;
    const std::string name = GetBundleMapURL(SysConf::BUNDLEMAP_FILE_SERVER);
    LogError("bundleServerUrl：{0}", name);
    map = ComingText();
    bundleMapLoader_.GetTextFormServer(name, mapRetryDelay, map.Taker());
  }
  LogError("[versionlog] saveToFile?:{0}", !saved);
  if (!saved) SaveMapAndVersion(map.Get());
}

/// Ends when all files of the start-up level are there, or cannot be had.
Routine VersionCheck::FetchStartLevel() {
  LevelCompare& levels = manager_.LevelCompare();
  const int highest = manager_.BundleRename().GetMaxBundleLevel();
  Safely(Settings::SetMaxBundleLevelFromServer, highest);
  if (levels.GlobalTotalSize() >= 1024 && levels.GlobalLocalSize() >= levels.GlobalTotalSize()) {
    Safely(Settings::SetLocalBundleLevelFormResourceMgr, highest);
  }
  const int level = SysConf::GAME_RES_LEVEL;
  manager_.LoadingData() = LoadingData();
  const bool asked = Settings::NeedDownloadConfirm && levels.CompareWithLevel_Confirm(level, 0, true, true, true);
  if (!asked) levels.CompareWithLevel(level, 0, true, true, true);
  while (!manager_.HasInitialized && !manager_.LoadingData().Failed) co_await NextFrame{};
}

void VersionCheck::SaveMapAndVersion(const std::string& map) const {
  // Without a version the next start fetches the map anew: it goes first and comes last.
  try {
    host::DeleteFile(Persistent(SysConf::VERSION_FILE));
    host::WriteFile(Persistent(SysConf::BUNDLEMAP_FILE_SERVER_LOCAL), AsBytes(map));
    LogError("[versionlog] SaveBundleMapServerToFile done");
    host::WriteFile(Persistent(SysConf::VERSION_FILE), AsBytes(versionCode_));
    LogError("[versionlog] SaveVersionCodeToFile done:{0}", versionCode_);
  } catch (const host::FileError& error) {
    LogError("[versionlog] {0}", error.what());
  }
}

void VersionCheck::ForgetVersion() {
  host::DeleteFile(Persistent(SysConf::VERSION_FILE));
  host::DeleteFile(Persistent(SysConf::BUNDLEMAP_FILE_SERVER_LOCAL));
}

std::string VersionCheck::GetAddKey() {
  return "?" + Clock::Main().Local().Text("yyyy-MM-dd HH:mm:ss");
}

}  // namespace velmora
