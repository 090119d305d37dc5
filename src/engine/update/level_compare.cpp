#include "engine/update/level_compare.h"

#include <algorithm>
#include <limits>

#include "base/text/format.h"
#include "engine/download/downloader_mgr.h"
#include "engine/index/bundle.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/sys_conf.h"
#include "engine/service/resource_mgr.h"
#include "engine/update/downloading_progress.h"
#include "host/app/log.h"
#include "host/device/files.h"

namespace velmora {

namespace {

using Settings = EngineDelegateCore;

constexpr int fastDownloads = 5;
constexpr float fastSpeed = 2048, slowSpeed = 300;  // KB/s
constexpr float secondsToRetry = 1;
constexpr int filesMissing = -3;  // for ShowCDNAlert

template <class... A>
void Log(std::string_view format, const A&... a) {
  host::Log().Write(host::LogKind::Error, Format(format, a...));
}

void LogBegin(int level, int id, bool total, bool needLoading) {
  Log("CompareWithLevel begin level:{0}__id:{1}_isTotal:{2}_needLoading:{3}", level, id, total, needLoading);
  Log("cdn:{0}", SysConf::GAME_RES_URL);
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

LevelCompare::LevelCompare(ResourceMgr& m) : manager(m) {}

void LevelCompare::Adopt(const std::string& packagedMap, const std::string& serverMap) {
  BundleRename packaged;
  packaged.Read(packagedMap, false);
  manager.BundleRename().Read(serverMap);
  lbr.bundlemap = std::move(packaged.bundlemap);
  adopted = true;
  CountSizes();
}

LevelCompare::Need LevelCompare::NeedOf(const BundleMapItem& item) const {
  const std::string* packaged = lbr.GetBundleNameFromOriginalName(item.Name);
  if (packaged && *packaged == item.FinalName) return Need::No;
  const int64_t present = host::FileSize(PathOf(item.FinalName));
  if (present < 0) return Need::Missing;
  const Bundle* bundle = manager.GetBundle(item.Name);
  return present == (bundle ? bundle->Size() : item.Size) ? Need::No : Need::WrongSize;
}

bool LevelCompare::InLevel(const BundleMapItem& item, int level, bool total) const {
  return total ? item.Level <= level : item.Level == level;
}

void LevelCompare::Collect(const BundleMapItem& item, Files& files) const {
  const Need need = NeedOf(item);
  if (need == Need::No) return;
  if (need == Need::WrongSize) {
    Log("bundle size not equal:{0}:{1},{2}", PathOf(item.FinalName), item.Size, host::FileSize(PathOf(item.FinalName)));
    host::DeleteFile(PathOf(item.FinalName));
  }
  files.Add({item.FinalName, item.Name, item.Size, "", item.MD5});
}

void LevelCompare::AddExtraFiles(Files& files) {
  for (const URL_INFO& extra : Settings::ExtraUpdateResList) {
    if (!host::SafeJoin(Settings::ExtraResPath, extra.Name)) {
      Log("An extra file would leave its folder: {0}", extra.Name);
      continue;
    }
    files.Add({extra.Name, extra.Name, extra.Size, extra.URL, ""});
  }
}

void LevelCompare::CountSizes() {
  const BundleRename& server = manager.BundleRename();
  int highest = server.GetMaxBundleLevel();
  for (const auto& [name, item] : server.bundlemap.BundleMapDict()) highest = std::max(highest, item.Level);
  _globalLevelLocalSize.assign(static_cast<size_t>(highest) + 1, 0);
  _globalLocalSize = _globalTotalSize = 0;
  for (const auto& [name, item] : server.bundlemap.BundleMapDict()) {
    const std::string* packaged = lbr.GetBundleNameFromOriginalName(name);
    if (packaged && *packaged == item.FinalName) continue;
    if (item.Level >= 0) _globalLevelLocalSize[static_cast<size_t>(item.Level)] += item.Size / 1024;
    _globalTotalSize += item.Size;
    if (NeedOf(item) == Need::No) _globalLocalSize += item.Size;
  }
}

bool LevelCompare::CompareWithLevel(int level, int id, bool total, bool needLoading, bool fast) {
  LogBegin(level, id, total, needLoading);
  limitDownLoadNum = fast ? fastDownloads : SlowDownloads();
  limitSpeed = fast ? fastSpeed : slowSpeed;
  if (!adopted) return false;

  manager.DownLoaderMgr().Clear();
  fillingMap = false;
  Files files;
  for (const auto& [name, item] : manager.BundleRename().bundlemap.BundleMapDict()) {
    if (InLevel(item, level, total)) Collect(item, files);
  }
  AddExtraFiles(files);
  Log("下载信息 __ loadnum: {0}    size :{1}M", static_cast<int>(files.byName.Size()), files.size / 1'048'576);
  if (files.byName.Empty()) {
    manager.HasInitialized = true;
    return false;
  }
  Log("强制下载开启，停止静默下载");
  inSmoothMode = false;
  std::vector<std::string> names;
  for (const auto& [name, file] : files.byName) names.push_back(file.BundleName);
  StartBatch({level, id, total, needLoading, fast}, std::move(files));
  foreground = true;
  Settings::OnUpdateResource(names);
  return true;
}

bool LevelCompare::CompareWithLevel_Confirm(int level, int id, bool total, bool needLoading, bool fast,
                                            Delegate<void(const Value&)> act, const Value& data) {
  if (!adopted) return false;
  currentFrameIdx = 0;
  inSmoothMode = !fast;
  Files files;
  for (const auto& [name, item] : manager.BundleRename().bundlemap.BundleMapDict()) {
    if (InLevel(item, level, total) && NeedOf(item) != Need::No) {
      files.Add({item.FinalName, item.Name, item.Size, "", ""});
    }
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
  for (const auto& [name, item] : manager.BundleRename().bundlemap.BundleMapDict()) {
    if (InLevel(item, level, total) && NeedOf(item) != Need::No) return true;
  }
  return false;
}

void LevelCompare::StartBatch(const Task& task, Files files) {
  batch = std::move(files);
  loadNum = static_cast<int>(batch.byName.Size());
  campareEnd = failed = foreground = false;
  manager.LoadingData().Begin(task.level, task.id, task.needLoading, _globalLocalSize, batch.size);

  DownloaderMgr& queue = manager.DownLoaderMgr();
  queue.Clear();
  queue.SetMaxDownLoader(limitDownLoadNum);
  queue.GivenUp =
      decltype(DownloaderMgr::GivenUp)::While(&manager, [this](const std::string& name) { OnGivenUp(name); });
  const auto gotWeb = ResourceDownLoader::GotWeb::While(
      &manager, [this](const std::string& name, bool succeeded, int size) { OnGotWeb(name, succeeded, size); });
  for (const auto& [name, file] : batch.byName) {
    const auto loader = file.URL.empty()
                            ? std::make_shared<ResourceDownLoader>(name, file.Size, PathOf(name), limitSpeed, file.MD5)
                            : std::make_shared<ResourceDownLoader>(
                                  name, file.Size, file.URL, PathOf(Settings::ExtraResPath + "/" + name), limitSpeed);
    loader->AddGotWebCallback(gotWeb);
    queue.AddDownLoader(loader);
  }
  Settings::StartOrEndDownload(true);
}

void LevelCompare::OnGotWeb(const std::string& name, bool downloadSucced, int downloadBytes) {
  DownloaderMgr& queue = manager.DownLoaderMgr();
  const File* file = batch.byName.Find(name);
  if (!downloadSucced && file) return queue.AddNeedReload(name, secondsToRetry);
  queue.AddNeedRelease(name);
  if (!downloadSucced) return;
  if (!file) return Log("OnGotWeb  upatingMap no this key:{0}", name);
  if (file->URL.empty()) _globalLocalSize += downloadBytes;
  FileDone();
}

void LevelCompare::OnGivenUp(const std::string& name) {
  if (!batch.byName.Has(name)) return;
  failed = true;
  FileDone();
}

void LevelCompare::FileDone() {
  if (--loadNum > 0) return;
  campareEnd = true;
  // Without all its files the client cannot start.
  if (!failed) manager.HasInitialized = true;
}

void LevelCompare::CompareWithLevelSmooth(int level, int id, bool total) {
  Log("专供静默下载使用!!!!");
  LogBegin(level, id, total, false);
  inSmoothMode = true;
  currentFrameIdx = 0;
  limitDownLoadNum = SlowDownloads();
  limitSpeed = slowSpeed;
  smoothTask = {level, id, total || !Settings::CanUseTotalCompare, false, false};
  smoothFiles = {};
  smoothItems.clear();
  for (const auto& [name, item] : manager.BundleRename().bundlemap.BundleMapDict()) smoothItems.push_back(&item);
  smoothPosition = 0;
  fillingMap = true;
}

void LevelCompare::FillMap() {
  for (int budget = SmoothTaskNum; budget > 0; --budget) {
    if (smoothPosition < smoothItems.size()) {
      const BundleMapItem& item = *smoothItems[smoothPosition++];
      if (InLevel(item, smoothTask.level, smoothTask.total)) Collect(item, smoothFiles);
      continue;
    }
    fillingMap = false;
    AddExtraFiles(smoothFiles);
    Log("Task_FillMap Done, _loadNum:{0}", static_cast<int>(smoothFiles.byName.Size()));
    if (!smoothFiles.byName.Empty()) return StartBatch(smoothTask, std::exchange(smoothFiles, {}));
    // An empty batch has its beginning and its end all the same.
    Settings::StartOrEndDownload(true);
    manager.LoadingData().Begin(smoothTask.level, smoothTask.id, smoothTask.needLoading, _globalLocalSize, 0);
    batch = {};
    failed = foreground = false;
    campareEnd = true;
    return;
  }
}

void LevelCompare::Abort() {
  fillingMap = false;
  manager.DownLoaderMgr().Clear();
  manager.LoadingData().InLoading = false;
}

void LevelCompare::Update() {
  const bool ended = campareEnd;  // a batch that ends below is told in the next frame
  if (fillingMap) FillMap();      // also when a question to the player has ended the smooth mode meanwhile
  if (inSmoothMode) {
    if (currentFrameIdx < UpdateIvl) {
      ++currentFrameIdx;
      return;
    }
    currentFrameIdx = 0;
  }
  if (ended && campareEnd) EndBatch();
}

void LevelCompare::EndBatch() {
  Log("download done");
  campareEnd = false;
  manager.LoadingData().End();
  manager.LoadingData().Failed = failed;
  LoadingData ended = manager.LoadingData();  // whoever hears of it may start the next batch
  const bool playerWaits = foreground;
  loadNum = 0;
  batch = {};
  manager.DownloadingProgress().Clear();
  Settings::StartOrEndDownload(false);
  Settings::FinishLoadingData(ended);
  if (!ended.Failed) return;
  if (playerWaits) Settings::ShowCDNAlert(filesMissing);
  // The server may have changed since its map was fetched: without a known version the next start fetches it anew.
  host::DeleteFile(PathOf(SysConf::VERSION_FILE));
}

const std::string* LevelCompare::GetFileNameByBundleName(const std::string& bundleName) const {
  return batch.byBundle.Find(bundleName);
}

}  // namespace velmora
