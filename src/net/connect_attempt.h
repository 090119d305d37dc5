#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <stop_token>
#include <string>

#include "host/net/tcp_socket.h"

namespace velmora::MsgUtils {

/// One try to reach the server; a thread of the pool waits for it. An attempt that is given up ends by itself and
/// disturbs no later one.
class ConnectAttempt : public std::enable_shared_from_this<ConnectAttempt> {
 public:
  enum class State { Connecting, Succeeded, Failed };

  /// Waits for the name service. False when there is nothing to wait for: the attempt has failed.
  bool Begin(const std::string& ip, int port);
  State Result() const { return state_; }
  /// The connection, once it has succeeded.
  host::TcpSocket TakeSocket() { return *std::move(socket_); }
  void GiveUp() { stop_.request_stop(); }

 private:
  void Connect(int port);
  void Fail(const std::string& reason);

  std::optional<host::TcpSocket> socket_;  // the pool's until there is a result
  std::stop_source stop_;
  std::atomic<State> state_ = State::Connecting;
};

}  // namespace velmora::MsgUtils
