/*
 * Counts messages over two spans, about a second for the rate and a minute for the log, both
 * checked once per frame.
 */
#include "net/msg_recorder.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "core/debug_log.h"
#include "host/app/time.h"

namespace velmora {

void MsgRecorder::Push(int msgid) {
  ++countsById_[msgid];
  ++totalCnt;
  ++count_;
  ++countOfSecond_;
}

void MsgRecorder::Update() {
  const float now = host::Time().Real();
  if (now - secondBegan_ > 1) {
    // The span ends at the first frame past one second, so it is slightly longer than that.
    avgMsgRec = std::exchange(countOfSecond_, 0);
    secondBegan_ = now;
  }
  if (now - minuteBegan_ > interval_) {
    Flush();
    minuteBegan_ = now;
  }
}

void MsgRecorder::Flush() {
  constexpr int few = 10;
  std::vector<std::pair<int, int>> busiest(countsById_.begin(), countsById_.end());
  std::ranges::stable_sort(busiest, std::ranges::greater(), &std::pair<int, int>::second);
  std::string text = "MsgLog\nthis cnt:" + std::to_string(count_) + "\n";
  for (const auto& [id, count] : busiest) {
    // A count of 10 is left out and 11 is listed; `this cnt` includes both.
    if (count > few) text += std::to_string(id) + "_" + std::to_string(count) + "\n";
  }
  countsById_.Clear();
  count_ = 0;
  D::error(text);
}

}  // namespace velmora
