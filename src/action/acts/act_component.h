#pragma once

#include <set>
#include <string>

#include "action/acts/act_type.h"
#include "engine/assets/i_project_resource.h"
#include "engine/root/base_component.h"

namespace velmora {
class ActorEntity;
class Entity;
}  // namespace velmora

namespace velmora::Engine::Implement {

class EntityAct;

/// One thing that an act does when its time has come: an animation, a sound, an effect. It belongs to its act and is
/// used again with it: `Start` begins a play, `OnDestroy` ends it, once each, and undoes what the component did. There
/// `hasTriggered` tells whether it has done anything.
class ActComponent : public BaseComponent {
 public:
  // The act's text.
  float TriggerTime = 0;  // seconds of the act
  bool EditorOnly = false;

  /// This program is the editor of acts.
  static inline bool IsEditorMode = false;

  virtual Engine::ActType ActType() const = 0;
  /// Its time has come. It is on from here, with its first `Update` still in this frame, unless it switches itself off.
  /// It ends with the act, or when it sets `LifeOver`.
  virtual void OnTrigger() {}
  // The act stands still, and no component is updated. For those who have something running outside.
  virtual void Pause() {}
  virtual void Restart() {}
  /// Loads what it will need: here, the bundles of its assets.
  virtual void PreLoad();
  /// Adds the names of its assets.
  virtual void GetResAsset(std::set<std::string>&) {}
  /// Adds the names of their bundles; for tools.
  void GetRes(std::set<std::string>& set);

  void Start() override;
  void OnDestroy() override;

  /// Its time has come, or it is at work.
  bool HasWork() const { return mEnable || IsDue(); }
  /// Fires once in each play, when the act's clock has reached `TriggerTime`.
  void CheckTrigger();
  /// The play is over for it. Acts say so three times at their end, and once when the component ends by itself.
  void End();

  /// The act that plays it, and who plays the act; none between two plays.
  const Ref<Implement::EntityAct>& EntityAct() const { return entityAct_; }
  void EntityAct(Ref<Implement::EntityAct> value) { entityAct_ = std::move(value); }
  velmora::Entity* Entity() const;
  /// The act's clock.
  float LocalTime() const;
  /// Left out of this play.
  bool IsIgored = false;

  static void Describe();

 protected:
  /// None when it is no actor.
  ActorEntity* Actor() const;
  /// The player's own hero plays the act.
  bool IsHeros() const;
  /// Fetches an asset and gives it back: it is in the cache then.
  static void WarmAsset(const std::string& name, LoadPriority priority);
  /// For those who tell the game that they are over: as often as they are told so themselves.
  virtual void TellEnd() {}

  bool hasTriggered = false;

 private:
  bool IsDue() const;

  Ref<Implement::EntityAct> entityAct_;
  bool started_ = false;
};

}  // namespace velmora::Engine::Implement
