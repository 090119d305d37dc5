/*
 * Wraps a non-blocking stream socket together with an eventfd that can interrupt its wait. A host
 * name becomes numeric addresses first, and a socket is made for one of them, since the address
 * decides the family. After that `Connect` starts the connection, `Established` is asked until it
 * holds, and `Read` and `Write` move what is possible at the moment, with `Wait` in between.
 * Temporary obstacles come back as an empty optional, other errors as exceptions.
 */
#include "host/net/tcp_socket.h"

#include <fcntl.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <memory>
#include <system_error>
#include <thread>
#include <utility>

namespace velmora::host {

namespace {

[[noreturn]] void Fail(int error, const char* what) {
  throw std::system_error(error, std::generic_category(), what);
}

using Addresses = std::unique_ptr<addrinfo, decltype([](addrinfo* list) { freeaddrinfo(list); })>;

// Null on failure, whatever the reason. Asking for streams alone keeps an address from being
// listed once per socket type.
Addresses Look(const std::string& host, const char* port, int flags) {
  addrinfo hints{};
  hints.ai_socktype = SOCK_STREAM;
  hints.ai_flags = flags;
  addrinfo* found = nullptr;
  return Addresses(getaddrinfo(host.c_str(), port, &hints, &found) == 0 ? found : nullptr);
}

Addresses Numeric(const std::string& address, int port) {
  Addresses found = Look(address, std::to_string(port).c_str(), AI_NUMERICHOST | AI_NUMERICSERV);
  if (!found) Fail(EINVAL, "This is no address");
  return found;
}

}  // namespace

bool TcpSocket::IsAddress(const std::string& host) {
  return Look(host, nullptr, AI_NUMERICHOST) != nullptr;
}

std::vector<std::string> TcpSocket::Resolve(const std::string& host) {
  // The numeric attempt comes first because AI_ADDRCONFIG leaves out families for which this
  // machine has no address; a literal address must not depend on that.
  Addresses found = Look(host, nullptr, AI_NUMERICHOST);
  if (!found) found = Look(host, nullptr, AI_ADDRCONFIG);

  std::vector<std::string> addresses;
  // One pass per family puts IPv6 in front and keeps the order within each family.
  for (const int family : {AF_INET6, AF_INET}) {
    for (const addrinfo* at = found.get(); at; at = at->ai_next) {
      char text[NI_MAXHOST];
      if (at->ai_family == family &&
          getnameinfo(at->ai_addr, at->ai_addrlen, text, sizeof(text), nullptr, 0, NI_NUMERICHOST) == 0) {
        addresses.emplace_back(text);
      }
    }
  }
  return addresses;
}

std::future<std::vector<std::string>> TcpSocket::ResolveLater(std::string host) {
  // The future of a packaged task doesn't block when it is destroyed, unlike one from
  // `std::async`, so the caller can drop it at any time. An exception in the lookup reaches the
  // caller through it.
  std::packaged_task<std::vector<std::string>()> look([host = std::move(host)] { return Resolve(host); });
  std::future<std::vector<std::string>> answer = look.get_future();
  // Without a network the name service takes many seconds, and nothing can interrupt it. No end of a connection, or of
  // the program, may wait so long, so this one thread is joined by nobody: it uses nothing but what it holds itself.
  std::thread(std::move(look)).detach();
  return answer;
}

TcpSocket::TcpSocket(const std::string& address) : address_(address) {
  static std::atomic<uint64_t> lastId = 0;
  id_ = ++lastId;
  // Only the family matters here, hence port 0. A text that is no address throws before any handle
  // exists.
  handle_ = socket(Numeric(address, 0)->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  wake_ = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
  if (handle_ < 0 || wake_ < 0) {
    // `Close` can overwrite errno, so it is saved first. The destructor doesn't run when a
    // constructor throws, so the handle that did open is closed here.
    const int error = errno;
    Close();
    Fail(error, "Cannot make a socket");
  }
  const int on = 1;  // small messages don't wait for each other's receipts
  setsockopt(handle_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof(on));
}

TcpSocket::TcpSocket(TcpSocket&& other) noexcept
    : address_(std::move(other.address_)),
      id_(other.id_),
      handle_(std::exchange(other.handle_, -1)),
      wake_(std::exchange(other.wake_, -1)) {}

// Swaps, so the former connection of this object stays open until `other` is destroyed.
TcpSocket& TcpSocket::operator=(TcpSocket&& other) noexcept {
  std::swap(address_, other.address_);
  std::swap(id_, other.id_);
  std::swap(handle_, other.handle_);
  std::swap(wake_, other.wake_);
  return *this;
}

TcpSocket::~TcpSocket() {
  Close();
}

// Leaves the numbers in place, so it may run only once, as the object's last act: the system can
// give a closed number to someone else.
void TcpSocket::Close() {
  for (const int handle : {handle_, wake_}) {
    if (handle >= 0) close(handle);
  }
}

void TcpSocket::Connect(int port) {
  const Addresses target = Numeric(address_, port);
  // A non-blocking connect normally reports EINPROGRESS; `Established` tells how it ended.
  if (connect(handle_, target->ai_addr, target->ai_addrlen) != 0 && errno != EINPROGRESS) Fail(errno, "Cannot connect");
}

bool TcpSocket::Established() const {
  if (!Polls(POLLOUT | POLLERR | POLLHUP)) return false;
  int error = 0;
  socklen_t size = sizeof(error);
  getsockopt(handle_, SOL_SOCKET, SO_ERROR, &error, &size);
  // These two errors mean that a connection stood and was lost, so it counts as established. A
  // refusal, ECONNREFUSED, throws.
  const bool brokenSince = error == ECONNRESET || error == EPIPE;
  if (error != 0 && !brokenSince) Fail(error, "Cannot connect");
  return true;
}

bool TcpSocket::Polls(short events) const {
  pollfd now{handle_, events, 0};
  // The system reports errors and hang-ups even unasked; the mask keeps them from passing for the
  // events in question.
  return poll(&now, 1, 0) > 0 && (now.revents & events) != 0;
}

bool TcpSocket::Connected() const {
  sockaddr_storage peer;
  socklen_t size = sizeof(peer);
  return getpeername(handle_, reinterpret_cast<sockaddr*>(&peer), &size) == 0;
}

bool TcpSocket::Readable() const {
  return Polls(POLLIN);
}
bool TcpSocket::Broken() const {
  return Polls(POLLERR);
}

int TcpSocket::Waiting() const {
  int bytes = 0;
  if (ioctl(handle_, FIONREAD, &bytes) != 0) Fail(errno, "Cannot ask the socket");
  return bytes;
}

std::optional<size_t> TcpSocket::Read(std::span<uint8_t> into) {
  const ssize_t count = recv(handle_, into.data(), into.size(), 0);
  // An empty `into` can give 0 too, which would look like a closed peer.
  if (count >= 0) return count;
  if (errno == EAGAIN || errno == EINTR) return std::nullopt;
  Fail(errno, "Cannot read from the socket");
}

std::optional<size_t> TcpSocket::Write(std::span<const uint8_t> data) {
  // It may take only a part of the data; the caller has to send the rest. With a closed connection
  // MSG_NOSIGNAL gives EPIPE instead of SIGPIPE.
  const ssize_t count = send(handle_, data.data(), data.size(), MSG_NOSIGNAL);
  if (count >= 0) return count;
  if (errno == EAGAIN || errno == EINTR || errno == ENOBUFS) return std::nullopt;
  Fail(errno, "Cannot write to the socket");
}

void TcpSocket::Wait(int milliseconds, bool read, bool write) {
  const int events = (read ? POLLIN : 0) | (write ? POLLOUT : 0);
  pollfd either[] = {{handle_, static_cast<short>(events), 0}, {wake_, POLLIN, 0}};
  uint64_t wakes;
  // A negative time would make `poll` wait forever, so it becomes 0. Reading resets the eventfd's
  // counter, so several wakes end one wait; unread, it would end all later ones at once.
  if (poll(either, 2, std::max(milliseconds, 0)) > 0 && either[1].revents) (void)!::read(wake_, &wakes, sizeof(wakes));
}

// The counter keeps a wake that comes while nobody waits. A failed write can be ignored when the
// counter is full, since it is then readable anyway.
void TcpSocket::Wake() {
  const uint64_t one = 1;
  (void)!::write(wake_, &one, sizeof(one));
}

void TcpSocket::Buffers(int bytes) {
  for (const int option : {SO_RCVBUF, SO_SNDBUF}) {
    if (setsockopt(handle_, SOL_SOCKET, option, &bytes, sizeof(bytes)) != 0) Fail(errno, "Cannot size the buffers");
  }
}

void TcpSocket::Shut() {
  // Fails on a socket that isn't connected. The handle stays open until the destructor.
  if (shutdown(handle_, SHUT_RDWR) != 0) Fail(errno, "Cannot shut the socket");
}

}  // namespace velmora::host
