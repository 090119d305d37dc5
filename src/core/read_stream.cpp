#include "core/read_stream.h"

#include <algorithm>

#include "base/text/utf16.h"

namespace velmora {

void ReadStream::CheckOutOfBound(int64_t len) const {
  const auto left = static_cast<int64_t>(Size() - std::min(pos, Size()));
  if (len < 0 || len > left) throw EndOfData("stream read out of bound");
}

std::span<const uint8_t> ReadStream::Take(int64_t len) {
  CheckOutOfBound(len);
  const auto size = static_cast<size_t>(len);
  pos += size;
  return buffer.subspan(pos - size, size);
}

void ReadStream::ReadBytes(std::span<uint8_t> dest) {
  std::ranges::copy(Take(static_cast<int64_t>(dest.size())), dest.begin());
}

std::string ReadStream::ReadString(bool translate) {
  const int16_t size = ReadShort();
  std::string text = ToUtf8(ToUtf16(AsText(Take(size))));
  if (!translate) return text;
  for (size_t at = 0; (at = text.find("\\n", at)) != text.npos; ++at) text.replace(at, 2, 1, '\n');
  return text;
}

Vec3 ReadStream::ReadVector3() {
  const float x = ReadFloat(), y = ReadFloat(), z = ReadFloat();
  return {x, y, z};
}

Quat ReadStream::ReadQuat() {
  const Vec3 axis = ReadVector3();
  return {ReadFloat(), axis};
}

Mat4 ReadStream::ReadMatrix3x3() {
  Mat4 matrix(1);
  for (int column = 0; column < 3; ++column) matrix[column] = Vec4(ReadVector3(), 0);
  return matrix;
}

}  // namespace velmora
