#include "scene/movement/entity_move_to_direct.h"

#include "host/app/time.h"
#include "scene/actor/actor_entity.h"

namespace velmora {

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
  Entity()->Position(mTime > 0 ? mStartPos + way * (now / mTime) : mEndPos);
}

void EntityMoveToDirect::OnDestroy() {
  Enable(false);
  if (auto* entity = Entity()) entity->Rotation(Euler({0, EulerAngles(entity->Rotation()).y, 0}));
}

}  // namespace velmora
