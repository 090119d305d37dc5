#pragma once

#include <cstdint>

#include "base/ordered.h"

namespace velmora {

/// Counts the delivered messages by id; once a minute the busiest ids go to the log. Main thread only.
class MsgRecorder {
 public:
  void Push(int msgid);
  /// Once per frame.
  void Update();
  void Flush();

  int64_t totalCnt = 0;
  int64_t avgMsgRec = 0;  // in the last whole second

 private:
  OrderedMap<int, int> countsById_;  // of this minute
  int64_t count_ = 0;
  int countOfSecond_ = 0;
  float interval_ = 60;  // seconds
  float minuteBegan_ = 0, secondBegan_ = 0;
};

}  // namespace velmora
