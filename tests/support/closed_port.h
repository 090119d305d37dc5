#pragma once

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace velmora {

/// A port of the loopback that refuses connections, and that nobody else gets meanwhile.
class ClosedPort {
 public:
  ClosedPort() {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof(address);
    auto* raw = reinterpret_cast<sockaddr*>(&address);
    bind(handle_, raw, size);  // but never listens
    getsockname(handle_, raw, &size);
    port_ = ntohs(address.sin_port);
  }
  ClosedPort(const ClosedPort&) = delete;
  ~ClosedPort() { close(handle_); }

  int Port() const { return port_; }

 private:
  const int handle_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  int port_;
};

}  // namespace velmora
