/*
 * Builds binary data with ByteWriter and reads it back through ReadStream, including data that
 * ends too early.
 */
#include "core/read_stream.h"

#include <gtest/gtest.h>

namespace velmora {
namespace {

TEST(ReadStreamTest, ReadsTextsAndVectors) {
  ByteWriter writer;
  writer.Number<int16_t>(6).Add(AsBytes("a\\n万")).Number<int16_t>(0);
  for (const float number : {1, 2, 3, 4, 5, 6, 7, 8, 9}) writer.Number(number);
  const Bytes data = writer.Number<uint8_t>(2).Take();

  ReadStream stream(data);
  EXPECT_EQ(stream.ReadString(), "a\n万");
  // Two bytes of length plus six of text: a, the backslash, n and three for 万. The escape becomes
  // one newline on reading unless false is passed.
  EXPECT_EQ(stream.pos, 8u);
  EXPECT_EQ(stream.ReadString(), "");
  const size_t numbers = stream.pos;
  const Mat4 matrix = stream.ReadMatrix3x3();
  EXPECT_EQ(matrix[0], Vec4(1, 2, 3, 0));
  EXPECT_EQ(matrix[3], Vec4(0, 0, 0, 1));
  EXPECT_TRUE(stream.ReadBool());
  EXPECT_TRUE(stream.Eof());

  stream.pos = 0;
  EXPECT_EQ(stream.ReadString(false), "a\\n万");
  stream.pos = numbers;
  EXPECT_EQ(stream.ReadQuat(), Quat(4, 1, 2, 3));
}

TEST(ReadStreamTest, NeverReadsPastTheEnd) {
  // No length at all, half a length, and lengths greater than the bytes that follow.
  const Bytes damaged[] = {{}, {3}, {3, 0, 'a', 'b'}, {0xFF, 0xFF, 'a'}};
  for (const Bytes& data : damaged) EXPECT_THROW(ReadStream(data).ReadString(), EndOfData);
  const Bytes data(7);
  ReadStream stream(data);
  EXPECT_THROW(stream.ReadLong(), EndOfData);
  // A failed read leaves the position where it was.
  EXPECT_EQ(stream.pos, 0u);
  stream.pos = 99;
  EXPECT_THROW(stream.ReadByte(), EndOfData);
}

}  // namespace
}  // namespace velmora
