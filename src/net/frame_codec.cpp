#include "net/frame_codec.h"

#include <algorithm>

namespace velmora::MsgUtils {

int32_t FrameCodec::ReadInt(std::span<const uint8_t> data) {
  return static_cast<int32_t>(uint32_t{data[0]} << 24 | uint32_t{data[1]} << 16 | uint32_t{data[2]} << 8 | data[3]);
}

void FrameCodec::WriteInt(std::span<uint8_t> data, int32_t value) {
  const auto bits = static_cast<uint32_t>(value);
  for (int i = 0; i < 4; ++i) data[static_cast<size_t>(i)] = static_cast<uint8_t>(bits >> (24 - 8 * i));
}

size_t FrameCodec::FrameSize(std::span<const uint8_t> start) const {
  const int32_t length = ReadInt(start);
  const int32_t least = cipher_ ? HEAD_SIZE : 5;  // a key has at least one byte
  if (length < least || length > MAX_MSG_SIZE + 4) throw BadFrame(length);
  return static_cast<size_t>(length);
}

std::optional<std::span<const uint8_t>> FrameCodec::NextFrame(std::span<const uint8_t>& data) {
  if (partialDone_) {
    partial_.clear();
    partialDone_ = false;
  }
  const auto keep = [&](size_t size) {
    const auto taken = data.first(std::min(size, data.size()));
    partial_.insert(partial_.end(), taken.begin(), taken.end());
    data = data.subspan(taken.size());
  };
  if (partial_.empty()) {
    const size_t size = data.size() < 4 ? data.size() + 1 : FrameSize(data);
    if (data.size() >= size) {
      const auto frame = data.first(size);
      data = data.subspan(size);
      return frame;
    }
    keep(data.size());
    return std::nullopt;
  }
  if (partial_.size() < 4) keep(4 - partial_.size());
  if (partial_.size() < 4) return std::nullopt;
  const size_t size = FrameSize(partial_);
  keep(size - partial_.size());
  partialDone_ = partial_.size() == size;
  return partialDone_ ? std::optional(std::span<const uint8_t>(partial_)) : std::nullopt;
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
  Encipher(out, start);
}

void FrameCodec::WriteRaw(std::span<const uint8_t> frame, Bytes& out) {
  const size_t start = out.size();
  out.insert(out.end(), frame.begin(), frame.end());
  Encipher(out, start);
}

void FrameCodec::Encipher(Bytes& out, size_t start) {
  if (cipher_ && out.size() > start + 4) cipher_->Crypt(std::span(out).subspan(start + 4));
}

}  // namespace velmora::MsgUtils
