#include "scene/navigation/a_star_map.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <utility>

#include "host/app/log.h"

namespace velmora::AStar {

// --- Tiles

std::optional<AStarData> AStarData::Parse(std::span<const uint8_t> data) {
  constexpr int maxCells = 512;      // of a side
  constexpr float maxLength = 1000;  // of a side; on larger maps the steps of a ray would be lost in rounding
  try {
    ByteReader file(data);
    AStarData tile;
    tile.widthInCells = file.Number<int32_t>();
    tile.heightInCells = file.Number<int32_t>();
    tile.cellSize = file.Number<float>();
    const auto [shorter, longer] = std::minmax(tile.widthInCells, tile.heightInCells);
    if (shorter < 1 || longer > maxCells) return {};
    if (!(tile.cellSize > 0 && tile.cellSize * static_cast<float>(longer) <= maxLength)) return {};
    for (int i = 0; i < tile.widthInCells * tile.heightInCells; ++i) {
      tile.obstacleInfo.push_back(file.Number<uint8_t>() == 1);
      tile.heightInfo.push_back(file.Number<float>());
      if (!std::isfinite(tile.heightInfo.back())) return {};
    }
    return tile;
  } catch (const EndOfData&) {
    return {};
  }
}

// --- The map

AStarMultiTileMap::AStarMultiTileMap(std::span<const AStarTile> tiles, int tileCountX, int tileCountY) {
  std::map<std::pair<int, int>, std::optional<AStarData>> byRow;
  const AStarData* first = nullptr;
  for (const AStarTile& tile : tiles) {
    const bool isInside = tile.mRol >= 0 && tile.mRol < tileCountY && tile.mCol >= 0 && tile.mCol < tileCountX;
    if (isInside && !byRow.contains({tile.mRol, tile.mCol})) {
      byRow[{tile.mRol, tile.mCol}] = AStarData::Parse(tile.mBytes);
    }
  }
  for (const auto& [place, tile] : byRow) {
    if (!first && tile) first = &*tile;
  }
  if (first) {
    cellSize = first->cellSize;
    widthInCells = first->widthInCells * tileCountX;
    heightInCells = first->heightInCells * tileCountY;
    obstacles.assign(static_cast<size_t>(widthInCells) * static_cast<size_t>(heightInCells), noGround);
    heights.resize(obstacles.size());
  }
  bool sound = true;
  for (const auto& [place, tile] : byRow) {
    const auto [row, column] = place;
    if (tile && tile->widthInCells == first->widthInCells && tile->heightInCells == first->heightInCells) {
      Lay(*tile, {column * tile->widthInCells, row * tile->heightInCells});
    } else if (std::exchange(sound, false)) {
      host::Log().Write(host::LogKind::Error, std::string(tile ? "tile size invalid:" : "tile invalid:") +
                                                  std::to_string(row) + "," + std::to_string(column));
    }
  }
}

void AStarMultiTileMap::Lay(const AStarData& tile, Point corner) {
  size_t i = 0;
  for (int y = 0; y < tile.heightInCells; ++y) {
    for (int x = 0; x < tile.widthInCells; ++x, ++i) {
      const size_t cell = IndexOf({corner.x + x, corner.y + y});
      heights[cell] = tile.heightInfo[i];
      if (!tile.obstacleInfo[i]) obstacles[cell] = 0;
    }
  }
}

Vec2 AStarMultiTileMap::cellToPos(Point cell) const {
  return (Vec2(cell.x, cell.y) + 0.5f) * cellSize;
}

void AStarMultiTileMap::ChangeObstacles(Vec2 centre, Vec2 size, int by) {
  const Point low = posToCell(centre - size * 0.5f), high = posToCell(centre + size * 0.5f);
  for (int y = std::max(low.y, 0); y <= std::min(high.y, heightInCells - 1); ++y) {
    for (int x = std::max(low.x, 0); x <= std::min(high.x, widthInCells - 1); ++x) {
      int16_t& count = obstacles[IndexOf({x, y})];
      if (count != noGround) count = static_cast<int16_t>(std::max(count + by, 0));
    }
  }
}

}  // namespace velmora::AStar
