#pragma once

#include <condition_variable>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "base/bytes.h"
#include "protocol/msg_base.h"
#include "world/listener.h"

namespace velmora {

/// A game server on the loopback with a port of its own, for one player: for tests and the sample run. It shakes hands,
/// answers pings and leads the player through login, character list and initial data onto a stage, where he may walk
/// about; after a broken connection it takes him back. Frames and cipher are its own code, so that it notices what the
/// client gets wrong. Any thread may call it; answers run on the server's thread.
class GameServer {
 public:
  using Answer = std::function<void(std::span<const uint8_t> body)>;

  GameServer();
  ~GameServer();
  int Port() const { return listener_.Port(); }

  /// Greets and answers by itself, also where `Greet` and `On` have changed that.
  void Play();

  /// What it does from here on when a message of that class comes, in place of what it does by itself.
  void On(int id, Answer answer);
  template <class M>
  void On(std::function<void(const M& message)> answer) {
    On(M()._msgid(),
       [answer = std::move(answer)](std::span<const uint8_t> body) { answer(MsgUtils::Decode<M>(body)); });
  }

  /// All of these wait until the client has room for it, and are lost when there is no client.
  void Send(const MsgUtils::msg_base& message);
  void Send(int id, std::span<const uint8_t> body);
  void SendBytes(std::span<const uint8_t> bytes);  // as they are, without a frame around them
  /// Ends the player's game: the client hears why.
  void Kick(const std::string& reason);

  /// What every new connection gets first; by default the key and a handshake.
  void Greet(Bytes first);
  static Bytes KeyFrame();
  /// Hangs up on everybody who comes, until it is told otherwise.
  void Maintain(bool on);
  /// Reads nothing from here on, until it is told otherwise or the connection ends.
  void Stall(bool stall);
  /// Ends the connection after what was sent.
  void HangUp();
  /// Breaks it off.
  void Reset();

  int Connections() const;
  /// The ids of all messages that came so far.
  std::vector<int> Received() const;
  /// The last message of that class; none when none came.
  template <class M>
  std::optional<M> Last() const {
    const std::optional<Bytes> body = LastBody(M()._msgid());
    return body ? std::optional<M>(MsgUtils::Decode<M>(*body)) : std::nullopt;
  }

 private:
  static Bytes Greeting();
  void Serve(int client, const std::stop_token& stop);
  void Listen(int client, const std::stop_token& stop);
  void Write(std::span<const uint8_t> bytes);  // under the lock
  std::optional<Bytes> LastBody(int id) const;

  mutable std::mutex mutex_;
  std::condition_variable_any changed_;
  std::map<int, Answer> answers_;
  std::vector<std::pair<int, Bytes>> received_;
  Bytes greeting_;
  bool stalls_ = false, isMaintained_ = false;
  int client_ = -1, connections_ = 0;

  Listener listener_;
  std::jthread serving_;  // ends first
};

}  // namespace velmora
