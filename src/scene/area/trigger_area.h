#pragma once

#include <span>
#include <string>
#include <vector>

#include "host/math.h"
#include "host/tree/component.h"

namespace velmora {

/// A region of a level's ground that tells when the hero comes and goes, first of all where he is in its first frame.
class TriggerArea : public host::Component {
 public:
  enum class ShapeType { Circle = 0, Rectangle = 1, Fanshaped = 2, Polygon = 3 };

  // In the space of its node, seen from above.
  ShapeType mShapeType = ShapeType::Circle;
  Vec2 mSize;  // of a circle the radius; width and depth; of a fan the radius and its angle in degrees
  std::vector<Vec2> polygonPoints;
  std::string Param;  // for the actions

  Delegate<void(const std::string&param)> EnterAction, LeaveAction;

  bool InArea(Vec3 place) const;
  /// `point` stands in the space of the shape; `points` are the corners of a polygon.
  static bool InShape(ShapeType shape, Vec2 size, std::span<const Vec2> points, Vec3 point);
  /// A corner counts as inside.
  static bool InPolygon(Vec2 point, std::span<const Vec2> points);

  void Start() override { hasLooked_ = false; }
  static void Describe();

 private:
  void Update() override;

  bool hasLooked_ = false, wasInside_ = false;
};

}  // namespace velmora
