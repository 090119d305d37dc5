#include "scene/movement/entity_rotation.h"

#include "engine/root/root_core.h"
#include "host/app/time.h"
#include "scene/entity/entity.h"

namespace velmora {

void EntityRotation::StartRotation(Quat target, float total) {
  start_ = Entity()->Rotation();
  target_ = target;
  duration_ = isUniform_ ? Angle(start_, target) * total / 180 : total;
  elapsedTime_ = 0;
  isTurning_ = true;
}

void EntityRotation::Abort() {
  isTurning_ = false;
  Entity()->Rotation(target_);
}

void EntityRotation::Update() {
  if (!isTurning_) return;
  elapsedTime_ += RootCore::RealTime() ? RootCore::RealTime()->DeltaTime() : host::Time().RealDelta();
  isTurning_ = duration_ > elapsedTime_;
  Entity()->Rotation(isTurning_ ? Slerp(start_, target_, elapsedTime_ / duration_) : target_);
}

}  // namespace velmora
