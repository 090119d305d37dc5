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

/// For lines that a server can cause as often as it likes: lets 100 through in a minute. One thread at a time.
class LogQuota {
 public:
  /// Whether the next line may be written. The log also hears when it is the last one.
  bool Take();

 private:
  int left_ = 0;
  double renewal_ = 0;  // when, in seconds
};

}  // namespace velmora::MsgUtils
