/*
 * Hands the received messages to their handlers on the main thread, in three passes over three
 * queues. The urgent script messages go first and without a time limit; what they use is taken
 * from the time for the other script messages and then the native ones. Time the scripts leave
 * over passes to the native messages. Each pass counts its queue at the start, so messages that
 * arrive meanwhile wait for the next call.
 */
#include <algorithm>

#include "app/main.h"
#include "base/clock.h"
#include "base/text/format.h"
#include "core/logger.h"
#include "net/net_log.h"
#include "net/tcp_client.h"
#include "protocol/msg/msg_def.h"

// What the main thread does with received messages in each frame.
namespace velmora::MsgUtils {

namespace {

constexpr double frameBudget = 30, leastBudget = 15;  // ms, for all but the urgent messages
constexpr double scriptShare = 0.6, nativeShare = 0.4;
constexpr int fewMessages = 4;

double Milliseconds() {
  return Clock::Main().Seconds() * 1000;
}

/// Runs the handlers of one message. What they throw ends this message only.
template <class F>
void Deliver(int msgid, const char* failure, F call) {
  try {
    call();
  } catch (const std::exception& error) {
    D::except(error.what());
    NetLog::Write(Format(failure, msgid));
  }
  // Reached after a failure too, so a message whose handler threw is still counted.
  Main::PushMsg(msgid);
}

/// Of use in its moment only.
template <class Message>
bool CanBeDiscarded(const Message& message) {
  using namespace msg::MsgDef;
  const int id = message.first;
  return id == SCFightHpChg || id == SCCastSkill || id == SCRollScreenMsg;
}

}  // namespace

void TcpClient::DealMessage() {
  const double start = Milliseconds();
  ScriptMsg urgent;
  for (int waiting = _recvHighILMsgs.Count(); waiting > 0 && _recvHighILMsgs.Dequeue(urgent); --waiting) {
    Deliver(urgent.first, "====错误 网络日志：IL解析 高级别消息包出错 ! msgid:{0}",
            [&] { MsgHandler::CallIL(urgent.first, urgent.second); });
  }

  // If the urgent messages took 10 ms, 20 remain: 12 for scripts, 8 for native messages. If they
  // took 25, the floor of 15 applies: 9 and 6.
  const double budget = std::max(frameBudget - (Milliseconds() - start), leastBudget);
  const double left = DealWithin(scriptShare * budget, _recvILMsgs, [](const ScriptMsg& message) {
    Deliver(message.first, "====错误 网络日志：IL解析消息包出错 ! msgid:{0}",
            [&] { MsgHandler::CallIL(message.first, message.second); });
  });
  DealWithin(nativeShare * budget + std::max(left, 0.), _recvMsgs, [](const NativeMsg& message) {
    Deliver(message.first, "====错误 网络日志：解析消息包出错 ! msgid:{0}",
            [&] { MsgHandler::Call(message.first, *message.second); });
  });
}

template <class T, class F>
double TcpClient::DealWithin(double share, Utils::ThreadSafeQueue<T>& queue, F deal) {
  const double start = Milliseconds();
  double left = share;
  T message;
  for (int waiting = queue.Count(); waiting > 0 && queue.Dequeue(message);) {
    deal(message);
    --waiting;
    // Without the threshold the whole count is dealt with and `left` stays equal to `share`.
    if (!UseThreshold) continue;
    // Measured after the handler, so one slow message can make this negative; the caller then adds
    // nothing to the next share.
    left = share - (Milliseconds() - start);
    const bool over = waiting > 0 && left <= 0;
    IsDealMsgBusy = over && waiting > fewMessages;
    if (over) break;
  }
  return left;
}

int TcpClient::DiscardUndealMessage() {
  return _recvHighILMsgs.Filter(CanBeDiscarded<ScriptMsg>) + _recvILMsgs.Filter(CanBeDiscarded<ScriptMsg>) +
         _recvMsgs.Filter(CanBeDiscarded<NativeMsg>);
}

int TcpClient::GetUndealMessageNum() const {
  return _recvHighILMsgs.Count() + _recvILMsgs.Count() + _recvMsgs.Count();
}

}  // namespace velmora::MsgUtils
