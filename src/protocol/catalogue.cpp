#include "protocol/catalogue.h"

#include <algorithm>

namespace velmora::msg {

using MsgUtils::MessageType;

const MessageType* TypeOf(int32_t msgid) {
  const auto found = std::ranges::lower_bound(messagesById, msgid, {}, &MessageEntry::id);
  return found != messagesById.end() && found->id == msgid ? found->type : nullptr;
}

const MessageType* TypeOf(std::string_view name) {
  const auto found = std::ranges::lower_bound(typesByName, name, {}, &MessageType::name);
  return found != typesByName.end() && (*found)->name == name ? *found : nullptr;
}

}  // namespace velmora::msg
