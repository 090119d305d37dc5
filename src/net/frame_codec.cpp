/*
 * Cuts the server's byte stream into frames and builds the frames that the client sends. A frame
 * that lies whole in the input is returned as a view of it; one that comes in parts is gathered in
 * `pieces_` across calls. The server's first frame brings the key, and from then on the smallest
 * allowed length is larger.
 */
#include "net/frame_codec.h"

#include <algorithm>
#include <string>

namespace velmora::MsgUtils {

int32_t FrameCodec::ReadInt(std::span<const uint8_t> data) {
  return static_cast<int32_t>(uint32_t{data[0]} << 24 | uint32_t{data[1]} << 16 | uint32_t{data[2]} << 8 | data[3]);
}

void FrameCodec::WriteInt(std::span<uint8_t> data, int32_t value) {
  const auto bits = static_cast<uint32_t>(value);
  data[0] = static_cast<uint8_t>(bits >> 24);
  data[1] = static_cast<uint8_t>(bits >> 16);
  data[2] = static_cast<uint8_t>(bits >> 8);
  data[3] = static_cast<uint8_t>(bits);
}

size_t FrameCodec::FrameSize(std::span<const uint8_t> start) const {
  const int32_t size = ReadInt(start);
  const int32_t least = cipher_ ? HEAD_SIZE : 5;  // a key has at least one byte
  // A negative length fails the first test, so the cast below cannot turn it into a huge size.
  if (size < least || size > MAX_MSG_SIZE + 4) {
    throw BadFrame("====错误 网络日志：收到的消息包长度过大，len ==" + std::to_string(int64_t{size} - 4));
  }
  return static_cast<size_t>(size);
}

std::span<const uint8_t> FrameCodec::NextFrame(std::span<const uint8_t>& data) {
  const auto take = [&data](size_t size) {
    const auto taken = data.first(std::min(size, data.size()));
    data = data.subspan(taken.size());
    return taken;
  };
  const auto keep = [&](size_t size) {
    const auto taken = take(size);
    pieces_.insert(pieces_.end(), taken.begin(), taken.end());
  };
  // The frame returned last time was a view of `pieces_`, so they can go only now.
  if (whole_) pieces_.clear();
  whole_ = false;

  // With pieces waiting, `data` begins inside a frame and its first bytes are no length.
  if (pieces_.empty() && data.size() >= 4) {
    const size_t size = FrameSize(data);
    if (data.size() >= size) return take(size);  // as it lies there: most frames come in one piece
  }
  // If 3 bytes came before and 20 come now for a frame of 12, this takes 1, the next `keep` takes
  // 8, and 11 stay in `data`.
  if (pieces_.size() < 4) keep(4 - pieces_.size());
  if (pieces_.size() < 4) return {};
  const size_t size = FrameSize(pieces_);
  pieces_.reserve(size);
  keep(size - pieces_.size());
  whole_ = pieces_.size() == size;
  return whole_ ? pieces_ : std::span<const uint8_t>();
}

void FrameCodec::Write(const msg_base& message, Bytes& out) {
  const size_t start = out.size();
  out.resize(start + HEAD_SIZE);
  try {
    Encode(message, out);
    if (out.size() - start > SEND_BUFFER_SIZE) throw BadMessage("The message is too large to send");
  } catch (...) {
    out.resize(start);
    throw;
  }
  const auto frame = std::span(out).subspan(start);
  WriteInt(frame, static_cast<int32_t>(frame.size()));
  WriteInt(frame.subspan(4), message._msgid());
  // Comes last because the id is enciphered too, and because a message that fails must not use up
  // keystream.
  Encipher(frame);
}

void FrameCodec::WriteRaw(std::span<const uint8_t> frame, Bytes& out) {
  const size_t start = out.size();
  out.insert(out.end(), frame.begin(), frame.end());
  Encipher(std::span(out).subspan(start));
}

void FrameCodec::Encipher(std::span<uint8_t> frame) {
  if (cipher_ && frame.size() > 4) cipher_->Crypt(frame.subspan(4));
}

}  // namespace velmora::MsgUtils
