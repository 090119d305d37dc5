#pragma once

namespace velmora {

/// A listening socket on the loopback, with a port of its own.
class Listener {
 public:
  Listener();
  Listener(const Listener&) = delete;
  ~Listener();

  int Port() const { return port_; }
  /// Waits for the next connection: a blocking socket that the caller closes. -1 once `Shut` was called.
  int Accept();
  /// From any thread.
  void Shut();

 private:
  int handle_;
  int port_ = 0;
};

}  // namespace velmora
