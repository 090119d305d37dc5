#include "scene/movement/neighbours.h"

#include <cmath>

#include "scene/entity/entity.h"

namespace velmora {

namespace {

float ReachOf(const Entity& entity) {
  if (entity.CollisionType() == CollisionTypes::Ring) return entity.CollisionRadius();
  return std::hypot(entity.CollisionWidth(), entity.CollisionDepth()) / 2;
}

}  // namespace

void Neighbours::Note(std::span<const std::shared_ptr<Entity>> entities) {
  constexpr float step = 1;  // farther than anybody walks in a frame
  ones_.resize(entities.size());
  cells_.Clear(entities.size());
  for (size_t i = 0; i < entities.size(); ++i) {
    const float reach = ReachOf(*entities[i]);
    if (reach < 0.01f) continue;
    const Vec3 place = entities[i]->Position();
    ones_[i] = {place.x, place.z, reach + step};
    cells_.Add(static_cast<int>(i), place, reach + step, reach + step);
  }
}

const std::vector<int>& Neighbours::Near(Vec3 place, float radius) {
  near_.clear();
  for (const int i : cells_.Near(place, radius)) {
    const One& one = ones_[static_cast<size_t>(i)];
    const float x = one.x - place.x, z = one.z - place.z, reach = one.reach + radius;
    if (x * x + z * z <= reach * reach) near_.push_back(i);
  }
  return near_;
}

}  // namespace velmora
