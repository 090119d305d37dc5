#include "scripts/script_messages.h"

#include <span>

#include "base/describe.h"
#include "protocol/msg_parser.h"

namespace velmora::Game::Message {

Value MsgParser::Parse(int id, Value stream) {
  return Value(std::shared_ptr<MsgUtils::msg_base>(msg::MsgParser::Parse(id, stream.To<std::span<const uint8_t>>())));
}

void MsgParser::Describe() {
  velmora::Describe<MsgParser>("Game.Message.MsgParser").Script().Static("Parse", &MsgParser::Parse);
}

}  // namespace velmora::Game::Message
