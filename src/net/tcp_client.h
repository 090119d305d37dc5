#pragma once

#include <atomic>
#include <future>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "base/delegate.h"
#include "host/net/tcp_socket.h"
#include "net/inbox.h"

namespace velmora::MsgUtils {

class Connection;

/// The client's one connection to the game server: connects, keeps the received messages until `DealMessage` calls
/// their handlers, and tells when the connection breaks. Main thread only; all callbacks come from `Update`.
class TcpClient {
 public:
  TcpClient();
  TcpClient(const TcpClient&) = delete;
  ~TcpClient();

  void SetConnectFailedCallback(Delegate<void()> callback) { onConnectFailed_ = std::move(callback); }
  void SetConnectSucceedCallback(Delegate<void()> callback) { onConnectSucceeded_ = std::move(callback); }
  /// The connection broke and is closed.
  void SetConnectExceptionCallback(Delegate<void()> callback) { onConnectException_ = std::move(callback); }

  /// True when an attempt is on its way; one that cannot even begin answers false and fails in the next `Update`. While
  /// a connection is held, or another attempt lasts, it is false and nothing happens. Doesn't wait for the name
  /// service: `Update` tells when a name is unknown.
  bool Connect(const std::string& ip, int port);
  /// Once per frame. Writes the connection's log as well. `dealing`: `DealMessage` follows in each frame; then a break
  /// is told only after the messages that came before it.
  void Update(bool dealing = false);
  /// At once, or in the `Update` after the thread has stopped. `needCleanRecvMsg` drops the received messages: none of
  /// them reaches a handler any more.
  void Close(bool needCleanRecvMsg);
  bool IsConnected() const;
  /// A connection is held, broken or not.
  bool IsValid() const { return connection_ != nullptr; }

  /// Nobody changes `msg` from here on. It leaves at once, or as soon as the server's key has come; without a
  /// connection it is lost. One that is too large ends the connection.
  void Send(std::shared_ptr<const msg_base> msg);
  /// Copies the first `length` bytes: a complete frame, its two numbers written by `SetBufferInt`. Goes after all
  /// messages that wait.
  void SendRaw(std::span<const uint8_t> shareBuffer, int length);
  /// Big-endian.
  static void SetBufferInt(std::span<uint8_t> buf, int value, int offset);

  /// Calls the handlers of what has arrived, the urgent script messages always, all others within the time that a frame
  /// can spare.
  void DealMessage();
  /// Drops the waiting messages that were of use in their moment only; answers how many.
  int DiscardUndealMessage() { return inbox_.Discard(); }
  int GetUndealMessageNum() const { return inbox_.Count(); }

  /// Whether the server is asked for signs of life; without any for a minute the connection counts as broken. Off for
  /// each new connection.
  bool CanPing() const;
  void CanPing(bool value);
  /// Milliseconds from a ping to its answer.
  float PingResponeTime() const;

  /// Off while the game idles: all messages are dealt with in one frame.
  static inline bool UseThreshold = true;
  /// More than 4 messages still waited when the last frame's time for them was used up.
  static inline bool IsDealMsgBusy = false;
  static inline bool DebugMode = false;  // for the scripts
  /// How long the connection's thread sleeps at most, in ms; 0: never. It wakes when there is something to do.
  static inline std::atomic<int> LoopSleepMS = 100;

 private:
  using Addresses = std::vector<std::string>;

  void Begin(const Addresses& addresses);
  void CheckConnectResult();
  void CheckConnection(bool dealing);
  void RealClose(bool needCleanRecvMsg);

  bool isConnecting_ = false;               // an attempt is under way, or has just failed: `Update` tells
  std::string host_;                        // where the last attempt leads to: an address or a name ...
  int port_ = 0;                            // ... and a port
  std::future<Addresses> lookup_;           // of the name
  std::optional<host::TcpSocket> attempt_;  // none while connecting, and no lookup: it has failed
  Inbox inbox_;                             // outlives the connections
  std::unique_ptr<Connection> connection_;  // none before the attempt has succeeded
  bool isClosing_ = false;                  // `Close` waits for the connection's thread ...
  bool dropsReceived_ = false;              // ... and drops the received messages then
  float pingResponseTime_ = 0;              // of the last connection
  const double startTime_;                  // seconds

  Delegate<void()> onConnectFailed_, onConnectSucceeded_, onConnectException_;
};

}  // namespace velmora::MsgUtils
