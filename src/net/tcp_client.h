#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <thread>
#include <utility>

#include "core/thread_safe_queue.h"
#include "host/net/tcp_socket.h"
#include "host/threads.h"
#include "net/frame_codec.h"
#include "net/msg_handler.h"

namespace velmora::MsgUtils {

/// The client's one connection to the game server. A thread of its own moves the bytes, decodes what arrives and sends
/// the pings; what is decoded waits in queues until `DealMessage` calls the handlers. All public operations are for
/// the main thread.
class TcpClient {
 public:
  TcpClient();
  /// Ends the thread and closes.
  ~TcpClient();
  TcpClient(const TcpClient&) = delete;

  // Called from `Update`.
  void SetConnectFailedCallback(Delegate<void()> callback) { _OnConnectFailedCallback = std::move(callback); }
  void SetConnectSucceedCallback(Delegate<void()> callback) { _OnConnectSucceedCallback = std::move(callback); }
  void SetConnectExceptionCallback(Delegate<void()> callback) { _OnConnectExceptionCallback = std::move(callback); }

  /// Starts to connect; false, without a callback, while a connection is held or on its way. When the attempt cannot
  /// begin it is false too, and the failed callback follows.
  bool Connect(const std::string& ip, int port);
  /// Once per frame: reports what became of the connection and writes the network log.
  void Update();
  /// At once, or as soon as the thread has stopped. `needCleanRecvMsg` also drops what was received.
  void Close(bool needCleanRecvMsg);
  bool IsConnected() const { return _socket && _socket->Connected(); }
  bool IsValid() const { return _socket.has_value(); }

  /// Queues the message; nobody may change it any more.
  void Send(std::shared_ptr<const msg_base> msg) { _sendMsgs.Enqueue(std::move(msg)); }
  /// Queues a copy of a complete frame, whose header was written with `SetBufferInt`.
  void SendRaw(std::span<const uint8_t> shareBuffer, int length);
  /// Big-endian.
  static void SetBufferInt(Bytes& buf, int value, int offset);

  /// Calls the handlers of what has arrived, within the frame's time budget: urgent script messages all, then others.
  void DealMessage();
  /// Drops waiting messages that are of no use after a long pause; answers how many.
  int DiscardUndealMessage();
  int GetUndealMessageNum() const;

  /// Milliseconds between a ping and its answer.
  float PingResponeTime() const { return _pingResponeTime; }
  bool CanPing() const { return _canPing; }
  void CanPing(bool value);

  static constexpr int CS_PING_INTERVAL = 5'000;  // ms
  static constexpr int SC_PING_TIMEOUT = 60'000;  // ms
  static constexpr int RECV_BUFFER_SIZE = 262'144;
  /// The budget applies; an idle game calls all handlers at once.
  static inline bool UseThreshold = true;
  /// The budget was used up with more than 4 messages left.
  static inline bool IsDealMsgBusy = false;
  static inline bool DebugMode = false;
  /// The pause of the thread after each round, in ms.
  static inline std::atomic<int> LoopSleepMS = 100;

 private:
  using ScriptMsg = std::pair<int, Value>;
  struct Attempt;

  void CheckConnectResult();
  void StartSocketIOThread();
  void RealClose(bool needCleanRecvMsg);
  void ClearReceived();
  void LogFlush();
  void Log(const std::string& text);

  // The socket thread.
  void OnSocketIOLoop(std::stop_token stop);
  bool OnSocketRead();
  void OnFrame(int id, std::span<const uint8_t> body);
  bool OnPing();
  void OnPingResponeTime();
  bool OnSocketWrite();
  bool WriteOut(int errorCode);
  bool Fail(int exceptionCode);
  void PushRecvMsg(int msgid, Value obj);
  int32_t OnlineTime() const;

  /// Calls `deal` for each of the messages that wait now, while the budget of `share` ms lasts; answers what is left.
  template <class T, class Deal>
  double DealWithin(double share, Utils::ThreadSafeQueue<T>& queue, Deal deal);

  std::shared_ptr<Attempt> _attempt;       // the one under way
  std::optional<host::TcpSocket> _socket;  // changes only while the thread doesn't run
  std::jthread _thread;
  std::atomic<bool> _isThreadRunning = false;
  std::atomic<bool> _isConnectException = false;
  bool _isDelayClosing = false, _delayNeedCleanRecvMsg = false;

  // The socket thread's own while it runs.
  std::optional<FrameCodec> _codec;
  Bytes _recvBuffer, _sendBuffer;
  size_t _sent = 0;  // of the send buffer

  std::atomic<bool> _canPing = false;
  std::atomic<int64_t> _csPingTime = 0, _scPingTime = 0;  // ms: the last ping, the last answer
  std::atomic<int64_t> _csPingIndex = 0, _scPingIndex = 0;
  std::atomic<float> _pingResponeTime = 0;
  double _started;  // seconds

  Delegate<void()> _OnConnectFailedCallback, _OnConnectSucceedCallback, _OnConnectExceptionCallback;
  std::set<int> _highILMsgIDs;
  Utils::ThreadSafeQueue<ScriptMsg> _recvHighILMsgs, _recvILMsgs;
  Utils::ThreadSafeQueue<std::shared_ptr<msg_base>> _recvMsgs;
  Utils::ThreadSafeQueue<std::shared_ptr<const msg_base>> _sendMsgs;
  Utils::ThreadSafeQueue<Bytes> _sendRaws;
  Utils::ThreadSafeQueue<std::string> _netLogCache;
};

}  // namespace velmora::MsgUtils
