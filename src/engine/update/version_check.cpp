#include "engine/update/version_check.h"

#include "base/clock.h"
#include "base/text/format.h"
#include "engine/log/engine_log.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/root_core.h"
#include "engine/root/sys_conf.h"
#include "engine/service/resource_mgr.h"
#include "engine/unpack/compress_util.h"
#include "engine/update/level_compare.h"
#include "host/app/log.h"
#include "host/app/on_main.h"
#include "host/device/files.h"
#include "host/web/url.h"

namespace velmora {

namespace {

using Settings = EngineDelegateCore;

constexpr int serverAttempts = 6, packageAttempts = 3;
constexpr float secondsToRetry = 0.5f;
constexpr int packagedMapAlert = -1, serverAlert = -2;

template <class... A>
void LogInfo(std::string_view format, const A&... a) {
  host::Log().Write(host::LogKind::Info, Format(format, a...));
}
template <class... A>
void LogError(std::string_view format, const A&... a) {
  host::Log().Write(host::LogKind::Error, Format(format, a...));
}

std::string Persistent(const std::string& name) {
  return host::Places().persistent + "/" + name;
}

/// Another address for every request: no cache answers it.
std::string GetBundleMapURL(const std::string& orgin) {
  return orgin + "?" + Clock::Main().Local().Text("yyyy%MM%dd%hh%mm%ss%fff");
}

}  // namespace

VersionCheck::~VersionCheck() = default;

TextCallback VersionCheck::Then(void (VersionCheck::*step)(const std::string&, const std::string&)) {
  return TextCallback::While(
      &manager, [this, step](const std::string& name, const std::string& text) { (this->*step)(name, text); });
}

void VersionCheck::Update() {
  bmlm.Update();
}

void VersionCheck::initialize() {
  const bool editor = RootCore::IsResEditor();
  LogInfo("IsResEditor:{0} NeedCheckResUpdate:{1} NeedCompress:{2}", editor, Settings::DynamicResource,
          Settings::NeedCompress);
  if (editor) {
    manager.HasInitialized = true;
  } else if (Settings::DynamicResource) {
    CheckDepress();
  } else {
    for (const std::string& path : host::ListFiles(host::Places().persistent, "*.bundle")) host::DeleteFile(path);
    LoadBundleMap({});
  }
}

void VersionCheck::LoadBundleMap(Delegate<void()> callback) {
  onBundleMapEnd += callback;
  bmlm.GetTextFromStream(SysConf::BUNDLEMAP_FILE, 0, Then(&VersionCheck::OnLoadBundleMap));
}

void VersionCheck::OnLoadBundleMap(const std::string&, const std::string& data) {
  try {
    if (data.empty()) throw BadBundleMap("it is missing");
    // Once the server's map is in use, downloaded bundles are found by it only.
    if (!manager.LevelCompare().Adopted()) manager.BundleRename().Read(data);
  } catch (const BadBundleMap& error) {
    Logger::GetFile(LogFile::Res).LogError("load bundlemap failed");
    LogError("load bundlemap failed: {0}", error.what());
    return;
  }
  std::exchange(onBundleMapEnd, {})();
  manager.HasInitialized = true;
}

void VersionCheck::CheckDepress() {
  const bool done = host::FileSize(Persistent("depressmark.txt")) >= 0;
  Settings::NeedCompress && !done ? BeginDepress() : DepressDone();
}

void VersionCheck::BeginDepress() {
  const std::string inPath = host::Places().packaged + "/compress", outPath = host::Places().persistent;
  LogInfo("BeginDepress");
  LogInfo("inPath:{0}", inPath);
  LogInfo("outPath:{0}", outPath);
  manager.DeCompress().DeCompressFolderAsync(inPath, outPath, [this](int64_t all, int64_t now) {
    host::OnMain([this, all, now] {
      if (all < 0) return synchronizeRes();  // it failed: what is missing is downloaded, and the next start tries again
      Settings::OnUpdateDepress(all, now);
      if (now < all) return;
      Settings::OnUpdateDepress(all, now + 10);
      DepressDone();
    });
  });
}

void VersionCheck::DepressDone() {
  try {
    if (host::FileSize(Persistent("depressmark.txt")) < 0) host::WriteFile(Persistent("depressmark.txt"), {});
  } catch (const host::FileError& error) {
    LogError("{0}", error.what());  // the next start unpacks once more
  }
  synchronizeRes();
}

void VersionCheck::synchronizeRes() {
  const std::string name = GetBundleMapURL(SysConf::VERSION_FILE);
  LogInfo("[versionlog] versionCodeServerUrl：{0}", name);
  bmlm.GetTextFormServer(name, 0, Then(&VersionCheck::onLoadVersionFileFromServer));
}

bool VersionCheck::MayRetry(int& errors, int attempts, const std::string& failure, int alert) {
  LogError(failure);
  if (++errors < attempts) return true;
  errors = 0;
  if (alert == serverAlert) Settings::CDNError(failure);
  Settings::ShowCDNAlert(alert);
  return false;
}

void VersionCheck::onLoadVersionFileFromServer(const std::string&, const std::string& map) {
  if (map.empty()) {
    const std::string failure = "ResourceMgr.VersionError: map is null or empty!";
    if (MayRetry(mVersionErrorNum, serverAttempts, failure, serverAlert)) synchronizeRes();
    return;
  }
  mVersionCode = map;
  FinishGetServerVersionCode();
}

void VersionCheck::FinishGetServerVersionCode() {
  LogError("[versionlog] FinishGetServerVersionCode:{0}", mVersionCode);
  const std::string localCode = host::ReadTextFile(Persistent(SysConf::VERSION_FILE)).value_or("");
  LogError("[versionlog] localVersionCode is:{0}", localCode);
  bool savedMapServes = false;
  if (localCode == mVersionCode) {
    LogError("[versionlog] versioncode same");
    savedMapServes = host::FileSize(Persistent(SysConf::BUNDLEMAP_FILE_SERVER_LOCAL)) >= 0;
    LogError(savedMapServes ? "[versionlog] local has bundlemapserver" : "[versionlog] no bundlemapserver");
  } else {
    LogError("[versionlog] versioncode not equal");
  }
  mSaveBundleMapToFile = !savedMapServes;
  synchronizeBundleMap(!savedMapServes);
}

void VersionCheck::synchronizeBundleMap(bool fromServer) {
  LogError(fromServer ? "[versionlog] synchronizeBundleMapFromServer" : "[versionlog] synchronizeBundleMapFromLocal");
  LogError(SysConf::BUNDLEMAP_FILE);
  bmlm.GetTextFromStream(SysConf::BUNDLEMAP_FILE, 0, Then(&VersionCheck::onLoadBundleFromStream));
  if (fromServer) {
    const std::string name = SysConf::BUNDLEMAP_FILE_SERVER + "?" + host::EscapeUrl(mVersionCode);
    LogError("bundleServerUrl：{0}", name);
    bmlm.GetTextFormServer(name, 0, Then(&VersionCheck::onLoadBundleFromServer));
  } else {
    bmlm.GetTextFormFile(SysConf::BUNDLEMAP_FILE_SERVER_LOCAL, 0, Then(&VersionCheck::onLoadBundleFromServer));
  }
}

void VersionCheck::onLoadBundleFromStream(const std::string&, const std::string& map) {
  if (map.empty()) {
    const std::string failure = "ResourceMgr.onLoadBundleFromStream: map is null or empty!";
    if (MayRetry(localErrorNum, packageAttempts, failure, packagedMapAlert)) {
      bmlm.GetTextFromStream(SysConf::BUNDLEMAP_FILE, secondsToRetry, Then(&VersionCheck::onLoadBundleFromStream));
    }
    return;
  }
  _localMapText = map;
  AdoptWhenComplete();
}

void VersionCheck::onLoadBundleFromServer(const std::string&, const std::string& map) {
  if (map.empty()) {
    const std::string failure = "ResourceMgr.onLoadBundleFromServer: map is null or empty!";
    if (MayRetry(serverErrorNum, serverAttempts, failure, serverAlert)) {
      const std::string name = GetBundleMapURL(SysConf::BUNDLEMAP_FILE_SERVER);
      LogError("bundleServerUrl：{0}", name);
      bmlm.GetTextFormServer(name, secondsToRetry, Then(&VersionCheck::onLoadBundleFromServer));
    }
    return;
  }
  _serverMapText = map;
  AdoptWhenComplete();
}

void VersionCheck::AdoptWhenComplete() {
  if (_localMapText.empty() || _serverMapText.empty()) return;
  LevelCompare& levels = manager.LevelCompare();
  try {
    levels.Adopt(_localMapText, _serverMapText);
  } catch (const BadBundleMap& error) {
    // A map that cannot be read is as good as none. A damaged saved one is replaced by the retry.
    LogError("[versionlog] {0}", error.what());
    mSaveBundleMapToFile = true;
    _serverMapText.clear();
    return onLoadBundleFromServer({}, {});
  }
  LogError("[versionlog] saveToFile?:{0}", mSaveBundleMapToFile);
  if (mSaveBundleMapToFile) SaveMapAndVersion();
  const int highest = manager.BundleRename().GetMaxBundleLevel();
  Settings::SetMaxBundleLevelFromServer(highest);
  _localMapText.clear();
  _serverMapText.clear();
  bmlm.Destroy();
  if (levels.GlobalTotalSize() >= 1024 && levels.GlobalLocalSize() >= levels.GlobalTotalSize()) {
    Settings::SetLocalBundleLevelFormResourceMgr(highest);
  }
  const int level = SysConf::GAME_RES_LEVEL;
  if (Settings::NeedDownloadConfirm && levels.CompareWithLevel_Confirm(level, 0, true, true, true)) return;
  levels.CompareWithLevel(level, 0, true, true, true);
}

void VersionCheck::SaveMapAndVersion() {
  // The map first: after an interrupted save the old version has it fetched again.
  try {
    host::WriteFile(Persistent(SysConf::BUNDLEMAP_FILE_SERVER_LOCAL), AsBytes(_serverMapText));
    LogError("[versionlog] SaveBundleMapServerToFile done");
    host::WriteFile(Persistent(SysConf::VERSION_FILE), AsBytes(mVersionCode));
    LogError("[versionlog] SaveVersionCodeToFile done:{0}", mVersionCode);
  } catch (const host::FileError& error) {
    LogError("[versionlog] {0}", error.what());  // the next start fetches it once more
  }
}

}  // namespace velmora
