// Every class of the schema against the stock library, which knows nothing of our classes.
#include <google/protobuf/descriptor.pb.h>
#include <gtest/gtest.h>

#include "protocol/catalogue.h"
#include "protocol/msg_parser.h"
#include "protocol/reflection.h"
#include "protocol/stock.h"

namespace velmora::msg {
namespace {

using google::protobuf::Descriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using MsgUtils::MessageType;

int IdOf(const Descriptor& type) {
  const auto& options = type.options().unknown_fields();
  return options.empty() ? 0 : static_cast<int>(options.field(0).varint());
}

Value ValueOf(const Message& message, const FieldDescriptor* field) {
  const auto& access = *message.GetReflection();
  switch (field->cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT32:
      return access.GetInt32(message, field);
    case FieldDescriptor::CPPTYPE_INT64:
      return access.GetInt64(message, field);
    case FieldDescriptor::CPPTYPE_BOOL:
      return access.GetBool(message, field);
    case FieldDescriptor::CPPTYPE_FLOAT:
      return access.GetFloat(message, field);
    case FieldDescriptor::CPPTYPE_DOUBLE:
      return access.GetDouble(message, field);
    default:
      if (field->is_required() && !access.HasField(message, field)) return Value();
      return access.GetString(message, field);
  }
}

/// What our object says of each single field, asked by its name.
void ExpectSameValues(const MsgUtils::msg_base& ours, const Message& theirs) {
  for (int i = 0; i < theirs.GetDescriptor()->field_count(); ++i) {
    const FieldDescriptor* field = theirs.GetDescriptor()->field(i);
    if (field->is_repeated() || field->message_type() || field->enum_type()) continue;
    if (field->type() == FieldDescriptor::TYPE_BYTES) continue;
    const MsgUtils::Field* row = FindField(ours._type(), field->name());
    ASSERT_TRUE(row) << field->full_name();
    EXPECT_EQ(Get(ours, *row), ValueOf(theirs, field)) << field->full_name();
  }
}

TEST(WitnessTest, EveryClassReadsAndWritesWhatTheStockLibraryWrites) {
  Stock stock;
  std::mt19937 random(20240229);
  EXPECT_EQ(typesByName.size(), stock.ClassCount());
  for (const MessageType* type : typesByName) {
    const Descriptor* stockType = stock.Pool().FindMessageTypeByName("msg." + std::string(type->name));
    ASSERT_TRUE(stockType) << type->name;
    EXPECT_EQ(type->id, IdOf(*stockType));
    EXPECT_EQ(type->id ? TypeOf(type->id) : type, type);
    for (int round = 0; round < 8; ++round) {
      const auto theirs = stock.Make(*stockType);
      stock.Fill(*theirs, random);
      const std::string body = theirs->SerializePartialAsString();
      const auto ours = type->make();
      Decode(AsBytes(body), *ours);
      EXPECT_EQ(AsText(Encode(*ours)), body) << type->name;
      ExpectSameValues(*ours, *theirs);
      if (HasFailure()) return;
    }
  }
}

TEST(WitnessTest, TheParserKnowsTheServersMessages) {
  int32_t last = 0;
  for (const MessageEntry& message : messagesById) {
    EXPECT_GT(message.id, last);
    last = message.id;
    const auto parsed = MsgParser::Parse(message.id, {});
    const bool fromServer = message.type->name.starts_with("SC");
    EXPECT_EQ(parsed->_type().name, fromServer ? message.type->name : "MsgbaseReader");
    EXPECT_EQ(parsed->_msgid(), fromServer ? message.id : 0);
    EXPECT_EQ(message.type->make()->_msgid(), message.id);
  }
}

}  // namespace
}  // namespace velmora::msg
