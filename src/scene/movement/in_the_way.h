#pragma once

#include "host/math.h"

namespace velmora {

class Entity;

/// Whether the other one stops somebody of that radius who goes in that direction: because they touch, or will before
/// he has gone as far as `room`.
bool IsInTheWay(const Entity& other, Vec3 place, float radius, Vec3 direction, float room);

}  // namespace velmora
