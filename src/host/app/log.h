#pragma once

#include <string>

#include "base/delegate.h"

namespace velmora::host {

enum class LogKind { Error = 0, Assert = 1, Warning = 2, Info = 3, Exception = 4 };

/// The one log of the program: prints its lines and raises `Written`.
struct LogBook {
  /// From any thread. Lines of the main thread are raised at once, others in the arrivals of the next frame. What a
  /// subscriber of `Written` writes or throws is only printed.
  void Write(LogKind kind, std::string text, std::string stack = {});

  /// Off: nothing is printed, nothing is raised.
  bool On() const;
  void On(bool on);

  /// Main thread only.
  Delegate<void(const std::string& text, const std::string& stack, LogKind kind)> Written;
};
LogBook& Log();

/// For the App, at its end: raises what other threads have written and nobody has heard yet.
void RaiseWaitingLines();

/// The running functions, the innermost first, one a line: their names, where they have one, and their places in the
/// program, for which `addr2line -e program 0x...` tells file and line. Empty when they cannot be had.
std::string StackText();

/// Inside a `catch`: writes what was caught to the log as an `Exception`.
void LogCaught() noexcept;

/// Runs one call into the client's code. What it throws goes to the log and no further.
template <class F>
void Safely(F&& call) noexcept {
  try {
    call();
  } catch (...) {
    LogCaught();
  }
}

}  // namespace velmora::host
