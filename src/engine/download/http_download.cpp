#include "engine/download/http_download.h"

#include <algorithm>
#include <atomic>
#include <optional>
#include <stop_token>
#include <utility>

#include "base/clock.h"
#include "base/text/format.h"
#include "host/app/log.h"
#include "host/device/files.h"
#include "host/threads.h"
#include "host/web/exchange.h"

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
  host::HttpCall call;
  std::string savePath, md5;
  int64_t size = -1;
  bool keep = false;
  std::atomic<double> limitSpeed = 0;
  double startTime = Clock::Main().Seconds();

  std::atomic<int64_t> totalSize = 0, downloadSize = 0;
  std::stop_source stop;
  std::atomic<bool> isDone = false;  // published last
  Result result;                     // the worker's until then

  void Run();
  Result Fetch();
  void Take(std::span<const uint8_t> piece, host::NewFile& file, Bytes& kept);
  double Speed() const;
};

void HttpDownload::Transfer::Run() {
  result = Fetch();
  isDone = true;
}

HttpDownload::Result HttpDownload::Transfer::Fetch() {
  std::optional<host::NewFile> file;
  Result got;
  bool reading = false;
  const auto failed = [&reading](const std::string& why) {
    return reading ? Result{true, -3, "Http ReadData Exception:" + why}
                   : Result{true, -2, "Http Response Exception:" + why};
  };
  try {
    const host::HttpAnswer answer = host::Exchange(
        call,
        [&](const host::HttpAnswer& head) {
          if (head.status != 200) return false;
          totalSize = head.length;
          file.emplace(savePath, md5);
          return reading = true;
        },
        [&](std::span<const uint8_t> piece) {
          Take(piece, *file, got.data);
          return size < 0 || downloadSize <= size;  // more than was promised is no use either
        },
        stop.get_token());
    if (!answer.error.empty()) return failed(answer.error);
    if (answer.status != 200) {
      const std::string name = StatusName(answer.status);
      host::Log().Write(host::LogKind::Error, "下载失败！！ == " + name + " == " + savePath);
      return {true, answer.status, name};
    }
    if (size >= 0 && downloadSize != size) {
      return failed(Format("{0} bytes came instead of {1}", downloadSize.load(), size));
    }
    if (!file->Fits()) return failed("The content is damaged");
  } catch (const std::exception& failure) {
    return failed(failure.what());
  }

  try {
    file->Finish();
  } catch (const host::FileError&) {
    return {true, -4, Format("Move Temp File Failed: from {0} to {1}", savePath + "_tmpfile", savePath)};
  }
  return {false, 0, "", std::move(got.data)};
}

/// Writes a piece, and waits for as long as it should have taken when it all goes too fast.
void HttpDownload::Transfer::Take(std::span<const uint8_t> piece, host::NewFile& file, Bytes& kept) {
  file.Write(piece);
  if (keep) kept.insert(kept.end(), piece.begin(), piece.end());
  downloadSize += static_cast<int64_t>(piece.size());

  const double limit = limitSpeed;
  if (limit > 0 && Speed() > limit) {
    host::Sleep(static_cast<int>(static_cast<double>(piece.size()) * 0.9765625 / limit), stop.get_token());
  }
}

double HttpDownload::Transfer::Speed() const {
  const double seconds = Clock::Main().Seconds() - startTime;
  return static_cast<double>(downloadSize) / 1024 / (seconds > 0 ? seconds : 1);
}

void HttpDownload::SendWebRequest() {
  if (std::exchange(m_isStart, true)) return;
  transfer_ = std::make_shared<Transfer>();
  transfer_->call = {.url = url,
                     .userAgent = DefaultUserAgent,
                     .headers = {{"Content-Type", "application/octet-stream"}},
                     .connectSeconds = WholeSeconds(requestTimeOut),
                     .idleSeconds = WholeSeconds(readWriteTimeOut),
                     .oldProtocol = httpVersion != 11,
                     .followRedirects = false};
  transfer_->savePath = savePath;
  transfer_->md5 = md5;
  transfer_->size = size;
  transfer_->keep = bKeeyBytes;
  transfer_->limitSpeed = limitSpeed;

  const auto run = [transfer = transfer_](const std::stop_token& stop) {
    const std::stop_callback end(stop, [&transfer] { transfer->stop.request_stop(); });
    transfer->Run();
  };
  if (useThreadPool) {
    host::Workers::Shared().Do(run);
  } else {
    m_downThread = host::Thread("download", run, threadPriority);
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
  limitSpeed = kilobytesPerSecond;
  if (transfer_) transfer_->limitSpeed = kilobytesPerSecond;
}

void HttpDownload::SetThreadPoolParams(int work, int /*complete*/) {
  host::Workers::Shared().Limit(work);
}

}  // namespace velmora
