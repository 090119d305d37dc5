#include "net/rc4.h"

#include <numeric>
#include <utility>

namespace velmora::Utils {

RC4::RC4(std::span<const uint8_t> key) {
  std::iota(S.begin(), S.end(), uint8_t{0});
  uint8_t j = 0;
  for (size_t i = 0; i < S.size(); ++i) {
    j += S[i] + key[i % key.size()];
    std::swap(S[i], S[j]);
  }
}

void RC4::Crypt(std::span<uint8_t> pt) {
  for (uint8_t& byte : pt) {
    _j += S[++_i];
    std::swap(S[_i], S[_j]);
    byte ^= S[static_cast<uint8_t>(S[_i] + S[_j])];
  }
}

}  // namespace velmora::Utils
