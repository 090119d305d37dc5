#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <stdexcept>

#include "net/rc4.h"
#include "protocol/msg_base.h"

namespace velmora::MsgUtils {

/// Thrown for a received length that no frame may have; the connection is of no use afterwards.
struct BadFrame : std::runtime_error {
  explicit BadFrame(int length) : std::runtime_error("Bad frame length"), length(length) {}
  int length;
};

/// The frames of one connection, without socket, thread or clock. All numbers are big-endian.
///
///   every frame      length of the whole frame (4 bytes), message id (4), body
///   the first one    length (4), the key of the cipher; comes from the server
///
/// What the client sends is enciphered from its fifth byte on, in one keystream; what it receives is plain.
class FrameCodec {
 public:
  static constexpr int HEAD_SIZE = 8;
  static constexpr int MAX_MSG_SIZE = 262'144;     // of a received length less 4
  static constexpr int SEND_BUFFER_SIZE = 65'536;  // of a whole sent frame

  /// Takes the next bytes of the stream, cut anywhere, and calls `onFrame(id, body)` for each frame that is complete.
  /// The bodies last for the call.
  template <class F>
  void Receive(std::span<const uint8_t> data, F&& onFrame) {
    while (!data.empty()) {
      const std::optional<std::span<const uint8_t>> frame = NextFrame(data);
      if (!frame) return;
      if (cipher_) {
        onFrame(ReadInt(frame->subspan(4)), frame->subspan(HEAD_SIZE));
      } else {
        cipher_.emplace(frame->subspan(4));
      }
    }
  }

  /// Nothing may be sent before the key has come.
  bool HasKey() const { return cipher_.has_value(); }
  /// Adds the enciphered frame of a message to `out`. Throws BadMessage for one that cannot be encoded or is too large.
  void Write(const msg_base& message, Bytes& out);
  /// The same for a complete plain frame.
  void WriteRaw(std::span<const uint8_t> frame, Bytes& out);

  static int32_t ReadInt(std::span<const uint8_t> data);
  static void WriteInt(std::span<uint8_t> data, int32_t value);

 private:
  /// Takes one whole frame off the front of `data`, together with what came before; none: more has to come, and all of
  /// `data` is kept.
  std::optional<std::span<const uint8_t>> NextFrame(std::span<const uint8_t>& data);
  size_t FrameSize(std::span<const uint8_t> start) const;
  void Encipher(Bytes& out, size_t start);

  std::optional<Utils::RC4> cipher_;
  Bytes partial_;  // the beginning of a frame, or a whole one that came in pieces
  bool partialDone_ = false;
};

}  // namespace velmora::MsgUtils
