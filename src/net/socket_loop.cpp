#include <chrono>
#include <condition_variable>
#include <mutex>
#include <system_error>

#include "base/clock.h"
#include "core/logger.h"
#include "net/tcp_client.h"
#include "protocol/msg/msg_def.h"
#include "protocol/msg/player.h"

// The socket thread of the connection.
namespace velmora::MsgUtils {

namespace {

// Why a connection ended.
enum ExceptionCode {
  ClosedByServer = 0,
  SocketError = 1,
  LoopError = 2,  // a message that cannot be encoded, for one
  ReadError = 3,  // a frame that is none, too
  WriteError = 4,
  WriteRawError = 5,
  PingTimeout = 6,
};

int64_t Milliseconds() {
  return Clock::Main().Utc().Ticks() / 10'000;
}

void SleepUnlessStopped(std::stop_token stop, int milliseconds) {
  std::mutex mutex;
  std::condition_variable_any never;
  std::unique_lock lock(mutex);
  never.wait_for(lock, stop, std::chrono::milliseconds(milliseconds), [] { return false; });
}

}  // namespace

void TcpClient::OnSocketIOLoop(std::stop_token stop) {
  Log("====网络日志：读写线程开始运行...");
  try {
    while (!stop.stop_requested()) {
      if (_socket->Readable()) {
        if (_socket->Waiting() == 0) {
          Fail(ClosedByServer);
          break;
        }
        if (!OnSocketRead()) break;
      }
      if (_socket->Writable() && (!OnPing() || !OnSocketWrite())) break;
      if (_socket->Broken()) {
        Fail(SocketError);
        break;
      }
      if (LoopSleepMS > 0) SleepUnlessStopped(stop, LoopSleepMS);
    }
  } catch (const std::exception& error) {
    Log(error.what());
    Fail(LoopError);
  }
  Log("====网络日志：读写线程结束运行...");
  _isThreadRunning = false;
}

bool TcpClient::Fail(int exceptionCode) {
  Log("====错误 网络日志：_OnSocketExceptionHandler! exceptionCode = " + std::to_string(exceptionCode));
  _isConnectException = true;
  return false;
}

bool TcpClient::OnSocketRead() {
  try {
    while (const std::optional<size_t> count = _socket->Read(_recvBuffer)) {
      if (*count == 0) return true;  // the next round finds the end
      _codec->Receive(std::span(_recvBuffer).first(*count),
                      [this](int id, std::span<const uint8_t> body) { OnFrame(id, body); });
    }
    return true;
  } catch (const BadFrame& error) {
    Log("====错误 网络日志：收到的消息包长度过大，len ==" + std::to_string(int64_t{error.length} - 4));
  } catch (const std::system_error& error) {
    Log(error.what());
  }
  return Fail(ReadError);
}

void TcpClient::OnFrame(int id, std::span<const uint8_t> body) {
  try {
    if (id == msg::MsgDef::SCHandShake) {
      auto answer = std::make_shared<msg::CSHandShake>();
      answer->onlineTime = OnlineTime();
      Send(std::move(answer));
    } else if (id == msg::MsgDef::SCPing) {
      _scPingTime = Milliseconds();
      ++_scPingIndex;
    } else if (auto message = MsgHandler::ParseMessage(id, body)) {
      _recvMsgs.Enqueue(std::move(message));
    }
  } catch (const std::exception& error) {
    Log(error.what());
    D::crashLog("MsgParse", "==6 parse-> error: " + std::to_string(id));
  }
  try {
    Value script = MsgHandler::ParseILMesage(id, body);
    if (!script.IsNone()) PushRecvMsg(id, std::move(script));
  } catch (const std::exception& error) {
    Log(error.what());
    D::crashLog("MsgParse", "==3 parseIL-> error: " + std::to_string(id));
  }
}

void TcpClient::PushRecvMsg(int msgid, Value obj) {
  (_highILMsgIDs.contains(msgid) ? _recvHighILMsgs : _recvILMsgs).Enqueue({msgid, std::move(obj)});
}

bool TcpClient::OnPing() {
  if (!_canPing) return true;
  const int64_t now = Milliseconds();
  if (now - _csPingTime >= CS_PING_INTERVAL) {
    auto ping = std::make_shared<msg::CSPing>();
    ping->onlineTime = OnlineTime();
    Send(std::move(ping));
    _csPingTime = now;
    ++_csPingIndex;
  }
  if (now - _scPingTime >= SC_PING_TIMEOUT) {
    Log("====错误 网络日志：长时间未收到服务端的Ping返回！");
    return Fail(PingTimeout);
  }
  OnPingResponeTime();
  return true;
}

void TcpClient::OnPingResponeTime() {
  const int64_t asked = _csPingTime, answered = _scPingTime;
  const int64_t open = _csPingIndex - _scPingIndex;
  if (asked < answered) {
    _pingResponeTime = static_cast<float>(answered - asked + CS_PING_INTERVAL * std::max<int64_t>(open, 0));
  } else if (open >= 2) {
    _pingResponeTime = static_cast<float>(Milliseconds() - asked + CS_PING_INTERVAL * (open - 1));
  }
}

bool TcpClient::OnSocketWrite() {
  if (!_codec->HasKey()) return true;
  if (!WriteOut(WriteError)) return false;  // what an earlier round left
  std::shared_ptr<const msg_base> message;
  while (_sendBuffer.empty() && _sendMsgs.Dequeue(message)) {
    // Small messages go out together.
    do {
      _codec->Write(*message, _sendBuffer);
    } while (_sendBuffer.size() < FrameCodec::SEND_BUFFER_SIZE && _sendMsgs.Dequeue(message));
    if (!WriteOut(WriteError)) return false;
  }
  Bytes frame;
  while (_sendBuffer.empty() && _sendRaws.Dequeue(frame)) {
    _codec->WriteRaw(frame, _sendBuffer);
    if (!WriteOut(WriteRawError)) return false;
  }
  return true;
}

bool TcpClient::WriteOut(int errorCode) {
  try {
    while (_sent < _sendBuffer.size()) {
      const std::optional<size_t> taken = _socket->Write(std::span(_sendBuffer).subspan(_sent));
      if (!taken) return true;  // the rest goes first in a later round
      _sent += *taken;
    }
  } catch (const std::system_error& error) {
    Log(error.what());
    return Fail(errorCode);
  }
  _sendBuffer.clear();
  _sent = 0;
  return true;
}

int32_t TcpClient::OnlineTime() const {
  return static_cast<int32_t>(static_cast<int64_t>((Clock::Main().Seconds() - _started) * 1000));
}

}  // namespace velmora::MsgUtils
