#pragma once

#include <cmath>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "base/bytes.h"
#include "host/math.h"

namespace velmora {

/// The file of one tile of ground, and its place in the level.
struct AStarTile {
  int mRol = 0, mCol = 0;
  Bytes mBytes;
};

namespace AStar {

struct Point {
  int x = 0, y = 0;
  bool operator==(const Point&) const = default;
};

/// The ground of one tile, cell by cell, row by row.
struct AStarData {
  /// None when the file is damaged: cut short, without size or too large, or with heights that are no numbers.
  static std::optional<AStarData> Parse(std::span<const uint8_t> data);

  int widthInCells = 0, heightInCells = 0;
  float cellSize = 0;
  std::vector<bool> obstacleInfo;
  std::vector<float> heightInfo;
};

/// Tiles of ground joined to one map of square cells. Columns of tiles run along x, rows along y. What no tile covers
/// is barred.
class AStarMultiTileMap {
 public:
  /// Of several files for one tile the first counts. Damaged tiles, and those of another size than the first one, are
  /// left out; the first of them is logged.
  AStarMultiTileMap(std::span<const AStarTile> tiles, int tileCountX, int tileCountY);

  int WidthInCells() const { return widthInCells; }
  int HeightInCells() const { return heightInCells; }
  float CellSize() const { return cellSize; }

  /// The cell of a place; it may lie outside the map.
  Point posToCell(Vec2 place) const { return {Cell(place.x), Cell(place.y)}; }
  Vec2 cellToPos(Point cell) const;

  /// There is ground, be it free or barred by an obstacle.
  bool HasCell(Point cell) const { return Holds(cell) && obstacles[IndexOf(cell)] != noGround; }
  bool IsFree(Point cell) const { return Holds(cell) && obstacles[IndexOf(cell)] == 0; }
  /// 0 where there is no tile.
  float getHeight(Point cell) const { return Holds(cell) ? heights[IndexOf(cell)] : 0; }

  // Obstacles on a rectangle of ground. They may overlap: a cell is free again once all are gone.
  void SetObstacle(Vec2 centre, Vec2 size) { ChangeObstacles(centre, size, 1); }
  void RemoveObstacle(Vec2 centre, Vec2 size) { ChangeObstacles(centre, size, -1); }

 private:
  static constexpr int16_t noGround = -1;

  int Cell(float along) const {
    constexpr float farthest = 1e6f;
    const float cell = along / cellSize;
    if (!(std::abs(cell) < farthest)) return cell > 0 ? static_cast<int>(farthest) : -static_cast<int>(farthest);
    const int whole = static_cast<int>(cell);  // towards 0; `floor` takes three times as long
    return static_cast<float>(whole) > cell ? whole - 1 : whole;
  }
  void Lay(const AStarData& tile, Point corner);
  void ChangeObstacles(Vec2 centre, Vec2 size, int by);
  bool Holds(Point cell) const { return cell.x >= 0 && cell.y >= 0 && cell.x < widthInCells && cell.y < heightInCells; }
  size_t IndexOf(Point cell) const {
    return static_cast<size_t>(cell.y) * static_cast<size_t>(widthInCells) + static_cast<size_t>(cell.x);
  }

  int widthInCells = 0, heightInCells = 0;
  float cellSize = 1;
  std::vector<int16_t> obstacles;  // how many bar a cell, or `noGround`
  std::vector<float> heights;
};

}  // namespace AStar
}  // namespace velmora
