#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <set>
#include <span>

#include "base/value.h"
#include "core/thread_safe_queue.h"
#include "host/app/log.h"
#include "protocol/msg_base.h"

namespace velmora::MsgUtils {

/// The received messages that wait for their handlers. The connection's thread puts them in, the main thread takes them
/// out.
class Inbox {
 public:
  Inbox();

  // For the connection's thread.
  // Both decode a message for the handlers of its id, if there are any. A damaged one is logged and dropped.
  void Receive(int id, std::span<const uint8_t> body);
  void ReceiveForScripts(int id, std::span<const uint8_t> body);
  /// So much waits that nothing more should be read from the server until handlers have caught up.
  bool Full() const { return size_ > fullSize_; }

  // For the main thread.
  /// Calls the handlers: of urgent script messages always, of all others within the time that a frame can spare. In a
  /// flood of thousands even the urgent ones go on in the next frame.
  void Deal();
  /// Drops the messages that were of use in their moment only; answers how many.
  int Discard();
  void Clear();
  int Count() const { return urgent_.Count() + scripts_.Count() + natives_.Count(); }

 private:
  // A message without a class doesn't know its id.
  template <class T>
  struct Entry {
    int id;
    T message;
    int64_t size;
  };
  template <class T>
  using Queue = Utils::ThreadSafeQueue<Entry<T>>;

  /// Runs `decode`; what it throws is logged, with `failure`, and drops this message only.
  template <class F>
  void Decode(int id, const char* failure, F decode);
  template <class T>
  void Put(Queue<T>& queue, int id, T message, size_t bodySize);
  /// False when there is none, or when the inbox was cleared in the middle of `Deal`.
  template <class T>
  bool Take(Queue<T>& queue, Entry<T>& entry);
  /// Drops the messages whose id `accepts` takes; answers how many.
  template <class F>
  int Drop(F accepts);
  /// Runs the handlers of one message. What they throw ends this message only.
  template <class F>
  void Deliver(int id, const char* failure, F call);
  /// Delivers the messages that wait now, until `share` ms are used up; answers what is left of them.
  template <class T, class F>
  double DealWithin(double share, Queue<T>& queue, const char* failure, F call);

  /// Bytes. A decoded body may take a hundred times its room: the limit keeps even the worst server's messages in
  /// memory. It lets 50,000 small ones wait, far more than any login or pause brings.
  static constexpr int64_t fullSize_ = 2'097'152;
  static constexpr int64_t emptySize_ = 40;  // what a message without a body counts

  std::set<int> urgentIds_;  // of script messages; the parameter "highILMsgIDs" names them
  Queue<Value> urgent_, scripts_;
  Queue<std::unique_ptr<msg_base>> natives_;
  std::atomic<int64_t> size_ = 0;
  bool cleared_ = false;             // since `Deal` began: it ends
  host::LogQuota damaged_, failed_;  // the thread's, the main thread's
};

}  // namespace velmora::MsgUtils
