#pragma once

#include <span>
#include <string_view>

#include "protocol/message_type.h"

// All classes of the schema, by id and by name.
namespace velmora::msg {

struct MessageEntry {
  int32_t id;
  const MsgUtils::MessageType* type;
};
extern const std::span<const MessageEntry> messagesById;
extern const std::span<const MsgUtils::MessageType* const> typesByName;  // the records too

/// None when there is none.
const MsgUtils::MessageType* TypeOf(int32_t msgid);
const MsgUtils::MessageType* TypeOf(std::string_view name);

/// Enters the developers' requests, which are named "CSGm...", into the type registry, with their numbers, flags and
/// texts.
void DescribeGmRequests();

}  // namespace velmora::msg
