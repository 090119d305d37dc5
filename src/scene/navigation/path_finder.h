#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "scene/navigation/a_star_map.h"

namespace velmora::AStar {

/// Finds ways over a map of cells. A step may lead to all eight neighbours, but not between two barred cells that touch
/// with their corners only. The map may change between the calls.
class PathFinder {
 public:
  explicit PathFinder(const AStarMultiTileMap& map);

  /// The corners of the way, its ends included; none when there is no way.
  std::vector<Vec2> findStraightPath(Vec2 start, Vec2 goal);
  /// The last cell that one gets to on the straight line; the start's own when the first step is barred already.
  /// `startPos` moves to where the line enters it.
  Point raycast(Vec2& startPos, Vec2 goalPos) const;
  /// The free cell of a place, or one that is only a small error away.
  std::optional<Point> getCellWithErrorTolerate(Vec2 place) const;
  /// Where the line leaves the cell of `currPos`, just before the border. `dir` has length 1.
  Vec2 getNextPosBeforeNextCell(Vec2 currPos, Vec2 dir) const;

 private:
  struct Visit {
    float distanceFromStart = 0;  // in cells
    int previousCell = 0;
    uint32_t search = 0;  // that wrote this
    bool closed = false;
  };
  struct Open {
    float estimate, distanceToGoal;  // of the whole way, of its rest
    int cell;
    /// The best one comes first out of a heap; of equal ones that nearest to the goal.
    bool operator<(const Open& other) const {
      return estimate != other.estimate ? estimate > other.estimate : distanceToGoal > other.distanceToGoal;
    }
  };

  std::vector<Point> calcShortestPath(Point start, Point goal);
  void Reach(Point cell, float distance, int from, Point goal);
  std::vector<Vec2> calcStraightPath(const std::vector<Vec2>& path) const;

  bool lineClear(Vec2 startPos, Vec2 goalPos) const { return raycast(startPos, goalPos) == map.posToCell(goalPos); }
  bool canWalkToNextCell(Point startCell, Point nextCell) const;
  /// Takes a place in `cell` along the direction over the next border, and answers the cell there.
  Point EnterNextCell(Vec2& place, Point cell, Vec2 dir) const;

  const AStarMultiTileMap& map;
  float errorTolerate;
  std::vector<Visit> visits;  // by cell
  std::vector<Open> open;     // a heap; a cell may stand in it several times
  uint32_t search = 0;
};

}  // namespace velmora::AStar
