#include "net/msg_recorder.h"

#include <algorithm>
#include <vector>

#include "core/logger.h"
#include "host/app/time.h"

namespace velmora {

MsgRecorder& MsgRecorder::Inst() {
  static MsgRecorder inst;
  return inst;
}

void MsgRecorder::Push(int msgid) {
  ++MsgCntDic[msgid];
  ++totalCnt;
  ++msgCnt;
  ++msgPerSecond;
}

void MsgRecorder::Update() {
  const float now = host::Time().Real();
  if (now - avgTime > 1) {
    avgMsgRec = std::exchange(msgPerSecond, 0);
    avgTime = now;
  }
  if (now - curTime > timeIvl) {
    Flush();
    curTime = now;
  }
}

void MsgRecorder::Flush() {
  std::vector<std::pair<int, int>> busiest(MsgCntDic.begin(), MsgCntDic.end());
  std::stable_sort(busiest.begin(), busiest.end(), [](const auto& a, const auto& b) { return a.second > b.second; });
  std::string text = "MsgLog\nthis cnt:" + std::to_string(msgCnt) + "\n";
  for (const auto& [id, count] : busiest) {
    if (count > 10) text += std::to_string(id) + "_" + std::to_string(count) + "\n";
  }
  D::error(text);
  MsgCntDic.Clear();
  msgCnt = 0;
}

}  // namespace velmora
