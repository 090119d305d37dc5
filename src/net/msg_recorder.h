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
  OrderedMap<int, int> MsgCntDic;  // of this minute
  int64_t msgCnt = 0;
  int msgPerSecond = 0;
  float timeIvl = 60;              // seconds
  float curTime = 0, avgTime = 0;  // when the minute and the second began
};

}  // namespace velmora
