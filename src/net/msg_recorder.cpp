#include "net/msg_recorder.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "core/debug_log.h"
#include "host/app/time.h"

namespace velmora {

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
  constexpr int few = 10;
  std::vector<std::pair<int, int>> busiest(MsgCntDic.begin(), MsgCntDic.end());
  std::ranges::stable_sort(busiest, std::ranges::greater(), &std::pair<int, int>::second);
  std::string text = "MsgLog\nthis cnt:" + std::to_string(msgCnt) + "\n";
  for (const auto& [id, count] : busiest) {
    if (count > few) text += std::to_string(id) + "_" + std::to_string(count) + "\n";
  }
  MsgCntDic.Clear();
  msgCnt = 0;
  D::error(text);
}

}  // namespace velmora
