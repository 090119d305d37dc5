#include "scene/navigation/a_start_detour.h"

namespace velmora {

using AStar::Point;

Vec3 AStartDetour::InScene(Vec2 place) const {
  return {place.x, astarMap.getHeight(astarMap.posToCell(place)), TILE_SIZE * ROL_COUNT - place.y};
}

int AStartDetour::FindStraightPath(const IDetourSender* sender, Vec3 start, Vec3 end, std::vector<Vec3>& nodeList) {
  if (FindWay(start, end, nodeList)) return DetourState::DT_SUCCESS;
  Vec3 farthest;
  Raycast(sender, start, end, farthest);
  if (IsPositionWalkable(sender, farthest)) FindWay(start, farthest, nodeList);
  return DetourState::DT_SUCCESS;
}

bool AStartDetour::FindWay(Vec3 start, Vec3 end, std::vector<Vec3>& nodeList) {
  nodeList.clear();
  for (const Vec2& corner : pathFinder.findStraightPath(OnMap(start), OnMap(end))) nodeList.push_back(InScene(corner));
  return !nodeList.empty();
}

int AStartDetour::Raycast(const IDetourSender*, Vec3 start, Vec3 end, Vec3& hitpoint) {
  const Vec2 from = OnMap(start), to = OnMap(end);
  const Point first = astarMap.posToCell(from);
  Vec2 hit = from;
  if (!astarMap.IsFree(first)) {
    // He stands in a wall.
  } else if (first == astarMap.posToCell(to)) {
    hit = to;
  } else {
    const Vec2 middle = astarMap.cellToPos(pathFinder.raycast(from, to));
    hit = pathFinder.getNextPosBeforeNextCell(middle, glm::normalize(to - from));
  }
  hitpoint = InScene(hit);
  return DetourState::DT_SUCCESS;
}

float AStartDetour::GetHeight(const IDetourSender*, Vec3 point) {
  return InScene(OnMap(point)).y;
}

bool AStartDetour::IsPositionWalkable(const IDetourSender*, Vec3 point) {
  return pathFinder.getCellWithErrorTolerate(OnMap(point)).has_value();
}

void AStartDetour::AddObstacle(Vec3 obstaclePosition, float width, float length) {
  astarMap.SetObstacle(OnMap(obstaclePosition), {width, length});
}

void AStartDetour::RemoveObstacle(Vec3 obstaclePosition, float width, float length) {
  astarMap.RemoveObstacle(OnMap(obstaclePosition), {width, length});
}

Vec3 AStartDetour::FixStartPoint(Vec3 startPoint) {
  const Point start = astarMap.posToCell(OnMap(startPoint));
  if (astarMap.HasCell(start)) return startPoint;
  static constexpr Point sides[] = {{-1, 0}, {0, -1}, {0, 1}, {1, 0}, {-1, -1}, {-1, 1}, {1, -1}, {1, 1}};
  for (int ring = 1; ring < FIX_THRESHOLD; ++ring) {
    const auto away = [ring](int side) { return side > 0 ? side + ring : side - ring; };
    for (const auto [x, y] : sides) {
      const Point cell{start.x + away(x), start.y + away(y)};
      if (!astarMap.IsFree(cell)) continue;
      const Vec2 middle = astarMap.cellToPos(cell);
      return {middle.x, startPoint.y, TILE_SIZE * ROL_COUNT - middle.y};
    }
  }
  return startPoint;
}

}  // namespace velmora
