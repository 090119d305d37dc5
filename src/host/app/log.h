#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "base/delegate.h"
#include "base/text/format.h"

// Which log? The client's code writes through `D` (core/debug_log.h), which can be switched off; engine and host
// through `LogError`, `LogWarning` and `LogInfo`. The named logs of the engine layer come from `Logger::GetFile`
// (engine/root/engine_log.h). The connection's threads take `NetLog` (net/net_log.h), which keeps their order.
namespace velmora::host {

enum class LogKind { Error = 0, Assert = 1, Warning = 2, Info = 3, Exception = 4 };

/// The one log of the program: prints its lines and raises `Written`.
struct LogBook {
  /// From any thread. Lines of the main thread are raised at once, others in the arrivals of the next frame. What a
  /// subscriber of `Written` writes or throws is only printed.
  void Write(LogKind kind, std::string text, std::string stack = {});

  /// Off: nothing is printed, nothing is raised.
  void On(bool on);

  /// Main thread only.
  Delegate<void(const std::string& text, const std::string& stack, LogKind kind)> Written;
};
LogBook& Log();

/// One line: a pattern with its arguments ("{0} of {1}"), or a text as it stands. A bad pattern is written unfilled.
template <class... A>
void LogLine(LogKind kind, std::string_view format, const A&... a) {
  std::string text(format);
  if constexpr (sizeof...(A) > 0) {
    try {
      text = Format(format, a...);
    } catch (const BadFormat&) {
    }
  }
  Log().Write(kind, std::move(text));
}
template <class... A>
void LogError(std::string_view format, const A&... a) {
  LogLine(LogKind::Error, format, a...);
}
template <class... A>
void LogWarning(std::string_view format, const A&... a) {
  LogLine(LogKind::Warning, format, a...);
}
template <class... A>
void LogInfo(std::string_view format, const A&... a) {
  LogLine(LogKind::Info, format, a...);
}

/// For lines that others can cause as often as they like, a server for one: lets 100 through in a minute. One thread at
/// a time.
class LogQuota {
 public:
  /// Whether the next line may be written. The log also hears when it is the last one.
  bool Take();

 private:
  int left_ = 0;
  double renewal_ = 0;  // when, in seconds
};

/// For the App, at its end: raises what other threads have written and nobody has heard yet.
void RaiseWaitingLines();

/// The running functions, the innermost first, one a line: their names, where they have one, and their places in the
/// program, for which `addr2line -e program 0x...` tells file and line. Empty when they cannot be had.
std::string StackText();

/// Inside a `catch`: writes what was caught to the log as an `Exception`.
void LogCaught() noexcept;

/// Runs one call into the client's code. What it throws goes to the log and no further:
///
///   Safely(onUpdateItem, item, index);
///   Safely([&] { component->Start(); });
template <class F, class... A>
void Safely(F&& call, A&&... arguments) noexcept {
  try {
    call(std::forward<A>(arguments)...);
  } catch (...) {
    LogCaught();
  }
}

}  // namespace velmora::host
