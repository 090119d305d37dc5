#pragma once

#include <string>

namespace velmora::MsgUtils {

/// The log of the connection's thread: lines wait, in their order, until the main thread writes them to the engine's
/// log.
struct NetLog {
  /// From any thread. Adds the local time.
  static void Write(const std::string& text);
  /// Main thread only.
  static void Flush();
};

}  // namespace velmora::MsgUtils
