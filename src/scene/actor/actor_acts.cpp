// The acts that an actor plays: components that end by themselves.

#include <algorithm>

#include "action/acts/entity_act.h"
#include "engine/root/root_core.h"
#include "scene/actor/actor_entity.h"

namespace velmora {

using Engine::Implement::EntityAct;

std::vector<std::shared_ptr<EntityAct>> ActorEntity::Acts() const {
  std::vector<std::shared_ptr<EntityAct>> acts;
  for (const auto& component : mListComponent) {
    if (auto act = std::dynamic_pointer_cast<EntityAct>(component)) acts.push_back(std::move(act));
  }
  return acts;
}

std::shared_ptr<EntityAct> ActorEntity::ActFor(const std::string& name) {
  if (RootCore::IsResEditor()) {  // there one act is played again and again
    const auto acts = Acts();
    if (!acts.empty() && !acts.front()->Enable()) return acts.front();
  }
  std::shared_ptr<EntityAct> act = EntityAct::GetActInstance(name);
  AddComponent(act);
  return act;
}

Ref<Engine::IEntityAct> ActorEntity::PlayAct(const std::string& name, Engine::ActType mask, float speed,
                                             bool immediatelyRun, bool isNotCheckPreLoad, float fadeLenth,
                                             bool returnToStand) {
  if (LifeOver()) return {};  // its last acts tell the game that they end, and may be answered by the next ones
  const std::shared_ptr<EntityAct> act = ActFor(name);
  act->TypeFilters = mask;
  act->ActSpeed = speed;
  act->ImmediatelyRun = immediatelyRun;
  act->IsNotCheckPreLoad = isNotCheckPreLoad;
  act->FadeToLenth = fadeLenth;
  act->BackToStand = returnToStand;
  if (act->HasTextOf(name)) {
    act->play();
  } else {
    act->ActName = name;
    act->LoadAndPlay();
  }
  return act.get();
}

void ActorEntity::StopAct(const std::string& name) {
  for (const auto& act : Acts()) {
    if (act->ActName == name) act->Stop();
  }
}

void ActorEntity::StopAct(const std::set<std::string>& exclude) {
  for (const auto& act : Acts()) {
    if (!exclude.contains(act->ActName)) act->Stop();
  }
}

void ActorEntity::PauseAct() {
  for (const auto& act : Acts()) act->Pause();
}

void ActorEntity::RestartAct() {
  for (const auto& act : Acts()) {
    if (!act->LifeOver()) act->Restart();
  }
}

float ActorEntity::GetActLifeTime(const std::string& name) const {
  for (const auto& act : Acts()) {
    if (act->ActName == name) return std::max(act->LiftTime() - act->LocalTime(), 0.f);
  }
  return 0;
}

}  // namespace velmora
