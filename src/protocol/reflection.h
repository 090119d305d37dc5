#pragma once

#include <string_view>

#include "base/value.h"
#include "protocol/message_type.h"

// Numbers, flags and texts of a message by name, for code that doesn't know its class. The classes themselves stand in
// catalogue.h.
namespace velmora::MsgUtils {

/// None when the class declares no field of that name.
const Field* FindField(const MessageType& type, std::string_view name);

/// Both throw `BadValue` for a list, a record or an enumeration, `Set` also for a value of another kind than the
/// field's.
Value Get(const msg_base& message, const Field& field);
void Set(msg_base& message, const Field& field, const Value& value);

}  // namespace velmora::MsgUtils
