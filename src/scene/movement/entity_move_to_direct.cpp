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
  const float now = elapsedTime_;
  elapsedTime_ += host::Time().Delta();
  if (now > duration_) LifeOver(true);
  if (startPos_ == endPos_) return;
  if (LifeOver()) return std::exchange(onReached_, {})();
  const Vec3 way = endPos_ - startPos_;
  if (!keepFace_) Entity()->Rotation(LookRotation(way));
  Entity()->Position(duration_ > 0 ? startPos_ + way * (now / duration_) : endPos_);
}

void EntityMoveToDirect::OnDestroy() {
  Enable(false);
  if (auto* entity = Entity()) entity->Rotation(Euler({0, EulerAngles(entity->Rotation()).y, 0}));
}

}  // namespace velmora
