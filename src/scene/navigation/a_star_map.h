#pragma once

#include <cmath>
#include <cstdint>
#include <vector>

#include "host/math.h"
#include "scene/navigation/a_star_data.h"

namespace velmora::AStar {

struct Point {
  int x = 0, y = 0;
  bool operator==(const Point&) const = default;
};

/// Tiles of ground joined to one map of square cells. Columns of tiles run along x, rows along y. What no tile covers
/// is barred.
class AStarMultiTileMap {
 public:
  /// Damaged tiles, and those of another size than the first one, are left out; the first of them is logged.
  AStarMultiTileMap(const AStarDataMgr& datas, int tileCountX, int tileCountY);

  int WidthInCells() const { return widthInCells_; }
  int HeightInCells() const { return heightInCells_; }
  float CellSize() const { return cellSize_; }

  /// The cell of a place; it may lie outside the map.
  Point posToCell(Vec2 place) const { return {Cell(place.x), Cell(place.y)}; }
  Vec2 cellToPos(Point cell) const;

  /// There is ground, be it free or barred by an obstacle.
  bool HasCell(Point cell) const { return Holds(cell) && obstacles_[IndexOf(cell)] != noGround_; }
  bool IsFree(Point cell) const { return Holds(cell) && obstacles_[IndexOf(cell)] == 0; }
  /// 0 where there is no tile.
  float getHeight(Point cell) const { return Holds(cell) ? heights_[IndexOf(cell)] : 0; }

  // Obstacles on a rectangle of ground. They may overlap: a cell is free again once all are gone.
  void SetObstacle(Vec2 centre, Vec2 size) { ChangeObstacles(centre, size, 1); }
  void RemoveObstacle(Vec2 centre, Vec2 size) { ChangeObstacles(centre, size, -1); }

 private:
  static constexpr int16_t noGround_ = -1;

  int Cell(float along) const {
    constexpr float farthest = 1e6f;
    const float cell = along / cellSize_;
    if (!(std::abs(cell) < farthest)) return cell > 0 ? static_cast<int>(farthest) : -static_cast<int>(farthest);
    const int whole = static_cast<int>(cell);  // towards 0; `floor` takes three times as long
    return static_cast<float>(whole) > cell ? whole - 1 : whole;
  }
  void Lay(const AStarData& tile, Point corner);
  void ChangeObstacles(Vec2 centre, Vec2 size, int by);
  bool Holds(Point cell) const {
    return cell.x >= 0 && cell.y >= 0 && cell.x < widthInCells_ && cell.y < heightInCells_;
  }
  size_t IndexOf(Point cell) const {
    return static_cast<size_t>(cell.y) * static_cast<size_t>(widthInCells_) + static_cast<size_t>(cell.x);
  }

  int widthInCells_ = 0, heightInCells_ = 0;
  float cellSize_ = 1;
  std::vector<int16_t> obstacles_;  // how many bar a cell, or `noGround_`
  std::vector<float> heights_;
};

}  // namespace velmora::AStar
