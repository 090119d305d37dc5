/*
 * Binds things to the bind points of entities for the length of an act, in three ways. One spawns
 * a prop at a bind point, one makes the first target follow a bind point, and one moves the
 * children of a bind point to a node of its own. The latter two switch themselves off at once and
 * keep in their fields what `OnDestroy` needs to undo the change.
 */
#include "action/acts/attachment_acts.h"

#include <utility>

#include "action/acts/entity_act.h"
#include "base/describe.h"
#include "scene/actor/actor_entity.h"
#include "scene/level/game_scene.h"
#include "scene/movement/entity_follow_transform.h"

namespace velmora::Engine::Implement {

// --- Something to carry

void ActActorAttachment::OnTrigger() {
  EffectAct::OnTrigger();
  const auto targets = EntityAct()->TargetList();
  // Without targets, a prop that only stands somewhere falls back to the entity itself. One that
  // is to be attached goes to nobody then, as the loop below has nothing to do.
  if (!IsTargetActor || (targets.empty() && !AttachToActor)) {
    Give(*Entity());
    return;
  }
  for (const Ref<velmora::Entity>& target : targets) {
    // A target that can't take an attached prop is passed over; for a standing prop the first
    // failure ends the round.
    if (!Give(*target) && !AttachToActor) return;
  }
}

bool ActActorAttachment::Give(velmora::Entity& carrier) {
  const Ref<host::Node> bindPoint = carrier.GetBindPoint(BindPoint);
  // Only actors can have something attached, so for other entities this fails even when the bind
  // point exists.
  if (!bindPoint || (AttachToActor && !dynamic_cast<ActorEntity*>(&carrier))) return false;
  const Quat turn = Euler({0, Degree, 0});
  Ref<IEntity> prop;
  if (AttachToActor) {
    prop = carrier.AddAttach(EffectName, bindPoint);
    prop->Rotation(turn);
  } else {
    prop = carrier.Scene()->AddEntity(EffectName);
    // `Offset` follows the axes of the scene, `LocalOffset` those of the bind point. With an
    // unturned bind point at (2, 0, 0), an `Offset` of (0, 1, 0) and a `LocalOffset` of (0, 0, 1),
    // the prop stands at (2, 1, 1).
    prop->Position(bindPoint->Position() + Offset + bindPoint->Rotation() * LocalOffset);
    prop->Rotation(bindPoint->Rotation() * turn);
  }
  prop->Scale(Scale);
  Show(prop);
  return true;
}

void ActActorAttachment::GetResAsset(std::set<std::string>& names) {
  if (!EffectName.empty()) names.insert(EffectName);
}

void ActActorAttachment::Describe() {
  using Act = ActActorAttachment;
  velmora::Describe<Act>("Engine.Implement.ActActorAttachment")
      .Base<EffectAct>()
      .Note(ActTypeNameAttribute(Engine::ActType::ActorAttachment))
      .Field("BindPoint", &Act::BindPoint)
      .Field("AttachToActor", &Act::AttachToActor)
      .Field("IsTargetActor", &Act::IsTargetActor)
      .Field("Scale", &Act::Scale)
      .Field("Degree", &Act::Degree)
      .Field("Offset", &Act::Offset)
      .Field("LocalOffset", &Act::LocalOffset);
}

// --- Held targets

void ActAttachTarget::OnTrigger() {
  Enable(false);
  const Ref<host::Node> bindPoint = Entity()->GetBindPoint(AttachNode);
  const auto targets = EntityAct()->TargetList();
  if (!bindPoint || targets.empty()) return;
  // From here the component on the target does the work, which is why `Pause`, `Restart` and
  // `OnDestroy` are passed on to it.
  follow_ = &targets.front()->AddComponent<EntityFollowTransform>();
  follow_->MaxTime = MaxTime;
  follow_->Target = bindPoint;
}

void ActAttachTarget::Pause() {
  // The act pauses all its components, also those that have not been triggered and follow nothing
  // yet.
  if (follow_) follow_->Pause();
}

void ActAttachTarget::Restart() {
  if (follow_) follow_->Restart();
}

void ActAttachTarget::OnDestroy() {
  ActComponent::OnDestroy();
  if (!follow_) return;
  follow_->OnDestroy();
  follow_->LifeOver(true);
}

void ActAttachTarget::Describe() {
  velmora::Describe<ActAttachTarget>("Engine.Implement.ActAttachTarget")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::AttachTarget))
      .Field("AttachNode", &ActAttachTarget::AttachNode)
      .Field("MaxTime", &ActAttachTarget::MaxTime);
}

// --- Let go

void ActDetachBinding::OnTrigger() {
  Enable(false);
  bindPoint_ = Entity()->GetBindPoint(AttachNode);
  if (!bindPoint_) return;
  holder_ = host::Node::Create("Released");
  host::Keep(holder_);
  for (const Ref<host::Node>& child : bindPoint_->Children()) {
    // The local values are read before the change of parent, because they are relative to the bind
    // point.
    released_.push_back({child, child->LocalPosition(), child->Scale(), child->LocalRotation()});
    child->Parent(holder_);
  }
}

void ActDetachBinding::OnDestroy() {
  ActComponent::OnDestroy();
  // The exchange empties the list, so a further call has nothing to put back.
  for (const Released& part : std::exchange(released_, {})) {
    if (!bindPoint_ || !part.object || part.object->Parent() != holder_) continue;  // else it is somebody else's by now
    // The parent comes first: the recorded values only hold relative to the bind point.
    part.object->Parent(bindPoint_);
    part.object->LocalPosition(part.position);
    part.object->LocalRotation(part.rotation);
    part.object->Scale(part.scale);
  }
  host::Destroy(std::exchange(holder_, {}));  // with what belonged to a model that is gone
}

void ActDetachBinding::Describe() {
  velmora::Describe<ActDetachBinding>("Engine.Implement.ActDetachBinding")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::DetachBinding))
      .Field("AttachNode", &ActDetachBinding::AttachNode);
}

}  // namespace velmora::Engine::Implement
