#include "net/rc4.h"

#include <numeric>
#include <utility>

namespace velmora::Utils {

RC4::RC4(std::span<const uint8_t> key) {
  std::iota(state_.begin(), state_.end(), uint8_t{0});
  uint8_t j = 0;
  for (size_t i = 0; i < state_.size(); ++i) {
    j += state_[i] + key[i % key.size()];
    std::swap(state_[i], state_[j]);
  }
}

void RC4::Crypt(std::span<uint8_t> pt) {
  for (uint8_t& byte : pt) {
    j_ += state_[++i_];
    std::swap(state_[i_], state_[j_]);
    byte ^= state_[static_cast<uint8_t>(state_[i_] + state_[j_])];
  }
}

}  // namespace velmora::Utils
