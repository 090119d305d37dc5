#pragma once

#include "config/conf.h"
#include "engine/levels/bundle_task_mgr.h"

namespace velmora {

/// The resources come in download levels, which are fetched as the player advances. This decides when, and remembers
/// what is there. "Level" means these here, unless it is the player's own. Provides `Game::Functions::BundleDownload`.
class BundleMod : public Tracked {
 public:
  static inline Ref<BundleMod> Instance;
  /// While set, background requests are refused.
  static inline bool PauseUpdate = false;

  ~BundleMod() override { Dispose(); }
  void Start() { Provide(true); }
  void Dispose() { Provide(false); }
  void ClearAllDownload();

  /// The first row of that bundle level; none, and 0, when there is none.
  static std::shared_ptr<Game::Config::ConfPlayerLevelBundle> GetLevelBundleConf(int bundleLevel);
  static int GetLevelBundleSn(int bundleLevel);

 private:
  using Handler = Delegate<void()>;

  void Provide(bool on);

  bool IsReachMaxBundleLevel() { return GetLocalBundleLevel() >= maxBundleLevel_; }
  bool IsStartDownload() { return isDownloading_; }
  void SetStartDownload(bool started) { isDownloading_ = started; }
  /// The highest one that the device has had complete, in whatever run.
  int GetLocalBundleLevel();
  void SetLocalBundleLevel(int level);
  int GetMaxBundleLevel() { return maxBundleLevel_; }
  void SetMaxBundleLevelFromServer(int level) { maxBundleLevel_ = level; }
  /// What a player of that level needs.
  int GetBundleLevelByPlayerLevel(int playerLevel);
  int GetCheckMaxBundleLevel() { return maxCompleteLevel_; }
  /// Whether a player of that level may have it fetched in the background.
  bool CanDownloadLevel(int playerLevel, int resLevel);

  // Kinds of downloads that are not in use: they do nothing.
  void DlByGameStart(Handler) {}
  void DlByLevelUp(int, Handler) {}
  void DlBySinglePack(std::string, Handler) {}
  void DlBySelectRole(int level, Handler finished) { Request(BundleDlType::SelectRole, level, std::move(finished)); }
  void DlByEnterScene(int level, Handler finished) { Request(BundleDlType::EnterScene, level, std::move(finished)); }
  void DlByAutoUpdate(int level, Handler finished);
  /// Fetches what the level lacks, after the player's consent where that is wanted.
  void Request(BundleDlType type, int level, Handler finished);
  /// The player agrees, or needn't be asked.
  void Confirm(const BundleTaskMgr::Task& task);

  void FinishDownloadBundle(LoadingData* data);
  void UserChangeByAutoUpdate();
  void NetworkChangeByAutoUpdate();
  std::shared_ptr<BundleDlInfo> GetCurBundleDlInfo() { return taskMgr_.GetCurTask(); }
  std::shared_ptr<BundleDlInfo> GetTopBundleDlInfo() { return taskMgr_.GetTopTask(); }
  bool HasAutoUpdateDl() { return taskMgr_.HasAutoUpdateTask(); }

  int maxCompleteLevel_ = 1;  // the highest one that was found complete in this run
  int maxBundleLevel_ = 12;   // the highest one that there is; the server's bundle map tells
  bool isDownloading_ = false;
  BundleTaskMgr taskMgr_;
};

}  // namespace velmora
