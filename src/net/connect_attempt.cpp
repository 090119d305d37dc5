/*
 * Resolves a host, opens a socket for its first address and leaves the slow connect to a pool
 * thread. The outcome shows in the atomic state. An attempt given up while it connects reports no
 * result: it drops its socket and stays at Connecting.
 */
#include "net/connect_attempt.h"

#include <stdexcept>

#include "base/text/format.h"
#include "host/threads.h"
#include "net/net_log.h"

namespace velmora::MsgUtils {

bool ConnectAttempt::Begin(const std::string& ip, int port) {
  try {
    const std::vector<std::string> addresses = host::TcpSocket::Resolve(ip);
    if (addresses.empty()) throw std::runtime_error("Unknown host: " + ip);
    socket_.emplace(addresses.front());
    NetLog::Write(Format("====net log: socket.BeginConnect ip:{0} address:{1} port:{2} hashCode:{3} handle:{4} !", ip,
                         addresses.front(), port, socket_->Id(), socket_->Handle()));
    // The captured share keeps the attempt alive until the thread is through, even if its owner
    // lets go. A shared_ptr must therefore hold the attempt before Begin is called.
    host::Workers::Shared().Do([self = shared_from_this(), port](const std::stop_token& end) {
      const std::stop_callback both(end, [&self] { self->GiveUp(); });
      self->Connect(port);
    });
    return true;
  } catch (const std::exception& error) {
    Fail(error.what());
    return false;
  }
}

void ConnectAttempt::Connect(int port) {
  std::string failure;
  try {
    socket_->Connect(port, stop_.get_token());
    socket_->Buffers(131'072);
    if (!socket_->Connected()) failure = "====错误 网络日志：IsConnected() == false, 连接未成功！";
  } catch (const std::exception& error) {
    failure = error.what();
  }
  // Asked before the failure, so giving up isn't reported as a failed connection.
  if (stop_.stop_requested()) {
    NetLog::Write("====网络日志：_connecting == false，应该丢弃此次连接！");
    socket_.reset();
    NetLog::Write("====网络日志：丢弃此次连接已完成！");
  } else if (!failure.empty()) {
    Fail(failure);
  } else {
    NetLog::Write("====网络日志：IsConnected() == true, 连接成功！");
    state_ = State::Succeeded;
  }
}

void ConnectAttempt::Fail(const std::string& reason) {
  NetLog::Write(reason);
  socket_.reset();
  // Set last: once a result shows, the socket is no longer the pool's to touch.
  state_ = State::Failed;
}

}  // namespace velmora::MsgUtils
