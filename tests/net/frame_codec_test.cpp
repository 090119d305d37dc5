#include "net/frame_codec.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>

#include "protocol/msg/player.h"

namespace velmora::MsgUtils {
namespace {

using testing::ElementsAre;

TEST(Rc4Test, PublishedVectorsInOneKeystream) {
  struct Vector {
    std::string_view key, plain, enciphered;
  };
  for (const auto& [key, plain, enciphered] :
       {Vector{"Key", "Plaintext", "bbf316e8d940af0ad3"}, Vector{"Wiki", "pedia", "1021bf0420"},
        Vector{"Secret", "Attack at dawn", "45a01f645fc35b383552544b9bf5"}}) {
    Utils::RC4 cipher(AsBytes(key));
    Bytes data(plain.begin(), plain.end());
    cipher.Crypt(std::span(data).first(3));
    cipher.Crypt(std::span(data).subspan(3));
    EXPECT_EQ(Hex(data), enciphered);
  }
}

class FrameCodecTest : public testing::Test {
 protected:
  void Receive(std::span<const uint8_t> data) {
    codec.Receive(data, [this](int id, std::span<const uint8_t> body) {
      frames += std::to_string(id) + ":" + std::string(AsText(body)) + " ";
    });
  }
  void ReceiveLength(int32_t length) {
    Bytes field(4);
    FrameCodec::WriteInt(field, length);
    Receive(field);
  }

  const Bytes key{0, 0, 0, 7, 'K', 'e', 'y'};
  FrameCodec codec;
  std::string frames;
};

TEST_F(FrameCodecTest, ReassemblesAStreamThatIsCutAnywhere) {
  Bytes stream = key;
  for (const Bytes& frame : {Bytes{0, 0, 0, 13, 0, 0, 1, 2, 'h', 'e', 'l', 'l', 'o'},
                             Bytes{0, 0, 0, 8, 255, 255, 255, 255}, Bytes{0, 0, 0, 9, 0, 0, 0, 7, 'x'}}) {
    stream.insert(stream.end(), frame.begin(), frame.end());
  }
  const auto all = std::span(std::as_const(stream));
  for (size_t first = 0; first <= all.size(); ++first) {
    for (size_t second = first; second <= all.size(); ++second) {
      codec = {};
      frames.clear();
      Receive(all.first(first));
      Receive(all.subspan(first, second - first));
      Receive(all.subspan(second));
      ASSERT_EQ(frames, "258:hello -1: 7:x ") << first << " " << second;
    }
  }
  codec = {};
  frames.clear();
  for (const uint8_t& byte : stream) Receive({&byte, 1});
  EXPECT_EQ(frames, "258:hello -1: 7:x ");
}

TEST_F(FrameCodecTest, RefusesLengthsThatNoFrameHas) {
  for (const int32_t length : {4, 0, -1, INT32_MIN, INT32_MAX, 262'149}) {
    codec = {};
    EXPECT_THROW(ReceiveLength(length), BadFrame) << length << " for the key";
    codec = {};
    Receive(key);
    EXPECT_THROW(ReceiveLength(length), BadFrame) << length;
  }
  codec = {};
  EXPECT_NO_THROW(ReceiveLength(5));
  codec = {};
  Receive(key);
  EXPECT_THROW(ReceiveLength(7), BadFrame);
  codec = {};
  Receive(key);
  EXPECT_NO_THROW(ReceiveLength(262'148));
  Receive(Bytes(262'144));
  EXPECT_EQ(frames.size(), 262'140u + 3) << "the largest frame";
}

TEST_F(FrameCodecTest, EnciphersFromTheFifthByteOnInOneKeystream) {
  msg::CSPing ping;
  ping.onlineTime = 4999;
  Bytes plain;
  codec.Write(ping, plain);
  EXPECT_THAT(plain, ElementsAre(0, 0, 0, 11, 0, 0, 4, 92, 8, 0x87, 0x27));

  Receive(key);
  Bytes out;
  codec.Write(ping, out);
  codec.WriteRaw(plain, out);
  Utils::RC4 cipher(AsBytes("Key"));
  cipher.Crypt(std::span(out).subspan(4, 7));
  cipher.Crypt(std::span(out).subspan(15, 7));
  Bytes twice = plain;
  twice.insert(twice.end(), plain.begin(), plain.end());
  EXPECT_EQ(out, twice);
}

TEST_F(FrameCodecTest, AFrameHasRoomFor65528BytesOfBody) {
  msg::CSInitData large;
  *large.GetExtensionObject(true) = Bytes(65'528);
  Bytes out;
  codec.Write(large, out);
  EXPECT_EQ(out.size(), 65'536u);
  large.GetExtensionObject(true)->push_back(0);
  EXPECT_THROW(codec.Write(large, out), BadMessage);
  EXPECT_EQ(out.size(), 65'536u);
}

}  // namespace
}  // namespace velmora::MsgUtils
