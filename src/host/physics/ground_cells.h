#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "host/math.h"

namespace velmora::host {

/// Finds what lies near a place without looking at all the rest: everything is noted, by a number, in the squares of
/// the ground that it covers. What is very large or far away is found from everywhere.
class GroundCells {
 public:
  /// Forgets all. `count`: how many come now, more or less.
  void Clear(size_t count);
  /// `reachX`, `reachZ`: how far it reaches from its middle.
  void Add(int number, Vec3 middle, float reachX, float reachZ);
  /// In the order of the numbers; some that are a little farther away are among them. Valid until the next call.
  const std::vector<int>& Near(Vec3 place, float reach);

 private:
  struct Cells {
    int64_t left, right, front, back;  // the last ones included
  };
  /// False when they would be too many.
  static bool Around(Vec3 place, float reachX, float reachZ, Cells& cells);
  std::vector<int>& At(int64_t x, int64_t z);

  std::vector<std::vector<int>> lists_;  // far cells share one
  std::vector<int> wide_, near_;
};

}  // namespace velmora::host
