#pragma once

#include <string>
#include <vector>

#include "action/effects/effect_act.h"
#include "host/tree/node.h"

namespace velmora {
class EntityFollowTransform;
}

// Acts that bind something to the bind points of entities.
namespace velmora::Engine::Implement {

/// Gives the entity, or each target, something to carry: a weapon, a shield.
class ActActorAttachment : public EffectAct {
 public:
  ActActorAttachment() { EffectName = "dunji.prefab"; }

  // The act's text.
  std::string BindPoint = "self";
  bool AttachToActor = true;  // else it only stands where the bind point is
  bool IsTargetActor = false;
  Vec3 Scale{1, 1, 1};
  float Degree = 0;          // turned to its right
  Vec3 Offset, LocalOffset;  // of one that stands, in the scene and as the bind point stands

  Engine::ActType ActType() const override { return Engine::ActType::ActorAttachment; }
  void OnTrigger() override;
  // What it has given goes on.
  void Pause() override {}
  void Restart() override { Enable(!LifeOver()); }
  void GetResAsset(std::set<std::string>& names) override;
  static void Describe();

 private:
  /// False when it has no such bind point.
  bool Give(velmora::Entity& carrier);
};

/// Holds the first target at a bind point of the entity.
class ActAttachTarget : public ActComponent {
 public:
  // The act's text.
  std::string AttachNode;  // a bind point
  float MaxTime = 0;       // seconds

  Engine::ActType ActType() const override { return Engine::ActType::AttachTarget; }
  void OnTrigger() override;
  void OnDestroy() override;
  void Pause() override;
  void Restart() override;
  static void Describe();

 private:
  Ref<EntityFollowTransform> follow_;
};

/// Lets go of all that hangs on a bind point: it stays where it is, and is taken back at the end of the act.
class ActDetachBinding : public ActComponent {
 public:
  std::string AttachNode;  // the act's text: a bind point

  Engine::ActType ActType() const override { return Engine::ActType::DetachBinding; }
  void OnTrigger() override;
  void OnDestroy() override;
  static void Describe();

 private:
  struct Released {
    Ref<host::Node> object;
    Vec3 position, scale;  // as they hung there
    Quat rotation;
  };
  Ref<host::Node> bindPoint_, holder_;  // where they hung, and where they are meanwhile
  std::vector<Released> released_;
};

}  // namespace velmora::Engine::Implement
