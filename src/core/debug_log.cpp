#include "core/debug_log.h"

#include <cstdio>
#include <memory>
#include <stdexcept>

#include "base/clock.h"
#include "host/device/files.h"

namespace velmora {

namespace {

constexpr long largestFile = 5'242'880;
constexpr int linesThatWait = 9;
constexpr double secondsBetweenBatches = 0.5;
constexpr size_t mostThatWaits = 1'000'000;  // bytes, while the file cannot be written

struct Close {
  void operator()(std::FILE* file) const { std::fclose(file); }
};

/// The lines that wait, and the file that they go to.
struct DayLog {
  ~DayLog() {
    try {
      Write();
    } catch (const std::exception& error) {
      std::fprintf(stderr, "The last log lines are lost: %s\n", error.what());
    }
  }

  static std::string PathAt(DateTime time, std::string_view pattern) {
    return host::Places().persistent + "/" + time.Text(pattern);
  }

  void Write() {
    if (count == 0) return;
    lastBatch = Clock::Main().Seconds();
    hasFailed = true;
    if (file && std::ftell(file.get()) > largestFile) MoveAside();
    if (!file) Open();
    if (std::fwrite(waiting.data(), 1, waiting.size(), file.get()) != waiting.size() || std::fflush(file.get()) != 0) {
      file.reset();
      throw std::runtime_error("The day log cannot be written: " + path);
    }
    waiting.clear();
    count = 0;
    hasFailed = false;
  }

  void Add(std::string_view line) {
    waiting += line;
    ++count;
    if (!hasFailed || waiting.size() <= mostThatWaits) return;
    waiting.erase(0, waiting.find('\n', waiting.size() - mostThatWaits / 2) + 1);  // the oldest ones
  }

  void Open() {
    path = PathAt(Clock::Main().Local(), "log_yyyy_M_d.log");
    file.reset(std::fopen(path.c_str(), "ab"));
    if (!file) throw std::runtime_error("The day log cannot be opened: " + path);
    std::fseek(file.get(), 0, SEEK_END);
    if (std::ftell(file.get()) == 0) std::fputs("\xEF\xBB\xBF", file.get());
  }

  void MoveAside() {
    const std::string aside = PathAt(Clock::Main().Local(), "log_yyyy_M_d#H-m-s.log");
    // An older log of the same second stays; this one goes on and tries again with a later batch.
    if (host::FileSize(aside) >= 0 || std::rename(path.c_str(), aside.c_str()) != 0) return;
    file.reset();
  }

  std::string waiting;
  int count = 0;
  double lastBatch = 0;
  bool hasFailed = false;
  std::unique_ptr<std::FILE, Close> file;
  std::string path;
};

DayLog& TheDayLog() {
  static DayLog log;
  return log;
}

}  // namespace

void(D::assert)(bool condition) {
  if (EnableLogInfo) (assert)(condition, "", true);
}

void(D::assert)(bool condition, std::string_view assertString) {
  if (EnableLogInfo) (assert)(condition, assertString, false);
}

void(D::assert)(bool condition, std::string_view assertString, bool) {
  if (!condition) host::LogError("assert failed! " + std::string(assertString));
}

void D::stackTrace() {
  if (EnableLogInfo) host::LogError("====StackTrace Info: " + host::StackText());
}

void D::InitLogCallback() {
  TheDayLog().waiting.clear();
  TheDayLog().count = 0;
  if (EnableLogToFile) host::Log().Written += Bind<&D::logCallback>();
}

void D::logCallback(const std::string& log, const std::string& stackTrace, host::LogKind type) {
  if (type == host::LogKind::Warning) {
    if (ENABLE_ENGINE_WARNNING) LogToFile("Warning", log, stackTrace);
  } else if (type == host::LogKind::Info) {
    if (ENABLE_ENGINE_LOG) LogToFile("Log", log, stackTrace);
  } else {
    LogToFile("Error", log, stackTrace);
  }
}

void D::LogToFile(std::string_view prefix, std::string_view content, std::string_view callstack) {
  std::string line = Clock::Main().Local().Text("yyyy/MM/dd-HH:mm:ss:fff");
  line.append(" [").append(prefix).append(" ]").append(content).append("\n").append(callstack).append("\n");
  TheDayLog().Add(line);
}

void D::CacheLogToFile() {
  DayLog& log = TheDayLog();
  const bool isFull = log.count > linesThatWait && !log.hasFailed;
  if (!isFull && Clock::Main().Seconds() - log.lastBatch < secondsBetweenBatches) return;
  log.Write();
}

void D::Flush() {
  TheDayLog().Write();
}

}  // namespace velmora
