#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <stop_token>
#include <string>
#include <thread>

#include "base/ordered.h"
#include "host/threads.h"

namespace velmora {

/// Scrambles packaged data in place, and back again: each byte by the key and by its position in the file.
void Scramble(std::span<uint8_t> data, uint8_t key, uint64_t position = 0);

/// Copies packaged bundles on a thread of its own; a copy appears only when it is complete. It ends with its owner,
/// between two files.
class FileCopyHelper {
 public:
  static constexpr size_t READ_BUFFER_SIZE = 10240;
  using Started = std::function<void()>;
  /// Runs on the thread of the copy: whether all was copied, or the error.
  using Finished = std::function<void(bool finished, const std::string& info)>;

  /// `sourceFilePathList` leads from each source to its copy; ".bundle" is appended to a path that lacks it. Copies are
  /// unscrambled when `needDecrypt` is set and the key is not 0, and then replace what is there. Calls `onStarted` at
  /// once.
  static std::unique_ptr<FileCopyHelper> Start(OrderedMap<std::string, std::string> sourceFilePathList,
                                               bool needDecrypt, uint8_t decryptKey = 0, const Started& onStarted = {},
                                               Finished onFinished = {});

  /// Of the copy that runs: ends it after the file at hand; a single file takes no notice.
  static bool IsStop() { return isStop_.Get(); }
  static void IsStop(bool stop) { isStop_.Set(stop); }
  /// The part of the files that is done, 0 to 1.
  static float Progress() { return progress_.Get(); }

 private:
  void CopyFileThreadFunc(const std::stop_token& stop);
  void CopyOne(std::string source, std::string target) const;

  static inline host::Guarded<bool> isStop_;
  static inline host::Guarded<float> progress_;

  OrderedMap<std::string, std::string> files_;
  bool needDecrypt_ = false;
  uint8_t decryptKey_ = 0;
  Finished onFinished_;
  std::jthread thread_;
};

}  // namespace velmora
