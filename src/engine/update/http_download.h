#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <thread>
#include <utility>

#include "base/bytes.h"
#include "engine/update/i_downloader.h"
#include "host/threads.h"

namespace velmora {

/// Fetches one file over HTTP on a worker thread, no faster than it may. The file appears only when it is complete and
/// what was promised. Redirects are followed only when its size or digest is known. Main thread only; nothing here
/// waits.
class HttpDownload final : public IDownLoader {
 public:
  static inline int httpVersion = 11;  // anything else: HTTP/1.0
  static inline const std::string DefaultUserAgent =
      "Mozilla/5.0(Windows NT 6.1;Win64) AppleWebKit/537.36(KHTML,like Gecko) Chrome/58.0.3029.100 Safari/537.36";

  HttpDownload() = default;
  HttpDownload(std::string url, std::string savePath) : url(std::move(url)), savePath(std::move(savePath)) {}
  ~HttpDownload() override { Dispose(); }

  // What holds for the transfer; to be set before it starts.
  std::string url, savePath;
  int64_t size = -1;              // of the file; -1: not known
  bool sizeMayDiffer = false;     // it may have changed since
  std::string md5;                // of the file; empty: not known
  bool bKeeyBytes = false;        // keep the body in `data`, too
  int requestTimeOut = 100000;    // milliseconds for the connection
  int readWriteTimeOut = 100000;  // milliseconds without a byte
  bool useThreadPool = true;      // else a thread of its own
  host::Workers* workers = &host::Workers::Shared();
  int threadPriority = 1;  // of that thread: below normal

  // Known to callers, without effect: pieces are written as they come, and a file appears only when it is complete.
  int buffSize = 4096, writeBufferValue = 262'144;
  bool createTempFile = false, deleteExceptionFile = true, writeAsync = false;

  /// One transfer for each object: a second call does nothing.
  void SendWebRequest() override;
  void Dispose() override;

  float Progress() const override;
  bool IsDone() const override;
  /// True from the start until the file is there.
  bool error() const override;
  /// 0 well, -1 not finished, -2 no answer, -3 the body broke off, could not be written or is wrong, -4 the file could
  /// not take its place; else the status of the server.
  int errorCode() const;
  std::string errorMsg() const override;
  const Bytes& data() const;
  /// Of the answer; negative when the server does not tell.
  int64_t totalSize() const;
  int64_t downloadSize() const;

  /// Kilobytes per second since the start; 0 when nothing runs.
  double downSpeed() const;
  /// 0 and below: none.
  void SetLimitSpeed(double kilobytesPerSecond) override;
  void CheckResult() override {}

  /// How many downloads and other jobs the process runs at once.
  static void SetThreadPoolParams(int work, int complete);
  static std::string ComputeMD5(std::span<const uint8_t> digest) { return Hex(digest); }

 private:
  struct Result {
    bool error = true;
    int errorCode = -1;
    std::string errorMsg = "Unknow error, Not Finish";
    Bytes data;
  };
  struct Transfer;
  const Result& Now() const;

  bool isStarted_ = false;
  double speedLimit_ = 0;
  std::shared_ptr<Transfer> transfer_;  // none before the start and once disposed of
  std::jthread thread_;
};

}  // namespace velmora
