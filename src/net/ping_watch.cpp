#include "net/ping_watch.h"

#include <algorithm>
#include <cmath>

#include "base/clock.h"

namespace velmora::MsgUtils {

namespace {

int64_t Now() {
  return std::llround(Clock::Main().Seconds() * 1000);
}

}  // namespace

void PingWatch::CanPing(bool value) {
  canPing_ = value;
  if (!value) return;
  lastAnswerTime_ = silentSince_ = Now();
  lastPingTime_ = lastAnswerTime_ - CS_PING_INTERVAL;
  pingCount_ = answerCount_ = 0;
}

PingWatch::Due PingWatch::Next(bool deaf) {
  if (!canPing_) return Due::Nothing;
  const int64_t now = Now();
  if (deaf) silentSince_ = now;
  if (now - silentSince_ >= SC_PING_TIMEOUT) return Due::TooLate;
  const bool due = now - lastPingTime_ >= CS_PING_INTERVAL;
  if (due) {
    lastPingTime_ = now;
    ++pingCount_;
  }
  Measure(now);
  return due ? Due::Ping : Due::Nothing;
}

void PingWatch::Answered() {
  lastAnswerTime_ = silentSince_ = Now();
  ++answerCount_;
}

void PingWatch::Measure(int64_t now) {
  const int64_t open = pingCount_ - answerCount_;
  if (lastPingTime_ < lastAnswerTime_) {
    pingResponseTime_ =
        static_cast<float>(lastAnswerTime_ - lastPingTime_ + CS_PING_INTERVAL * std::max<int64_t>(open, 0));
  } else if (open >= 2) {
    pingResponseTime_ = static_cast<float>(now - lastPingTime_ + CS_PING_INTERVAL * (open - 1));
  }
}

}  // namespace velmora::MsgUtils
