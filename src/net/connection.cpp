#include "net/connection.h"

#include <string>
#include <system_error>
#include <utility>

#include "base/clock.h"
#include "net/inbox.h"
#include "net/net_log.h"
#include "net/tcp_client.h"
#include "protocol/msg/msg_def.h"
#include "protocol/msg/player.h"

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

Connection::Connection(host::TcpSocket socket, Inbox& inbox, double clientStart, float lastResponse)
    : inbox_(inbox),
      clientStart_(clientStart),
      socket_(std::move(socket)),
      pings_(PingWatch(lastResponse)),
      received_(receiveBufferSize_) {
  try {
    thread_ = host::Thread(
        "_OnSocketIOLoop", [this](const std::stop_token& stop) { Run(stop); }, -1);
    NetLog::Write("====网络日志：启动读写线程！");
  } catch (const std::system_error& error) {
    NetLog::Write(error.what());
    NetLog::Write("====错误 网络日志：启动读写线程失败！");
    ended_ = true;
  }
}

Connection::~Connection() {
  Stop();
  if (thread_.joinable()) thread_.join();
  try {
    if (socket_.Connected()) socket_.Shut();
  } catch (const std::system_error& error) {
    NetLog::Write(error.what());
  }
}

void Connection::Send(std::shared_ptr<const msg_base> message) {
  messages_.Enqueue(std::move(message));
  Wake();
}

void Connection::SendRaw(Bytes frame) {
  raws_.Enqueue(std::move(frame));
  Wake();
}

void Connection::CanPing(bool value) {
  pings_.With([value](PingWatch& pings) { pings.CanPing(value); });
  Wake();
}

void Connection::Run(const std::stop_token& stop) {
  NetLog::Write("====网络日志：读写线程开始运行...");
  const std::stop_callback wake(stop, [this] { Wake(); });
  const auto fail = [](int reason) {
    NetLog::Write("====错误 网络日志：_OnSocketExceptionHandler! exceptionCode = " + std::to_string(reason));
  };
  try {
    while (!stop.stop_requested()) {
      if (Reads()) Read();
      Ping();
      const bool complete = Write();
      if (socket_.Broken()) throw Broken{SocketFailed};
      socket_.Wait(TcpClient::LoopSleepMS, Reads(), !complete);
    }
  } catch (const Broken& end) {
    if (end.reason == SocketFailed || end.reason == WriteFailed || end.reason == WriteRawFailed) ReadLastWords(stop);
    fail(end.reason);
  } catch (const std::exception& error) {
    NetLog::Write(error.what());
    fail(LoopFailed);
  }
  NetLog::Write("====网络日志：读写线程结束运行...");
  ended_ = true;
}

/// False while the main thread has enough to do, or the server doesn't take what it gets: each of its messages may ask
/// for an answer.
bool Connection::Reads() const {
  constexpr int manyAnswers = 10'000;
  const bool serverReads = !codec_.HasKey() || messages_.Count() + raws_.Count() + sent_.Count() < manyAnswers;
  return serverReads && !inbox_.Full();
}

/// Once only: there may be no end of it, and pings and answers wait. False when nothing has arrived.
bool Connection::Read() {
  if (!socket_.Readable()) return false;
  if (Try(ClosedByServer, [this] { return socket_.Waiting(); }) == 0) throw Broken{ClosedByServer};
  Try(ReadFailed, [this] {
    const size_t count = socket_.Read(received_).value_or(0);
    codec_.Receive(std::span(received_).first(count),
                   [this](int id, std::span<const uint8_t> body) { OnFrame(id, body); });
  });
  return true;
}

/// A server that has closed while we were writing to it may have told why.
void Connection::ReadLastWords(const std::stop_token& stop) {
  try {
    while (!stop.stop_requested() && Read()) {
    }
  } catch (const Broken&) {  // the end that is known already
  }
}

void Connection::OnFrame(int id, std::span<const uint8_t> body) {
  if (id == msg::MsgDef::SCHandShake) {
    auto answer = std::make_shared<msg::CSHandShake>();
    answer->onlineTime = OnlineTime();
    messages_.Enqueue(std::move(answer));
  } else if (id == msg::MsgDef::SCPing) {
    pings_.With([](PingWatch& pings) { pings.Answered(); });
  } else {
    inbox_.Receive(id, body);
  }
  inbox_.ReceiveForScripts(id, body);
}

void Connection::Ping() {
  const bool deaf = inbox_.Full();
  switch (pings_.With([deaf](PingWatch& pings) { return pings.Next(deaf); })) {
    case PingWatch::Due::Nothing:
      return;
    case PingWatch::Due::Ping: {
      auto ping = std::make_shared<msg::CSPing>();
      ping->onlineTime = OnlineTime();
      return messages_.Enqueue(std::move(ping));
    }
    case PingWatch::Due::TooLate:
      NetLog::Write("====错误 网络日志：长时间未收到服务端的Ping返回！");
      throw Broken{NoPingAnswer};
  }
}

/// False when the socket takes no more: the rest goes first in a later round.
bool Connection::Write() {
  if (!codec_.HasKey()) return true;
  do {
    if (!WriteOut()) return false;
  } while (TakeNext());
  return true;
}

bool Connection::WriteOut() {
  while (written_ < frame_.size()) {
    const std::optional<size_t> count =
        Try(writeError_, [this] { return socket_.Write(std::span(frame_).subspan(written_)); });
    if (!count) return false;
    written_ += *count;
  }
  frame_.clear();
  written_ = 0;
  return true;
}

/// Makes the next frame: messages first.
bool Connection::TakeNext() {
  if (messages_.Dequeue(sending_)) {
    codec_.Write(*sending_, frame_);
    sent_.Enqueue(std::move(sending_));
    writeError_ = WriteFailed;
    return true;
  }
  Bytes raw;
  if (!raws_.Dequeue(raw)) return false;
  codec_.WriteRaw(raw, frame_);
  writeError_ = WriteRawFailed;
  return true;
}

int Connection::OnlineTime() const {
  return static_cast<int>(static_cast<int64_t>((Clock::Main().Seconds() - clientStart_) * 1000));
}

}  // namespace velmora::MsgUtils
