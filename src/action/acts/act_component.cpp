/*
 * Takes one component of an act through a play: it is reset, fires once the act's clock has
 * reached its time, and is then ended. `EntityAct` drives it with `Start`, then `CheckTrigger`,
 * then `End`, and the flags `hasTriggered`, `IsIgored` and `started_` carry the state between
 * these calls. What to preload comes from `GetResAsset`, which subclasses fill in.
 */
#include "action/acts/act_component.h"

#include <utility>

#include "action/acts/entity_act.h"
#include "base/describe.h"
#include "engine/root/engine_log.h"
#include "engine/root/root_core.h"
#include "host/app/log.h"
#include "scene/actor/actor_entity.h"
#include "scene/level/game_scene.h"
#include "scene/root.h"

namespace velmora::Engine {

ActType ActTypeNameAttribute::GetTypeFlag(const Tracked& object) {
  return getTypeFlagByType(typeid(object));
}

ActType ActTypeNameAttribute::getTypeFlagByType(std::type_index type) {
  const Type* described = Types::Of(type);
  const auto notes = described ? described->Notes<ActTypeNameAttribute>() : std::vector<ActTypeNameAttribute>();
  return notes.empty() ? ActType::None : notes.front().ActTypeName();
}

}  // namespace velmora::Engine

namespace velmora::Engine::Implement {

// --- One play

void ActComponent::Start() {
  Enable(false);
  LifeOver(false);
  // This also clears `IsIgored`, so a filter has to be applied after `Start`, as
  // `EntityAct::Start` does.
  IsIgored = hasTriggered = false;
  started_ = true;
}

bool ActComponent::IsDue() const {
  return !hasTriggered && !IsIgored && !mLifeOver && (!EditorOnly || IsEditorMode) && TriggerTime <= LocalTime();
}

void ActComponent::CheckTrigger() {
  if (!IsDue()) return;
  // Both flags are set before `OnTrigger`, so that it can take them back: `ActEvent` switches
  // itself off there, and `ActSound` clears `hasTriggered` to be due again.
  Enable(true);
  hasTriggered = true;
  OnTrigger();
}

void ActComponent::End() {
  // The exchange lets `OnDestroy` run once for each `Start`, however often `End` is called.
  // `hasTriggered` is cleared last, because `OnDestroy` and `TellEnd` may still read it.
  if (std::exchange(started_, false)) host::Safely([this] { OnDestroy(); });
  if (Entity()) host::Safely([this] { TellEnd(); });
  hasTriggered = false;
}

void ActComponent::OnDestroy() {
  Enable(false);
  if (entityAct_) entityAct_->UseStraightY(false);
}

// --- Its assets

void ActComponent::PreLoad() {
  std::set<std::string> names;
  GetResAsset(names);
  for (const std::string& name : names) RootCore::ResMgr()->PreloadBundle(name, {}, LoadPriority::PostLoad);
}

void ActComponent::GetRes(std::set<std::string>& set) {
  std::set<std::string> names;
  GetResAsset(names);
  for (const std::string& name : names) {
    const std::string bundle = RootCore::ResMgr()->GetBundleName(name);
    if (bundle.empty()) {
      Logger::GetFile(LogFile::Res).LogWarning(name + " not find bundlename");
    } else {
      set.insert(bundle);
    }
  }
}

void ActComponent::WarmAsset(const std::string& name, LoadPriority priority) {
  const auto giveBack = [](const std::string& loaded, const Ref<host::Object>& asset) {
    RootCore::ResMgr()->ReleaseAsset(loaded, asset);
  };
  RootCore::ResMgr()->GetAsset(name, giveBack, priority);
}

// --- Who plays it

velmora::Entity* ActComponent::Entity() const {
  return entityAct_ ? entityAct_->Entity() : nullptr;
}

ActorEntity* ActComponent::Actor() const {
  return dynamic_cast<ActorEntity*>(Entity());
}

bool ActComponent::IsHeros() const {
  const GameScene* scene = Root::SceneImp();
  // Without the check of `Entity()`, a missing hero would equal a missing entity.
  return scene && Entity() && scene->Hero == Entity();
}

float ActComponent::LocalTime() const {
  return entityAct_ ? entityAct_->LocalTime() : 0;
}

void ActComponent::Describe() {
  velmora::Describe<ActComponent>("Engine.Implement.ActComponent")
      .Field("TriggerTime", &ActComponent::TriggerTime)
      .Field("EditorOnly", &ActComponent::EditorOnly);
}

}  // namespace velmora::Engine::Implement
