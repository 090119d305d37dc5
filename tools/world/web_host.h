#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "host/threads.h"
#include "host/web/exchange.h"
#include "world/listener.h"

namespace velmora {

/// How an answer goes wrong.
struct Fault {
  int status = 200;       // with 300 to 399 the body is the address to go on to
  int64_t cutAfter = -1;  // the connection is closed after so many bytes of the body
  bool chunked = false, noLength = false;
  bool silent = false;  // no answer at all
  int delay = 0;        // milliseconds before the answer
  int bytesPerSecond = 0;
};

/// An HTTP server on the loopback with a port of its own, for tests and the sample run. Serves the files of `folder`
/// and whatever it is told to answer. Any thread may call it.
class WebHost {
 public:
  explicit WebHost(std::string folder = {});
  ~WebHost();

  /// "http://127.0.0.1:" and the port.
  std::string Url() const;
  /// Answers `path` (without its query) by what `body` makes of the request, on a thread of the server.
  void Answer(std::string path, std::function<std::string(const host::HttpCall& request)> body);
  /// From here on the answers for `path` go wrong in this way; a `Fault{}` mends it.
  void Break(std::string path, Fault fault);
  /// All that came so far; `url` is the path with its query.
  std::vector<host::HttpCall> Requests() const;

 private:
  std::pair<std::string, Fault> Respond(const host::HttpCall& call);

  const std::string folder_;
  mutable std::mutex mutex_;
  std::map<std::string, std::function<std::string(const host::HttpCall&)>> answers_;
  std::map<std::string, Fault> faults_;
  std::vector<host::HttpCall> requests_;

  Listener listener_;
  host::Workers connections_{64};
  std::jthread accepting_;  // ends first
};

}  // namespace velmora
