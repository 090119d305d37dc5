#include "engine/update/http_download.h"

#include <algorithm>
#include <atomic>
#include <stop_token>
#include <utility>

#include "base/clock.h"
#include "base/text/format.h"
#include "host/app/log.h"
#include "host/web/fetch_file.h"

namespace velmora {

namespace {

int WholeSeconds(int milliseconds) {
  return std::max((milliseconds + 999) / 1000, 1);
}

/// "NotFound" for 404.
std::string StatusName(int status) {
  std::string name(host::StatusText(status));
  std::erase_if(name, [](char c) { return c == ' ' || c == '-'; });
  return name.empty() ? std::to_string(status) : name;
}

}  // namespace

/// What the owner and the worker share; it lives as long as either needs it.
struct HttpDownload::Transfer {
  host::FileCall file;
  bool keep = false;
  std::atomic<double> limitSpeed = 0, startTime = 0;

  std::atomic<int64_t> totalSize = 0, downloadSize = 0;
  std::stop_source stop;
  std::atomic<bool> isDone = false;  // published last
  Result result;                     // the worker's until then

  void Run();
  Result Fetch();
  void Throttle(size_t bytes);
  double Speed() const;
};

void HttpDownload::Transfer::Run() {
  startTime = Clock::Main().Seconds();
  result = Fetch();
  isDone = true;
}

HttpDownload::Result HttpDownload::Transfer::Fetch() {
  Bytes kept;
  const host::FileAnswer answer = host::FetchFile(
      file, [this](const host::HttpAnswer& head) { totalSize = head.length; },
      [&](std::span<const uint8_t> piece) {
        if (keep) kept.insert(kept.end(), piece.begin(), piece.end());
        downloadSize += static_cast<int64_t>(piece.size());
        Throttle(piece.size());
      },
      stop.get_token());

  using host::FileEnd;
  switch (answer.end) {
    case FileEnd::Here:
      return {false, 0, "", std::move(kept)};
    case FileEnd::NoAnswer:
      return {true, -2, "Http Response Exception:" + answer.why};
    case FileEnd::Refused:
      host::LogError("下载失败！！ == {0} == {1}", StatusName(answer.status), file.path);
      return {true, answer.status, StatusName(answer.status)};
    case FileEnd::WrongSize:
      return {true, -3,
              Format("Http ReadData Exception:{0} bytes came instead of {1}", downloadSize.load(), file.size)};
    case FileEnd::BrokenOff:
    case FileEnd::Damaged:
      return {true, -3, "Http ReadData Exception:" + answer.why};
    case FileEnd::NoPlace:
      break;
  }
  return {true, -4, Format("Move Temp File Failed: from {0} to {1}", file.path + "_tmpfile", file.path)};
}

/// Waits for as long as a piece should have taken when it all goes too fast.
void HttpDownload::Transfer::Throttle(size_t bytes) {
  const double limit = limitSpeed;
  if (limit > 0 && Speed() > limit) {
    host::Sleep(static_cast<int>(static_cast<double>(bytes) * 0.9765625 / limit), stop.get_token());
  }
}

double HttpDownload::Transfer::Speed() const {
  const double seconds = Clock::Main().Seconds() - startTime;
  return static_cast<double>(downloadSize) / 1024 / (seconds > 0 ? seconds : 1);
}

void HttpDownload::SendWebRequest() {
  if (std::exchange(isStarted_, true)) return;
  transfer_ = std::make_shared<Transfer>();
  transfer_->file = {.call = {.url = url,
                              .userAgent = DefaultUserAgent,
                              .headers = {{"Content-Type", "application/octet-stream"}},
                              .connectSeconds = WholeSeconds(requestTimeOut),
                              .idleSeconds = WholeSeconds(readWriteTimeOut),
                              .oldProtocol = httpVersion != 11},
                     .path = savePath,
                     .size = size,
                     .md5 = md5,
                     .sizeMayDiffer = sizeMayDiffer};
  transfer_->keep = bKeeyBytes;
  transfer_->limitSpeed = speedLimit_;

  const auto run = [transfer = transfer_](const std::stop_token& stop) {
    const std::stop_callback end(stop, [&transfer] { transfer->stop.request_stop(); });
    transfer->Run();
  };
  if (useThreadPool) {
    workers->Do(run);
  } else {
    thread_ = host::Thread("download", run, threadPriority);
  }
}

void HttpDownload::Dispose() {
  if (transfer_) transfer_->stop.request_stop();
  transfer_ = nullptr;
}

const HttpDownload::Result& HttpDownload::Now() const {
  static const Result idle{false, -1, "", {}}, running;
  if (!transfer_) return idle;
  return transfer_->isDone ? transfer_->result : running;
}

bool HttpDownload::IsDone() const {
  return transfer_ && transfer_->isDone;
}
bool HttpDownload::error() const {
  return Now().error;
}
int HttpDownload::errorCode() const {
  return Now().errorCode;
}
std::string HttpDownload::errorMsg() const {
  return Now().errorMsg;
}
const Bytes& HttpDownload::data() const {
  return Now().data;
}

int64_t HttpDownload::totalSize() const {
  return transfer_ ? transfer_->totalSize.load() : 0;
}
int64_t HttpDownload::downloadSize() const {
  return transfer_ ? transfer_->downloadSize.load() : 0;
}
float HttpDownload::Progress() const {
  const int64_t total = totalSize();
  return total > 0 ? static_cast<float>(downloadSize()) / static_cast<float>(total) : 0;
}

double HttpDownload::downSpeed() const {
  return transfer_ && !transfer_->isDone ? transfer_->Speed() : 0;
}

void HttpDownload::SetLimitSpeed(double kilobytesPerSecond) {
  speedLimit_ = kilobytesPerSecond;
  if (transfer_) transfer_->limitSpeed = kilobytesPerSecond;
}

void HttpDownload::SetThreadPoolParams(int work, int /*complete*/) {
  host::Workers::Shared().Limit(std::max(work, 1));
}

}  // namespace velmora
