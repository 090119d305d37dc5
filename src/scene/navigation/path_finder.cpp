/*
 * Finds ways over the cells of a map: the straight line is tried first, then an A* search, whose
 * chain of cells is thinned to the corners that see each other. Line tests and thinning both rest
 * on `raycast`, which walks from cell to cell. Searches share `visits_` and `open_`, so one finder
 * can't run two at a time. A search number tells present entries from old ones, which saves
 * clearing `visits_`.
 */
#include "scene/navigation/path_finder.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <iostream>
#include <limits>
#include <numbers>

#include "host/app/log.h"

namespace velmora::AStar {

namespace {

constexpr float sqrt2 = std::numbers::sqrt2_v<float>;
constexpr float overTheBorder = 0.01f;  // takes a ray safely over the border of a cell

/// Of two cells on a heap of the library the greater one comes out first.
bool ComesLater(const AStarCell& a, const AStarCell& b) {
  return b < a;
}

/// For those who watch a search. The game itself writes to its log.
void addToLog(const std::string& line) {
  std::cout << line << '\n';
}

}  // namespace

float DiagonalHeuristic::getEstimatedDistanceToGoal(int startX, int startY, int goalX, int goalY) const {
  const auto [shorter, longer] = std::minmax({std::abs(startX - goalX), std::abs(startY - goalY)});
  return sqrt2 * static_cast<float>(shorter) + static_cast<float>(longer - shorter);
}

// For 3 by 5 cells this gives 5.83, less than the 6.24 that the steps cost.
float ClosestHeuristic::getEstimatedDistanceToGoal(int startX, int startY, int goalX, int goalY) const {
  return std::hypot(static_cast<float>(startX - goalX), static_cast<float>(startY - goalY));
}

void MergeSortClass::MergeSort(std::vector<AStarCell>& list) {
  std::stable_sort(list.begin(), list.end());
}

// The map is kept by reference and has to outlive the finder. `visits_` gets one entry for each
// cell and doesn't grow later.
PathFinder::PathFinder(const AStarMultiTileMap& map, const AStarHeuristic& heuristic)
    : map_(map),
      heuristic_(heuristic),
      tolerance_(map.CellSize() * 0.1f),
      visits_(static_cast<size_t>(map.WidthInCells()) * static_cast<size_t>(map.HeightInCells())) {}

// --- Ways

std::vector<Vec2> PathFinder::findStraightPath(Vec2 start, Vec2 goal) {
  std::optional<Point> startCell = map_.posToCell(start);
  if (!map_.IsFree(*startCell)) startCell = getCellWithErrorTolerate(start);
  if (!startCell) return {};
  if (lineClear(start, goal)) return {start, goal};
  addToLog("AStar Heuristic initializing...");
  addToLog("AStar initializing...");
  addToLog("Calculating shortest path with AStar...");
  // Unlike the start, the goal gets no tolerance: in a barred cell it yields no way.
  const std::vector<Point> cells = calcShortestPath(*startCell, map_.posToCell(goal));
  if (cells.empty()) return {};

  std::vector<Vec2> path = {start};
  for (size_t i = 0; i + 1 < cells.size(); ++i) {
    // Over the border between both, a little before it and a little behind.
    const Vec2 from = map_.cellToPos(cells[i]), to = map_.cellToPos(cells[i + 1]);
    // With cells of size 1, a step from middle 0.5 to middle 1.5 crosses at 1.0 and adds points at
    // 0.9 and 1.1. Neighbours in the chain differ, so the vector has a length.
    const Vec2 border = (from + to) * 0.5f, little = glm::normalize(to - from) * tolerance_;
    path.push_back(border - little);
    path.push_back(border + little);
  }
  path.push_back(goal);
  addToLog("Calculating optimized waypoints...");
  const auto began = std::chrono::steady_clock::now();
  const std::vector<Vec2> corners = calcStraightPath(path);
  const auto took = std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - began);
  addToLog("Time to calculate waypoints: " + std::to_string(took.count()) + " ms");
  return corners;
}

