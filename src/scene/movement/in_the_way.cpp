#include "scene/movement/in_the_way.h"

#include <cmath>

#include "scene/entity/entity.h"
#include "scene/movement/flat.h"

namespace velmora {

namespace {

constexpr float noSize = 0.01f;  // whoever is smaller stands in nobody's way

/// One exactly ahead does not count.
bool IsRingInTheWay(const Entity& other, Vec3 place, float radius, Vec3 direction, float room) {
  constexpr float ahead = 0.3f;  // the cosine of the angle to his direction: beyond it the other one stands beside him
  const Vec3 away = Flat(other.Position() - place);
  const float reach = other.CollisionRadius() + radius, distance = glm::length(away), along = glm::dot(away, direction);
  if (other.CollisionRadius() < noSize || distance >= reach + room || along <= ahead * distance) return false;
  const float beside = glm::length(away - direction * along);
  return beside >= 0.01f && beside < reach;
}

/// He touches the rectangle, and would enter it.
bool IsRectangleInTheWay(const Entity& other, Vec3 place, float radius, Vec3 direction, float room) {
  const float width = other.CollisionWidth(), depth = other.CollisionDepth();
  if (width < noSize || depth < noSize) return false;
  const Vec3 right = other.Rotation() * Vec3(1, 0, 0), forward = other.Rotation() * Vec3(0, 0, 1);
  const auto isInside = [&](Vec3 point) {
    const Vec3 fromCentre = point - other.Position();
    return std::abs(glm::dot(fromCentre, right)) <= width / 2 && std::abs(glm::dot(fromCentre, forward)) <= depth / 2;
  };
  const Vec3 away = Flat(other.Position() - place);
  return isInside(place + Normalized(away) * (radius + room)) && isInside(place + direction * (radius + room));
}

}  // namespace

bool IsInTheWay(const Entity& other, Vec3 place, float radius, Vec3 direction, float room) {
  const bool isRing = other.CollisionType() == CollisionTypes::Ring;
  return (isRing ? IsRingInTheWay : IsRectangleInTheWay)(other, place, radius, direction, room);
}

}  // namespace velmora
