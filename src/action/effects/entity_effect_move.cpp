#include "action/effects/entity_effect_move.h"

#include <algorithm>
#include <utility>

#include "host/app/time.h"
#include "scene/entity/entity.h"
#include "scene/level/game_scene.h"

namespace velmora {

void EntityEffectMove::StartMove(float speed) {
  SetSpeed(speed);
  effect_ = Entity()->Scene()->AddEffect(EffectName, StartPos, {}).As<velmora::Entity>();
  effect_->SetSpeed(speed);
  effect_->Load();
}

void EntityEffectMove::SetSpeed(float speed) {
  if (speed <= 0) return;
  MaxTime /= speed;
  elapsedTime_ /= speed;
}

void EntityEffectMove::Update() {
  const float now = elapsedTime_;
  elapsedTime_ += host::Time().Delta();
  if (now > MaxTime + DestructionDelay || MaxTime <= 0) LifeOver(true);
  if (!effect_ || LifeOver()) return;
  const Vec3 place = PlaceAt(std::min(now / MaxTime, 1.f)), way = place - effect_->Position();
  if (way.x == 0 && way.z == 0) return;
  effect_->Orientation(way);
  effect_->Position(place);
}

Vec3 EntityEffectMove::PlaceAt(float part) const {
  const Vec3 way = EndPos - StartPos;
  const float arc = 4 * part * (1 - part);  // from 0 over 1 to 0
  Vec3 place = StartPos + way * part + glm::cross(Vec3(0, 1, 0), way) * (arc * HorizontalRatio);
  if (HeightRatio != 0) place.y = StartPos.y + arc * HeightRatio * glm::length(way);
  return place;
}

void EntityEffectMove::Pause() {
  Enable(false);
  if (effect_) effect_->Pause();
}

void EntityEffectMove::Restart() {
  Enable(true);
  if (effect_) effect_->Restart();
}

void EntityEffectMove::OnDestroy() {
  LifeOver(true);
  if (effect_) effect_->Destroy();
}

}  // namespace velmora
