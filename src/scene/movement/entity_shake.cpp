#include "scene/movement/entity_shake.h"

#include <algorithm>

#include "host/app/time.h"
#include "host/tree/node.h"
#include "scene/entity/entity.h"

namespace velmora {

namespace {

constexpr float longestStep = 1 / 33.f;  // a longer step would tear the spring

/// What its model hangs on, such as a part of its mount.
Ref<host::Node> CarrierOf(const Entity& entity) {
  return entity.GameObject() ? entity.GameObject()->Parent() : nullptr;
}

}  // namespace

Vec3 EntityShake::PlaceOf(const velmora::Entity& entity) {
  const Vec3 place = ForAWhile<Place>::Without(entity);
  const Ref<host::Node> carrier = CarrierOf(entity);
  return carrier ? carrier->PointToWorld(place) : place;
}

Vec3 EntityShake::Place::Get(const velmora::Entity& entity) {
  return CarrierOf(entity) ? entity.LocalPosition() : entity.Position();
}

void EntityShake::Place::Set(velmora::Entity& entity, Vec3 value) {
  CarrierOf(entity) ? entity.LocalPosition(value) : entity.Position(value);
}

void EntityShake::StartShake() {
  pull_ = velocity_ = time_ = 0;
  acceleration_ = Force;
  lift_.End();
}

void EntityShake::Lift(float height) {
  const Ref<host::Node> carrier = CarrierOf(*Entity());
  const Vec3 up(0, height, 0);
  lift_.Set(*Entity(), carrier ? carrier->RayToLocal({{}, up}).direction : up);
}

void EntityShake::Update() {
  if (ExistTime < time_) {
    LifeOver(true);
    return;
  }
  const float dt = std::min(host::Time().Delta() * Timescale, longestStep);
  time_ += dt;
  if (GravityMode) return Lift(std::max(0.f, InitialSpeed * time_ - 0.5f * Gravity * time_ * time_));
  const float speed = velocity_ + dt * acceleration_;
  pull_ += dt * speed;
  velocity_ = speed * std::max(0.f, 1 - dt * Attenuation);
  acceleration_ = -pull_ * Spring;
  Lift(pull_);
}

void EntityShake::OnDestroy() {
  LifeOver(true);
  Enable(false);
  lift_.End();
}

}  // namespace velmora
