#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "base/bytes.h"

namespace velmora {

/// The file of one tile of ground, and its place in the level.
struct AStarTile {
  int mRol = 0, mCol = 0;
  Bytes mBytes;
  std::string mData;  // the same as text; nobody reads it
};

namespace AStar {

/// The ground of one tile, cell by cell.
class AStarData {
 public:
  /// One without cells.
  AStarData(int widthInCells, int heightInCells, float cellSize)
      : widthInCells_(widthInCells), heightInCells_(heightInCells), cellSize_(cellSize) {}
  virtual ~AStarData() = default;
  /// None when the file is damaged: cut short, without size or too large, or with heights that are no numbers.
  static std::optional<AStarData> Parse(std::span<const uint8_t> data);

  int getWidthInCells() const { return widthInCells_; }
  int getHeightInCells() const { return heightInCells_; }
  float getCellSize() const { return cellSize_; }
  /// 1: barred.
  virtual int getObstacle(int x, int y) const { return obstacles_.at(IndexOf(x, y)); }
  virtual float getHeight(int x, int y) const { return heights_.at(IndexOf(x, y)); }

  // A map that is there already doesn't see these.
  void SetObstacle(int x, int y) { obstacles_.at(IndexOf(x, y)) = 1; }
  /// What came with the file stays.
  void RemoveObstacle(int x, int y) { obstacles_.at(IndexOf(x, y)) = originalObstacles_.at(IndexOf(x, y)); }

 private:
  size_t IndexOf(int x, int y) const {
    return static_cast<size_t>(y) * static_cast<size_t>(widthInCells_) + static_cast<size_t>(x);
  }

  int widthInCells_, heightInCells_;
  float cellSize_;
  std::vector<uint8_t> obstacles_, originalObstacles_;  // row by row
  std::vector<float> heights_;
};

/// Stands for a tile that never came: barred everywhere.
class AStarDataNull : public AStarData {
 public:
  using AStarData::AStarData;
  int getObstacle(int, int) const override { return 1; }
  float getHeight(int, int) const override { return 0; }
};

/// The tiles of a level by row and column.
class AStarDataMgr {
 public:
  /// Of several files for one tile the first counts.
  void initData(int tileRol, int tileCol, std::span<const uint8_t> data);
  /// None when its file was damaged.
  const AStarData* getAstarData(int tileRol, int tileCol) const;
  /// For all that never came: as large as the first sound tile.
  const AStarData& NullTile() const { return nullTile_; }
  void Clear() { *this = {}; }

 private:
  std::map<std::pair<int, int>, std::optional<AStarData>> tiles_;
  AStarDataNull nullTile_{0, 0, 0};
};

}  // namespace AStar
}  // namespace velmora
