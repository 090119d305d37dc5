#pragma once

#include <concepts>
#include <string_view>

#include "protocol/message_type.h"

// The two halves of the codec that the generated classes and the messages without a class share.
namespace velmora::MsgUtils {

/// How the value behind a key is stored: the lowest three bits of the key.
enum class Wire : uint32_t { Varint, Fixed64, Delimited, StartGroup, EndGroup, Fixed32 };

/// Throws `BadMessage` when `value` is none of `members`.
void CheckMember(int32_t value, const Members& members);

/// Writes a body from its last byte to its first, so that the length of a record is known when its turn comes. Every
/// function takes the place of the byte written last and returns the new one.
class Writer {
 public:
  uint8_t* End() { return end_; }
  std::span<const uint8_t> From(const uint8_t* at) const { return {at, end_}; }

  // One field: the value, and before it the key.
  uint8_t* Put(uint8_t* at, uint32_t key, int32_t value) { return Put(at, key, int64_t{value}); }
  uint8_t* Put(uint8_t* at, uint32_t key, int64_t value);
  uint8_t* Put(uint8_t* at, uint32_t key, bool value) { return Put(at, key, int64_t{value}); }
  uint8_t* Put(uint8_t* at, uint32_t key, float value);
  uint8_t* Put(uint8_t* at, uint32_t key, double value);
  uint8_t* Put(uint8_t* at, uint32_t key, std::string_view text);
  uint8_t* Put(uint8_t* at, uint32_t key, const Bytes& bytes) { return Put(at, key, AsText(bytes)); }
  /// Throws `BadMessage` when `value` is none of `members`.
  template <class E>
  requires std::is_enum_v<E> uint8_t* Put(uint8_t* at, uint32_t key, E value, const Members& members) {
    CheckMember(static_cast<int32_t>(value), members);
    return Put(at, key, static_cast<int32_t>(value));
  }
  template <std::derived_from<msg_base> T>
  uint8_t* Put(uint8_t* at, uint32_t key, const T& record) {
    const size_t behind = end_ - at;
    return PutLength(record.T::_write(*this, PutUndeclared(at, record)), key, behind);
  }
  /// A list: one field for each item.
  template <class T>
  uint8_t* Put(uint8_t* at, uint32_t key, const std::vector<T>& items) {
    for (size_t i = items.size(); i-- > 0;) at = Put(at, key, items[i]);
    return at;
  }

  uint8_t* PutUndeclared(uint8_t* at, const msg_base& message) {
    const Bytes* fields = message.GetExtensionObject();
    return fields ? PutBytes(at, *fields) : at;
  }

 private:
  uint8_t* PutBytes(uint8_t* at, const Bytes& bytes);
  uint8_t* PutLength(uint8_t* at, uint32_t key, size_t behind);
  uint8_t* Room(uint8_t* at, size_t size = 0);
  uint8_t* Grow(uint8_t* at, size_t more);

  uint8_t small_[1024];
  std::unique_ptr<uint8_t[]> large_;
  uint8_t* begin_ = small_;
  uint8_t* end_ = small_ + sizeof(small_);
};

/// Reads every field of `body` with the key of `field` into `member`, which is of the C++ type that `field` asks for;
/// passes over all others.
void ReadField(std::span<const uint8_t> body, const Field& field, void* member);

}  // namespace velmora::MsgUtils
