#include "scene/navigation/a_star_map.h"

#include <algorithm>
#include <string>
#include <utility>

#include "host/app/log.h"

namespace velmora::AStar {

AStarMultiTileMap::AStarMultiTileMap(const AStarDataMgr& datas, int tileCountX, int tileCountY) {
  const AStarData* corner = datas.getAstarData(0, 0);
  const AStarData& first = corner ? *corner : datas.NullTile();
  const int width = first.getWidthInCells(), height = first.getHeightInCells();
  if (width > 0) cellSize_ = first.getCellSize();
  widthInCells_ = width * tileCountX;
  heightInCells_ = height * tileCountY;
  obstacles_.assign(static_cast<size_t>(widthInCells_) * static_cast<size_t>(heightInCells_), noGround_);
  heights_.resize(obstacles_.size());

  bool sound = true;
  for (int row = 0; row < tileCountY; ++row) {
    for (int column = 0; column < tileCountX; ++column) {
      const AStarData* tile = datas.getAstarData(row, column);
      if (tile && tile->getWidthInCells() == width && tile->getHeightInCells() == height) {
        Lay(*tile, {column * width, row * height});
      } else if (std::exchange(sound, false)) {
        host::LogError(std::string(tile ? "tile size invalid:" : "tile invalid:") + std::to_string(row) + "," +
                       std::to_string(column));
      }
    }
  }
}

void AStarMultiTileMap::Lay(const AStarData& tile, Point corner) {
  for (int y = 0; y < tile.getHeightInCells(); ++y) {
    for (int x = 0; x < tile.getWidthInCells(); ++x) {
      const size_t cell = IndexOf({corner.x + x, corner.y + y});
      heights_[cell] = tile.getHeight(x, y);
      if (tile.getObstacle(x, y) != 1) obstacles_[cell] = 0;
    }
  }
}

Vec2 AStarMultiTileMap::cellToPos(Point cell) const {
  return (Vec2(cell.x, cell.y) + 0.5f) * cellSize_;
}

void AStarMultiTileMap::ChangeObstacles(Vec2 centre, Vec2 size, int by) {
  const Point low = posToCell(centre - size * 0.5f), high = posToCell(centre + size * 0.5f);
  for (int y = std::max(low.y, 0); y <= std::min(high.y, heightInCells_ - 1); ++y) {
    for (int x = std::max(low.x, 0); x <= std::min(high.x, widthInCells_ - 1); ++x) {
      int16_t& count = obstacles_[IndexOf({x, y})];
      if (count != noGround_) count = static_cast<int16_t>(std::max(count + by, 0));
    }
  }
}

}  // namespace velmora::AStar
