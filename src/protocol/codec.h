#pragma once

#include "protocol/message_type.h"

// Single fields by tag, for messages without a class. `member` is of the C++ type that `field` asks for.
namespace velmora::MsgUtils {

/// Reads every field of `body` that has this tag and the wire type of `field`; passes over all others.
void ReadField(std::span<const uint8_t> body, int32_t tag, const Field& field, void* member);
/// Appends the field to `out`.
void WriteField(int32_t tag, const Field& field, const void* member, Bytes& out);

}  // namespace velmora::MsgUtils
