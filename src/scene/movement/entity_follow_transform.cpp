#include "scene/movement/entity_follow_transform.h"

#include "host/app/time.h"
#include "scene/entity/entity.h"

namespace velmora {

void EntityFollowTransform::Update() {
  elapsedTime_ += host::Time().Delta();
  if (MaxTime < elapsedTime_) {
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
