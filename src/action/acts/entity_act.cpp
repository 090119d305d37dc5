/*
 * Plays an act: it fetches the text, builds the components from it, runs them by the act's own
 * clock and ends them. `LoadAndPlay` leads through `Fetch` and `Clone` to `play`; after that
 * `Update` advances `localTime_` and triggers what is due, until `Stop`. `OnDestroy` makes the
 * remaining end calls and puts the text with its components into `textPools`, from where
 * `GetActInstance` takes it for a later act of the same name. The counter `ends_` keeps the end
 * calls right, whichever way the act ends.
 */
#include "action/acts/entity_act.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "core/memory_pool.h"
#include "engine/root/root_core.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "scene/entity/entity.h"

namespace velmora::Engine::Implement {

namespace {

constexpr int poolSize = 30;
std::map<std::string, MemoryPool<std::unique_ptr<ActText>>> textPools;

}  // namespace

// --- From the pool and back

std::shared_ptr<EntityAct> EntityAct::GetActInstance(const std::string& name) {
  auto act = std::make_shared<EntityAct>();
  const auto pool = textPools.find(name);
  // Without a pooled text the act stays empty and has no name yet.
  if (std::unique_ptr<ActText> text = pool == textPools.end() ? nullptr : pool->second.Alloc()) {
    act->ActName = name;
    act->Take(std::move(*text));
  }
  return act;
}

void EntityAct::OnDestroy() {
  Stop();
  // `Stop` has made the first round of ends, if it was still to be made; this adds the others.
  // They must come before the components go to the pool.
  EndComponents(allEnds_);
  if (text_.ListComponent.empty()) return;  // its text has not come, or is bad: the next play asks again
  auto& pool = textPools.try_emplace(ActName, poolSize).first->second;
  pool.Free(std::make_unique<ActText>(std::exchange(text_, {})));
}

void EntityAct::ClearPool() {
  textPools.clear();
  ActText::ForgetParsed();
}

// --- From its text

void EntityAct::Fetch(Delegate<void(const std::string& text)> then) {
  // `self` keeps the act alive until its text arrives; the callbacks passed in as `then` hold only
  // a bare `this`.
  const auto arrived = [self = shared_from_this(), then](const std::string& name, const std::string& text) {
    text.empty() ? host::LogError(name + " not find") : then(text);
  };
  RootCore::ResMgr()->GetString(ActName, arrived);
}

void EntityAct::LoadAndPlay() {
  Fetch([this](const std::string& text) {
    // The act may have been stopped while its text was on the way.
    if (LifeOver()) return;
    Clone(text);
    PreLoad();
    play();
  });
}

void EntityAct::LoadWithNotPlay(Delegate<void(const std::string&)> callback) {
  Fetch([this, callback](const std::string& text) {
    Clone(text);
    PreLoadMyBundle();
    // Puts the parsed text into the pool, so that the next `GetActInstance` with this name finds
    // it ready.
    OnDestroy();
    callback(ActName);
  });
}

void EntityAct::LoadForGetRes() {
  Fetch([this](const std::string& text) { Clone(text); });
}

void EntityAct::Clone(const std::string& text) {
  ActText read;
  try {
    read.Read(text);
  } catch (const std::exception& error) {
    // The error is only logged: what was read before it is still taken over below.
    host::LogError("Parse ACT Error:" + ActName + "\n" + error.what());
  }
  // Who turns does so before the others look where the entity faces. A long frame keeps the order of times.
  const auto place = [](const std::shared_ptr<ActComponent>& component) {
    // False sorts before true, so a turn at 0.5 seconds comes before a sound at 0. Among the
    // others the earlier time wins, and equal ones keep the order of the text.
    return std::tuple(component->ActType() != ActType::TurnToTarget, component->TriggerTime);
  };
  std::stable_sort(read.ListComponent.begin(), read.ListComponent.end(),
                   [&](const auto& a, const auto& b) { return place(a) < place(b); });
  Take(std::move(read));
}

void EntityAct::Take(ActText text) {
  // The former components are ended while they still belong to this act, before the new text
  // replaces them.
  for (const auto& component : text_.ListComponent) component->End();
  text_ = std::move(text);
  for (const auto& component : text_.ListComponent) component->EntityAct(this);
}

// --- Its assets

void EntityAct::PreLoad() {
  for (const auto& component : text_.ListComponent) {
    // Components due within `preloadTime_` are passed over unless the check is switched off.
    if (IsNotCheckPreLoad || component->TriggerTime > preloadTime_) component->PreLoad();
  }
}

void EntityAct::PreLoadMyBundle() {
  IsNotCheckPreLoad = true;
  std::set<std::string> names;
  GetResAsset(names);
  for (const std::string& name : names) RootCore::ResMgr()->PreloadBundle(name);
  PreLoad();
}

void EntityAct::GetResAsset(std::set<std::string>& set) {
  for (const auto& component : text_.ListComponent) component->GetResAsset(set);
}

void EntityAct::GetRes(std::set<std::string>& set) {
  for (const auto& component : text_.ListComponent) component->GetRes(set);
}

// --- One play

void EntityAct::play() {
  LifeOver(false);
  localTime_ = 0;
  Start();
  // A pause that came while the text was loading still holds.
  Enable(!paused_);
  if (!ImmediatelyRun || !IsEntityLoaded()) return;
  // The clock stands at 0, so this fires components with a `TriggerTime` of 0 or less without
  // waiting for the first `Update`.
  for (size_t i = 0; Enable() && i < text_.ListComponent.size(); ++i) {
    host::Safely([component = text_.ListComponent[i]] { component->CheckTrigger(); });
  }
}

void EntityAct::Start() {
  ends_ = 0;
  for (const auto& component : text_.ListComponent) {
    component->Start();
    // This has to follow the component's `Start`, which clears the flag. With filters `ActorSound
    // | Event`, which is 4 + 128 = 132, a sound gives 4 & 132 = 4 and is left out.
    component->IsIgored = (component->ActType() & TypeFilters) != ActType::None;
  }
}

bool EntityAct::IsEntityLoaded() const {
  const velmora::Entity* entity = Entity();
  return entity && entity->GameObject();  // which may have gone with the level
}

void EntityAct::Update() {
  if (!IsEntityLoaded()) {
    waitsOneFrame_ = true;
    return;
  }
  // The first frame with a loaded entity only clears the flag; the clock moves from the next one.
  if (std::exchange(waitsOneFrame_, false)) return;
  // A frame of 0.02 seconds at an `ActSpeed` of 2 and a time scale of 0.5 adds 0.02.
  localTime_ += RootCore::RealTime()->DeltaTime() * ActSpeed * host::Time().Scale();

  // A component may stop or pause the act, or remove its entity; the others are not touched then.
  for (size_t i = 0; Enable() && i < text_.ListComponent.size(); ++i) {
    if (!text_.ListComponent[i]->HasWork()) continue;
    // The copy keeps the component alive even if its own call takes it off the list.
    const std::shared_ptr<ActComponent> component = text_.ListComponent[i];
    host::Safely([&] {
      component->CheckTrigger();
      if (component->Enable()) component->Update();
    });
    // `End` clears `hasTriggered`, but `LifeOver` stays set until the next `Start`, so the
    // component does not fire again in this play.
    if (component->LifeOver()) component->End();
  }

  // With a `LiftTime` of 3 the act still runs at exactly 3 seconds and stops in the first frame
  // beyond.
  if (!Enable() || LiftTime() <= 0 || localTime_ <= LiftTime()) return;
  Stop();
  if (RootCore::IsResEditor()) LifeOver(false);  // the entity keeps it for the next play
}

void EntityAct::Stop() {
  const auto self = shared_from_this();  // the last word of a component may end all that its entity has
  Enable(false);
  LifeOver(true);
  // The components end before the targets are cleared, so they can still reach them. When `Stop`
  // is called again, `ends_` is already 1 and no round follows.
  EndComponents(1);
  ClearTarget();
  // What the getters answer now is stored in the text and goes to the pool with it. They have to
  // be read before `given_` is emptied.
  text_.TargetPos = TargetPos();
  text_.DistanceTowardsCamera = DistanceTowardsCamera();
  text_.LiftTime = LiftTime();
  text_.AudioVolumeMultiplier = AudioVolumeMultiplier();
  text_.StraightY = StraightY();
  text_.UseStraightY = false;
  given_ = {};
  paused_ = false;
}

void EntityAct::EndComponents(int times) {
  while (ends_ < times) {
    // The count rises before the round, so a component that stops the act from within its own end
    // does not begin the same round again. After `Stop` has brought it to 1, a call with 3 makes
    // two more rounds.
    ++ends_;
    for (size_t i = 0; i < text_.ListComponent.size(); ++i) std::shared_ptr(text_.ListComponent[i])->End();
  }
}

void EntityAct::Pause() {
  paused_ = true;
  Enable(false);
  for (const auto& component : text_.ListComponent) component->Pause();
}

void EntityAct::Restart() {
  // Only a paused act goes on. `Stop` clears `paused_`, so a stopped one is not switched on here.
  if (!std::exchange(paused_, false)) return;
  Enable(true);
  for (const auto& component : text_.ListComponent) component->Restart();
}

// --- Its targets

void EntityAct::AddTarget(const Ref<IEntity>& entity) {
  const Ref<velmora::Entity> target = entity.As<velmora::Entity>();
  const bool isKnown = std::find(targets_.begin(), targets_.end(), target) != targets_.end();
  // What is no `velmora::Entity` is dropped, and so is a target already in the list.
  if (target && !isKnown) targets_.push_back(target);
}

std::vector<Ref<velmora::Entity>> EntityAct::TargetList() const {
  std::vector<Ref<velmora::Entity>> present;
  // Entities may go while the act runs; their empty references are left out of the copy, but stay
  // in `targets_`.
  std::copy_if(targets_.begin(), targets_.end(), std::back_inserter(present),
               [](const auto& target) { return static_cast<bool>(target); });
  return present;
}

// --- For tools

void EntityAct::AddComponent(std::shared_ptr<ActComponent> component) {
  component->EntityAct(this);
  text_.ListComponent.push_back(std::move(component));
}

void EntityAct::DelComponent(int index) {
  if (index >= 0 && index < GetComponentCount()) text_.ListComponent.erase(text_.ListComponent.begin() + index);
}

}  // namespace velmora::Engine::Implement
