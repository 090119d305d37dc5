#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <span>
#include <stdexcept>

#include "base/bytes.h"
#include "base/tracked.h"

// The messages exchanged with the game server, and the records inside them:
//
//   Bytes body = MsgUtils::Encode(message);                                      // of any message
//   auto pong = MsgUtils::Decode<msg::SCPing>(body);                             // when the class is known
//   std::unique_ptr<MsgUtils::msg_base> any = msg::MsgParser::Parse(id, body);   // when the id is (msg_parser.h)
//
// Both throw `BadMessage`. A body has neither id nor length of its own: they travel in the frame header. The classes
// are generated from the schema: `message SCPing` in schema/player.proto is `msg::SCPing` in "protocol/msg/player.h".
namespace velmora::MsgUtils {

struct MessageType;
class Writer;

/// Thrown for a body that is no message, and for a message with an enumeration value that has no name.
struct BadMessage : std::runtime_error {
  using runtime_error::runtime_error;
};

/// The base of every message and record.
class msg_base : public Tracked {
 public:
  msg_base() = default;
  msg_base(const msg_base& other);
  msg_base(msg_base&& other) noexcept = default;
  msg_base& operator=(const msg_base& other);
  msg_base& operator=(msg_base&& other) noexcept = default;

  /// The fields that came with tags the class does not declare, byte for byte in their order of arrival; encoding
  /// writes them back. None when there are none, unless asked to make the store.
  virtual Bytes* GetExtensionObject(bool createIfMissing);
  const Bytes* GetExtensionObject() const { return undeclared_.get(); }

  /// What the frame header names the message by; 0 for a record.
  virtual int32_t _msgid() const;
  /// The class by name and its fields one by one (message_type.h).
  virtual const MessageType& _type() const = 0;
  /// Writes the declared fields before `at` (codec.h).
  virtual uint8_t* _write(Writer&, uint8_t* at) const { return at; }

 private:
  std::unique_ptr<Bytes> undeclared_;
};

/// Appends the body of `message` to `out`, which stays as it was when this throws.
void Encode(const msg_base& message, Bytes& out);
Bytes Encode(const msg_base& message);

/// Reads a body into `message`, on top of what it holds: single values are replaced, lists grow. Leaves it half
/// filled when it throws.
void Decode(std::span<const uint8_t> body, msg_base& message);
template <std::derived_from<msg_base> T>
T Decode(std::span<const uint8_t> body) {
  T message;
  Decode(body, message);
  return message;
}

}  // namespace velmora::MsgUtils
