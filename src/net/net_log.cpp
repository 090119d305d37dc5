/*
 * Queues log lines stamped at the time of writing, so a later flush does not change their times.
 */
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
  // Lines added during the flush wait for the next one, so it always ends.
  for (int waiting = netLogCache.Count(); waiting > 0 && netLogCache.Dequeue(line); --waiting) {
    host::LogError(line);
  }
}

}  // namespace velmora::MsgUtils
