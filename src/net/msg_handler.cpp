#include "net/msg_handler.h"

#include "host/script/domain.h"
#include "protocol/msg/login.h"
#include "protocol/msg_parser.h"

namespace velmora::MsgUtils {

void MsgHandler::Reg(int msgid, const MsgAction& func) {
  _dict.Add(msgid, func);
}
void MsgHandler::UnReg(int msgid, const MsgAction& func) {
  _dict.Remove(msgid, func);
}
void MsgHandler::RegIL(int msgid, const ScriptMsgAction& func) {
  ilDict.Add(msgid, func);
}
void MsgHandler::UnRegIL(int msgid, const ScriptMsgAction& func) {
  ilDict.Remove(msgid, func);
}

std::shared_ptr<msg_base> MsgHandler::ParseMessage(int msgid, std::span<const uint8_t> body) {
  constexpr int reconnectResult = 122;
  if (!_dict.Has(msgid)) return nullptr;
  if (msgid != reconnectResult) return msg::MsgParser::Parse(msgid, body);
  // The server answers a reconnect by the length of the body alone.
  auto result = std::make_shared<msg::SCAccountReconnectResult>();
  result->resultCode = body.size() == 2 ? 0 : -1;
  return result;
}

Value MsgHandler::ParseILMesage(int msgid, std::span<const uint8_t> body) {
  if (!ilDict.Has(msgid)) return {};
  const host::Domain* scripts = Scripts;
  if (!scripts) throw std::runtime_error("No scripts are loaded");
  const Value arguments[] = {Value(msgid), Value::Box(body)};
  return scripts->Call("Game.Message.MsgParser", "Parse", arguments);
}

void MsgHandler::Call(int msgid, const std::shared_ptr<msg_base>& msg) {
  _dict.Get(msgid)(msg);
}

void MsgHandler::CallIL(int msgid, const Value& msg) {
  ilDict.Get(msgid)(msg);
}

}  // namespace velmora::MsgUtils
