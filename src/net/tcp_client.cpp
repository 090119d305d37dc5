#include "net/tcp_client.h"

#include <chrono>
#include <stdexcept>

#include "base/clock.h"
#include "base/text/format.h"
#include "net/connection.h"
#include "net/net_log.h"

namespace velmora::MsgUtils {

TcpClient::TcpClient() : _started(Clock::Main().Seconds()) {}

TcpClient::~TcpClient() {
  RealClose(true);
  NetLog::Flush();
}

bool TcpClient::Connect(const std::string& ip, int port) {
  if (_isConnecting) {
    NetLog::Write("====网络日志：_connecting == true, 当前正在连接中不必再次连接！");
    return false;
  }
  if (_connection) {
    NetLog::Write("====错误 网络日志：socket != null, 不能调用Connect！");
    return false;
  }
  _isConnecting = true;
  _ip = ip;
  _port = port;
  try {
    if (host::TcpSocket::IsAddress(ip)) {
      Begin({ip});
    } else {
      _lookup = host::TcpSocket::ResolveLater(ip);  // without a network the name service takes many seconds
    }
    return true;
  } catch (const std::exception& error) {
    NetLog::Write(error.what());
    _attempt.reset();
    return false;
  }
}

void TcpClient::Begin(const Addresses& addresses) {
  if (addresses.empty()) throw std::runtime_error("Unknown host: " + _ip);
  _attempt.emplace(addresses.front());
  NetLog::Write(Format("====net log: socket.BeginConnect ip:{0} address:{1} port:{2} hashCode:{3} handle:{4} !", _ip,
                       addresses.front(), _port, _attempt->Id(), _attempt->Handle()));
  _attempt->Connect(_port);
}

void TcpClient::Update(bool dealing) {
  if (_isConnecting) {
    CheckConnectResult();
  } else if (_connection) {  // not one that has just come up: `dealing` knows nothing of it yet
    CheckConnection(dealing);
  }
  NetLog::Flush();
}

void TcpClient::CheckConnectResult() {
  try {
    if (_lookup.valid()) {
      if (_lookup.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
      Begin(_lookup.get());
    }
    if (_attempt) {
      if (!_attempt->Established()) return;
      _attempt->Buffers(131'072);
      NetLog::Write("====网络日志：IsConnected() == true, 连接成功！");
    }
  } catch (const std::exception& error) {
    NetLog::Write(error.what());
    _attempt.reset();
  }
  _isConnecting = false;
  if (!_attempt) {
    NetLog::Write("====网络日志：连接失败！");
    _OnConnectFailedCallback();
    return;
  }
  NetLog::Write("====网络日志：连接成功！");
  _connection = std::make_unique<Connection>(*std::move(_attempt), _inbox, _started, _pingResponeTime);
  _attempt.reset();
  _OnConnectSucceedCallback();
}

void TcpClient::CheckConnection(bool dealing) {
  _connection->DropSent();
  if (!_connection->Ended()) return;
  if (_isDelayClosing) return RealClose(_delayNeedCleanRecvMsg);
  if (dealing && _inbox.Count() > 0) return;  // the server's last words may be the reason
  RealClose(true);
  NetLog::Write("====网络日志：网络强制关闭， 原因为 TcpClient.Update()中IsConnectException == true ！");
  _OnConnectExceptionCallback();
}

void TcpClient::Close(bool needCleanRecvMsg) {
  if (!_connection || _connection->Ended()) return RealClose(needCleanRecvMsg);
  _isDelayClosing = true;
  _delayNeedCleanRecvMsg = needCleanRecvMsg;
  _connection->Stop();
  if (needCleanRecvMsg) _inbox.Clear();
  NetLog::Write("====网络日志：读写线程还在运行，Socket即将关闭！");
}

void TcpClient::RealClose(bool needCleanRecvMsg) {
  _isDelayClosing = false;
  _isConnecting = false;
  _lookup = {};
  if (_attempt) {
    _attempt.reset();
    NetLog::Write("====网络日志：丢弃此次连接已完成！");
  }
  if (_connection) {
    _pingResponeTime = _connection->PingResponeTime();
    _connection.reset();
    NetLog::Write("====网络日志：Socket已完全关闭！");
  }
  if (needCleanRecvMsg) _inbox.Clear();
}

bool TcpClient::IsConnected() const {
  return _connection && _connection->Connected();
}

void TcpClient::Send(std::shared_ptr<const msg_base> msg) {
  if (_connection) _connection->Send(std::move(msg));
}

void TcpClient::SendRaw(std::span<const uint8_t> shareBuffer, int length) {
  if (length < 0 || static_cast<size_t>(length) > shareBuffer.size()) throw std::out_of_range("Outside of the buffer");
  const auto frame = shareBuffer.first(static_cast<size_t>(length));
  if (_connection) _connection->SendRaw(Bytes(frame.begin(), frame.end()));
}

void TcpClient::SetBufferInt(std::span<uint8_t> buf, int value, int offset) {
  if (offset < 0 || static_cast<size_t>(offset) + 4 > buf.size()) throw std::out_of_range("Outside of the buffer");
  FrameCodec::WriteInt(buf.subspan(static_cast<size_t>(offset)), value);
}

void TcpClient::DealMessage() {
  if (_isDelayClosing) return;  // what still comes is for nobody
  const bool full = _inbox.Full();
  _inbox.Deal();
  if (full && _connection) _connection->Wake();  // it may read again
}

bool TcpClient::CanPing() const {
  return _connection && _connection->CanPing();
}

void TcpClient::CanPing(bool value) {
  if (_connection) _connection->CanPing(value);
}

float TcpClient::PingResponeTime() const {
  return _connection ? _connection->PingResponeTime() : _pingResponeTime;
}

}  // namespace velmora::MsgUtils
