#include "net/net_log.h"

#include "base/clock.h"
#include "core/thread_safe_queue.h"
#include "host/app/log.h"

namespace velmora::MsgUtils {

namespace {

Utils::ThreadSafeQueue<std::string> netLogCache;

}  // namespace

void NetLog::Write(const std::string& text) {
  netLogCache.Enqueue(text + "  " + Clock::Main().Local().Text("yyyy/MM/dd-hh:mm:ss:fff") + "\n");
}

void NetLog::Flush() {
  std::string line;
  for (int waiting = netLogCache.Count(); waiting > 0 && netLogCache.Dequeue(line); --waiting) {
    host::LogError(line);
  }
}

bool LogQuota::Take() {
  if (const double now = Clock::Main().Seconds(); now >= renewal_) {
    left_ = 100;
    renewal_ = now + 60;
  }
  if (left_ == 0) return false;
  if (--left_ == 0) NetLog::Write("Messages go on failing; the log is silent about them for up to a minute");
  return true;
}

}  // namespace velmora::MsgUtils