/// From each corner as far as it is seen.
std::vector<Vec2> PathFinder::calcStraightPath(const std::vector<Vec2>& path) const {
  if (path.size() < 3) return path;
  std::vector<Vec2> corners = {path.front()};
  for (size_t i = 1; i < path.size(); ++i) {
    // Once a point is out of sight, the one before it becomes the corner. If point 0 sees up to 3,
    // then 3 is kept and the test goes on from there with 5.
    if (!lineClear(corners.back(), path[i])) corners.push_back(path[i - 1]);
  }
  corners.push_back(path.back());
  return corners;
}

std::vector<Point> PathFinder::calcShortestPath(Point start, Point goal) {
  const auto none = [](const char* reason) {
    host::LogError(reason);
    return std::vector<Point>();
  };
  if (!map_.IsFree(start)) return none("start is null");
  if (!map_.IsFree(goal)) return none("end is null");

  // Makes all entries of earlier searches stale at once. The first search is number 1, so
  // untouched entries with 0 don't count as reached.
  ++search_;
  open_.clear();
  Reach(start, 0, -1, goal);
  while (!open_.empty()) {
    std::pop_heap(open_.begin(), open_.end(), ComesLater);
    const auto [x, y] = Point{open_.back().x, open_.back().y};
    open_.pop_back();
    Visit& visit = VisitOf(x, y);
    // A cell that was reached again by a shorter way still has its older entry in the heap; that
    // one comes out later and is skipped.
    if (std::exchange(visit.closed, true)) continue;
    const int cell = y * map_.WidthInCells() + x;
    // Tested when the goal leaves the heap, not when it is first reached, as a shorter way might
    // still turn up until then.
    if (Point{x, y} == goal) return WayTo(cell);
    const float straight = visit.distanceFromStart + 1, slanted = visit.distanceFromStart + sqrt2;
    const auto reach = [&](Point next, float distance) {
      // The answer tells whether the cell is free, even if it is closed already, because the
      // slanted steps below depend on it.
      const bool isFree = map_.IsFree(next);
      if (isFree) Reach(next, distance, cell, goal);
      return isFree;
    };
    const bool north = reach({x, y - 1}, straight), east = reach({x + 1, y}, straight);
    const bool south = reach({x, y + 1}, straight), west = reach({x - 1, y}, straight);
    // One free cell beside the corner is enough, the same rule as in `canWalkToNextCell`.
    if (north || east) reach({x + 1, y - 1}, slanted);
    if (east || south) reach({x + 1, y + 1}, slanted);
    if (south || west) reach({x - 1, y + 1}, slanted);
    if (west || north) reach({x - 1, y - 1}, slanted);
  }
  return none("path is null");
}

std::vector<Point> PathFinder::WayTo(int cell) const {
  const int width = map_.WidthInCells();
  std::vector<Point> way;
  // Goes back from the goal to the -1 of the start. In a map 150 wide, index 305 is x 5, y 2.
  for (; cell >= 0; cell = visits_[static_cast<size_t>(cell)].previousCell) way.push_back({cell % width, cell / width});
  std::reverse(way.begin(), way.end());
  return way;
}

void PathFinder::Reach(Point cell, float distance, int from, Point goal) {
  Visit& visit = VisitOf(cell.x, cell.y);
  // Equal ways are turned away too, which keeps the heap small.
  if (visit.search == search_ && (visit.closed || visit.distanceFromStart <= distance)) return;
  visit = {distance, from, search_, false};
  open_.push_back({cell.x, cell.y, distance, heuristic_.getEstimatedDistanceToGoal(cell.x, cell.y, goal.x, goal.y)});
  std::push_heap(open_.begin(), open_.end(), ComesLater);
}

// --- Straight lines

