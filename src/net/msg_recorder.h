#pragma once

#include <cstdint>
#include <string>

#include "base/ordered.h"

namespace velmora {

/// Counts the delivered messages by id, and writes the busiest ones to the log once a minute. Main thread only.
class MsgRecorder {
 public:
  /// The recorder of the running client, and whether it counts.
  static MsgRecorder& Inst();
  static inline bool UseMsgRecorder = true;

  void Push(int msgid);
  /// Once per frame.
  void Update();
  void Flush();

  int64_t avgMsgRec = 0;  // messages of the last whole second

 private:
  OrderedMap<int, int> MsgCntDic;
  int64_t totalCnt = 0, msgCnt = 0;
  int msgPerSecond = 0;
  float timeIvl = 60;  // seconds
  float curTime = 0, avgTime = 0;
};

}  // namespace velmora
