// The movements that take a fixed time.

#include <algorithm>

#include "engine/root/root_core.h"
#include "host/app/time.h"
#include "scene/actor/actor_entity.h"
#include "scene/movement/entity_follow_transform.h"
#include "scene/movement/entity_move_to_direct.h"
#include "scene/movement/entity_rotation.h"
#include "scene/movement/entity_shake.h"

namespace velmora {

// --- Straight on

void EntityMoveToDirect::Restart() {
  Enable(true);
  auto* actor = dynamic_cast<ActorEntity*>(Entity());
  if (actor) actor->PlayAnimation(actor->MoveAnimation());
}

void EntityMoveToDirect::Update() {
  const float now = mCurTime;
  mCurTime += host::Time().Delta();
  if (now > mTime) LifeOver(true);
  if (mStartPos == mEndPos) return;
  if (LifeOver()) return std::exchange(mReachTargetAction, {})();
  const Vec3 way = mEndPos - mStartPos;
  if (!_keepFace) Entity()->Rotation(LookRotation(way));
  if (mTime > 0) Entity()->Position(mStartPos + way * (now / mTime));
}

void EntityMoveToDirect::OnDestroy() {
  Enable(false);
  if (auto* entity = Entity()) entity->Rotation(Euler({0, EulerAngles(entity->Rotation()).y, 0}));
}

// --- Turning

void EntityRotation::StartRotation(Quat target, float total) {
  mStart = Entity()->Rotation();
  mTarget = target;
  mTotalTime = uniform ? Angle(mStart, target) * total / 180 : total;
  mCurTime = 0;
  m_bBegin = true;
}

void EntityRotation::Abort() {
  m_bBegin = false;
  Entity()->Rotation(mTarget);
}

void EntityRotation::Update() {
  if (!m_bBegin) return;
  mCurTime += RootCore::RealTime() ? RootCore::RealTime()->DeltaTime() : host::Time().RealDelta();
  m_bBegin = mTotalTime > mCurTime;
  Entity()->Rotation(m_bBegin ? Slerp(mStart, mTarget, mCurTime / mTotalTime) : mTarget);
}

// --- Up and down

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

// --- With another

void EntityFollowTransform::Update() {
  curTime += host::Time().Delta();
  if (MaxTime < curTime) {
    LifeOver(true);
  } else if (Target) {
    Entity()->Position(Target->Position());
    Entity()->Rotation(Target->Rotation());
  }
}

void EntityFollowTransform::OnDestroy() {
  Enable(false);
  Target = nullptr;
}

}  // namespace velmora
