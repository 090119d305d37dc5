#include <system_error>

#include "base/clock.h"
#include "core/logger.h"
#include "net/net_log.h"
#include "net/tcp_client.h"
#include "protocol/msg/msg_def.h"
#include "protocol/msg/player.h"

// The connection's own thread.
namespace velmora::MsgUtils {

namespace {

/// Why a connection broke, as the log tells it.
enum Reason {
  ClosedByServer = 0,
  SocketFailed = 1,
  LoopFailed = 2,  // a message that cannot be encoded, for one
  ReadFailed = 3,  // what came is no frame, for one
  WriteFailed = 4,
  WriteRawFailed = 5,
  NoPingAnswer = 6,
};

/// Thrown to end the thread.
struct Broken {
  int reason;
};

/// Runs a step whose failure breaks the connection for that reason.
template <class F>
auto Try(int reason, F step) {
  try {
    return step();
  } catch (const std::exception& error) {
    NetLog::Write(error.what());
    throw Broken{reason};
  }
}

}  // namespace

void TcpClient::OnSocketIOLoop(const std::stop_token& stop) {
  NetLog::Write("====网络日志：读写线程开始运行...");
  const auto fail = [this](int reason) {
    NetLog::Write("====错误 网络日志：_OnSocketExceptionHandler! exceptionCode = " + std::to_string(reason));
    _isConnectException = true;
  };
  try {
    while (!stop.stop_requested()) {
      OnSocketRead(stop);
      OnPing();
      OnSocketWrite();
      if (_socket->Broken()) throw Broken{SocketFailed};
      host::Sleep(LoopSleepMS, stop);
    }
  } catch (const Broken& end) {
    fail(end.reason);
  } catch (const std::exception& error) {
    NetLog::Write(error.what());
    fail(LoopFailed);
  }
  NetLog::Write("====网络日志：读写线程结束运行...");
  _isThreadRunning = false;
}

void TcpClient::OnSocketRead(const std::stop_token& stop) {
  if (!_socket->Readable()) return;
  if (Try(ClosedByServer, [this] { return _socket->Waiting(); }) == 0) throw Broken{ClosedByServer};
  Try(ReadFailed, [&] {
    while (!stop.stop_requested()) {
      const std::optional<size_t> count = _socket->Read(_recvBuffer);
      if (!count || *count == 0) return;  // an end shows in the next round
      _codec.Receive(std::span(_recvBuffer).first(*count),
                     [this](int id, std::span<const uint8_t> body) { OnFrame(id, body); });
    }
  });
}

void TcpClient::OnFrame(int id, std::span<const uint8_t> body) {
  try {
    if (id == msg::MsgDef::SCHandShake) {
      auto answer = std::make_shared<msg::CSHandShake>();
      answer->onlineTime = OnlineTime();
      Send(std::move(answer));
    } else if (id == msg::MsgDef::SCPing) {
      _pings.With([](PingWatch& pings) { pings.Answered(); });
    } else if (auto message = MsgHandler::ParseMessage(id, body)) {
      _recvMsgs.Enqueue({id, std::move(message)});
    }
  } catch (const std::exception& error) {
    NetLog::Write(error.what());
    D::crashLog("MsgParse", "==6 parse-> error: " + std::to_string(id));
  }
  try {
    Value message = MsgHandler::ParseILMesage(id, body);
    if (message.IsNone()) return;
    (_highILMsgIDs.contains(id) ? _recvHighILMsgs : _recvILMsgs).Enqueue({id, std::move(message)});
  } catch (const std::exception& error) {
    NetLog::Write(error.what());
    D::crashLog("MsgParse", "==3 parseIL-> error: " + std::to_string(id));
  }
}

void TcpClient::OnPing() {
  switch (_pings.With([](PingWatch& pings) { return pings.Next(); })) {
    case PingWatch::Due::Nothing:
      return;
    case PingWatch::Due::Ping: {
      auto ping = std::make_shared<msg::CSPing>();
      ping->onlineTime = OnlineTime();
      return Send(std::move(ping));
    }
    case PingWatch::Due::TooLate:
      NetLog::Write("====错误 网络日志：长时间未收到服务端的Ping返回！");
      throw Broken{NoPingAnswer};
  }
}

void TcpClient::OnSocketWrite() {
  if (!_codec.HasKey()) return;
  while (WriteOut() && TakeNext()) {
  }
}

/// False when the socket takes no more: the rest goes first in a later round.
bool TcpClient::WriteOut() {
  while (_sent < _sendBuffer.size()) {
    const std::optional<size_t> count =
        Try(_sendError, [this] { return _socket->Write(std::span(_sendBuffer).subspan(_sent)); });
    if (!count) return false;
    _sent += *count;
  }
  _sendBuffer.clear();
  _sent = 0;
  return true;
}

/// Makes the next frame: messages first.
bool TcpClient::TakeNext() {
  if (_sendMsgs.Dequeue(_sending)) {
    _codec.Write(*_sending, _sendBuffer);
    _sentMsgs.Enqueue(std::move(_sending));
    _sendError = WriteFailed;
    return true;
  }
  Bytes frame;
  if (!_sendRaws.Dequeue(frame)) return false;
  _codec.WriteRaw(frame, _sendBuffer);
  _sendError = WriteRawFailed;
  return true;
}

int TcpClient::OnlineTime() const {
  return static_cast<int>(static_cast<int64_t>((Clock::Main().Seconds() - _started) * 1000));
}

}  // namespace velmora::MsgUtils
