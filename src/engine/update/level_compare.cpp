#include "engine/update/level_compare.h"

#include <algorithm>
#include <limits>

#include "engine/assets/bundle_entry.h"
#include "engine/assets/res_bundle_list.h"
#include "engine/assets/resource_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/sys_conf.h"
#include "engine/update/downloader_mgr.h"
#include "engine/update/downloading_progress.h"
#include "engine/update/version_check.h"
#include "host/app/log.h"
#include "host/device/files.h"

namespace velmora {

namespace {

using Settings = EngineDelegateCore;

constexpr int fastDownloads = 5;
constexpr float fastSpeed = 2048, slowSpeed = 300;  // KB/s
constexpr float fileRetryDelay = 1;

using host::LogError;  // for all that happens: so it reaches the day log
using host::Safely;

void LogBegin(int level, int id, bool total, bool needLoading) {
  LogError("CompareWithLevel begin level:{0}__id:{1}_isTotal:{2}_needLoading:{3}", level, id, total, needLoading);
  LogError("cdn:{0}", SysConf::GAME_RES_URL);
}

int SlowDownloads() {
  return Settings::UseWebRequestForDownLoad ? Settings::LimitDownLoadNum_WebRequest : Settings::LimitDownLoadNum_Http;
}

std::string PathOf(const std::string& name) {
  return host::Places().persistent + "/" + name;
}

int Clamped(int64_t size) {
  return static_cast<int>(std::min<int64_t>(size, std::numeric_limits<int>::max()));
}

}  // namespace

void LevelCompare::Files::Add(File file) {
  if (byName.Has(file.Name)) return;  // two entries of the map may share a file
  size += file.Size;
  byBundle.Add(file.BundleName, file.Name);
  std::string name = file.Name;
  byName.Add(std::move(name), std::move(file));
}

LevelCompare::LevelCompare(ResourceMgr& m) : manager_(m) {}

void LevelCompare::Adopt(const std::string& serverMap) {
  BundleMap server;
  std::vector<BundleInfo> infos;
  server.Read(serverMap, false, &infos);
  if (infos.empty()) throw BadBundleMap("The bundle map breaks off before its last line");
  for (const auto& [name, item] : server.BundleMapDict()) {
    if (IsPackaged(item)) continue;
    if (item.MD5.empty() || !item.FinalName.ends_with(".bundle")) {
      throw BadBundleMap("No bundle can be downloaded without a digest and a name in .bundle: " + item.ToString());
    }
  }

  Abort();
  manager_.BundleRename().bundlemap = std::move(server);
  manager_.ResIdxMap().Clear();
  manager_.ResBundleList().Clear();
  for (const BundleInfo& info : infos) info.Register();
  hasAdoptedMap_ = true;
  CountSizes();
}

bool LevelCompare::IsPackaged(const BundleMapItem& item) const {
  const std::string* packaged = packaged_.GetBundleNameFromOriginalName(item.Name);
  return packaged && *packaged == item.FinalName;
}

int LevelCompare::ExpectedSize(const BundleMapItem& item) const {
  const Bundle* bundle = manager_.GetBundle(item.Name);
  return bundle ? bundle->Size() : item.Size;
}

bool LevelCompare::IsNeeded(const BundleMapItem& item) const {
  return !IsPackaged(item) && host::FileSize(PathOf(item.FinalName)) != ExpectedSize(item);
}

bool LevelCompare::InLevel(const BundleMapItem& item, int level, bool total) {
  return total ? item.Level <= level : item.Level == level;
}

void LevelCompare::Collect(const BundleMapItem& item, Files& files) const {
  if (!IsNeeded(item)) return;
  const std::string path = PathOf(item.FinalName);
  if (const int64_t present = host::FileSize(path); present >= 0) {
    const char* source = manager_.GetBundle(item.Name) ? "bundle" : "item";
    LogError("{0} size not equal:{1}:{2},{3}", source, path, ExpectedSize(item), present);
    host::DeleteFile(path);
  }
  files.Add({item.FinalName, item.Name, item.Size, item.MD5});
}

void LevelCompare::AddExtraFiles(Files& files) {
  for (const URL_INFO& extra : Settings::ExtraUpdateResList) {
    if (host::SafeJoin(Settings::ExtraResPath, extra.Name)) {
      files.Add({extra.Name, extra.Name, extra.Size, "", true, extra.URL});
    } else {
      LogError("An extra file would leave its folder: {0}", extra.Name);
    }
  }
}

void LevelCompare::CountSizes() {
  const BundleMap& server = manager_.BundleRename().bundlemap;
  int highest = server.maxLevel;
  for (const auto& [name, item] : server.BundleMapDict()) highest = std::max(highest, item.Level);
  std::vector<int64_t> levels(static_cast<size_t>(highest) + 1);
  globalLocalSize_ = globalTotalSize_ = 0;
  manager_.NativeBundles().Clear();
  for (const auto& [name, item] : server.BundleMapDict()) {
    if (IsPackaged(item)) continue;
    if (item.Level >= 0) levels[static_cast<size_t>(item.Level)] += item.Size / 1024;
    globalTotalSize_ += item.Size;
    if (!IsNeeded(item)) globalLocalSize_ += item.Size;
  }
  globalLevelLocalSize_.clear();
  for (const int64_t size : levels) globalLevelLocalSize_.push_back(Clamped(size));
}

bool LevelCompare::CompareWithLevel(int level, int id, bool total, bool needLoading, bool fast) {
  LogBegin(level, id, total, needLoading);
  limitDownLoadNum = fast ? fastDownloads : SlowDownloads();
  limitSpeed = fast ? fastSpeed : slowSpeed;
  if (!hasAdoptedMap_) return false;

  Abort();
  Files files;
  for (const auto& [name, item] : manager_.BundleRename().bundlemap.BundleMapDict()) {
    if (InLevel(item, level, total)) Collect(item, files);
  }
  AddExtraFiles(files);
  LogError("下载信息 __ loadnum: {0}    size :{1}M", static_cast<int>(files.byName.Size()), files.size / 1'048'576);
  if (files.byName.Empty()) {
    manager_.Ready();
    return false;
  }
  LogError("强制下载开启，停止静默下载");
  isSmooth_ = false;
  std::vector<std::string> names;
  for (const auto& [name, file] : files.byName) names.push_back(file.BundleName);
  StartBatch({level, id, total, needLoading, true}, std::move(files));
  Safely(Settings::OnUpdateResource, names);  // the files come, whoever shows it or not
  return true;
}

bool LevelCompare::CompareWithLevel_Confirm(int level, int id, bool total, bool needLoading, bool fast,
                                            Delegate<void(const Value&)> act, const Value& data) {
  if (!hasAdoptedMap_) return false;
  framesSinceLook_ = 0;
  isSmooth_ = !fast;
  Files files;
  for (const auto& [name, item] : manager_.BundleRename().bundlemap.BundleMapDict()) {
    if (InLevel(item, level, total) && IsNeeded(item)) files.Add({item.FinalName, item.Name, item.Size, ""});
  }
  AddExtraFiles(files);
  if (files.byName.Empty()) return false;
  if (!act) {
    act = [this, level, id, total, needLoading, fast](const Value&) {
      CompareWithLevel(level, id, total, needLoading, fast);
    };
  }
  Settings::ShowCDNConfirm(static_cast<int>(files.byName.Size()), Clamped(files.size), act, data);
  return true;
}

bool LevelCompare::OnlyCompareWithLevel(int level, bool total) const {
  const auto& items = manager_.BundleRename().bundlemap.BundleMapDict();
  return hasAdoptedMap_ && std::any_of(items.begin(), items.end(), [&](const auto& entry) {
           return InLevel(entry.second, level, total) && IsNeeded(entry.second);
         });
}

// --- In the background

void LevelCompare::CompareWithLevelSmooth(int level, int id, bool total) {
  LogError("专供静默下载使用!!!!");
  LogBegin(level, id, total, false);
  isSmooth_ = true;
  framesSinceLook_ = 0;
  limitDownLoadNum = SlowDownloads();
  limitSpeed = slowSpeed;
  StartScan({level, id, total, false, false});
}

bool LevelCompare::CompareTask(int level, int id, bool total, bool needLoading, bool fast) {
  StartScan({level, id, total, needLoading, false});
  scan_->byHand = true;
  scan_->fast = fast;
  return true;
}

void LevelCompare::UpdateTask() {
  constexpr int all = 99'999'999;
  if (scan_) FillMap(scan_->fast ? all : SmoothTaskNum);
}

void LevelCompare::StartScan(const Task& task) {
  scan_.emplace(Scan{task, {}});
  scan_->task.total |= !Settings::CanUseTotalCompare;
  if (!hasAdoptedMap_) return;  // all is packaged
  for (const auto& [name, item] : manager_.BundleRename().bundlemap.BundleMapDict()) scan_->items.push_back(&item);
}

void LevelCompare::FillMap(int entries) {
  for (; entries > 0 && scan_->next < scan_->items.size(); --entries) {
    const BundleMapItem& item = *scan_->items[scan_->next++];
    if (InLevel(item, scan_->task.level, scan_->task.total)) Collect(item, scan_->found);
  }
  if (entries <= 0) return;
  Scan ended = std::move(*scan_);
  Abort();
  AddExtraFiles(ended.found);
  LogError("Task_FillMap Done, _loadNum:{0}", static_cast<int>(ended.found.byName.Size()));
  StartBatch(ended.task, std::move(ended.found));  // also an empty one has its beginning and its end
}

// --- The batch

void LevelCompare::StartBatch(const Task& task, Files files) {
  const size_t count = files.byName.Size();
  batch_.emplace(Batch{task, std::move(files), count});
  manager_.LoadingData().Begin(task.level, task.id, task.needLoading, globalLocalSize_, batch_->files.size);
  manager_.LoadingData().AllLevels = task.total;

  DownloaderMgr& queue = manager_.DownLoaderMgr();
  queue.SetMaxDownLoader(limitDownLoadNum);
  queue.GivenUp = While(&manager_, [this](const std::string& name) { OnGivenUp(name); });
  const auto gotWeb = ResourceDownLoader::GotWeb::While(
      &manager_, [this](const std::string& name, bool succeeded, int size) { OnGotWeb(name, succeeded, size); });
  for (const auto& [name, file] : batch_->files.byName) {
    const auto loader = file.extra
                            ? std::make_shared<ResourceDownLoader>(
                                  name, file.Size, file.URL, PathOf(Settings::ExtraResPath + "/" + name), limitSpeed)
                            : std::make_shared<ResourceDownLoader>(name, file.Size, PathOf(name), limitSpeed, file.MD5);
    loader->AddGotWebCallback(gotWeb);
    queue.AddDownLoader(loader);
  }
  Safely(Settings::StartOrEndDownload, true);
}

void LevelCompare::OnGotWeb(const std::string& name, bool downloadSucced, int downloadBytes) {
  DownloaderMgr& queue = manager_.DownLoaderMgr();
  downloadSucced ? queue.AddNeedRelease(name) : queue.AddNeedReload(name, fileRetryDelay);
  const File* file = batch_ ? batch_->files.byName.Find(name) : nullptr;
  if (!file) return;
  if (file->extra) {
    batch_->files.byName.Remove(name);  // nobody waits for its further attempts
  } else if (downloadSucced) {
    globalLocalSize_ += downloadBytes;
  } else {
    return;
  }
  FileDone();
}

void LevelCompare::OnGivenUp(const std::string& name) {
  const File* file = batch_ ? batch_->files.byName.Find(name) : nullptr;
  if (!file) return;
  batch_->failed |= !file->extra;
  FileDone();
}

void LevelCompare::FileDone() {
  // Without all its bundles the client cannot start.
  if (--batch_->left == 0 && !batch_->failed) manager_.Ready();
}

void LevelCompare::Abort() {
  scan_.reset();
  manager_.DownLoaderMgr().Clear();
  manager_.LoadingData().InLoading = false;
  if (!batch_) return;
  batch_.reset();
  manager_.DownloadingProgress().Clear();
  Safely(Settings::StartOrEndDownload, false);
}

void LevelCompare::Update() {
  const bool rests = isSmooth_ && framesSinceLook_ < UpdateIvl;
  framesSinceLook_ = rests ? framesSinceLook_ + 1 : 0;
  if (!rests && batch_ && batch_->left == 0) EndBatch();
  if (scan_ && !scan_->byHand) FillMap(SmoothTaskNum);
}

void LevelCompare::EndBatch() {
  LogError("download done");
  manager_.LoadingData().End();
  manager_.LoadingData().Failed = batch_->failed;
  LoadingData ended = manager_.LoadingData();  // whoever hears of it may start the next batch
  const bool playerWaits = batch_->task.playerWaits;
  batch_.reset();
  manager_.DownloadingProgress().Clear();
  Safely(Settings::StartOrEndDownload, false);
  // The server may have changed since its map was fetched.
  if (ended.Failed) VersionCheck::ForgetVersion();
  Safely(Settings::FinishLoadingData, ended);
  // The start tries once more before it tells the player.
  if (ended.Failed && playerWaits && manager_.HasInitialized) Settings::ShowCDNAlert(VersionCheck::filesMissing);
}

const std::string* LevelCompare::GetFileNameByBundleName(const std::string& bundleName) const {
  return batch_ ? batch_->files.byBundle.Find(bundleName) : nullptr;
}

}  // namespace velmora
