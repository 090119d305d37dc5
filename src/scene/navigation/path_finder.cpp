#include "scene/navigation/path_finder.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "host/app/log.h"

namespace velmora::AStar {

namespace {

constexpr float SQRT2 = std::numbers::sqrt2_v<float>;
constexpr float FIX_DISTANCE = 0.01f;  // takes a ray safely over the border of a cell

/// The shortest way over free ground, in cells.
float EstimatedDistance(Point start, Point goal) {
  const auto [shorter, longer] = std::minmax({std::abs(start.x - goal.x), std::abs(start.y - goal.y)});
  return SQRT2 * static_cast<float>(shorter) + static_cast<float>(longer - shorter);
}

}  // namespace

PathFinder::PathFinder(const AStarMultiTileMap& map)
    : map(map),
      errorTolerate(map.CellSize() * 0.1f),
      visits(static_cast<size_t>(map.WidthInCells()) * static_cast<size_t>(map.HeightInCells())) {}

// --- Ways

std::vector<Vec2> PathFinder::findStraightPath(Vec2 start, Vec2 goal) {
  const std::optional<Point> startCell = getCellWithErrorTolerate(start);
  if (!startCell) return {};
  if (lineClear(start, goal)) return {start, goal};
  const std::vector<Point> cells = calcShortestPath(*startCell, map.posToCell(goal));
  if (cells.empty()) return {};

  std::vector<Vec2> path = {start};
  for (size_t i = 0; i + 1 < cells.size(); ++i) {
    // Over the border between both, a little before it and a little behind.
    const Vec2 from = map.cellToPos(cells[i]), to = map.cellToPos(cells[i + 1]);
    const Vec2 border = (from + to) * 0.5f, little = glm::normalize(to - from) * errorTolerate;
    path.push_back(border - little);
    path.push_back(border + little);
  }
  path.push_back(goal);
  return calcStraightPath(path);
}

/// From each corner as far as it is seen.
std::vector<Vec2> PathFinder::calcStraightPath(const std::vector<Vec2>& path) const {
  if (path.size() < 3) return path;
  std::vector<Vec2> corners = {path.front()};
  for (size_t i = 1; i < path.size(); ++i) {
    if (!lineClear(corners.back(), path[i])) corners.push_back(path[i - 1]);
  }
  corners.push_back(path.back());
  return corners;
}

std::vector<Point> PathFinder::calcShortestPath(Point start, Point goal) {
  const auto none = [](const char* reason) {
    host::Log().Write(host::LogKind::Error, reason);
    return std::vector<Point>();
  };
  if (!map.IsFree(start)) return none("start is null");
  if (!map.IsFree(goal)) return none("end is null");

  const int width = map.WidthInCells(), last = goal.y * width + goal.x;
  ++search;
  open.clear();
  Reach(start, 0, -1, goal);
  while (!open.empty()) {
    std::pop_heap(open.begin(), open.end());
    const int cell = open.back().cell;
    open.pop_back();
    Visit& visit = visits[static_cast<size_t>(cell)];
    if (std::exchange(visit.closed, true)) continue;
    if (cell == last) {
      std::vector<Point> path;
      for (int at = cell; at >= 0; at = visits[static_cast<size_t>(at)].previousCell) {
        path.push_back({at % width, at / width});
      }
      std::reverse(path.begin(), path.end());
      return path;
    }
    const auto [x, y] = Point{cell % width, cell / width};
    const float straight = visit.distanceFromStart + 1, diagonal = visit.distanceFromStart + SQRT2;
    const auto reach = [&](Point next, float distance) {
      const bool isFree = map.IsFree(next);
      if (isFree) Reach(next, distance, cell, goal);
      return isFree;
    };
    const bool north = reach({x, y - 1}, straight), east = reach({x + 1, y}, straight);
    const bool south = reach({x, y + 1}, straight), west = reach({x - 1, y}, straight);
    if (north || east) reach({x + 1, y - 1}, diagonal);
    if (east || south) reach({x + 1, y + 1}, diagonal);
    if (south || west) reach({x - 1, y + 1}, diagonal);
    if (west || north) reach({x - 1, y - 1}, diagonal);
  }
  return none("path is null");
}

void PathFinder::Reach(Point cell, float distance, int from, Point goal) {
  const int index = cell.y * map.WidthInCells() + cell.x;
  Visit& visit = visits[static_cast<size_t>(index)];
  if (visit.search == search && (visit.closed || visit.distanceFromStart <= distance)) return;
  visit = {distance, from, search, false};
  const float rest = EstimatedDistance(cell, goal);
  open.push_back({distance + rest, rest, index});
  std::push_heap(open.begin(), open.end());
}

// --- Straight lines

std::optional<Point> PathFinder::getCellWithErrorTolerate(Vec2 place) const {
  const float e = errorTolerate;
  for (const Vec2& error : {Vec2(e, e), Vec2(-e, -e), Vec2(e, -e), Vec2(-e, e)}) {
    const Point cell = map.posToCell(place + error);
    if (map.IsFree(cell)) return cell;
  }
  return {};
}

Point PathFinder::raycast(Vec2& startPos, Vec2 goalPos) const {
  Point cell = map.posToCell(startPos);
  const Point goal = map.posToCell(goalPos);
  const Vec2 start = startPos;
  const float distance = glm::distance(start, goalPos);
  const Vec2 dir = (goalPos - start) / distance;
  while (map.IsFree(cell) && cell != goal) {
    Vec2 place = startPos;
    const Point next = EnterNextCell(place, cell, dir);
    if (glm::distance(start, place) >= distance || !canWalkToNextCell(cell, next)) break;
    cell = next;
    startPos = place;
  }
  return cell;
}

bool PathFinder::canWalkToNextCell(Point startCell, Point nextCell) const {
  if (!map.IsFree(nextCell)) return false;
  if (startCell.x == nextCell.x || startCell.y == nextCell.y) return true;
  return map.IsFree({startCell.x, nextCell.y}) || map.IsFree({nextCell.x, startCell.y});
}

Point PathFinder::EnterNextCell(Vec2& place, Point cell, Vec2 dir) const {
  const auto toBorder = [&](int index, float from, float along) {
    if (along == 0) return std::numeric_limits<float>::infinity();
    const float border = static_cast<float>(along > 0 ? index + 1 : index) * map.CellSize();
    return std::abs((border - from) / along);
  };
  place += dir * std::min(toBorder(cell.x, place.x, dir.x), toBorder(cell.y, place.y, dir.y));
  Point next;
  do {
    place += dir * FIX_DISTANCE;
    next = map.posToCell(place);
  } while (next == cell);
  return next;
}

Vec2 PathFinder::getNextPosBeforeNextCell(Vec2 currPos, Vec2 dir) const {
  EnterNextCell(currPos, map.posToCell(currPos), dir);
  return currPos - dir * (2 * FIX_DISTANCE);
}

}  // namespace velmora::AStar
