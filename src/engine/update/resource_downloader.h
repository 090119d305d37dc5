#pragma once

#include <memory>
#include <string>

#include "base/delegate.h"
#include "engine/assets/i_project_resource.h"
#include "engine/update/i_downloader.h"

namespace velmora {

enum class DownLoaderState { None = 0, Wait = 1, Loading = 2, Over = 3 };
enum class FinishedResult { None = 0, Failed = 1, Succed = 2 };

/// One file of the download queue: its attempts and their result. Each attempt has a transport of its own.
class ResourceDownLoader : public Tracked {
 public:
  using GotWeb = Delegate<void(const std::string& name, bool succeeded, int size)>;

  /// A bundle, by its final name on the resource server. `speed` in kilobytes per second; `md5`: of the file, when it
  /// is known.
  ResourceDownLoader(std::string name, int size, std::string savePath, float speed = 2048, std::string md5 = {});
  /// A file with an address of its own. `size` 0: not known.
  ResourceDownLoader(std::string name, int size, std::string url, std::string savePath, float speed);

  /// Told the end of every attempt; a callback is held once.
  void AddGotWebCallback(const GotWeb& callback);

  void Update();
  /// Sends the file to the workers, unless it is there already: they may fetch it while it still stands in `Wait`.
  void BeginLoad();
  /// The attempt has ended, though the state doesn't tell yet.
  bool IsAllDone() const { return download_ && download_->IsDone(); }
  /// Tells the callbacks how the attempt ended.
  void OnLoadRes();
  /// Back to `Wait` for the next attempt; the failures so far still count.
  void ReLoadRes();
  /// Ends the transfer; nobody hears of it any more.
  void Destroy();

  const std::string& Name() const { return name_; }
  const std::string& URL() const { return url_; }
  bool IsURL() const { return isUrl_; }
  const std::string& SavePath() const { return savePath_; }
  int Size() const { return size_; }
  DownLoadPriority Priority() const { return priority_; }
  void Priority(DownLoadPriority value) { priority_ = value; }

  DownLoaderState State() const { return state_; }
  void State(DownLoaderState value) { state_ = value; }
  bool IsLoading() const { return state_ == DownLoaderState::Loading; }
  bool IsDone() const { return state_ == DownLoaderState::Over; }
  bool IsFinished() const { return IsDone() && result_ == FinishedResult::Succed; }
  bool IsFailed() const { return IsDone() && result_ == FinishedResult::Failed; }
  bool IsDestroyed() const { return isDestroyed_; }
  /// 0 to 1; 0 after a failure.
  float Progress() const;
  /// Seconds that the current attempt has taken.
  float BeginLoadTime() const { return beginLoadTime_; }
  /// Failed attempts that were reported.
  int ErrorNum() const { return errorCount_; }
  void ErrorNum(int value) { errorCount_ = value; }

 private:
  void CheckResult();

  std::unique_ptr<IDownLoader> download_;
  FinishedResult result_ = FinishedResult::None;
  bool isDestroyed_ = false;
  GotWeb onFinished_;
  float speedLimit_;
  int errorCount_ = 0;
  int size_;
  DownLoaderState state_ = DownLoaderState::None;
  DownLoadPriority priority_ = DownLoadPriority::Default;
  std::string name_, url_, savePath_, md5_;
  bool isUrl_ = false;
  float beginLoadTime_ = 0;
};

}  // namespace velmora
