#include "scene/movement/entity_shake.h"

#include <algorithm>

#include "host/app/time.h"
#include "scene/entity/entity.h"

namespace velmora {

namespace {

constexpr float fMaxDT = 1 / 33.f;  // a longer step would tear the spring

}  // namespace

Vec3 EntityShake::PlaceOf(const velmora::Entity& entity) {
  Vec3 place = entity.Position();
  place.y = Part<EntityShake>::Without(entity.Id(), place.y);
  return place;
}

void EntityShake::StartShake() {
  pull = velociy = time = 0;
  accel = Force;
  if (lift.Value() != 0) Shift(0);
}

void EntityShake::Shift(float y) {
  velmora::Entity& entity = *Entity();
  Vec3 place = entity.Position();
  lift.Set(entity.Id(), y, place.y, [&](float height) {
    place.y = height;
    entity.Position(place);
    return entity.Position().y;
  });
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
  if (Entity() && lift.Value() != 0) Shift(0);
}

}  // namespace velmora
