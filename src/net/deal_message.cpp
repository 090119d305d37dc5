#include "base/clock.h"
#include "base/text/format.h"
#include "core/logger.h"
#include "net/msg_recorder.h"
#include "net/tcp_client.h"

// The main thread's share of the received messages in each frame.
namespace velmora::MsgUtils {

namespace {

constexpr double frameBudget = 30, leastBudget = 15;  // ms
constexpr double scriptShare = 0.6, nativeShare = 0.4;
constexpr int fewLeft = 4;

/// Of use only at their time: hit points, skills cast, a screen message.
bool CanBeDiscarded(int msgid) {
  return msgid == 1304 || msgid == 1311 || msgid == 1530;
}

double Milliseconds() {
  return Clock::Main().Seconds() * 1000;
}

}  // namespace

void TcpClient::DealMessage() {
  const auto deliver = [this](int msgid, const char* failure, const auto& call) {
    try {
      call();
    } catch (const std::exception& error) {
      D::except(error.what());
      Log(Format(failure, msgid));
    }
    if (MsgRecorder::UseMsgRecorder) MsgRecorder::Inst().Push(msgid);
  };
  const double start = Milliseconds();
  ScriptMsg script;
  for (int waiting = _recvHighILMsgs.Count(); waiting > 0 && _recvHighILMsgs.Dequeue(script); --waiting) {
    deliver(script.first, "====错误 网络日志：IL解析 高级别消息包出错 ! msgid:{0}",
            [&] { MsgHandler::CallIL(script.first, script.second); });
  }

  const double budget = std::max(frameBudget - (Milliseconds() - start), leastBudget);
  const double left = DealWithin(scriptShare * budget, _recvILMsgs, [&](const ScriptMsg& message) {
    deliver(message.first, "====错误 网络日志：IL解析消息包出错 ! msgid:{0}",
            [&] { MsgHandler::CallIL(message.first, message.second); });
  });
  DealWithin(nativeShare * budget + std::max(left, 0.), _recvMsgs, [&](const std::shared_ptr<msg_base>& message) {
    deliver(message->_msgid(), "====错误 网络日志：解析消息包出错 ! msgid:{0}",
            [&] { MsgHandler::Call(message->_msgid(), message); });
  });
}

template <class T, class Deal>
double TcpClient::DealWithin(double share, Utils::ThreadSafeQueue<T>& queue, Deal deal) {
  const double start = Milliseconds();
  double left = share;
  T message;
  for (int waiting = queue.Count(); waiting > 0 && queue.Dequeue(message);) {
    deal(message);
    --waiting;
    if (!UseThreshold) continue;
    left = share - (Milliseconds() - start);
    IsDealMsgBusy = waiting > fewLeft && left <= 0;
    if (waiting > 0 && left <= 0) break;
  }
  return left;
}

int TcpClient::DiscardUndealMessage() {
  const auto script = [](const ScriptMsg& message) { return CanBeDiscarded(message.first); };
  return _recvHighILMsgs.Filter(script) + _recvILMsgs.Filter(script) +
         _recvMsgs.Filter([](const auto& message) { return CanBeDiscarded(message->_msgid()); });
}

int TcpClient::GetUndealMessageNum() const {
  return _recvHighILMsgs.Count() + _recvILMsgs.Count() + _recvMsgs.Count();
}

}  // namespace velmora::MsgUtils
