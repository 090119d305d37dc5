#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace velmora::Utils {

/// The RC4 stream cipher as published.
class RC4 {
 public:
  /// `key` has at least one byte.
  explicit RC4(std::span<const uint8_t> key);

  /// In place, with the next bytes of the one keystream.
  void Crypt(std::span<uint8_t> pt);

 private:
  std::array<uint8_t, 256> state_;
  uint8_t i_ = 0, j_ = 0;
};

}  // namespace velmora::Utils
