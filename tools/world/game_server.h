#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "base/bytes.h"
#include "protocol/msg_base.h"

namespace velmora {

/// A game server for one player, on 127.0.0.1 and a free port. Frames and cipher are code of its own: what the client
/// gets wrong shows here. All operations may be called from any thread; handlers run on the server's.
class GameServer {
 public:
  using Handler = std::function<void(std::span<const uint8_t> body)>;

  GameServer();
  ~GameServer();
  int Port() const { return port_; }

  /// What to do with a message; pings are answered by themselves.
  void On(int id, Handler handler);
  void Send(const MsgUtils::msg_base& message);
  void Send(int id, Bytes body);
  /// As they are, without a frame around them.
  void SendBytes(Bytes bytes);

  /// Ends the connection; `reset`: without a goodbye.
  void Drop(bool reset = false);
  /// New connections get no key, or are closed at once.
  void HoldKey(bool hold) {
    With([=, this] { holdKey_ = hold; });
  }
  void TurnAway(bool away) {
    With([=, this] { turnAway_ = away; });
  }
  /// Reads nothing more.
  void Stall(bool stall) {
    With([=, this] { stall_ = stall; });
  }

  int Connections() const;
  /// The ids of the messages that came, in order, since the last call.
  std::vector<int> TakeReceived();
  /// The last body of that id; empty when none came.
  Bytes LastBody(int id) const;

 private:
  class Cipher;

  template <class F>
  void With(F change) {
    std::lock_guard lock(mutex_);
    change();
  }
  void Serve(std::stop_token stop);
  void Accept();
  void Read();
  void Write();
  void Close(bool reset);

  int listener_, port_, client_ = -1;  // the client is the thread's own
  std::unique_ptr<Cipher> cipher_;
  Bytes in_;

  mutable std::mutex mutex_;
  std::map<int, Handler> handlers_;
  std::vector<std::pair<int, Bytes>> received_;
  size_t taken_ = 0;
  Bytes out_;
  int connections_ = 0;
  bool holdKey_ = false, turnAway_ = false, stall_ = false, drop_ = false, reset_ = false;
  std::jthread thread_;  // last: it uses all of the above
};

}  // namespace velmora
