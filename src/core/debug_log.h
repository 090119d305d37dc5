#pragma once

#include <atomic>
#include <string>
#include <string_view>

#include "host/app/log.h"

namespace velmora {

/// The client's log. Its texts go to the engine's log; what arrives there at error level is also kept in a day log
/// file. The first four take a pattern with arguments ("{0} of {1}") or, without arguments, a text as it stands; a bad
/// pattern is logged unfilled. They may be called from any thread; the rest is for the main thread.
/// No password, key or token is ever handed to it.
class D {
 public:
  template <class... A>
  static void log(std::string_view format, const A&... args) {
    if (EnableLogInfo) host::LogLine(host::LogKind::Info, format, args...);
  }
  template <class... A>
  static void warn(std::string_view format, const A&... args) {
    if (EnableLogInfo) host::LogLine(host::LogKind::Warning, format, args...);
  }
  template <class... A>
  static void error(std::string_view format, const A&... args) {
    if (EnableLogInfo) host::LogLine(host::LogKind::Error, format, args...);
  }
  /// Logs whatever `EnableLogInfo` says.
  template <class... A>
  static void except(std::string_view format, const A&... args) {
    host::LogError(format, args...);
  }
  // Called in parentheses, `(D::assert)(ready)`: the plain name is a macro.
  static void(assert)(bool condition);
  static void(assert)(bool condition, std::string_view assertString);
  static void(assert)(bool condition, std::string_view assertString, bool pauseOnFail);
  static void stackTrace();

  /// Starts to write the day log, when `EnableLogToFile` is set. Once, at start-up.
  static void InitLogCallback();
  static void logCallback(const std::string& log, const std::string& stackTrace, host::LogKind type);
  /// Queues one line for the day log.
  static void LogToFile(std::string_view prefix, std::string_view content, std::string_view callstack);
  /// Once per frame: writes the queued lines when more than 9 wait or half a second has passed. Throws when the file
  /// cannot be written; half a second later it tries again, and the oldest lines go when too many wait.
  static void CacheLogToFile();
  /// Writes whatever waits; for the program's end.
  static void Flush();

  /// Reports a start-up step to the reporting service, each at most once.
  static void bilog(int step);

  // Accepted and ignored.
  static void crashLog(std::string_view, std::string_view) {}
  static void testinLog(bool, std::string_view, std::string_view) {}

  static inline std::atomic<bool> EnableLogInfo = true;
  static inline bool EnableLogToFile = true;
  // Lower levels for the day log.
  static inline bool ENABLE_ENGINE_LOG = false;
  static inline bool ENABLE_ENGINE_WARNNING = false;
};

}  // namespace velmora
