#include "scene/area/trigger_area.h"

#include <cmath>

#include "base/describe.h"
#include "engine/root/engine_delegate_core.h"
#include "host/tree/node.h"

namespace velmora {

void TriggerArea::Update() {
  const bool isInside = InArea(EngineDelegateCore::GetHeroPos());
  if (std::exchange(hasLooked_, true) && isInside == wasInside_) return;
  wasInside_ = isInside;
  (wasInside_ ? EnterAction : LeaveAction)(Param);
}

bool TriggerArea::InArea(Vec3 place) const {
  return InShape(mShapeType, mSize, polygonPoints, Self().PointToLocal(place));
}

bool TriggerArea::InShape(ShapeType shape, Vec2 size, std::span<const Vec2> points, Vec3 l) {
  switch (shape) {
    case ShapeType::Circle:
      return l.x * l.x + l.z * l.z <= size.x * size.x;
    case ShapeType::Rectangle:
      return std::abs(l.x) <= size.x / 2 && std::abs(l.z) <= size.y / 2;
    case ShapeType::Fanshaped: {
      const float distance = glm::length(l);
      return distance == 0 || (distance < size.x && glm::degrees(std::acos(l.z / distance)) < size.y / 2);
    }
    case ShapeType::Polygon:
      return InPolygon({l.x, l.z}, points);
  }
  return false;
}

bool TriggerArea::InPolygon(Vec2 place, std::span<const Vec2> points) {
  if (points.size() < 3) return false;
  bool inside = false;
  Vec2 last = points.back();
  for (const Vec2& point : points) {
    if (point == place) return true;
    if ((point.y < place.y && place.y <= last.y) || (last.y < place.y && place.y <= point.y)) {
      const float edge = point.x + (place.y - point.y) * (last.x - point.x) / (last.y - point.y);
      if (edge == place.x) return true;
      if (edge > place.x) inside = !inside;
    }
    last = point;
  }
  return inside;
}

void TriggerArea::Describe() {
  velmora::Describe<TriggerArea>("TriggerArea")
      .Base<host::Component>()
      .Field("mShapeType", &TriggerArea::mShapeType)
      .Field("mSize", &TriggerArea::mSize)
      .Field("polygonPoints", &TriggerArea::polygonPoints)
      .Field("Param", &TriggerArea::Param);
}

}  // namespace velmora
