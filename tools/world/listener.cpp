/*
 * Opens a loopback socket on a port that the system picks, and hands out its connections until it
 * is shut down.
 */
#include "world/listener.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>

namespace velmora {

Listener::Listener() : handle_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof(address);
  auto* raw = reinterpret_cast<sockaddr*>(&address);
  // The port in the address is still 0, which asks for a free one; getsockname then reads back
  // which it was.
  if (bind(handle_, raw, size) != 0 || listen(handle_, 64) != 0 || getsockname(handle_, raw, &size) != 0) {
    // Kept first, since close may change errno.
    const int error = errno;
    close(handle_);
    throw std::system_error(error, std::generic_category(), "Cannot listen");
  }
  port_ = ntohs(address.sin_port);
}

Listener::~Listener() {
  close(handle_);
}

int Listener::Accept() {
  int connection = -1;
  // Interrupted or aborted attempts are repeated; other errors, such as that after Shut, come out
  // as -1.
  do {
    connection = accept4(handle_, nullptr, nullptr, SOCK_CLOEXEC);
  } while (connection < 0 && (errno == EINTR || errno == ECONNABORTED));
  const int on = 1;
  setsockopt(connection, IPPROTO_TCP, TCP_NODELAY, &on, sizeof(on));
  return connection;
}

void Listener::Shut() {
  shutdown(handle_, SHUT_RDWR);
}

}  // namespace velmora
