#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/delegate.h"

namespace velmora {

class LoadingData;

/// Why a download level is fetched.
enum class BundleDlType {
  None = 0,
  AutoUpdate = 1,
  SinglePack = 2,
  LevelUp = 3,
  EnterScene = 4,
  SelectRole = 5,
  GameStart = 6
};
enum class BundleDlState {
  None = 0,
  Working = 1,
  Finished = 2,
  Paused = 3,  // pushed aside, or without network: it goes on by itself
  Stop = 4     // the player has switched background updates off
};

/// One download level to be fetched.
class BundleDlInfo : public Tracked {
 public:
  BundleDlInfo() : Uid(++lastUid_) {}

  const int Uid;  // comes back in the record of the download
  BundleDlType DlType = BundleDlType::None;
  BundleDlState DlState = BundleDlState::None;
  int RequireLevel = 0;
  Delegate<void()> OnFinishAction;  // called once, however the task ends
  bool Failed = false;              // ended without all of its files
  bool NeedAlertUI = false;         // for the scripts
  bool InBackGround = false;        // quietly, without the loading screen
  std::string LoadingText;
  float StartTime = 0;  // real time

 private:
  static inline int lastUid_ = 0;
};

/// Runs one level download at a time. One that the player waits for pushes a background one aside, which goes on
/// afterwards.
class BundleTaskMgr {
 public:
  using Task = std::shared_ptr<BundleDlInfo>;

  /// False when there is nothing to fetch, or when another task runs that this one may not push aside.
  bool StartDownload(const Task& task);
  /// A download has ended.
  void OnTaskFinish(const LoadingData& data);
  /// The network has changed (true), or the player's settings have.
  void OnRefreshAutoUpdate(bool isNetworkOrUser);
  /// Starts it at once, whatever runs; false when there is nothing to fetch.
  bool ExcuteTask(const Task& task);
  /// Goes on with the next one that may. Those up to the level `complete` have all they need and end here.
  void CheckNextTaskAndExcute(int complete = 0);

  /// The running one, or none.
  const Task& GetCurTask() const { return currentTask_; }
  /// The first in the list, or none.
  Task GetTopTask() const;
  Task GetTaskById(int uid) const;
  bool HasAutoUpdateTask() const { return GetAutoUpdateTask() != nullptr; }
  bool HasAutoUpdateTaskAndExecuting() const;
  /// In front of all.
  void AddTaskAndSort(const Task& task) { tasks_.insert(tasks_.begin(), task); }
  void DelTask(int index);
  void DelTask(const Task& task) { std::erase(tasks_, task); }
  void ClearAllTask();
  /// The order in which they go on: 1 or -1.
  static int Compare(const Task& left, const Task& right);

 private:
  Task GetAutoUpdateTask() const;
  static void End(BundleDlInfo& task);
  void Finish(const Task& task);
  static bool MayGoOn(const Task& task);

  std::vector<Task> tasks_;  // new ones in front
  Task currentTask_;
};

}  // namespace velmora
