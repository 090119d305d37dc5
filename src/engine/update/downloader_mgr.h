#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/root/base_component.h"
#include "engine/update/resource_downloader.h"

namespace velmora {

/// The queue of file downloads: a limited number at a time, in the order of their coming. Callbacks run in its update
/// and may use it. The workers go on from file to file by themselves: what they have fetched ahead of its turn is done
/// with as soon as the turn comes, so that many small files don't wait for frames.
class DownloaderMgr : public ResComponent {
 public:
  /// Queues it; its name is its own in the queue until `Clear`.
  void AddDownLoader(std::shared_ptr<ResourceDownLoader> loader);
  /// The downloader of that name, running or not; or none.
  ResourceDownLoader* GetResourceDownLoader(const std::string& name) const;

  /// 1 to 5 at once; other counts change nothing.
  void SetMaxDownLoader(int count);
  /// Nothing starts and nothing is reported while it is paused; running transfers go on.
  void SetPause(bool pause);
  bool IsPaused() const { return isPaused_; }
  /// Neither running nor waiting files.
  bool IsFree() const { return running_.empty() && waiting_.empty(); }

  /// In the next update the downloader is destroyed.
  void AddNeedRelease(const std::string& name);
  /// After so many seconds the downloader is queued again.
  void AddNeedReload(const std::string& name, float time);
  /// Ends everything and forgets all names; nobody is told.
  void Clear();

  void Update() override;

  /// A file has failed more often than `EngineDelegateCore::MaxBundleDownError` allows; its own callback is not told,
  /// and it is not tried again.
  Delegate<void(const std::string& name)> GivenUp;

 private:
  struct Retry {
    std::string name;
    float seconds;
  };
  int UpdateRunning();
  void StartWaiting(int running);
  void SendAhead();
  void UpdateRetries();
  void Report(ResourceDownLoader& loader);

  std::map<std::string, std::shared_ptr<ResourceDownLoader>> loadersByName_;
  std::deque<std::shared_ptr<ResourceDownLoader>> waiting_;
  std::vector<std::shared_ptr<ResourceDownLoader>> running_;
  int maxRunning_ = 2;
  std::vector<std::shared_ptr<ResourceDownLoader>> releasing_;
  std::vector<Retry> retries_;
  bool isPaused_ = false;
};

}  // namespace velmora
