#include "engine/levels/bundle_mod.h"

#include <algorithm>

#include "app/common/game_config.h"
#include "core/hub.h"
#include "core/texts/locale_mod.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/loading_data.h"
#include "engine/root/root_core.h"
#include "engine/root/sys_conf.h"
#include "host/app/log.h"
#include "host/device/device.h"
#include "host/device/preferences.h"

namespace velmora {

using namespace Game;
using namespace Game::Config;

namespace {

constexpr const char* levelKey = "MaxBundleLevel";
constexpr int loadingText = 700038;
constexpr int everyLevel = 100;

bool UnderTaiwanRule() {
  return GameConfig::ExamineRule == ExamineRule::TaiwanChina;
}
/// There the store wants the whole game in the package.
bool DownloadsNothing() {
  return host::Device().system == host::System::IPhone && UnderTaiwanRule();
}

/// The place in the code, by the number that the log lines have always had.
void LogLevel(int place, int level, const std::string& what) {
  host::LogError("设置当前下载等级！！！ {0} == {1} = {2}", UnderTaiwanRule() ? place : place + 1, level, what);
}

}  // namespace

void BundleMod::Provide(bool on) {
  namespace Hub = Functions::BundleDownload;
  Wire<&BundleMod::IsReachMaxBundleLevel>(Hub::IsReachMaxBundleLevel, this, on);
  Wire<&BundleMod::IsStartDownload>(Hub::IsStartDownload, this, on);
  Wire<&BundleMod::SetStartDownload>(Hub::SetStartDownload, this, on);
  Wire<&BundleMod::GetLocalBundleLevel>(Hub::GetLocalBundleLevel, this, on);
  Wire<&BundleMod::SetLocalBundleLevel>(Hub::SetLocalBundleLevel, this, on);
  Wire<&BundleMod::GetMaxBundleLevel>(Hub::GetMaxBundleLevel, this, on);
  Wire<&BundleMod::GetBundleLevelByPlayerLevel>(Hub::GetBundleLevelByPlayerLevel, this, on);
  Wire<&BundleMod::GetCheckMaxBundleLevel>(Hub::GetCheckMaxBundleLevel, this, on);
  Wire<&BundleMod::CanDownloadLevel>(Hub::CanDownloadLevel, this, on);
  Wire<&BundleMod::DlByGameStart>(Hub::DlByGameStart, this, on);
  Wire<&BundleMod::DlBySelectRole>(Hub::DlBySelectRole, this, on);
  Wire<&BundleMod::DlByLevelUp>(Hub::DlByLevelUp, this, on);
  Wire<&BundleMod::DlByEnterScene>(Hub::DlByEnterScene, this, on);
  Wire<&BundleMod::DlByAutoUpdate>(Hub::DlByAutoUpdate, this, on);
  Wire<&BundleMod::DlBySinglePack>(Hub::DlBySinglePack, this, on);
  Wire<&BundleMod::SetMaxBundleLevelFromServer>(Hub::SetMaxBundleLevelFromServer, this, on);
  Wire<&BundleMod::FinishDownloadBundle>(Hub::FinishDownloadBundle, this, on);
  Wire<&BundleMod::UserChangeByAutoUpdate>(Hub::UserChangeByAutoUpdate, this, on);
  Wire<&BundleMod::NetworkChangeByAutoUpdate>(Hub::NetworkChangeByAutoUpdate, this, on);
  Wire<&BundleMod::GetCurBundleDlInfo>(Hub::GetCurBundleDlInfo, this, on);
  Wire<&BundleMod::GetTopBundleDlInfo>(Hub::GetTopBundleDlInfo, this, on);
  Wire<&BundleMod::HasAutoUpdateDl>(Hub::HasAutoUpdateDl, this, on);
  if (!on) return;
  Instance = this;
  if (DownloadsNothing()) maxCompleteLevel_ = everyLevel;
}

void BundleMod::ClearAllDownload() {
  isDownloading_ = false;
  taskMgr_.ClearAllTask();
  RootCore::ResMgr()->SetAbortDownloader();
}

// --- Levels

std::shared_ptr<ConfPlayerLevelBundle> BundleMod::GetLevelBundleConf(int bundleLevel) {
  for (const auto& row : ConfPlayerLevelBundle::array()) {
    if (row->BundleLevel == bundleLevel) return row;
  }
  return nullptr;
}

int BundleMod::GetLevelBundleSn(int bundleLevel) {
  const auto row = GetLevelBundleConf(bundleLevel);
  return row ? row->sn : 0;
}

int BundleMod::GetLocalBundleLevel() {
  return host::Prefs().Int(levelKey, SysConf::GAME_RES_LEVEL);
}

void BundleMod::SetLocalBundleLevel(int level) {
  if (GetLocalBundleLevel() >= level) return;
  D::error("====SetLocalBundleLevel{0}", level);
  host::Prefs().Set(levelKey, level);
  host::Prefs().Save();
}

int BundleMod::GetBundleLevelByPlayerLevel(int playerLevel) {
  int level = 0;
  for (const auto& row : ConfPlayerLevelBundle::array()) {
    if (row->sn <= playerLevel) level = row->BundleLevel;
  }
  return level > 0 ? level : maxBundleLevel_;
}

bool BundleMod::CanDownloadLevel(int playerLevel, int resLevel) {
  int allowed = 0;
  bool any = false;
  for (int sn = 1; sn <= static_cast<int>(ConfPlayerAllBundle::array().size()); ++sn) {
    const auto row = ConfPlayerAllBundle::Get(sn);
    if (!row) continue;
    if (row->playerLevel > playerLevel) break;
    any = true;
    allowed = row->bundlelevel;
  }
  return any && allowed >= resLevel;
}

// --- Requests

void BundleMod::Request(BundleDlType type, int level, Handler finished) {
  host::LogInfo("静默下载 === {0}", EngineDelegateCore::DynamicResource);
  if (!EngineDelegateCore::DynamicResource || maxCompleteLevel_ >= level) return;
  const auto task = std::make_shared<BundleDlInfo>();
  task->OnFinishAction = std::move(finished);
  task->RequireLevel = level;
  task->LoadingText = LocaleMod::GetStringFromTable(loadingText);
  task->DlType = type;
  if (!GameConfig::NeedDownloadConfirm) return Confirm(task);
  const Delegate<void(const Value&)> confirmed =
      While(this, [this](const Value& asked) { Confirm(asked.Shared<BundleDlInfo>()); });
  if (!RootCore::ResMgr()->CompareWithLevel_Confirm(level, task->Uid, true, true, true, confirmed, task)) {
    task->OnFinishAction();
  }
}

void BundleMod::Confirm(const BundleTaskMgr::Task& task) {
  const bool selectsRole = task->DlType == BundleDlType::SelectRole;
  host::LogInfo("{0}_Confirm === {1}", selectsRole ? "DlBySelectRole" : "DlByEnterScene",
                EngineDelegateCore::DynamicResource);
  if (taskMgr_.StartDownload(task) || DownloadsNothing()) return;
  maxCompleteLevel_ = std::max(maxCompleteLevel_, task->RequireLevel);  // others went on while the player thought
  LogLevel(selectsRole ? 1 : 3, maxCompleteLevel_, task->LoadingText);
}

void BundleMod::DlByAutoUpdate(int level, Handler finished) {
  if (PauseUpdate) return host::LogInfo("PauseUpdate return");
  host::LogInfo("静默下载 === {0}", EngineDelegateCore::DynamicResource);
  if (!EngineDelegateCore::DynamicResource || taskMgr_.HasAutoUpdateTask()) return;
  const auto task = std::make_shared<BundleDlInfo>();
  task->OnFinishAction = std::move(finished);
  task->RequireLevel = level;
  task->NeedAlertUI = task->InBackGround = true;
  task->DlType = BundleDlType::AutoUpdate;
  taskMgr_.StartDownload(task);
}

void BundleMod::FinishDownloadBundle(LoadingData* data) {
  taskMgr_.OnTaskFinish(*data);
  // Nothing is known of the lower levels when only one was compared.
  if (data->Failed || !data->AllLevels || maxCompleteLevel_ >= data->LoadingLevel || DownloadsNothing()) return;
  maxCompleteLevel_ = data->LoadingLevel;
  LogLevel(7, maxCompleteLevel_, data->SpeedStr);
}

void BundleMod::UserChangeByAutoUpdate() {
  if (taskMgr_.HasAutoUpdateTask()) taskMgr_.OnRefreshAutoUpdate(false);
}

void BundleMod::NetworkChangeByAutoUpdate() {
  if (taskMgr_.HasAutoUpdateTask()) taskMgr_.OnRefreshAutoUpdate(true);
}

}  // namespace velmora
