#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "protocol/msg_base.h"

namespace velmora::msg {

struct MsgParser {
  /// A new object of the server message with that id, or a `MsgUtils::MsgbaseReader` for every other id, filled with
  /// the body `ms`. Throws `MsgUtils::BadMessage`. Any thread.
  static std::unique_ptr<MsgUtils::msg_base> Parse(int32_t msgid, std::span<const uint8_t> ms);
};

}  // namespace velmora::msg
