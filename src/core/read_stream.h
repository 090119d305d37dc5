#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "base/bytes.h"
#include "host/math.h"

namespace velmora {

/// Reads little-endian data from a byte array that somebody else owns. A read past the end throws EndOfData.
class ReadStream {
 public:
  explicit ReadStream(std::span<const uint8_t> bytes) : buffer(bytes) {}

  size_t Size() const { return buffer.size(); }
  bool Eof() const { return pos >= Size(); }
  void CheckOutOfBound(int64_t len) const;

  void ReadBytes(std::span<uint8_t> dest);
  uint8_t ReadByte() { return Number<uint8_t>(); }
  bool ReadBool() { return ReadByte() != 0; }
  int16_t ReadShort() { return Number<int16_t>(); }
  int32_t ReadInt() { return Number<int32_t>(); }
  int64_t ReadLong() { return Number<int64_t>(); }
  float ReadFloat() { return Number<float>(); }
  double ReadDouble() { return Number<double>(); }
  /// A length of 16 bits, then as many bytes of UTF-8. `translate`: a backslash and an "n" are one line feed.
  std::string ReadString(bool translate = true);
  Vec3 ReadVector3();
  Quat ReadQuat();  // x, y, z, w
  /// Column after column.
  Mat4 ReadMatrix3x3();

  size_t pos = 0;  // of the next byte
  std::span<const uint8_t> buffer;

 private:
  std::span<const uint8_t> Take(int64_t len);
  template <class N>
  N Number() {
    return ByteReader(Take(sizeof(N))).Number<N>();
  }
};

}  // namespace velmora
