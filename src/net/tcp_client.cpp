#include "net/tcp_client.h"

#include <algorithm>
#include <system_error>

#include "base/clock.h"
#include "base/text/format.h"
#include "config/conf.h"
#include "core/logger.h"
#include "host/app/log.h"

namespace velmora::MsgUtils {

namespace {

int64_t Milliseconds() {
  return Clock::Main().Utc().Ticks() / 10'000;
}

}  // namespace

/// One try to connect. It is an object of its own: a late result of an abandoned one reaches nobody.
struct TcpClient::Attempt {
  enum Result { Connecting, Succeed, Failed };

  explicit Attempt(const std::string& address) : socket(address) {}

  host::TcpSocket socket;  // the pool's until there is a result
  std::stop_source stop;
  std::string error;
  std::atomic<Result> result = Connecting;
};

TcpClient::TcpClient() : _recvBuffer(RECV_BUFFER_SIZE), _started(Clock::Main().Seconds()) {
  if (const auto param = Game::Config::ConfParam::Get("highILMsgIDs")) {
    const std::string& ids = param->value;
    for (size_t start = 0; start < ids.size();) {
      const size_t end = std::min(ids.find(',', start), ids.size());
      if (const std::optional<int32_t> id = ParseInt(std::string_view(ids).substr(start, end - start))) {
        _highILMsgIDs.insert(*id);
      }
      start = end + 1;
    }
  }
  if (_highILMsgIDs.empty()) {
    host::Log().Write(host::LogKind::Error, "Exception :_highILMsgIDs is null,检查param 表 highILMsgIDs");
  }
}

TcpClient::~TcpClient() {
  if (_attempt) _attempt->stop.request_stop();
  _thread = {};
}

bool TcpClient::Connect(const std::string& ip, int port) {
  if (_attempt) {
    Log("====网络日志：_connecting == true, 当前正在连接中不必再次连接！");
    return false;
  }
  if (_socket) {
    Log("====错误 网络日志：socket != null, 不能调用Connect！");
    return false;
  }
  _isConnectException = false;
  _isDelayClosing = false;
  try {
    const std::vector<std::string> addresses = host::TcpSocket::Resolve(ip);
    if (addresses.empty()) throw std::runtime_error("Unknown host: " + ip);
    _attempt = std::make_shared<Attempt>(addresses.front());
    Log(Format("====net log: socket.BeginConnect ip:{0} address:{1} port:{2} hashCode:{3} handle:{4} !", ip,
               addresses.front(), port, static_cast<int64_t>(_attempt->socket.Id()), _attempt->socket.Handle()));
    host::Workers::Shared().Do([attempt = _attempt, port](std::stop_token poolStop) {
      const std::stop_callback both(poolStop, [&attempt] { attempt->stop.request_stop(); });
      try {
        attempt->socket.Connect(port, attempt->stop.get_token());
        attempt->socket.Buffers(131'072);
        attempt->result = Attempt::Succeed;
      } catch (const std::exception& error) {
        attempt->error = error.what();
        attempt->result = Attempt::Failed;
      }
    });
    return true;
  } catch (const std::exception& error) {
    Log(error.what());
    // The next update reports the failure.
    _attempt = std::make_shared<Attempt>("127.0.0.1");
    _attempt->result = Attempt::Failed;
    return false;
  }
}

void TcpClient::Update() {
  CheckConnectResult();
  if (_isConnectException) {
    Close(true);
    Log("====网络日志：网络强制关闭， 原因为 TcpClient.Update()中IsConnectException == true ！");
    _isConnectException = false;
    _OnConnectExceptionCallback();
  }
  if (_isDelayClosing && !_isThreadRunning) {
    _isDelayClosing = false;
    RealClose(_delayNeedCleanRecvMsg);
  }
  LogFlush();
}

void TcpClient::CheckConnectResult() {
  if (!_attempt || _attempt->result == Attempt::Connecting) return;
  const std::shared_ptr<Attempt> attempt = std::exchange(_attempt, nullptr);
  if (attempt->result == Attempt::Failed) {
    if (!attempt->error.empty()) Log(attempt->error);
    Log("====网络日志：连接失败！");
    _OnConnectFailedCallback();
    return;
  }
  Log("====网络日志：连接成功！");
  _socket = std::move(attempt->socket);
  StartSocketIOThread();
  _OnConnectSucceedCallback();
}

void TcpClient::StartSocketIOThread() {
  _codec.emplace();
  _sendBuffer.clear();
  _sent = 0;
  CanPing(false);
  _sendMsgs.Clear();
  _sendRaws.Clear();
  _isThreadRunning = true;
  try {
    _thread = host::Thread(
        "_OnSocketIOLoop", [this](std::stop_token stop) { OnSocketIOLoop(stop); }, -1);
    Log("====网络日志：启动读写线程！");
  } catch (const std::exception& error) {
    Log(error.what());
    Log("====错误 网络日志：启动读写线程失败！");
    _isThreadRunning = false;
    _isConnectException = true;
  }
}

void TcpClient::Close(bool needCleanRecvMsg) {
  if (!_isThreadRunning) return RealClose(needCleanRecvMsg);
  _delayNeedCleanRecvMsg = needCleanRecvMsg;
  _isDelayClosing = true;
  _thread.request_stop();
  Log("====网络日志：读写线程还在运行，Socket即将关闭！");
}

void TcpClient::RealClose(bool needCleanRecvMsg) {
  _thread = {};  // its last steps are over in no time
  if (_attempt) _attempt->stop.request_stop();
  _attempt = nullptr;
  if (_socket) {
    try {
      if (_socket->Connected()) _socket->Shut();
    } catch (const std::system_error& error) {
      Log(error.what());
    }
    _socket.reset();
    CanPing(false);
    _sendMsgs.Clear();
    _sendRaws.Clear();
    Log("====网络日志：Socket已完全关闭！");
  }
  if (needCleanRecvMsg) ClearReceived();
}

void TcpClient::ClearReceived() {
  _recvMsgs.Clear();
  _recvHighILMsgs.Clear();
  _recvILMsgs.Clear();
}

void TcpClient::SendRaw(std::span<const uint8_t> shareBuffer, int length) {
  if (length < FrameCodec::HEAD_SIZE || static_cast<size_t>(length) > shareBuffer.size()) {
    Log("====错误 网络日志：SendRaw length " + std::to_string(length));
    return;
  }
  _sendRaws.Enqueue(Bytes(shareBuffer.begin(), shareBuffer.begin() + length));
}

void TcpClient::SetBufferInt(Bytes& buf, int value, int offset) {
  if (offset < 0 || static_cast<size_t>(offset) + 4 > buf.size()) throw std::out_of_range("Outside of the buffer");
  FrameCodec::WriteInt(std::span(buf).subspan(static_cast<size_t>(offset)), value);
}

void TcpClient::CanPing(bool value) {
  if (value) {
    // The flag last: who sees it sees these too.
    _csPingTime = 0;
    _scPingTime = Milliseconds();
    _csPingIndex = 0;
    _scPingIndex = 0;
  }
  _canPing = value;
}

void TcpClient::Log(const std::string& text) {
  _netLogCache.Enqueue(text + "  " + Clock::Main().Local().Text("yyyy/MM/dd-hh:mm:ss:fff") + "\n");
}

void TcpClient::LogFlush() {
  std::string line;
  for (int waiting = _netLogCache.Count(); waiting > 0 && _netLogCache.Dequeue(line); --waiting) {
    host::Log().Write(host::LogKind::Error, line);
  }
}

}  // namespace velmora::MsgUtils
