#include <gtest/gtest.h>

#include "protocol/catalogue.h"
#include "protocol/msg/msg_def.h"
#include "protocol/msg/stage.h"
#include "protocol/msg_parser.h"
#include "protocol/msgbase.h"

namespace velmora::msg {
namespace {

using MsgUtils::Decode;
using MsgUtils::Encode;

TEST(CodecTest, AMessageBecomesItsBodyAndBack) {
  SCStageSetPos message;
  message.humanId = -1;
  message.pos.emplace_back().x = 1.5f;
  const Bytes body{0x08, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF,
                   0xFF, 0x01, 0x12, 0x05, 0x0D, 0x00, 0x00, 0xC0, 0x3F};
  EXPECT_EQ(Encode(message), body);
  const auto back = Decode<SCStageSetPos>(body);
  EXPECT_EQ(back.humanId, -1);
  ASSERT_EQ(back.pos.size(), 1u);
  EXPECT_EQ(back.pos[0].x, 1.5f);
  EXPECT_EQ(back._msgid(), MsgDef::SCStageSetPos);
  EXPECT_EQ(TypeOf(1213)->name, "SCStageSetPos");
}

TEST(CodecTest, AnIdWithoutServerMessageGivesTheFieldsByTag) {
  MsgUtils::MsgbaseWriter inner(0);
  inner.WriteString(1, "a");
  MsgUtils::MsgbaseWriter writer(1201);
  writer.WriteInt(1, -1);
  writer.WriteInt(1, 5);
  writer.WriteObject(2, inner);
  writer.WriteObject(2, inner);
  const auto any = MsgParser::Parse(1211, Encode(writer));
  const auto& reader = dynamic_cast<MsgUtils::MsgbaseReader&>(*any);
  EXPECT_EQ(reader.ReadInt(1), 5);
  EXPECT_EQ(reader.ReadIntArray(1), (std::vector<int32_t>{-1, 5}));
  EXPECT_EQ(reader.ReadObjectArray(2).size(), 2u);
  EXPECT_EQ(reader.ReadObject(2)->ReadStringArray(1), (std::vector<std::string>{"a", "a"}));
}

}  // namespace
}  // namespace velmora::msg
