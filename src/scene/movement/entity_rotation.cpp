#include "scene/movement/entity_rotation.h"

#include "engine/root/root_core.h"
#include "host/app/time.h"
#include "scene/entity/entity.h"

namespace velmora {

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

}  // namespace velmora
