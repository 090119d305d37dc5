#include "net/tcp_client.h"

#include <stdexcept>
#include <system_error>

#include "base/clock.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "config/conf.h"
#include "host/app/log.h"
#include "net/connect_attempt.h"
#include "net/net_log.h"

namespace velmora::MsgUtils {

TcpClient::TcpClient() : _started(Clock::Main().Seconds()), _recvBuffer(RECV_BUFFER_SIZE) {
  if (const auto param = Game::Config::ConfParam::Get("highILMsgIDs")) {
    for (const std::string_view piece : Split(param->value, ",")) {
      if (const std::optional<int32_t> id = ParseInt(Trim(piece))) _highILMsgIDs.insert(*id);
    }
  }
  if (_highILMsgIDs.empty()) {
    host::Log().Write(host::LogKind::Error, "Exception :_highILMsgIDs is null,检查param 表 highILMsgIDs");
  }
}

TcpClient::~TcpClient() {
  _thread.request_stop();
  RealClose(true);
  NetLog::Flush();
}

bool TcpClient::Connect(const std::string& ip, int port) {
  if (_attempt) {
    NetLog::Write("====网络日志：_connecting == true, 当前正在连接中不必再次连接！");
    return false;
  }
  if (_socket) {
    NetLog::Write("====错误 网络日志：socket != null, 不能调用Connect！");
    return false;
  }
  _isConnectException = false;
  _attempt = std::make_shared<ConnectAttempt>();
  return _attempt->Begin(ip, port);
}

void TcpClient::Update() {
  CheckConnectResult();
  if (_isConnectException) {
    Close(true);
    NetLog::Write("====网络日志：网络强制关闭， 原因为 TcpClient.Update()中IsConnectException == true ！");
    _isConnectException = false;
    _OnConnectExceptionCallback();
  }
  if (_isDelayClosing && !_isThreadRunning) RealClose(_delayNeedCleanRecvMsg);
  _sentMsgs.Clear();
  NetLog::Flush();
}

void TcpClient::CheckConnectResult() {
  if (!_attempt || _attempt->Result() == ConnectAttempt::State::Connecting) return;
  const std::shared_ptr<ConnectAttempt> attempt = std::exchange(_attempt, nullptr);
  if (attempt->Result() == ConnectAttempt::State::Failed) {
    NetLog::Write("====网络日志：连接失败！");
    _OnConnectFailedCallback();
    return;
  }
  NetLog::Write("====网络日志：连接成功！");
  Clear();
  _socket = attempt->TakeSocket();
  StartSocketIOThread();
  _OnConnectSucceedCallback();
}

void TcpClient::StartSocketIOThread() {
  _isThreadRunning = true;  // before the thread is: whoever closes in this frame waits for it
  try {
    _thread = host::Thread(
        "_OnSocketIOLoop", [this](const std::stop_token& stop) { OnSocketIOLoop(stop); }, -1);
    NetLog::Write("====网络日志：启动读写线程！");
  } catch (const std::system_error& error) {
    NetLog::Write(error.what());
    NetLog::Write("====错误 网络日志：启动读写线程失败！");
    _isThreadRunning = false;
    _isConnectException = true;
  }
}

void TcpClient::Close(bool needCleanRecvMsg) {
  if (!_isThreadRunning) return RealClose(needCleanRecvMsg);
  _delayNeedCleanRecvMsg = needCleanRecvMsg;
  _isDelayClosing = true;
  _thread.request_stop();
  NetLog::Write("====网络日志：读写线程还在运行，Socket即将关闭！");
}

void TcpClient::RealClose(bool needCleanRecvMsg) {
  _isDelayClosing = false;
  if (_attempt) std::exchange(_attempt, nullptr)->GiveUp();
  if (_thread.joinable()) _thread.join();
  if (_socket) {
    try {
      if (_socket->Connected()) _socket->Shut();
    } catch (const std::system_error& error) {
      NetLog::Write(error.what());
    }
    _socket.reset();
    Clear();
    NetLog::Write("====网络日志：Socket已完全关闭！");
  }
  if (needCleanRecvMsg) {
    _recvMsgs.Clear();
    _recvHighILMsgs.Clear();
    _recvILMsgs.Clear();
  }
}

void TcpClient::Clear() {
  _codec = {};
  _sendBuffer.clear();
  _sent = 0;
  _sending = nullptr;
  _sendMsgs.Clear();
  _sendRaws.Clear();
  CanPing(false);
}

void TcpClient::SendRaw(std::span<const uint8_t> shareBuffer, int length) {
  if (length < 0 || static_cast<size_t>(length) > shareBuffer.size()) throw std::out_of_range("Outside of the buffer");
  const auto frame = shareBuffer.first(static_cast<size_t>(length));
  _sendRaws.Enqueue(Bytes(frame.begin(), frame.end()));
}

void TcpClient::SetBufferInt(std::span<uint8_t> buf, int value, int offset) {
  if (offset < 0 || static_cast<size_t>(offset) + 4 > buf.size()) throw std::out_of_range("Outside of the buffer");
  FrameCodec::WriteInt(buf.subspan(static_cast<size_t>(offset)), value);
}

void TcpClient::CanPing(bool value) {
  _pings.With([value](PingWatch& pings) { pings.CanPing(value); });
}

}  // namespace velmora::MsgUtils
