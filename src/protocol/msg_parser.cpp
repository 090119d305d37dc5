#include "protocol/msg_parser.h"

#include "protocol/catalogue.h"
#include "protocol/untyped_message.h"

namespace velmora::msg {

std::unique_ptr<MsgUtils::msg_base> MsgParser::Parse(int32_t msgid, std::span<const uint8_t> ms) {
  const MsgUtils::MessageType* type = TypeOf(msgid);
  const bool fromServer = type && type->name.starts_with("SC");
  std::unique_ptr<MsgUtils::msg_base> message = fromServer ? type->make() : std::make_unique<MsgUtils::MsgbaseReader>();
  try {
    Decode(ms, *message);
  } catch (const MsgUtils::BadMessage& error) {
    throw MsgUtils::BadMessage((type ? std::string(type->name) : std::to_string(msgid)) + ": " + error.what());
  }
  return message;
}

}  // namespace velmora::msg
