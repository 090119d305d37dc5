/*
 * Decodes a body for native or script handlers, and only for ids found in the matching table. An
 * unknown id gives an empty result, while a failure throws, so the caller can tell the two apart.
 */
#include "net/msg_handler.h"

#include "host/script/domain.h"
#include "protocol/msg/login.h"
#include "protocol/msg/msg_def.h"
#include "protocol/msg_parser.h"

namespace velmora::MsgUtils {

std::unique_ptr<msg_base> MsgHandler::ParseMessage(int msgid, std::span<const uint8_t> body) {
  if (!natives_.Knows(msgid)) return nullptr;
  if (msgid != msg::MsgDef::SCAccountReconnectResult) return msg::MsgParser::Parse(msgid, body);
  // The server tells by the length alone whether the reconnect has succeeded.
  auto result = std::make_unique<msg::SCAccountReconnectResult>();
  // A body of exactly two bytes gives 0; any other length, even none, gives -1.
  result->resultCode = body.size() == 2 ? 0 : -1;
  return result;
}

Value MsgHandler::ParseILMesage(int msgid, std::span<const uint8_t> body) {
  if (!scripts_.Knows(msgid)) return {};
  // Both outlive every connection.
  const host::Domain* scripts = host::Domain::Running();
  if (!scripts) throw BadValue("No scripts are loaded");
  const Value arguments[] = {msgid, Value::Box(body)};
  return scripts->Call("Game.Message.MsgParser", "Parse", arguments);
}

}  // namespace velmora::MsgUtils
