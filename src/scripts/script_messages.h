#pragma once

#include "base/value.h"
#include "host/script/instance.h"

namespace velmora::Game::Message {

/// Decodes the received messages that scripts listen to. Runs on the socket thread.
class MsgParser : public host::Instance {
 public:
  /// `stream`: the body. None for an id that it doesn't know; throws for a damaged body.
  static Value Parse(int id, Value stream);
  static void Describe();
};

}  // namespace velmora::Game::Message
