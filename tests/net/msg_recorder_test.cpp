#include "net/msg_recorder.h"

#include <gmock/gmock.h>

#include "support/host_test.h"

namespace velmora {
namespace {

class MsgRecorderTest : public HostTest {};

TEST_F(MsgRecorderTest, TheBusiestIdsOfEachMinute) {
  MsgRecorder recorder;
  for (const auto& [id, count] : {std::pair(5, 11), {6, 10}, {9, 20}, {8, 20}}) {
    for (int i = 0; i < count; ++i) recorder.Push(id);
  }
  Step(1, 2);
  recorder.Update();
  EXPECT_EQ(recorder.avgMsgRec, 61);
  Step(1, 58);
  recorder.Update();
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::IsEmpty());
  Step(1, 1);
  recorder.Update();
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::ElementsAre("MsgLog\nthis cnt:61\n9_20\n8_20\n5_11\n"));
  recorder.Flush();
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::ElementsAre("MsgLog\nthis cnt:0\n"));
}

}  // namespace
}  // namespace velmora
