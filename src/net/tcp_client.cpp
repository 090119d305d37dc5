#include "net/tcp_client.h"

#include <chrono>
#include <stdexcept>

#include "base/clock.h"
#include "base/text/format.h"
#include "net/connection.h"
#include "net/net_log.h"

namespace velmora::MsgUtils {

TcpClient::TcpClient() : startTime_(Clock::Main().Seconds()) {}

TcpClient::~TcpClient() {
  RealClose(true);
  NetLog::Flush();
}

bool TcpClient::Connect(const std::string& ip, int port) {
  if (isConnecting_) {
    NetLog::Write("====网络日志：_connecting == true, 当前正在连接中不必再次连接！");
    return false;
  }
  if (connection_) {
    NetLog::Write("====错误 网络日志：socket != null, 不能调用Connect！");
    return false;
  }
  isConnecting_ = true;
  host_ = ip;
  port_ = port;
  try {
    if (host::TcpSocket::IsAddress(ip)) {
      Begin({ip});
    } else {
      lookup_ = host::TcpSocket::ResolveLater(ip);  // without a network the name service takes many seconds
    }
    return true;
  } catch (const std::exception& error) {
    NetLog::Write(error.what());
    attempt_.reset();
    return false;
  }
}

void TcpClient::Begin(const Addresses& addresses) {
  if (addresses.empty()) throw std::runtime_error("Unknown host: " + host_);
  attempt_.emplace(addresses.front());
  NetLog::Write(Format("====net log: socket.BeginConnect ip:{0} address:{1} port:{2} hashCode:{3} handle:{4} !", host_,
                       addresses.front(), port_, attempt_->Id(), attempt_->Handle()));
  attempt_->Connect(port_);
}

void TcpClient::Update(bool dealing) {
  if (isConnecting_) {
    CheckConnectResult();
  } else if (connection_) {  // not one that has just come up: `dealing` knows nothing of it yet
    CheckConnection(dealing);
  }
  NetLog::Flush();
}

void TcpClient::CheckConnectResult() {
  try {
    if (lookup_.valid()) {
      if (lookup_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
      Begin(lookup_.get());
    }
    if (attempt_) {
      if (!attempt_->Established()) return;
      attempt_->Buffers(131'072);
      NetLog::Write("====网络日志：IsConnected() == true, 连接成功！");
    }
  } catch (const std::exception& error) {
    NetLog::Write(error.what());
    attempt_.reset();
  }
  isConnecting_ = false;
  if (!attempt_) {
    NetLog::Write("====网络日志：连接失败！");
    onConnectFailed_();
    return;
  }
  NetLog::Write("====网络日志：连接成功！");
  connection_ = std::make_unique<Connection>(*std::move(attempt_), inbox_, startTime_, pingResponseTime_);
  attempt_.reset();
  onConnectSucceeded_();
}

void TcpClient::CheckConnection(bool dealing) {
  connection_->DropSent();
  if (!connection_->Ended()) return;
  if (isClosing_) return RealClose(dropsReceived_);
  if (dealing && inbox_.Count() > 0) return;  // the server's last words may be the reason
  RealClose(true);
  NetLog::Write("====网络日志：网络强制关闭， 原因为 TcpClient.Update()中IsConnectException == true ！");
  onConnectException_();
}

void TcpClient::Close(bool needCleanRecvMsg) {
  if (!connection_ || connection_->Ended()) return RealClose(needCleanRecvMsg);
  isClosing_ = true;
  dropsReceived_ = needCleanRecvMsg;
  connection_->Stop();
  if (needCleanRecvMsg) inbox_.Clear();
  NetLog::Write("====网络日志：读写线程还在运行，Socket即将关闭！");
}

void TcpClient::RealClose(bool needCleanRecvMsg) {
  isClosing_ = false;
  isConnecting_ = false;
  lookup_ = {};
  if (attempt_) {
    attempt_.reset();
    NetLog::Write("====网络日志：丢弃此次连接已完成！");
  }
  if (connection_) {
    pingResponseTime_ = connection_->PingResponeTime();
    connection_.reset();
    NetLog::Write("====网络日志：Socket已完全关闭！");
  }
  if (needCleanRecvMsg) inbox_.Clear();
}

bool TcpClient::IsConnected() const {
  return connection_ && connection_->Connected();
}

void TcpClient::Send(std::shared_ptr<const msg_base> msg) {
  if (connection_) connection_->Send(std::move(msg));
}

void TcpClient::SendRaw(std::span<const uint8_t> shareBuffer, int length) {
  if (length < 0 || static_cast<size_t>(length) > shareBuffer.size()) throw std::out_of_range("Outside of the buffer");
  const auto frame = shareBuffer.first(static_cast<size_t>(length));
  if (connection_) connection_->SendRaw(Bytes(frame.begin(), frame.end()));
}

void TcpClient::SetBufferInt(std::span<uint8_t> buf, int value, int offset) {
  if (offset < 0 || static_cast<size_t>(offset) + 4 > buf.size()) throw std::out_of_range("Outside of the buffer");
  FrameCodec::WriteInt(buf.subspan(static_cast<size_t>(offset)), value);
}

void TcpClient::DealMessage() {
  if (isClosing_) return;  // what still comes is for nobody
  const bool full = inbox_.Full();
  inbox_.Deal();
  if (full && connection_) connection_->Wake();  // it may read again
}

bool TcpClient::CanPing() const {
  return connection_ && connection_->CanPing();
}

void TcpClient::CanPing(bool value) {
  if (connection_) connection_->CanPing(value);
}

float TcpClient::PingResponeTime() const {
  return connection_ ? connection_->PingResponeTime() : pingResponseTime_;
}

}  // namespace velmora::MsgUtils
