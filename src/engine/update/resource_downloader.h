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
  bool IsAllDone() const { return web && web->IsDone(); }
  /// Tells the callbacks how the attempt ended.
  void OnLoadRes();
  /// Back to `Wait` for the next attempt; the failures so far still count.
  void ReLoadRes();
  /// Ends the transfer; nobody hears of it any more.
  void Destroy();

  const std::string& Name() const { return mName; }
  const std::string& URL() const { return mURL; }
  bool IsURL() const { return mIsURL; }
  const std::string& SavePath() const { return mSavePath; }
  int Size() const { return mSize; }
  DownLoadPriority Priority() const { return mPriority; }
  void Priority(DownLoadPriority value) { mPriority = value; }

  DownLoaderState State() const { return mState; }
  void State(DownLoaderState value) { mState = value; }
  bool IsLoading() const { return mState == DownLoaderState::Loading; }
  bool IsDone() const { return mState == DownLoaderState::Over; }
  bool IsFinished() const { return IsDone() && mFinishedResult == FinishedResult::Succed; }
  bool IsFailed() const { return IsDone() && mFinishedResult == FinishedResult::Failed; }
  bool IsDestroyed() const { return isDestroyed_; }
  /// 0 to 1; 0 after a failure.
  float Progress() const;
  /// Seconds that the current attempt has taken.
  float BeginLoadTime() const { return mBeginLoadTime; }
  /// Failed attempts that were reported.
  int ErrorNum() const { return mErrorNum; }
  void ErrorNum(int value) { mErrorNum = value; }

 private:
  void CheckResult();

  std::unique_ptr<IDownLoader> web;
  FinishedResult mFinishedResult = FinishedResult::None;
  bool isDestroyed_ = false;
  GotWeb mWebLoadCalback;
  float limitSpeed;
  int mErrorNum = 0;
  int mSize;
  DownLoaderState mState = DownLoaderState::None;
  DownLoadPriority mPriority = DownLoadPriority::Default;
  std::string mName, mURL, mSavePath, md5_;
  bool mIsURL = false;
  float mBeginLoadTime = 0;
};

}  // namespace velmora
