#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "base/bytes.h"
#include "base/tracked.h"

namespace velmora::host {

class Picture;
class Bundle;
class Workers;
struct HttpCall;

/// A request under way or answered; copies are the same one, and the last one dropped cancels it. A routine can await
/// it. Main thread only: the answer arrives between two frames.
class WebRequest {
 public:
  WebRequest() = default;
  explicit operator bool() const { return state_ != nullptr; }
  /// From now on it has so many seconds: what hasn't come whole by then counts as an error.
  WebRequest Within(float seconds) const;

  bool Done() const;
  /// 0 to 1; 0 while the length is not known.
  float Progress() const;
  int64_t Received() const;

  /// 0 when there was no answer.
  int Status() const;
  /// Empty when all went well.
  const std::string& Error() const;
  // Empty or none until it is done, and after an error.
  std::string Text() const;
  const velmora::Bytes& Bytes() const;
  Ref<host::Picture> Picture() const;
  Ref<host::Bundle> Bundle() const;

  /// Cancels what is under way and drops the answer.
  void Dispose();

 private:
  friend struct WebClient;
  struct State;
  const State& Now() const;

  std::shared_ptr<State> state_;
};

/// Requests to HTTP servers, and to files by "file://" or an absolute path. They start at once and follow redirects.
/// Any status outside 200 to 299 is an error. `workers`: none for the shared ones.
struct WebClient {
  WebRequest Get(std::string address, Workers* workers = nullptr);
  WebRequest Post(std::string address, std::string body, std::vector<std::pair<std::string, std::string>> headers = {});
  /// A form may hold secrets, so it goes nowhere else: a redirect is an error here.
  WebRequest PostForm(std::string address, const std::vector<std::pair<std::string, std::string>>& fields);
  /// Writes the body to the file at `path`, which appears there only when it is complete, the status is 200 and the
  /// body has the size and the MD5 that are given; without either no redirect is followed. Here `Error` tells what went
  /// wrong on the way and a wrong digest; other statuses and sizes are the caller's to judge.
  WebRequest Download(std::string address, std::string path, int64_t size = -1, std::string md5 = {},
                      Workers* workers = nullptr);

 private:
  static WebRequest Post(HttpCall call);
};
WebClient& Web();

}  // namespace velmora::host
