#include "scene/navigation/a_star_data.h"

#include <algorithm>
#include <cmath>

namespace velmora::AStar {

std::optional<AStarData> AStarData::Parse(std::span<const uint8_t> data) {
  constexpr int maxCells = 512;      // of a side
  constexpr float maxLength = 1000;  // of a side; on larger maps the steps of a ray would be lost in rounding
  try {
    ByteReader file(data);
    const auto width = file.Number<int32_t>(), height = file.Number<int32_t>();
    AStarData tile(width, height, file.Number<float>());
    const auto [shorter, longer] = std::minmax(width, height);
    if (shorter < 1 || longer > maxCells) return {};
    if (!(tile.cellSize_ > 0 && tile.cellSize_ * static_cast<float>(longer) <= maxLength)) return {};
    for (int i = 0; i < width * height; ++i) {
      tile.obstacles_.push_back(file.Number<uint8_t>());
      tile.heights_.push_back(file.Number<float>());
      if (!std::isfinite(tile.heights_.back())) return {};
    }
    tile.originalObstacles_ = tile.obstacles_;
    return tile;
  } catch (const EndOfData&) {
    return {};
  }
}

void AStarDataMgr::initData(int tileRol, int tileCol, std::span<const uint8_t> data) {
  const auto [tile, isNew] = tiles_.try_emplace({tileRol, tileCol});
  if (!isNew) return;
  tile->second = AStarData::Parse(data);
  if (!tile->second || nullTile_.getWidthInCells() > 0) return;
  const AStarData& first = *tile->second;
  nullTile_ = {first.getWidthInCells(), first.getHeightInCells(), first.getCellSize()};
}

const AStarData* AStarDataMgr::getAstarData(int tileRol, int tileCol) const {
  const auto tile = tiles_.find({tileRol, tileCol});
  if (tile == tiles_.end()) return &nullTile_;
  return tile->second ? &*tile->second : nullptr;
}

}  // namespace velmora::AStar
