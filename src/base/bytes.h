#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace velmora {

static_assert(std::endian::native == std::endian::little, "Stored numbers are little-endian and copied as they are");

using Bytes = std::vector<uint8_t>;

/// The bytes of a text, seen in place.
inline std::span<const uint8_t> AsBytes(std::string_view text) {
  return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}
/// Bytes taken as text.
inline std::string_view AsText(std::span<const uint8_t> data) {
  return {reinterpret_cast<const char*>(data.data()), data.size()};
}

/// A text file's content as text: without a byte-order mark.
inline std::string_view TextOf(std::span<const uint8_t> file) {
  const std::string_view text = AsText(file);
  return text.starts_with("\xEF\xBB\xBF") ? text.substr(3) : text;
}

/// Thrown by a read past the end.
struct EndOfData : std::runtime_error {
  using runtime_error::runtime_error;
};

/// Reads little-endian data from outside; every read first checks what is left.
class ByteReader {
 public:
  explicit ByteReader(std::span<const uint8_t> data) : data_(data) {}

  template <class N>
  requires std::is_arithmetic_v<N> N Number() {
    N number;
    std::memcpy(&number, Take(sizeof(N)).data(), sizeof(N));
    return number;
  }
  std::span<const uint8_t> Take(size_t size);
  /// A length in groups of 7 bits, low ones first, then as many bytes of UTF-8.
  std::string Text();
  size_t Left() const { return data_.size(); }

 private:
  std::span<const uint8_t> data_;
};

/// Writes what ByteReader reads.
class ByteWriter {
 public:
  template <class N>
  requires std::is_arithmetic_v<N> ByteWriter& Number(N number) {
    uint8_t raw[sizeof(N)];
    std::memcpy(raw, &number, sizeof(N));
    return Add(raw);
  }
  ByteWriter& Text(std::string_view text);
  ByteWriter& Add(std::span<const uint8_t> data);
  Bytes Take() { return std::move(bytes_); }

 private:
  Bytes bytes_;
};

/// Lower case.
std::string Hex(std::span<const uint8_t> data);

/// An MD5 digest of data that comes in pieces.
class Md5Sum {
 public:
  Md5Sum();
  ~Md5Sum();
  void Add(std::span<const uint8_t> data);
  /// As `Hex`; ends the sum.
  std::string Take();

 private:
  struct State;
  std::unique_ptr<State> state_;
};
std::string Md5(std::span<const uint8_t> data);

std::string Base64(std::span<const uint8_t> data);
/// None when the text is no Base64: the standard alphabet with its padding, nothing else.
std::optional<Bytes> FromBase64(std::string_view text);

}  // namespace velmora
