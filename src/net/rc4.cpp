#include "net/rc4.h"

#include <numeric>
#include <utility>

namespace velmora::Utils {

RC4::RC4(std::span<const uint8_t> key) {
  std::iota(S.begin(), S.end(), uint8_t{0});
  uint8_t j = 0;
  for (size_t i = 0; i < S.size(); ++i) {
    j = static_cast<uint8_t>(j + S[i] + key[i % key.size()]);
    std::swap(S[i], S[j]);
  }
}

void RC4::Crypt(std::span<uint8_t> pt) {
  uint8_t i = _i, j = _j;
  for (uint8_t& byte : pt) {
    const uint8_t a = S[++i];
    j = static_cast<uint8_t>(j + a);
    const uint8_t b = S[j];
    S[i] = b;
    S[j] = a;
    byte ^= S[static_cast<uint8_t>(a + b)];
  }
  _i = i;
  _j = j;
}

}  // namespace velmora::Utils
