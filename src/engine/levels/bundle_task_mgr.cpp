#include "engine/levels/bundle_task_mgr.h"

#include <algorithm>

#include "core/hub.h"
#include "engine/levels/auto_update_mod.h"
#include "engine/levels/list_util.h"
#include "engine/root/loading_data.h"
#include "engine/root/root_core.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "protocol/msg/social.h"

namespace velmora {

namespace BundleDownload = Game::Functions::BundleDownload;

namespace {

void Report(const BundleDlInfo& task, const LoadingData& data) {
  const auto message = std::make_shared<msg::CSUpdateResLog>();
  message->upLevel = data.LoadingLevel;
  message->upSize = static_cast<int32_t>(std::min<int64_t>(data.TotalSize, INT32_MAX));
  message->upTime = static_cast<int32_t>(host::Time().Real() - task.StartTime);
  host::Safely(Game::Functions::Net::Send, message);
}

}  // namespace

bool BundleTaskMgr::StartDownload(const Task& task) {
  const bool mayPushAside = task->DlType == BundleDlType::EnterScene || task->DlType == BundleDlType::SelectRole;
  return (!currentTask_ || mayPushAside) && ExcuteTask(task);
}

bool BundleTaskMgr::ExcuteTask(const Task& task) {
  const Task before = std::exchange(currentTask_, task);
  AddTaskAndSort(task);
  IProjectResource& service = *RootCore::ResMgr();
  const bool background = task->DlType == BundleDlType::AutoUpdate;
  const bool total = !background && task->DlType != BundleDlType::SinglePack;
  const bool started = task->InBackGround
                           ? service.CompareWithLevelSmooth(task->RequireLevel, task->Uid, total)
                           : service.CompareWithLevel(task->RequireLevel, task->Uid, total, true, !background);
  // Either way the comparison has emptied the download queue.
  if (before && before->DlState == BundleDlState::Working) before->DlState = BundleDlState::Paused;
  if (started) {
    task->DlState = BundleDlState::Working;
    task->StartTime = host::Time().Real();
    return true;
  }
  DelTask(task);
  currentTask_ = nullptr;
  End(*task);
  if (before && !currentTask_) CheckNextTaskAndExcute(total ? task->RequireLevel : 0);
  return false;
}

void BundleTaskMgr::End(BundleDlInfo& task) {
  task.DlState = BundleDlState::Finished;
  // It may order the next download, which finds this task in the list.
  host::Safely(std::exchange(task.OnFinishAction, nullptr));
}

void BundleTaskMgr::Finish(const Task& task) {
  End(*task);
  DelTask(task);
}

void BundleTaskMgr::OnTaskFinish(const LoadingData& data) {
  if (!data.Failed) host::Safely(BundleDownload::SetLocalBundleLevel, data.LoadingLevel);
  const Task task = GetTaskById(data.DownLoadId);
  if (!task) return;
  if (!task->InBackGround && !data.Failed) Report(*task, data);
  task->Failed = data.Failed;
  Finish(task);
  if (task != currentTask_) return;
  currentTask_ = nullptr;
  CheckNextTaskAndExcute(data.AllLevels && !data.Failed ? data.LoadingLevel : 0);
}

void BundleTaskMgr::CheckNextTaskAndExcute(int complete) {
  const std::vector<Task> waiting = tasks_;
  std::for_each(waiting.rbegin(), waiting.rend(), [&](const Task& task) {
    if (task->RequireLevel <= complete) Finish(task);
  });
  ListUtil::Sort(tasks_, Compare);
  while (!currentTask_) {
    const auto next = std::find_if(tasks_.begin(), tasks_.end(), MayGoOn);
    if (next == tasks_.end()) return;
    const Task task = *next;
    tasks_.erase(next);
    if (ExcuteTask(task)) return;
  }
}

bool BundleTaskMgr::MayGoOn(const Task& task) {
  return task->DlState == BundleDlState::Paused && (!task->InBackGround || AutoUpdateMod::CanDownload());
}

int BundleTaskMgr::Compare(const Task& left, const Task& right) {
  const bool leftPaused = left->DlState == BundleDlState::Paused;
  if (leftPaused != (right->DlState == BundleDlState::Paused)) return leftPaused ? 1 : -1;
  return left->DlType > right->DlType ? 1 : -1;
}

void BundleTaskMgr::OnRefreshAutoUpdate(bool isNetworkOrUser) {
  const Task task = GetAutoUpdateTask();
  if (!task) return;
  if (AutoUpdateMod::CanDownload()) {
    if (!isNetworkOrUser && task->DlState == BundleDlState::Stop) task->DlState = BundleDlState::Paused;
    if (task != GetTopTask()) return;  // it goes on after the one in front
    if (isNetworkOrUser && task->DlState != BundleDlState::Paused) return;
    DelTask(task);
    ExcuteTask(task);
  } else if (task->DlState == BundleDlState::Working) {
    task->DlState = isNetworkOrUser ? BundleDlState::Paused : BundleDlState::Stop;
    currentTask_ = nullptr;
    RootCore::ResMgr()->SetAbortDownloader();
  }
}

BundleTaskMgr::Task BundleTaskMgr::GetTopTask() const {
  return tasks_.empty() ? nullptr : tasks_.front();
}

BundleTaskMgr::Task BundleTaskMgr::GetTaskById(int uid) const {
  const auto found = std::find_if(tasks_.begin(), tasks_.end(), [uid](const Task& task) { return task->Uid == uid; });
  return found == tasks_.end() ? nullptr : *found;
}

BundleTaskMgr::Task BundleTaskMgr::GetAutoUpdateTask() const {
  const auto found = std::find_if(tasks_.begin(), tasks_.end(),
                                  [](const Task& task) { return task->DlType == BundleDlType::AutoUpdate; });
  return found == tasks_.end() ? nullptr : *found;
}

bool BundleTaskMgr::HasAutoUpdateTaskAndExecuting() const {
  return currentTask_ && currentTask_->DlType == BundleDlType::AutoUpdate &&
         currentTask_->DlState == BundleDlState::Working;
}

void BundleTaskMgr::DelTask(int index) {
  if (index >= 0 && index < static_cast<int>(tasks_.size())) tasks_.erase(tasks_.begin() + index);
}

void BundleTaskMgr::ClearAllTask() {
  tasks_.clear();
  currentTask_ = nullptr;
}

}  // namespace velmora
