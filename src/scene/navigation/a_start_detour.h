#pragma once

#include <span>

#include "scene/navigation/detour_base.h"
#include "scene/navigation/path_finder.h"

namespace velmora {

/// Finds ways over a level that is laid out with tiles: 5 by 5 of them, 30 units wide, the last row at the origin.
/// Everybody may walk on the same ground.
class AStartDetour : public DetourBase {
 public:
  /// Of several files for one tile the first counts.
  explicit AStartDetour(std::span<const AStarTile> tiles);

  /// Without a way to `end` it leads as far as one gets on the straight line.
  int FindStraightPath(const IDetourSender* sender, Vec3 start, Vec3 end, std::vector<Vec3>& nodeList) override;
  int Raycast(const IDetourSender* sender, Vec3 start, Vec3 end, Vec3& hitpoint) override;
  float GetHeight(const IDetourSender* sender, Vec3 point) override;
  bool IsPositionWalkable(const IDetourSender* sender, Vec3 point) override;
  void RemoveObstacle(Vec3 obstaclePosition, float width, float length) override;
  void AddObstacle(Vec3 obstaclePosition, float widht, float length) override;
  /// Leads who stands where there is no ground to some that is near.
  Vec3 FixStartPoint(Vec3 startPoint) override;

 private:
  static constexpr float tileSize_ = 30;
  static constexpr int rowCount_ = 5, columnCount_ = 5;
  static constexpr int fixThreshold_ = 5;  // cells away from the start

  // The rows of the map run against z.
  static Vec2 OnMap(Vec3 place) { return {place.x, tileSize_ * rowCount_ - place.z}; }
  /// On the ground.
  Vec3 InScene(Vec2 place) const;
  bool FindWay(Vec3 start, Vec3 end, std::vector<Vec3>& nodeList);

  AStar::AStarMultiTileMap map_;
  AStar::PathFinder pathFinder_{map_};
};

}  // namespace velmora
