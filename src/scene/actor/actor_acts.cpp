// The acts that an actor plays.

#include "scene/actor/actor_entity.h"

namespace velmora {

Ref<Engine::IEntityAct> ActorEntity::PlayAct(const std::string&, Engine::ActType, float, bool, bool, float, bool) {
  return {};
}
void ActorEntity::StopAct(const std::string&) {}
void ActorEntity::StopAct(const std::set<std::string>&) {}
void ActorEntity::PauseAct() {}
void ActorEntity::RestartAct() {}
float ActorEntity::GetActLifeTime(const std::string&) const {
  return 0;
}

}  // namespace velmora
