#include "net/frame_codec.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>

#include "protocol/msg/msg_def.h"
#include "protocol/msg/player.h"

namespace velmora::MsgUtils {
namespace {

using testing::ElementsAre;

Bytes Text(std::string_view text) {
  return Bytes(text.begin(), text.end());
}

TEST(Rc4Test, PublishedVectorsInOneKeystream) {
  const std::pair<std::string, std::string> cases[] = {{"Key", "bbf316e8d940af0ad3"}, {"Wiki", "1021bf0420"}};
  const std::string plain[] = {"Plaintext", "pedia"};
  for (size_t i = 0; i < 2; ++i) {
    Utils::RC4 cipher(Text(cases[i].first));
    Bytes data = Text(plain[i]);
    cipher.Crypt(std::span(data).first(3));
    cipher.Crypt(std::span(data).subspan(3));
    EXPECT_EQ(Hex(data), cases[i].second);
  }
}

class FrameCodecTest : public testing::Test {
 protected:
  void Receive(std::span<const uint8_t> data) {
    codec.Receive(data, [this](int id, std::span<const uint8_t> body) {
      frames += std::to_string(id) + ":" + std::string(AsText(body)) + " ";
    });
  }
  const Bytes key = {0, 0, 0, 7, 'K', 'e', 'y'};
  FrameCodec codec;
  std::string frames;
};

TEST_F(FrameCodecTest, ReassemblesAStreamCutAnywhere) {
  Bytes stream = key;
  for (const auto& [id, body] : {std::pair<int, std::string>{258, "hello"}, {-1, ""}, {7, "x"}}) {
    const size_t start = stream.size();
    stream.resize(start + 8);
    FrameCodec::WriteInt(std::span(stream).subspan(start), static_cast<int>(8 + body.size()));
    FrameCodec::WriteInt(std::span(stream).subspan(start + 4), id);
    stream.insert(stream.end(), body.begin(), body.end());
  }
  for (size_t first = 0; first <= stream.size(); ++first) {
    for (size_t second = first; second <= stream.size(); ++second) {
      codec = {};
      frames.clear();
      Receive(std::span(stream).first(first));
      Receive(std::span(stream).subspan(first, second - first));
      Receive(std::span(stream).subspan(second));
      ASSERT_EQ(frames, "258:hello -1: 7:x ") << first << " " << second;
    }
  }
}

TEST_F(FrameCodecTest, RefusesLengthsThatNoFrameHas) {
  const auto lengthIs = [this](int32_t length) {
    Bytes field(4);
    FrameCodec::WriteInt(field, length);
    Receive(field);
  };
  for (const int bad : {4, 0, -1, INT32_MIN, 262'149}) {
    codec = {};
    EXPECT_THROW(lengthIs(bad), BadFrame) << "as the key: " << bad;
    codec = {};
    Receive(key);
    EXPECT_THROW(lengthIs(bad), BadFrame) << bad;
  }
  codec = {};
  Receive(key);
  EXPECT_THROW(lengthIs(7), BadFrame);
  codec = {};
  Receive(key);
  EXPECT_NO_THROW(lengthIs(262'148));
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
  Utils::RC4 cipher(Text("Key"));
  cipher.Crypt(std::span(out).subspan(4, 7));
  cipher.Crypt(std::span(out).subspan(15, 7));
  Bytes twice = plain;
  twice.insert(twice.end(), plain.begin(), plain.end());
  EXPECT_EQ(out, twice);
}

TEST_F(FrameCodecTest, AMessageTooLargeLeavesNothingBehind) {
  msg::CSChargeCallbackUrl large;
  *large.GetExtensionObject(true) = Bytes(65'529);
  Bytes out = {1, 2};
  EXPECT_THROW(codec.Write(large, out), BadMessage);
  EXPECT_THAT(out, ElementsAre(1, 2));
}

}  // namespace
}  // namespace velmora::MsgUtils
