#pragma once

#include <cstdint>

namespace velmora::host {

/// A stream of chance: the same seed gives the same rolls on every machine.
class Dice {
 public:
  explicit Dice(uint64_t seed = 0) : state_(seed) {}

  /// low <= n < high; `low` when there is nothing between.
  int Below(int low, int high);
  /// Both ends included, bounds in either order.
  float Between(float a, float b);
  float Unit() { return Between(0, 1); }

 private:
  uint64_t Next();
  uint64_t state_;
};
/// The dice of the App, seeded by its `Setup`.
Dice& Random();

}  // namespace velmora::host
