/*
 * Pins down the protobuf wire format of the message codec, with bodies spelled in hex. The tests
 * go from what Encode writes, through what Decode accepts or refuses with BadMessage, to the
 * untyped writer and reader that work by tag alone, and end with access to fields by name. A key
 * is the tag times 8 plus the wire type: 08 is tag 1 with a number, 12 is tag 2 with a length in
 * front. Filled and FromHex translate between messages and hex.
 */
#include <gtest/gtest.h>

#include <functional>

#include "protocol/catalogue.h"
#include "protocol/msg/commander.h"
#include "protocol/msg/common.h"
#include "protocol/msg/login.h"
#include "protocol/msg/player.h"
#include "protocol/msg/stage.h"
#include "protocol/msg_parser.h"
#include "protocol/reflection.h"
#include "protocol/untyped_message.h"

namespace velmora::msg {
namespace {

using MsgUtils::BadMessage;
using MsgUtils::Decode;
using MsgUtils::Encode;

// Needs an even number of digits without blanks: a single digit at the end would be read as a byte
// of its own.
Bytes FromHex(std::string_view hex) {
  Bytes bytes;
  for (size_t i = 0; i < hex.size(); i += 2) {
    bytes.push_back(static_cast<uint8_t>(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16)));
  }
  return bytes;
}

// The fill functions are mostly generic lambdas from which T can't be deduced, so callers name the
// class. The message starts with its defaults, and the hex shows what filling adds to them.
template <class T>
std::string Filled(const std::function<void(T&)>& fill) {
  T message;
  fill(message);
  return Hex(Encode(message));
}

TEST(CodecTest, WhatIsWrittenFollowsFromTheValueAlone) {
  // Minus one takes ten bytes, as negative numbers are written with all 64 bits. In the record, 0d
  // is tag 1 with four bytes, and 0000c03f is 1.5 with the lowest byte first.
  EXPECT_EQ(Filled<SCStageSetPos>([](auto& m) {
              m.humanId = -1;
              m.pos.emplace_back().x = 1.5f;
            }),
            "08ffffffffffffffffff01"
            "12050d0000c03f");
  EXPECT_EQ(Filled<DQuest>([](auto&) {}), "08001000") << "required numbers are written though they are zero";
  // State, tag 2, remains zero between the two and is still written as 1000; npcId has tag 8,
  // hence the key 40.
  EXPECT_EQ(Filled<DQuest>([](auto& m) { m.id = m.npcId = -1; }), "08ffffffffffffffffff01100040ffffffffffffffffff01");
  EXPECT_EQ(Filled<DUnionMemberInfo>([](auto&) {}), "0800") << "an unset required text is not written";
  EXPECT_EQ(Filled<DMatchParam>([](auto& m) { m.setValue("a"); }), "120161");
  EXPECT_EQ(Filled<DUnionMemberInfo>([](auto& m) { m.memberName = ""; }), "08001200") << "an empty one is";
  EXPECT_EQ(Filled<DButton>([](auto& m) { m.msgData = Bytes(); }), "1a00");
  EXPECT_EQ(Filled<CSStageSwitch>([](auto& m) { m.toPos = DVector2(); }), "2200") << "a record of zeros is a record";
  // An empty text in a list is written too, as 2200, or the second entry would move up to the
  // first place.
  EXPECT_EQ(Filled<SCConfirm>([](auto& m) {
              m.strParams = {"", "a"};
            }),
            "0800220022"
            "0161");
  EXPECT_EQ(Filled<SCCharacterCreateResult>([](auto& m) {
              m.resultReason = "a";
              m.humanId = 1;
            }),
            "080010011a0161")
      << "in the order of the tags, not of the members";
}

TEST(CodecTest, FieldsMayComeInAnyOrderAndMoreThanOnce) {
  // The list at tag 3 gathers 2, 1 and 3 although other fields come between them. The second child
  // record brings only a state, so the id 9 must survive from the first. That first record also
  // holds 2001, a number at the tag where a record belongs.
  const auto quest =
      Decode<DQuest>(FromHex("4007"
                             "18021801"
                             "08051006"
                             "2204080920011803"
                             "4008"
                             "22021008"));
  EXPECT_EQ(quest.id, 5);
  EXPECT_EQ(quest.npcId, 8) << "the last one stays";
  EXPECT_EQ(quest.current_count, (std::vector<int64_t>{2, 1, 3}));
  EXPECT_EQ(quest.child->id, 9) << "a record that comes twice is merged";
  EXPECT_EQ(quest.child->state, 8);
}

TEST(CodecTest, UndeclaredFieldsComeBackAsTheyWere) {
  // The first two lines use tag 100, which the class doesn't have; the other two use declared tags
  // with a wire type that doesn't fit. The number is 1 spread over three bytes, and writing it
  // anew would shorten it.
  const std::string undeclared =
      "a006818000"    // a number with needless bytes
      "a3060801a406"  // a group
      "1a020102"      // a list in one piece, which no peer sends
      "420141";       // a text where a number belongs
  const auto quest = Decode<DQuest>(FromHex(undeclared + "0805"));
  EXPECT_EQ(quest.id, 5);
  EXPECT_TRUE(quest.current_count.empty());
  // Declared fields are written first and the kept bytes after them, though they came the other
  // way round.
  EXPECT_EQ(Hex(Encode(quest)), "08051000" + undeclared);

  DQuest copy = quest;
  *copy.GetExtensionObject(true) = {};
  EXPECT_EQ(Hex(Encode(copy)), "08051000");
  EXPECT_EQ(Hex(Encode(quest)), "08051000" + undeclared) << "a copy has a store of its own";
}

TEST(CodecTest, AnEnumerationTakesOnlyItsMembers) {
  EXPECT_EQ(Decode<SCShovelTreasure>({}).type, ShovelType::rewardType) << "the one default that is not zero";
  EXPECT_EQ(Filled<SCShovelTreasure>([](auto&) {}), "");
  EXPECT_EQ(Decode<SCShovelTreasure>(FromHex("1002")).type, ShovelType::bossType);
  // Zero is refused because this enumeration has no such member, although zero is an ordinary
  // value for numbers.
  EXPECT_THROW(Decode<SCShovelTreasure>(FromHex("1000")), BadMessage);
  EXPECT_THROW(Decode<SCStageObjectInfoChange>(FromHex("100e")), BadMessage) << "14 is a gap";

  SCShovelTreasure message;
  message.type = static_cast<ShovelType>(0);
  // The buffer already holds a byte, which shows that a failed Encode leaves the caller's buffer
  // as it was, with nothing half written.
  Bytes out{1};
  EXPECT_THROW(Encode(message, out), BadMessage);
  EXPECT_EQ(out, Bytes{1});
}

TEST(CodecTest, ABodyThatIsNoneIsRefused) {
  // An undeclared tag alone is accepted, as tested above, so each of these bodies breaks the
  // framing itself.
  for (const char* body : {
           "08",                        // ends behind a key
           "0880",                      // ends in a number
           "08ffffffffffffffffffff01",  // a number longer than 64 bits
           "1a05",                      // a text longer than the body
           "22ffffffffffffffffff01",    // a record with a length beyond all numbers
           "2202086422",                // a second record that isn't there
           "0001",                      // tag 0
           "a306",                      // a group without end
           "a406",                      // an end without a group
           "0f",                        // wire type 7
       }) {
    EXPECT_THROW(Decode<DQuest>(FromHex(body)), BadMessage) << body;
  }
}

TEST(CodecTest, RecordsEndAtAHundredLevels) {
  const auto nested = [](int levels) {
    DQuest quest;
    // Builds from the inside out: each turn wraps the quest so far in a new one, so the result
    // holds as many child records inside each other as there are levels.
    for (; levels > 0; --levels)
      quest = [&] {
        DQuest outer;
        outer.child = std::move(quest);
        return outer;
      }();
    return Encode(quest);
  };
  EXPECT_NO_THROW(Decode<DQuest>(nested(100)));
  EXPECT_THROW(Decode<DQuest>(nested(101)), BadMessage);
}

TEST(CodecTest, ARecordThatDidNotComeIsNotReachedInto) {
  auto message = Decode<CSStageSwitch>({});
  EXPECT_FALSE(message.toPos);
  // Reaching through an unset record throws instead of creating it; it has to be assigned first.
  EXPECT_THROW(message.toPos->x = 1, Missing);
  message.toPos = DVector2();
  CSStageSwitch copy = message;
  copy.toPos->x = 1;
  EXPECT_EQ(message.getToPos()->x, 0) << "copies copy their records";
  copy.toPos = {};
  EXPECT_EQ(Encode(copy), Bytes());
}

TEST(MsgbaseTest, WritesAndReadsFieldsByTag) {
  MsgUtils::MsgbaseWriter inner(0);
  inner.WriteString(1, "a");
  MsgUtils::MsgbaseWriter writer(1211);
  EXPECT_EQ(writer._msgid(), 1211);
  writer.WriteInt(1, -1);
  writer.WriteObjectArray(2, {inner, inner});
  // Adds to what WriteInt already put at tag 1 instead of replacing it. The writer keeps the order
  // of the calls, so these two come after the records.
  writer.WriteIntArray(1, {0, 5});
  writer.WriteFloat(3, 1.5f);
  writer.WriteDouble(3, 2.5);
  writer.WriteBoolArray(4, {true, false});
  const Bytes body = Encode(writer);
  EXPECT_EQ(Hex(body),
            "08ffffffffffffffffff01"
            "12030a0161"
            "12030a0161"
            "0800"
            "0805"
            "1d0000c03f"
            "190000000000000440"
            "20012000");

  const auto any = MsgParser::Parse(1211, body);  // the id of a request
  // The cast to a reference throws if the parser gave another class for this id.
  const auto& reader = dynamic_cast<MsgUtils::MsgbaseReader&>(*any);
  EXPECT_EQ(Encode(reader), body);
  // Of several values with one tag, the single read gives the last and the array read gives them
  // all, in order.
  EXPECT_EQ(reader.ReadInt(1), 5);
  EXPECT_EQ(reader.ReadLongArray(1), (std::vector<int64_t>{-1, 0, 5}));
  EXPECT_EQ(reader.ReadObjectArray(2).size(), 2u);
  // Reading one object from two records merges them, so the list inside has one "a" from each.
  EXPECT_EQ(reader.ReadObject(2)->ReadStringArray(1), (std::vector<std::string>{"a", "a"}));
  EXPECT_EQ(reader.ReadFloat(3), 1.5f) << "the wire type tells two fields with one tag apart";
  EXPECT_EQ(reader.ReadDouble(3), 2.5);
  EXPECT_FALSE(reader.ReadBool(4));
  // A tag that isn't there gives 0 for a number, no value for a text and no object for a record.
  EXPECT_EQ(reader.ReadInt(9), 0);
  EXPECT_EQ(reader.ReadString(9), std::nullopt);
  EXPECT_FALSE(reader.ReadObject(9));
  EXPECT_TRUE(reader.ReadIntArray(9).empty());
  EXPECT_THROW(writer.WriteInt(0, 1), std::out_of_range);
}

TEST(ReflectionTest, SetsFieldsByNameWhenTheKindFits) {
  const auto message = TypeOf("CSGmAddDrop")->make();
  const MsgUtils::MessageType& type = message->_type();
  // FindField returns null for an unknown name, so it may be dereferenced only for names the class
  // has.
  Set(*message, *FindField(type, "producesn"), Value(7));
  EXPECT_EQ(Get(*message, *FindField(type, "producesn")), Value(7));
  EXPECT_THROW(Set(*message, *FindField(type, "radio"), Value("0.5")), BadValue);
  EXPECT_EQ(FindField(type, "nothing"), nullptr);
}

}  // namespace
}  // namespace velmora::msg
