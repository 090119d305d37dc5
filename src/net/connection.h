#pragma once

#include <atomic>
#include <memory>
#include <span>
#include <stop_token>
#include <thread>

#include "core/thread_safe_queue.h"
#include "host/net/tcp_socket.h"
#include "host/threads.h"
#include "net/frame_codec.h"
#include "net/ping_watch.h"

namespace velmora::MsgUtils {

class Inbox;

/// One open connection to the game server. Its thread moves the bytes, hands what arrives to the inbox, and pings; it
/// sleeps until there is something to do. Everything public is for the main thread.
class Connection {
 public:
  /// `clientStart`: when the client began, in seconds; the server hears how long that is ago. `lastResponse`: what an
  /// earlier connection has measured.
  Connection(host::TcpSocket socket, Inbox& inbox, double clientStart, float lastResponse);
  Connection(const Connection&) = delete;
  /// Waits for the thread and closes.
  ~Connection();

  void Send(std::shared_ptr<const msg_base> message);
  void SendRaw(Bytes frame);
  /// Lets go of the messages that have been sent. Others on the main thread may still refer to them when they end.
  void DropSent() { sent_.Clear(); }

  /// The thread ends after its present round.
  void Stop() { thread_.request_stop(); }
  /// The thread has ended, after `Stop` or because the connection broke. All that has arrived is in the inbox.
  bool Ended() const { return ended_; }
  bool Connected() const { return socket_.Connected(); }
  /// The thread looks anew whether the inbox has room.
  void Wake() { socket_.Wake(); }

  bool CanPing() const { return pings_.Get().CanPing(); }
  void CanPing(bool value);
  float PingResponeTime() const { return pings_.Get().PingResponeTime(); }

 private:
  // The thread. `Run` reads, pings, writes and sleeps until it is stopped; the others are its steps.
  void Run(const std::stop_token& stop);
  bool Reads() const;
  bool Read();
  void ReadLastWords(const std::stop_token& stop);
  void OnFrame(int id, std::span<const uint8_t> body);
  void Ping();
  bool Write();
  bool WriteOut();
  bool TakeNext();
  int OnlineTime() const;

  Inbox& inbox_;
  const double clientStart_;
  host::TcpSocket socket_;
  host::Guarded<PingWatch> pings_;
  Utils::ThreadSafeQueue<std::shared_ptr<const msg_base>> messages_;  // wait to be sent
  Utils::ThreadSafeQueue<std::shared_ptr<const msg_base>> sent_;      // wait for the main thread to end them
  Utils::ThreadSafeQueue<Bytes> raws_;                                // complete frames that wait to be sent
  std::atomic<bool> ended_ = false;

  // The thread's own.
  static constexpr size_t receiveBufferSize_ = 262'144;
  FrameCodec codec_;
  Bytes received_;                           // room for the bytes of one read
  Bytes frame_;                              // the frame that is being written
  size_t written_ = 0;                       // how much of it has gone
  int writeError_ = 0;                       // why the connection ends when the rest cannot be written
  std::shared_ptr<const msg_base> sending_;  // the message that becomes the next frame

  std::jthread thread_;
};

}  // namespace velmora::MsgUtils
