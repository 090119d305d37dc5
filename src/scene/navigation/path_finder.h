#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "scene/navigation/a_star_map.h"

namespace velmora::AStar {

/// Guesses how far it is from cell to cell, in cells; never more than it is.
class AStarHeuristic {
 public:
  virtual ~AStarHeuristic() = default;
  virtual float getEstimatedDistanceToGoal(int startX, int startY, int goalX, int goalY) const = 0;
};
/// The shortest way over free ground.
class DiagonalHeuristic : public AStarHeuristic {
 public:
  float getEstimatedDistanceToGoal(int startX, int startY, int goalX, int goalY) const override;
};
/// The straight line.
class ClosestHeuristic : public AStarHeuristic {
 public:
  float getEstimatedDistanceToGoal(int startX, int startY, int goalX, int goalY) const override;
};

/// A cell as a search has reached it.
struct AStarCell {
  int x = 0, y = 0;
  float distanceFromStart = 0, heuristicDistanceFromGoal = 0;

  /// The shortest way comes first; of equal ones that which is nearest to the goal.
  bool operator<(const AStarCell& other) const {
    const float way = distanceFromStart + heuristicDistanceFromGoal;
    const float otherWay = other.distanceFromStart + other.heuristicDistanceFromGoal;
    return way != otherWay ? way < otherWay : heuristicDistanceFromGoal < other.heuristicDistanceFromGoal;
  }
};
struct MergeSortClass {
  /// Equal ones keep their order.
  static void MergeSort(std::vector<AStarCell>& list);
};

/// Finds ways over a map of cells. A step may lead to all eight neighbours, but not between two barred cells that touch
/// with their corners only. The map may change between the calls.
class PathFinder {
 public:
  /// The heuristic has to outlive it.
  explicit PathFinder(const AStarMultiTileMap& map, const AStarHeuristic& heuristic = diagonal_);

  /// The corners of the way, its ends included; none when there is no way. Tells of each search on the standard output.
  std::vector<Vec2> findStraightPath(Vec2 start, Vec2 goal);
  /// The last cell that one gets to on the straight line; the start's own when the first step is barred already.
  /// `startPos` moves to where the line enters it.
  Point raycast(Vec2& startPos, Vec2 goalPos) const;
  /// The free cell of a place, or one that is only a small error away.
  std::optional<Point> getCellWithErrorTolerate(Vec2 place) const;
  /// Where the line has just entered the next cell. `dir` has length 1.
  Vec2 getNextPos(Vec2 currPos, Vec2 dir) const;
  /// Where it leaves the cell of `currPos`, just before the border.
  Vec2 getNextPosBeforeNextCell(Vec2 currPos, Vec2 dir) const;

 private:
  static inline const DiagonalHeuristic diagonal_;
  struct Visit {
    float distanceFromStart = 0;  // in cells
    int previousCell = 0;         // -1: the search began here
    uint32_t search = 0;          // that wrote this
    bool closed = false;
  };

  /// The cells of the way; none, and a line in the log, when there is no way.
  std::vector<Point> calcShortestPath(Point start, Point goal);
  /// The way by which the present search has come to the cell.
  std::vector<Point> WayTo(int cell) const;
  Visit& VisitOf(int x, int y) {
    const int cell = y * map_.WidthInCells() + x;
    return visits_[static_cast<size_t>(cell)];
  }
  /// Notes a way of that length to the cell, unless a shorter one is known. `from`: the index of the cell before it.
  void Reach(Point cell, float distance, int from, Point goal);
  std::vector<Vec2> calcStraightPath(const std::vector<Vec2>& path) const;

  bool lineClear(Vec2 startPos, Vec2 goalPos) const { return raycast(startPos, goalPos) == map_.posToCell(goalPos); }
  bool canWalkToNextCell(Point startCell, Point nextCell) const;
  /// Takes a place in `cell` along the direction over the next border, and answers the cell there.
  Point EnterNextCell(Vec2& place, Point cell, Vec2 dir) const;

  const AStarMultiTileMap& map_;
  const AStarHeuristic& heuristic_;
  float tolerance_;
  std::vector<Visit> visits_;    // by cell
  std::vector<AStarCell> open_;  // a heap; a cell may stand in it several times
  uint32_t search_ = 0;
};

/// The map for the eye, row by row: "X" is barred; of the path "s" is the start, "g" the goal, "?" the rest.
std::string PrintMap(const AStarMultiTileMap& map, const std::vector<Point>& shortestPath);

}  // namespace velmora::AStar
