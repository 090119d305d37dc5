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
  canPing = value;
  if (!value) return;
  scPingTime = silentSince = Now();
  csPingTime = scPingTime - CS_PING_INTERVAL;
  csPingIndex = scPingIndex = 0;
}

PingWatch::Due PingWatch::Next(bool deaf) {
  if (!canPing) return Due::Nothing;
  const int64_t now = Now();
  if (deaf) silentSince = now;
  if (now - silentSince >= SC_PING_TIMEOUT) return Due::TooLate;
  const bool due = now - csPingTime >= CS_PING_INTERVAL;
  if (due) {
    csPingTime = now;
    ++csPingIndex;
  }
  Measure(now);
  return due ? Due::Ping : Due::Nothing;
}

void PingWatch::Answered() {
  scPingTime = silentSince = Now();
  ++scPingIndex;
}

void PingWatch::Measure(int64_t now) {
  const int64_t open = csPingIndex - scPingIndex;
  if (csPingTime < scPingTime) {
    pingResponeTime = static_cast<float>(scPingTime - csPingTime + CS_PING_INTERVAL * std::max<int64_t>(open, 0));
  } else if (open >= 2) {
    pingResponeTime = static_cast<float>(now - csPingTime + CS_PING_INTERVAL * (open - 1));
  }
}

}  // namespace velmora::MsgUtils