std::optional<Point> PathFinder::getCellWithErrorTolerate(Vec2 place) const {
  const float e = tolerance_;
  // The place itself isn't tried. With cells of size 1, x = 0.95 is first looked up at 1.05, so
  // near a border the neighbour may be the answer.
  for (const Vec2& error : {Vec2(e, e), Vec2(-e, -e), Vec2(e, -e), Vec2(-e, e)}) {
    const Point cell = map_.posToCell(place + error);
    if (map_.IsFree(cell)) return cell;
  }
  return {};
}

Point PathFinder::raycast(Vec2& startPos, Vec2 goalPos) const {
  Point cell = map_.posToCell(startPos);
  const Point goal = map_.posToCell(goalPos);
  const Vec2 start = startPos;
  const float distance = glm::distance(start, goalPos);
  // For equal places this divides by 0, but then the cell is the goal's and the loop doesn't use
  // it.
  const Vec2 dir = (goalPos - start) / distance;
  while (map_.IsFree(cell) && cell != goal) {
    Vec2 place = startPos;
    const Point next = EnterNextCell(place, cell, dir);
    // Ends a line that rounding leads past the goal's cell. `startPos` still holds the last entry,
    // since only `place` has moved.
    if (glm::distance(start, place) >= distance || !canWalkToNextCell(cell, next)) break;
    cell = next;
    startPos = place;
  }
  return cell;
}

bool PathFinder::canWalkToNextCell(Point startCell, Point nextCell) const {
  if (!map_.IsFree(nextCell)) return false;
  if (startCell.x == nextCell.x || startCell.y == nextCell.y) return true;
  // From (2, 2) to (3, 3) either (2, 3) or (3, 2) has to be free.
  return map_.IsFree({startCell.x, nextCell.y}) || map_.IsFree({nextCell.x, startCell.y});
}

Point PathFinder::EnterNextCell(Vec2& place, Point cell, Vec2 dir) const {
  const auto toBorder = [&](int index, float from, float along) {
    // A line that runs along a border never meets it; infinity leaves the choice to the other
    // axis.
    if (along == 0) return std::numeric_limits<float>::infinity();
    const float border = static_cast<float>(along > 0 ? index + 1 : index) * map_.CellSize();
    // In cell 3 of size 1, from 3.2 along 0.5, the border at 4 is 1.6 away.
    return std::abs((border - from) / along);
  };
  place += dir * std::min(toBorder(cell.x, place.x, dir.x), toBorder(cell.y, place.y, dir.y));
  Point next;
  // On a flat angle one small step may not cross the border yet, so it is repeated until the cell
  // changes. `dir` must not be zero.
  do {
    place += dir * overTheBorder;
    next = map_.posToCell(place);
  } while (next == cell);
  return next;
}

Vec2 PathFinder::getNextPos(Vec2 currPos, Vec2 dir) const {
  EnterNextCell(currPos, map_.posToCell(currPos), dir);
  return currPos;
}

Vec2 PathFinder::getNextPosBeforeNextCell(Vec2 currPos, Vec2 dir) const {
  // One step over a border at 4 ends at 4.01; going back 0.02 gives 3.99, inside the old cell.
  return getNextPos(currPos, dir) - dir * (2 * overTheBorder);
}

// --- For the eye

std::string PrintMap(const AStarMultiTileMap& map, const std::vector<Point>& shortestPath) {
  const std::string border(static_cast<size_t>(map.HeightInCells()) + 1, '-');
  std::string text = border + '\n';
  for (int y = 0; y < map.HeightInCells(); ++y) {
    text += '|';
    for (int x = 0; x < map.WidthInCells(); ++x) {
      const Point cell{x, y};
      const bool isOnPath = std::find(shortestPath.begin(), shortestPath.end(), cell) != shortestPath.end();
      if (!map.IsFree(cell)) {
        text += 'X';
      } else if (!isOnPath) {
        text += ' ';
      } else {
        // `front` and `back` are reached only for a cell found on the path, so an empty path is
        // fine. If start and goal are one cell, it shows "s".
        text += cell == shortestPath.front() ? 's' : cell == shortestPath.back() ? 'g' : '?';
      }
    }
    text += "|\n";
  }
  return text + border + '\n';
}

}  // namespace velmora::AStar
