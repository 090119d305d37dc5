#include "scene/movement/entity_shake.h"

#include <algorithm>

#include "host/app/time.h"
#include "scene/entity/entity.h"

namespace velmora {

namespace {

constexpr float fMaxDT = 1 / 33.f;  // a longer step would tear the spring

}  // namespace

void EntityShake::StartShake() {
  pull = velociy = time = 0;
  accel = Force;
  if (lift) return Shift(0);
  for (const EntityShake* other : Entity()->GetComponents<EntityShake>()) {
    if (other->lift) lift = other->lift;
  }
  if (!lift) lift = std::make_shared<Lift>();
}

void EntityShake::Shift(float y) {
  velmora::Entity& entity = *Entity();
  Vec3 place = entity.Position();
  if (place.y != lift->height) lift->ground = place.y;
  lift->sum += y - std::exchange(mLastShiftY, y);
  place.y = lift->ground + lift->sum;
  entity.Position(place);
  lift->height = entity.Position().y;
}

void EntityShake::Update() {
  if (ExistTime < time) {
    LifeOver(true);
    return;
  }
  const float dt = std::min(host::Time().Delta() * Timescale, fMaxDT);
  time += dt;
  if (GravityMode) return Shift(std::max(0.f, InitialSpeed * time - 0.5f * Gravity * time * time));
  const float speed = velociy + dt * accel;
  pull += dt * speed;
  velociy = speed * std::max(0.f, 1 - dt * Attenuation);
  accel = -pull * Spring;
  Shift(pull);
}

void EntityShake::OnDestroy() {
  LifeOver(true);
  Enable(false);
  if (Entity() && lift && mLastShiftY != 0) Shift(0);
}

}  // namespace velmora
