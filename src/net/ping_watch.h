#pragma once

#include <cstdint>

namespace velmora::MsgUtils {

/// Asks the server every 5 s whether it is still there, and measures how long its answers take. Counts real time, which
/// no correction of the device's clock disturbs.
class PingWatch {
 public:
  static constexpr int CS_PING_INTERVAL = 5'000;  // ms
  static constexpr int SC_PING_TIMEOUT = 60'000;

  /// `lastResponse`: what `PingResponeTime` tells until there is an answer.
  explicit PingWatch(float lastResponse = 0) : pingResponeTime(lastResponse) {}

  bool CanPing() const { return canPing; }
  /// Switched on, it begins anew: the first ping is due at once.
  void CanPing(bool value);

  enum class Due { Nothing, Ping, TooLate };
  /// What is to be done now. `Ping` is said once for each ping, `TooLate` when no answer has come for a minute. While
  /// we are `deaf`, having no time to read what the server sends, its silence doesn't count.
  Due Next(bool deaf = false);
  void Answered();

  /// Milliseconds from a ping to its answer; grows while answers are missing.
  float PingResponeTime() const { return pingResponeTime; }

 private:
  void Measure(int64_t now);

  bool canPing = false;
  int64_t csPingTime = 0, scPingTime = 0;    // ms: the last ping, the last answer
  int64_t silentSince = 0;                   // ms
  int64_t csPingIndex = 0, scPingIndex = 0;  // how many there were
  float pingResponeTime;
};

}  // namespace velmora::MsgUtils
