#pragma once

#include <memory>
#include <span>
#include <vector>

#include "host/physics/ground_cells.h"

namespace velmora {

class Entity;

/// Finds those who stand near a place without looking at all the others.
class Neighbours {
 public:
  /// Notes where everybody stands.
  void Note(std::span<const std::shared_ptr<Entity>> entities);
  /// The indices of those who may touch somebody of that radius, in their order; some others may be among them. It
  /// still holds when they have moved by less than a unit. Valid until the next call.
  const std::vector<int>& Near(Vec3 place, float radius);

 private:
  struct One {
    float x, z, reach;
  };
  std::vector<One> ones_;
  host::GroundCells cells_;
  std::vector<int> near_;
};

}  // namespace velmora
