/*
 * Holds decoded messages between the connection's thread, which decodes and queues them, and the
 * main thread, which calls their handlers. `size_` follows the bytes of all three queues: it grows
 * when a message is put in and shrinks when one is taken or dropped. `Deal` empties the urgent
 * queue first, then gives the other script messages and the native ones a share of the frame's
 * time.
 */
#include "net/inbox.h"

#include <algorithm>
#include <string>
#include <utility>

#include "app/main.h"
#include "base/clock.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "config/conf.h"
#include "core/debug_log.h"
#include "net/msg_handler.h"
#include "net/net_log.h"
#include "net/tcp_client.h"
#include "protocol/msg/msg_def.h"

namespace velmora::MsgUtils {

namespace {

constexpr double frameBudget = 30, leastBudget = 15;  // ms, for all but the urgent messages
constexpr double scriptShare = 0.6, nativeShare = 0.4;
constexpr int fewMessages = 4;

double Milliseconds() {
  return Clock::Main().Seconds() * 1000;
}

/// Whether even messages that don't wait for the next frame must: only a flood brings so many.
bool IsFlood(int dealt, double start) {
  // Both must hold: 1000 quick messages in 20 ms are no flood, nor are 10 slow ones in 200 ms.
  return dealt >= 1000 && Milliseconds() - start > 50;
}

}  // namespace

// Pieces that are no number are skipped. With no ids left, every script message goes through the
// time-limited queue. The set is not changed afterwards, so the connection's thread reads it
// without a lock.
Inbox::Inbox() {
  if (const auto param = Game::Config::ConfParam::Get("highILMsgIDs")) {
    for (const std::string_view piece : Split(param->value, ",")) {
      if (const std::optional<int32_t> id = ParseInt(Trim(piece))) urgentIds_.insert(*id);
    }
  }
  if (urgentIds_.empty()) {
    host::LogError("Exception :_highILMsgIDs is null,检查param 表 highILMsgIDs");
  }
}

void Inbox::Receive(int id, std::span<const uint8_t> body) {
  Decode(id, "==6 parse-> error: ", [&] {
    if (auto message = MsgHandler::ParseMessage(id, body)) Put(natives_, id, std::move(message), body.size());
  });
}

void Inbox::ReceiveForScripts(int id, std::span<const uint8_t> body) {
  Decode(id, "==3 parseIL-> error: ", [&] {
    Value message = MsgHandler::ParseILMesage(id, body);
    if (!message.IsNone()) Put(urgentIds_.contains(id) ? urgent_ : scripts_, id, std::move(message), body.size());
  });
}

template <class F>
void Inbox::Decode(int id, const char* failure, F decode) {
  try {
    decode();
  } catch (const std::exception& error) {
    // The quota limits only the lines for the network log; `crashLog` gets every failure.
    if (damaged_.Take()) NetLog::Write(error.what());
    D::crashLog("MsgParse", failure + std::to_string(id));
  }
}

void Inbox::Deal() {
  cleared_ = false;
  const double start = Milliseconds();
  const auto callScripts = [](int id, const Value& message) { MsgHandler::CallIL(id, message); };
  Entry<Value> entry;
  // Counted once, so messages that arrive while handlers run wait for the next call.
  const int urgent = urgent_.Count();
  for (int dealt = 0; dealt < urgent && !IsFlood(dealt, start) && Take(urgent_, entry); ++dealt) {
    Deliver(entry.id, "====错误 网络日志：IL解析 高级别消息包出错 ! msgid:{0}",
            [&] { callScripts(entry.id, entry.message); });
  }

  // After 10 ms of urgent messages, 20 are left: 12 for scripts, 8 for native messages plus what
  // the scripts did not use.
  const double budget = std::max(frameBudget - (Milliseconds() - start), leastBudget);
  const double left =
      DealWithin(scriptShare * budget, scripts_, "====错误 网络日志：IL解析消息包出错 ! msgid:{0}", callScripts);
  DealWithin(nativeShare * budget + std::max(left, 0.), natives_, "====错误 网络日志：解析消息包出错 ! msgid:{0}",
             [](int id, const auto& message) { MsgHandler::Call(id, *message); });
}

template <class T, class F>
double Inbox::DealWithin(double share, Queue<T>& queue, const char* failure, F call) {
  const double start = Milliseconds();
  double left = share;
  Entry<T> entry;
  const int count = queue.Count();
  for (int dealt = 0; dealt < count && Take(queue, entry);) {
    Deliver(entry.id, failure, [&] { call(entry.id, entry.message); });
    ++dealt;
    // With the threshold off, time counts only in a flood. More than 50 ms have passed by then,
    // and no share exceeds 30, so the loop ends if anything still waits.
    if (!TcpClient::UseThreshold && !IsFlood(dealt, start)) continue;
    left = share - (Milliseconds() - start);
    const bool over = dealt < count && left <= 0;
    TcpClient::IsDealMsgBusy = over && count - dealt > fewMessages;
    if (over) break;
  }
  return left;
}

// The exception is caught here so that the loops go on with the next message. `PushMsg` counts the
// message even then.
template <class F>
void Inbox::Deliver(int id, const char* failure, F call) {
  try {
    call();
  } catch (const std::exception& error) {
    if (failed_.Take()) {
      D::except(error.what());
      NetLog::Write(Format(failure, id));
    }
  }
  Main::PushMsg(id);
}

int Inbox::Discard() {
  using namespace msg::MsgDef;
  return Drop([](int id) { return id == SCFightHpChg || id == SCCastSkill || id == SCRollScreenMsg; });
}

void Inbox::Clear() {
  // A handler may call this during `Deal`; the flag then stops all its remaining loops, even if
  // the connection's thread puts in more.
  cleared_ = true;
  Drop([](int) { return true; });
}

template <class T>
void Inbox::Put(Queue<T>& queue, int id, T message, size_t bodySize) {
  const int64_t size = emptySize_ + static_cast<int64_t>(bodySize);
  // Added before the message can be taken, so the main thread never subtracts a size that is not
  // yet in the sum.
  size_ += size;
  queue.Enqueue({id, std::move(message), size});
}

template <class T>
bool Inbox::Take(Queue<T>& queue, Entry<T>& entry) {
  // What a closing connection still brings is for nobody.
  if (cleared_ || !queue.Dequeue(entry)) return false;
  size_ -= entry.size;
  return true;
}

template <class F>
int Inbox::Drop(F accepts) {
  // The predicate lowers `size_` itself, so the byte count follows exactly the entries that leave
  // the queues.
  const auto drop = [&](const auto& entry) {
    const bool accepted = accepts(entry.id);
    if (accepted) size_ -= entry.size;
    return accepted;
  };
  return urgent_.Filter(drop) + scripts_.Filter(drop) + natives_.Filter(drop);
}

}  // namespace velmora::MsgUtils
