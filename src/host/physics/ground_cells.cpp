#include "host/physics/ground_cells.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace velmora::host {

void GroundCells::Clear(size_t count) {
  lists_.resize(std::bit_ceil(count + 1));
  for (std::vector<int>& list : lists_) list.clear();
  wide_.clear();
}

bool GroundCells::Around(Vec3 place, float reachX, float reachZ, Cells& cells) {
  constexpr float size = 4, farthest = 1e6f;
  constexpr int64_t most = 16;
  const float far = std::abs(place.x) + std::abs(place.z) + reachX + reachZ;
  if (!(far < farthest)) return false;
  const auto cell = [](float along) { return static_cast<int64_t>(std::floor(along / size)); };
  cells = {cell(place.x - reachX), cell(place.x + reachX), cell(place.z - reachZ), cell(place.z + reachZ)};
  return (cells.right - cells.left + 1) * (cells.back - cells.front + 1) <= most;
}

std::vector<int>& GroundCells::At(int64_t x, int64_t z) {
  return lists_[static_cast<size_t>(x * 73856093 ^ z * 19349663) & (lists_.size() - 1)];
}

void GroundCells::Add(int number, Vec3 middle, float reachX, float reachZ) {
  Cells cells;
  if (!Around(middle, reachX, reachZ, cells)) return wide_.push_back(number);
  for (int64_t x = cells.left; x <= cells.right; ++x) {
    for (int64_t z = cells.front; z <= cells.back; ++z) At(x, z).push_back(number);
  }
}

const std::vector<int>& GroundCells::Near(Vec3 place, float reach) {
  near_ = wide_;
  const auto take = [this](const std::vector<int>& list) { near_.insert(near_.end(), list.begin(), list.end()); };
  Cells cells;
  if (Around(place, reach, reach, cells)) {
    for (int64_t x = cells.left; x <= cells.right; ++x) {
      for (int64_t z = cells.front; z <= cells.back; ++z) take(At(x, z));
    }
  } else {
    std::for_each(lists_.begin(), lists_.end(), take);
  }
  std::sort(near_.begin(), near_.end());
  near_.erase(std::unique(near_.begin(), near_.end()), near_.end());
  return near_;
}

}  // namespace velmora::host
