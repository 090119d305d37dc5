#pragma once

#include <cstdint>
#include <future>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace velmora::host {

/// One TCP connection. Only `Resolve` and `Wait` wait, and a write never raises a signal.
/// Failures throw std::system_error. One thread at a time, but for `Wake`. The destructor closes it.
class TcpSocket {
 public:
  /// Whether it is an address; a name has to be looked up.
  static bool IsAddress(const std::string& host);
  /// The addresses of a host name, those of IPv6 first; an address stands for itself. None when the
  /// name is unknown. Waits for the name service.
  static std::vector<std::string> Resolve(const std::string& host);
  /// The same in the background. Whoever no longer wants the answer lets go of it.
  static std::future<std::vector<std::string>> ResolveLater(std::string host);

  /// A socket for an address that `Resolve` gave, not connected yet.
  explicit TcpSocket(const std::string& address);
  TcpSocket(TcpSocket&& other) noexcept;
  TcpSocket& operator=(TcpSocket&& other) noexcept;
  ~TcpSocket();

  /// Begins to connect.
  void Connect(int port);
  /// True once the connection stands, also when the peer has ended it since. Throws when there will be none.
  bool Established() const;

  /// A number of its own, never used again; the system's handle is.
  uint64_t Id() const { return id_; }
  int Handle() const { return handle_; }

  bool Connected() const;
  /// True also when the peer has closed: then nothing is `Waiting`.
  bool Readable() const;
  /// An error condition; a peer that has closed is none.
  bool Broken() const;
  /// The number of bytes that can be read at once.
  int Waiting() const;

  /// How many bytes were taken; none when it is not possible now. A read of 0 bytes means that the peer has closed.
  std::optional<size_t> Read(std::span<uint8_t> into);
  std::optional<size_t> Write(std::span<const uint8_t> data);

  /// Until there are bytes to `read`, room to `write`, an error, or a `Wake`; at most so long.
  void Wait(int milliseconds, bool read, bool write);
  /// From any thread: ends the wait, or else the next one.
  void Wake();

  /// The size of the system's buffers, each way.
  void Buffers(int bytes);
  /// Ends the connection in both directions; the peer reads an end.
  void Shut();

 private:
  void Close();
  bool Polls(short events) const;

  std::string address_;
  uint64_t id_;
  int handle_ = -1;
  int wake_ = -1;  // an eventfd
};

}  // namespace velmora::host
