#include "world/game_server.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <stdexcept>

#include "protocol/msg/msg_def.h"

namespace velmora {

namespace {

const std::string key = "Velmora test key";

uint32_t ReadBig(const uint8_t* at) {
  return uint32_t{at[0]} << 24 | uint32_t{at[1]} << 16 | uint32_t{at[2]} << 8 | at[3];
}

void AddBig(Bytes& bytes, uint32_t value) {
  for (int shift = 24; shift >= 0; shift -= 8) bytes.push_back(static_cast<uint8_t>(value >> shift));
}

}  // namespace

/// RC4, written down from its definition.
class GameServer::Cipher {
 public:
  Cipher() {
    for (int n = 0; n < 256; ++n) state_[n] = n;
    for (int n = 0, m = 0; n < 256; ++n) {
      m = (m + state_[n] + key[static_cast<size_t>(n) % key.size()]) % 256;
      std::swap(state_[n], state_[m]);
    }
  }
  uint8_t Decipher(uint8_t byte) {
    a_ = (a_ + 1) % 256;
    b_ = (b_ + state_[a_]) % 256;
    std::swap(state_[a_], state_[b_]);
    return static_cast<uint8_t>(byte ^ state_[(state_[a_] + state_[b_]) % 256]);
  }

 private:
  int state_[256];
  int a_ = 0, b_ = 0;
};

GameServer::GameServer() : listener_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof(address);
  auto* any = reinterpret_cast<sockaddr*>(&address);
  if (bind(listener_, any, size) != 0 || listen(listener_, 8) != 0 || getsockname(listener_, any, &size) != 0) {
    throw std::runtime_error("The game server finds no port");
  }
  port_ = ntohs(address.sin_port);
  thread_ = std::jthread([this](std::stop_token stop) { Serve(stop); });
}

GameServer::~GameServer() {
  thread_ = {};
  Close(false);
  close(listener_);
}

void GameServer::On(int id, Handler handler) {
  With([&] { handlers_[id] = std::move(handler); });
}

void GameServer::Send(const MsgUtils::msg_base& message) {
  Send(message._msgid(), MsgUtils::Encode(message));
}

void GameServer::Send(int id, Bytes body) {
  Bytes frame;
  AddBig(frame, static_cast<uint32_t>(8 + body.size()));
  AddBig(frame, static_cast<uint32_t>(id));
  frame.insert(frame.end(), body.begin(), body.end());
  SendBytes(std::move(frame));
}

void GameServer::SendBytes(Bytes bytes) {
  With([&] { out_.insert(out_.end(), bytes.begin(), bytes.end()); });
}

void GameServer::Drop(bool reset) {
  With([=, this] {
    drop_ = true;
    reset_ = reset;
  });
}

int GameServer::Connections() const {
  std::lock_guard lock(mutex_);
  return connections_;
}

std::vector<int> GameServer::TakeReceived() {
  std::vector<int> ids;
  With([&] {
    for (; taken_ < received_.size(); ++taken_) ids.push_back(received_[taken_].first);
  });
  return ids;
}

Bytes GameServer::LastBody(int id) const {
  std::lock_guard lock(mutex_);
  for (size_t i = received_.size(); i-- > 0;) {
    if (received_[i].first == id) return received_[i].second;
  }
  return {};
}

void GameServer::Serve(std::stop_token stop) {
  while (!stop.stop_requested()) {
    pollfd waiting[] = {{listener_, POLLIN, 0}, {client_, POLLIN, 0}};
    poll(waiting, client_ < 0 ? 1 : 2, 2);
    if (waiting[0].revents) Accept();
    bool drop = false, reset = false, stall = false;
    With([&] {
      drop = drop_ && out_.empty();  // what was sent before comes before
      if (drop) drop_ = false;
      reset = reset_;
      stall = stall_;
    });
    if (client_ < 0) continue;
    if (drop) {
      Close(reset);
      continue;
    }
    if (waiting[1].revents && !stall) Read();
    if (client_ >= 0) Write();
  }
}

void GameServer::Accept() {
  const int fresh = accept4(listener_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
  if (fresh < 0) return;
  Close(false);
  client_ = fresh;
  in_.clear();
  cipher_ = std::make_unique<Cipher>();
  bool away = false;
  With([&] {
    ++connections_;
    out_.clear();
    away = turnAway_;
    if (!holdKey_) {
      AddBig(out_, static_cast<uint32_t>(4 + key.size()));
      out_.insert(out_.end(), key.begin(), key.end());
    }
  });
  if (away) Close(false);
}

void GameServer::Read() {
  uint8_t buffer[65536];
  const ssize_t count = recv(client_, buffer, sizeof buffer, 0);
  if (count <= 0) return Close(false);
  in_.insert(in_.end(), buffer, buffer + count);
  size_t start = 0;
  while (in_.size() - start >= 8) {
    const size_t length = ReadBig(&in_[start]);
    if (length < 8 || length > 65536) throw std::logic_error("The client sent a frame of " + std::to_string(length));
    if (in_.size() - start < length) break;
    Bytes plain;
    for (size_t i = 4; i < length; ++i) plain.push_back(cipher_->Decipher(in_[start + i]));
    start += length;
    const int id = static_cast<int>(ReadBig(plain.data()));
    Bytes body(plain.begin() + 4, plain.end());
    Handler handler;
    With([&] {
      received_.emplace_back(id, body);
      const auto found = handlers_.find(id);
      if (found != handlers_.end()) handler = found->second;
    });
    if (handler) {
      handler(body);
    } else if (id == msg::MsgDef::CSPing) {
      Send(msg::MsgDef::SCPing, {});
    }
  }
  in_.erase(in_.begin(), in_.begin() + static_cast<std::ptrdiff_t>(start));
}

void GameServer::Write() {
  std::lock_guard lock(mutex_);
  if (out_.empty()) return;
  const ssize_t count = send(client_, out_.data(), out_.size(), MSG_NOSIGNAL);
  if (count > 0) out_.erase(out_.begin(), out_.begin() + count);
}

void GameServer::Close(bool reset) {
  if (client_ < 0) return;
  if (reset) {
    const linger now{1, 0};
    setsockopt(client_, SOL_SOCKET, SO_LINGER, &now, sizeof now);
  }
  close(std::exchange(client_, -1));
}

}  // namespace velmora
