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
  place.y -= Height::Get(entity) - ForAWhile<Height>::Without(entity);
  return place;
}

void EntityShake::StartShake() {
  pull = velociy = time = 0;
  accel = Force;
  lift.End();
}

// Above what carries it, which may move meanwhile.
float EntityShake::Height::Get(const velmora::Entity& entity) {
  return entity.Parent() ? entity.LocalPosition().y : entity.Position().y;
}

void EntityShake::Height::Set(velmora::Entity& entity, float value) {
  Vec3 place = entity.Parent() ? entity.LocalPosition() : entity.Position();
  place.y = value;
  entity.Parent() ? entity.LocalPosition(place) : entity.Position(place);
}

void EntityShake::Update() {
  if (ExistTime < time) {
    LifeOver(true);
    return;
  }
  const float dt = std::min(host::Time().Delta() * Timescale, fMaxDT);
  time += dt;
  if (GravityMode) return lift.Set(*Entity(), std::max(0.f, InitialSpeed * time - 0.5f * Gravity * time * time));
  const float speed = velociy + dt * accel;
  pull += dt * speed;
  velociy = speed * std::max(0.f, 1 - dt * Attenuation);
  accel = -pull * Spring;
  lift.Set(*Entity(), pull);
}

void EntityShake::OnDestroy() {
  LifeOver(true);
  Enable(false);
  lift.End();
}

}  // namespace velmora
