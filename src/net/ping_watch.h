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
  explicit PingWatch(float lastResponse = 0) : pingResponseTime_(lastResponse) {}

  bool CanPing() const { return canPing_; }
  /// Switched on, it begins anew: the first ping is due at once.
  void CanPing(bool value);

  enum class Due { Nothing, Ping, TooLate };
  /// What is to be done now. `Ping` is said once for each ping, `TooLate` when no answer has come for a minute. While
  /// we are `deaf`, having no time to read what the server sends, its silence doesn't count.
  Due Next(bool deaf = false);
  void Answered();

  /// Milliseconds from a ping to its answer; grows while answers are missing.
  float PingResponeTime() const { return pingResponseTime_; }

 private:
  void Measure(int64_t now);

  bool canPing_ = false;
  int64_t lastPingTime_ = 0, lastAnswerTime_ = 0;  // ms
  int64_t silentSince_ = 0;                        // ms
  int64_t pingCount_ = 0, answerCount_ = 0;        // how many there were
  float pingResponseTime_;
};

}  // namespace velmora::MsgUtils
