/*
 * Answers path, ray and height questions over tiles by turning scene places into map places,
 * asking the map or the path finder, and turning the answer back. Map y is 150 minus scene z, so z
 * 140 lies at y 10. Obstacles change the very map that the path finder refers to, so the next
 * query sees them at once.
 */
#include "scene/navigation/a_start_detour.h"

namespace velmora {

using AStar::Point;

namespace {

AStar::AStarDataMgr Read(std::span<const AStarTile> tiles) {
  AStar::AStarDataMgr datas;
  for (const AStarTile& tile : tiles) datas.initData(tile.mRol, tile.mCol, tile.mBytes);
  return datas;
}

}  // namespace

// `map_` has to stay declared before `pathFinder_`, which takes its size and tolerance from the
// finished map.
AStartDetour::AStartDetour(std::span<const AStarTile> tiles) : map_(Read(tiles), columnCount_, rowCount_) {}

Vec3 AStartDetour::InScene(Vec2 place) const {
  return {place.x, map_.getHeight(map_.posToCell(place)), tileSize_ * rowCount_ - place.y};
}

// Success is reported even without a way; the caller has to look whether `nodeList` is empty.
int AStartDetour::FindStraightPath(const IDetourSender* sender, Vec3 start, Vec3 end, std::vector<Vec3>& nodeList) {
  if (FindWay(start, end, nodeList)) return DetourState::DT_SUCCESS;
  Vec3 farthest;
  Raycast(sender, start, end, farthest);
  // The failed search has left the list empty, and it stays so when the ray's end isn't walkable
  // either.
  if (IsPositionWalkable(sender, farthest)) FindWay(start, farthest, nodeList);
  return DetourState::DT_SUCCESS;
}

bool AStartDetour::FindWay(Vec3 start, Vec3 end, std::vector<Vec3>& nodeList) {
  nodeList.clear();
  for (const Vec2& corner : pathFinder_.findStraightPath(OnMap(start), OnMap(end))) nodeList.push_back(InScene(corner));
  return !nodeList.empty();
}

int AStartDetour::Raycast(const IDetourSender*, Vec3 start, Vec3 end, Vec3& hitpoint) {
  const Vec2 from = OnMap(start), to = OnMap(end);
  Vec2 hit = from;
  if (map_.IsFree(map_.posToCell(from))) {  // else he stands in a wall
    // It ends on its own line, not in the middle of the last cell: else he would go askew.
    const bool isClear = pathFinder_.raycast(hit, to) == map_.posToCell(to);
    // `normalize` is never given a zero vector: equal places share a cell, which counts as clear.
    hit = isClear ? to : pathFinder_.getNextPosBeforeNextCell(hit, glm::normalize(to - from));
  }
  hitpoint = InScene(hit);
  return DetourState::DT_SUCCESS;
}

float AStartDetour::GetHeight(const IDetourSender*, Vec3 point) {
  return InScene(OnMap(point)).y;
}

bool AStartDetour::IsPositionWalkable(const IDetourSender*, Vec3 point) {
  return pathFinder_.getCellWithErrorTolerate(OnMap(point)).has_value();
}

void AStartDetour::AddObstacle(Vec3 obstaclePosition, float width, float length) {
  map_.SetObstacle(OnMap(obstaclePosition), {width, length});
}

// Takes the same place and size as the obstacle was added with, since cells count what bars them.
void AStartDetour::RemoveObstacle(Vec3 obstaclePosition, float width, float length) {
  map_.RemoveObstacle(OnMap(obstaclePosition), {width, length});
}

Vec3 AStartDetour::FixStartPoint(Vec3 startPoint) {
  const Point start = map_.posToCell(OnMap(startPoint));
  // Barred ground counts too: who stands in an obstacle isn't moved.
  if (map_.HasCell(start)) return startPoint;
  // The rings begin two cells away: who is just past the edge would be thrown over the one beside him.
  if (const std::optional<Point> beside = pathFinder_.getCellWithErrorTolerate(OnMap(startPoint))) {
    const Vec2 middle = map_.cellToPos(*beside), reach = Vec2(map_.CellSize() * 0.49f);
    // Keeps the place off the cell's border. With cells of size 1 and a middle at 0.5, x = -0.05
    // becomes 0.01.
    const Vec2 place = glm::clamp(OnMap(startPoint), middle - reach, middle + reach);
    return {place.x, startPoint.y, tileSize_ * rowCount_ - place.y};
  }
  static constexpr Point sides[] = {{-1, 0}, {0, -1}, {0, 1}, {1, 0}, {-1, -1}, {-1, 1}, {1, -1}, {1, 1}};
  for (int ring = 1; ring < fixThreshold_; ++ring) {
    const auto away = [ring](int side) { return side > 0 ? side + ring : side - ring; };
    for (const auto [x, y] : sides) {
      const Point cell{start.x + away(x), start.y + away(y)};
      // The first free cell in the order of `sides` wins, nearer rings before farther ones.
      if (!map_.IsFree(cell)) continue;
      const Vec2 middle = map_.cellToPos(cell);
      return {middle.x, startPoint.y, tileSize_ * rowCount_ - middle.y};
    }
  }
  // Nothing free was found near, so the place comes back unchanged and may still have no ground.
  return startPoint;
}

}  // namespace velmora
