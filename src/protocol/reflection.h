#pragma once

#include <string_view>

#include "base/value.h"
#include "protocol/message_type.h"

// The fields of a message by name, for code that doesn't know its class. The classes themselves stand in catalogue.h.
namespace velmora::MsgUtils {

/// None when the class declares no field of that name.
const Field* FindField(const MessageType& type, std::string_view name);

/// A value is what `Value::From` makes of the member, but an enumeration is its number, and a record is only seen.
/// Throws `BadValue` for a list of records, `Set` also for a record and for a value of another kind than the field's.
Value Get(const msg_base& message, const Field& field);
void Set(msg_base& message, const Field& field, const Value& value);

}  // namespace velmora::MsgUtils
