#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <stdexcept>

#include "net/rc4.h"
#include "protocol/msg_base.h"

namespace velmora::MsgUtils {

/// Thrown for a length that no frame of the peer may have; the rest of its stream is of no use.
struct BadFrame : std::runtime_error {
  using runtime_error::runtime_error;
};

/// The frames of one connection, without socket, thread or clock. Numbers are big-endian.
///
///   length of the whole frame (4 bytes) | message id (4) | body
///   length (4) | key of the cipher                                  the server's first frame
///
/// What the client sends is enciphered from its fifth byte on, in one keystream; what the server sends is plain.
class FrameCodec {
 public:
  static constexpr int HEAD_SIZE = 8;
  static constexpr int MAX_MSG_SIZE = 262'144;     // of a received length less 4
  static constexpr int SEND_BUFFER_SIZE = 65'536;  // of a whole sent frame

  /// Takes the next bytes of the server's stream, cut anywhere, and calls `onFrame(id, body)` for every frame that is
  /// complete now. A body lasts for the call. Throws `BadFrame`.
  template <class F>
  void Receive(std::span<const uint8_t> data, F onFrame) {
    while (true) {
      const std::span<const uint8_t> frame = NextFrame(data);
      if (frame.empty()) return;
      if (cipher_) {
        onFrame(ReadInt(frame.subspan(4)), frame.subspan(HEAD_SIZE));
      } else {
        cipher_.emplace(frame.subspan(4));
      }
    }
  }

  /// Nothing may be sent before the key has come.
  bool HasKey() const { return cipher_.has_value(); }
  /// Appends the frame of a message to `out`. Throws `BadMessage`, and leaves `out` alone, when it cannot be encoded or
  /// is too large.
  void Write(const msg_base& message, Bytes& out);
  /// The same for a complete frame that is not enciphered yet.
  void WriteRaw(std::span<const uint8_t> frame, Bytes& out);

  static int32_t ReadInt(std::span<const uint8_t> data);
  static void WriteInt(std::span<uint8_t> data, int32_t value);

 private:
  /// Takes a whole frame off the front of `data`. None: all of `data` is kept until more comes.
  std::span<const uint8_t> NextFrame(std::span<const uint8_t>& data);
  size_t FrameSize(std::span<const uint8_t> start) const;
  void Encipher(std::span<uint8_t> frame);

  std::optional<Utils::RC4> cipher_;
  Bytes pieces_;        // of a frame that comes in more than one
  bool whole_ = false;  // they are one whole frame, which the caller has got: it goes with the next bytes
};

}  // namespace velmora::MsgUtils
