#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <thread>
#include <utility>

#include "core/thread_safe_queue.h"
#include "host/net/tcp_socket.h"
#include "host/threads.h"
#include "net/frame_codec.h"
#include "net/msg_handler.h"
#include "net/ping_watch.h"

namespace velmora::MsgUtils {

class ConnectAttempt;

/// The client's one connection to the game server. A thread of its own moves the bytes, decodes what arrives and pings;
/// the received messages wait in queues until `DealMessage` calls their handlers. Everything public is for the main
/// thread, and all callbacks come from `Update`.
class TcpClient {
 public:
  TcpClient();
  TcpClient(const TcpClient&) = delete;
  /// Waits for the thread and closes.
  ~TcpClient();

  void SetConnectFailedCallback(Delegate<void()> callback) { _OnConnectFailedCallback = std::move(callback); }
  void SetConnectSucceedCallback(Delegate<void()> callback) { _OnConnectSucceedCallback = std::move(callback); }
  /// The connection broke; it is being closed.
  void SetConnectExceptionCallback(Delegate<void()> callback) { _OnConnectExceptionCallback = std::move(callback); }

  /// True when an attempt is on its way; one that cannot even begin answers false and fails in the next `Update`. While
  /// a connection is held, or another attempt lasts, it is false and nothing happens.
  bool Connect(const std::string& ip, int port);
  /// Once per frame. Writes the connection's log as well.
  void Update();
  /// At once, or in the `Update` after the thread has stopped. `needCleanRecvMsg` drops the received messages as well.
  void Close(bool needCleanRecvMsg);
  bool IsConnected() const { return _socket && _socket->Connected(); }
  /// A connection is held, broken or not.
  bool IsValid() const { return _socket.has_value(); }

  /// Nobody changes `msg` from here on. It leaves with the thread's next round, once the server's key has come. One
  /// that is too large ends the connection.
  void Send(std::shared_ptr<const msg_base> msg) { _sendMsgs.Enqueue(std::move(msg)); }
  /// Copies the first `length` bytes: a complete frame, its two numbers written by `SetBufferInt`. Goes after all
  /// messages.
  void SendRaw(std::span<const uint8_t> shareBuffer, int length);
  /// Big-endian.
  static void SetBufferInt(std::span<uint8_t> buf, int value, int offset);

  /// Calls the handlers of what has arrived, the urgent script messages always, all others within the time that a frame
  /// can spare.
  void DealMessage();
  /// Drops the waiting messages that were of use in their moment only; answers how many.
  int DiscardUndealMessage();
  int GetUndealMessageNum() const;

  /// Whether the server is asked for signs of life; without any for a minute the connection counts as broken.
  bool CanPing() const { return _pings.Get().CanPing(); }
  void CanPing(bool value);
  /// Milliseconds from a ping to its answer.
  float PingResponeTime() const { return _pings.Get().PingResponeTime(); }

  /// Off while the game idles: all messages are dealt with in one frame.
  static inline bool UseThreshold = true;
  /// The last frame's time was not enough, by more than 4 messages.
  static inline bool IsDealMsgBusy = false;
  static inline bool DebugMode = false;  // for the scripts
  /// How long the thread pauses after each round, in ms.
  static inline std::atomic<int> LoopSleepMS = 100;

 private:
  // A received message with its id: a message without a class doesn't know it.
  using NativeMsg = std::pair<int, std::unique_ptr<msg_base>>;
  using ScriptMsg = std::pair<int, Value>;

  void CheckConnectResult();
  void StartSocketIOThread();
  void RealClose(bool needCleanRecvMsg);
  /// Nothing of one connection reaches the next, but for the received messages.
  void Clear();

  // The thread.
  void OnSocketIOLoop(const std::stop_token& stop);
  void OnSocketRead(const std::stop_token& stop);
  void OnFrame(int id, std::span<const uint8_t> body);
  void OnPing();
  void OnSocketWrite();
  bool WriteOut();
  bool TakeNext();
  int OnlineTime() const;

  /// Calls `deal` for the messages that wait now, until `share` ms are used up; answers what is left of them.
  template <class T, class F>
  static double DealWithin(double share, Utils::ThreadSafeQueue<T>& queue, F deal);

  std::shared_ptr<ConnectAttempt> _attempt;
  std::optional<host::TcpSocket> _socket;  // changes only while the thread doesn't run
  std::jthread _thread;
  std::atomic<bool> _isThreadRunning = false;
  std::atomic<bool> _isConnectException = false;
  bool _isDelayClosing = false, _delayNeedCleanRecvMsg = false;
  host::Guarded<PingWatch> _pings;
  const double _started;  // seconds; for the server

  // The thread's own while it runs.
  static constexpr size_t RECV_BUFFER_SIZE = 262'144;
  FrameCodec _codec;
  Bytes _recvBuffer, _sendBuffer;
  size_t _sent = 0;    // of the send buffer
  int _sendError = 0;  // what it means when the rest cannot be sent
  std::shared_ptr<const msg_base> _sending;

  Delegate<void()> _OnConnectFailedCallback, _OnConnectSucceedCallback, _OnConnectExceptionCallback;
  std::set<int> _highILMsgIDs;

  Utils::ThreadSafeQueue<ScriptMsg> _recvHighILMsgs, _recvILMsgs;
  Utils::ThreadSafeQueue<NativeMsg> _recvMsgs;
  // Messages come back when they are sent: others on the main thread may still refer to them when they end.
  Utils::ThreadSafeQueue<std::shared_ptr<const msg_base>> _sendMsgs, _sentMsgs;
  Utils::ThreadSafeQueue<Bytes> _sendRaws;
};

}  // namespace velmora::MsgUtils
