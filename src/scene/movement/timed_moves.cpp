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

void SetHeight(Entity& entity, float height) {
  const Vec3 place = entity.Position();
  entity.Position({place.x, height, place.z});
}

}  // namespace

void EntityShake::StartShake() {
  pull = velociy = time = mLastShiftY = 0;
  accel = Force;
  mStartPos = Entity()->Position();
}

void EntityShake::Update() {
  if (ExistTime < time) {
    LifeOver(true);
    return;
  }
  const float dt = std::min(host::Time().Delta() * Timescale, fMaxDT);
  time += dt;
  if (GravityMode) {
    return SetHeight(*Entity(), mStartPos.y + std::max(0.f, InitialSpeed * time - 0.5f * Gravity * time * time));
  }
  const float speed = velociy + dt * accel;
  pull += dt * speed;
  velociy = speed * std::max(0.f, 1 - dt * Attenuation);
  accel = -pull * Spring;
  SetHeight(*Entity(), Entity()->Position().y - mLastShiftY + pull);  // what else moves it survives
  mLastShiftY = pull;
}

void EntityShake::OnDestroy() {
  LifeOver(true);
  Enable(false);
  if (auto* entity = Entity()) SetHeight(*entity, mStartPos.y);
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
