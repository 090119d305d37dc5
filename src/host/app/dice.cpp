#include "host/app/dice.h"

#include <algorithm>

namespace velmora::host {

int Dice::Below(int low, int high) {
  if (high <= low) return low;
  const uint64_t range = static_cast<uint64_t>(static_cast<int64_t>(high) - low);
  return static_cast<int>(low + static_cast<int64_t>(Next() % range));
}

float Dice::Between(float a, float b) {
  constexpr uint64_t steps = (1 << 24) - 1;  // as many as a float tells apart
  const float part = static_cast<float>(Next() >> 40) / static_cast<float>(steps);
  return std::clamp(a + (b - a) * part, std::min(a, b), std::max(a, b));
}

// SplitMix64: every seed gives a full-length stream.
uint64_t Dice::Next() {
  uint64_t mixed = state_ += 0x9e3779b97f4a7c15;
  mixed = (mixed ^ (mixed >> 30)) * 0xbf58476d1ce4e5b9;
  mixed = (mixed ^ (mixed >> 27)) * 0x94d049bb133111eb;
  return mixed ^ (mixed >> 31);
}

}  // namespace velmora::host
