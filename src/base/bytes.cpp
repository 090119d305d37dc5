#include "base/bytes.h"

#include <openssl/evp.h>

#include <array>

namespace velmora {

std::span<const uint8_t> ByteReader::Take(size_t size) {
  if (size > data_.size()) throw EndOfData("The data ends early");
  const std::span<const uint8_t> taken = data_.first(size);
  data_ = data_.subspan(size);
  return taken;
}

std::string ByteReader::Text() {
  uint64_t size = 0;
  for (int shift = 0;; shift += 7) {
    const auto group = Number<uint8_t>();
    size |= static_cast<uint64_t>(group & 0x7f) << shift;
    if (group < 0x80) break;
    if (shift == 28) throw EndOfData("A text's length has too many bytes");
  }
  return std::string(AsText(Take(size)));
}

ByteWriter& ByteWriter::Text(std::string_view text) {
  size_t size = text.size();
  for (; size >= 0x80; size >>= 7) bytes_.push_back(static_cast<uint8_t>(size | 0x80));
  bytes_.push_back(static_cast<uint8_t>(size));
  return Add(AsBytes(text));
}

ByteWriter& ByteWriter::Add(std::span<const uint8_t> data) {
  bytes_.insert(bytes_.end(), data.begin(), data.end());
  return *this;
}

std::string Hex(std::span<const uint8_t> data) {
  static constexpr char digits[] = "0123456789abcdef";
  std::string text;
  text.reserve(2 * data.size());
  for (const uint8_t byte : data) {
    text += digits[byte >> 4];
    text += digits[byte & 15];
  }
  return text;
}

struct Md5Sum::State {
  EVP_MD_CTX* context = EVP_MD_CTX_new();
  ~State() { EVP_MD_CTX_free(context); }
};

Md5Sum::Md5Sum() : state_(std::make_unique<State>()) {
  if (!EVP_DigestInit_ex(state_->context, EVP_md5(), nullptr)) throw std::runtime_error("MD5 is not to be had");
}

Md5Sum::~Md5Sum() = default;

void Md5Sum::Add(std::span<const uint8_t> data) {
  EVP_DigestUpdate(state_->context, data.data(), data.size());
}

std::string Md5Sum::Take() {
  std::array<uint8_t, 16> digest;
  EVP_DigestFinal_ex(state_->context, digest.data(), nullptr);
  return Hex(digest);
}

std::string Md5(std::span<const uint8_t> data) {
  Md5Sum sum;
  sum.Add(data);
  return sum.Take();
}

namespace {

constexpr char alphabet[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr uint8_t notInAlphabet = 0xff;
constexpr std::array<uint8_t, 256> values = [] {
  std::array<uint8_t, 256> table;
  table.fill(notInAlphabet);
  for (uint8_t i = 0; i < 64; ++i) table[static_cast<uint8_t>(alphabet[i])] = i;
  return table;
}();

}  // namespace

std::string Base64(std::span<const uint8_t> data) {
  std::string text((data.size() + 2) / 3 * 4, '=');
  char* out = text.data();
  const auto write = [&out](uint32_t group, int characters) {
    for (int i = 0; i < characters; ++i) *out++ = alphabet[group >> (18 - 6 * i) & 63];
  };
  for (; data.size() >= 3; data = data.subspan(3)) write(data[0] << 16 | data[1] << 8 | data[2], 4);
  if (data.size() == 2) write(data[0] << 16 | data[1] << 8, 3);
  if (data.size() == 1) write(data[0] << 16, 2);
  return text;
}

std::optional<Bytes> FromBase64(std::string_view text) {
  if (text.size() % 4 != 0) return std::nullopt;
  const size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
  Bytes bytes(text.size() / 4 * 3);
  uint8_t* out = bytes.data();
  for (size_t at = 0; at < text.size(); at += 4) {
    uint32_t group = 0, seen = 0;
    for (size_t i = at; i < at + 4; ++i) {
      const uint8_t value = i < text.size() - padding ? values[static_cast<uint8_t>(text[i])] : 0;
      seen |= value;
      group = group << 6 | value;
    }
    if (seen == notInAlphabet) return std::nullopt;
    *out++ = static_cast<uint8_t>(group >> 16);
    *out++ = static_cast<uint8_t>(group >> 8);
    *out++ = static_cast<uint8_t>(group);
  }
  bytes.erase(bytes.end() - padding, bytes.end());
  return bytes;
}

}  // namespace velmora
