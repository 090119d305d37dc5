/*
 * Leads components through the hooks of a frame and takes destroyed objects away. AwaitStart
 * queues a component, and Start puts it into the three lists that the update hooks walk.
 * Destroying marks an object through End; Take then calls the last hooks and moves ownership to
 * `taken_`. Remove frees that only after the raw pointers in the lists are erased, so they can
 * still be read until then.
 */
#include "host/tree/world.h"

#include <algorithm>
#include <utility>

#include "host/app/log.h"
#include "host/assets/bundle.h"

namespace velmora::host {

void Destroy(Ref<Object> object) {
  if (object) TheWorld().Destroy(*object);
}

void DestroyNow(Ref<Object> object) {
  if (object) TheWorld().DestroyNow(*object);
}

void Keep(Ref<Object> object) {
  const Ref<Component> component = object.As<Component>();
  const Ref<Node> node = component ? &component->Self() : object.As<Node>().Get();
  if (node) TheWorld().Keep(*node);
}

void Hold(std::shared_ptr<Object> asset) {
  // Read before the move below, as arguments have no fixed order. An entry with the same id stays
  // as it is.
  const uint64_t id = asset->Id();
  TheWorld().assets.emplace(id, std::move(asset));
}

void World::Start() {
  for (size_t i = 0; i < starting_.size(); ++i) {  // those that come in meanwhile start too
    Component* component = starting_[i];
    // Cleared even for one that is skipped here, so that AwaitStart can queue it again.
    component->awaitsStart_ = false;
    if (component->gone_ || !component->on_) continue;
    component->started_ = true;
    Safely([&] { component->Start(); });
    for (auto* turns : {&updating_, &animating_, &updatingLate_}) turns->push_back(component);
    sweepDue_ = true;  // their first updates tell which of them have any
  }
  starting_.clear();
}

// Walks the list itself, not a copy: a hook must not lead to Start or Remove, which change it.
// Destroying a component leaves its entry in place.
template <void (Component::*Hook)()>
void World::Run(const std::vector<Component*>& components) {
  for (Component* component : components) {
    if (component->on_ && !component->gone_) Safely([&] { (component->*Hook)(); });
  }
}

void World::Update() {
  Run<&Component::Update>(updating_);
}

void World::Animate() {
  Run<&Component::Animate>(animating_);
}

void World::LateUpdate() {
  Run<&Component::LateUpdate>(updatingLate_);
}

void World::Remove() {
  for (size_t i = 0; i < destroyed_.size(); ++i) Take(*destroyed_[i]);  // last hooks may destroy more
  destroyed_.clear();
  if (std::exchange(sweepDue_, false)) {
    std::erase_if(starting_, [](const Component* c) { return c->gone_; });
    std::erase_if(updating_, [](const Component* c) { return c->gone_ || !c->updates_; });
    std::erase_if(animating_, [](const Component* c) { return c->gone_ || !c->animates_; });
    std::erase_if(updatingLate_, [](const Component* c) { return c->gone_ || !c->updatesLate_; });
  }
  // Comes after the sweeps, which still read `gone_` of these objects. The member is emptied
  // before its old contents die, so whatever their destructors cause to be taken lasts until the
  // next call.
  std::exchange(taken_, {});
  if (std::exchange(dropsUnused, false)) DropUnused();
}

void World::RemoveAll() {
  // Ends early once a round finds nothing to destroy; the limit stops hooks that make new nodes
  // each time.
  for (int round = 0; round < 10; ++round) {  // last hooks may make new nodes
    while (levels.Count() > 0) Destroy(*levels.At(0));
    for (Level* level : {&kept, &templates}) {
      for (const Ref<Node>& root : level->Roots()) Destroy(*root);
    }
    if (destroyed_.empty()) break;
    Remove();
  }
  // While there is still a world: what they hold may turn to it at its end.
  const auto freedCalls = std::exchange(calls, {});
  const auto freedAssets = std::exchange(assets, {});
}

void World::Destroy(Object& object) {
  End(object);
  const bool inTree =
      dynamic_cast<Node*>(&object) || dynamic_cast<Component*>(&object) || dynamic_cast<Level*>(&object);
  if (inTree) {
    destroyed_.push_back(&object);
  } else {
    Take(object);  // an asset has no hooks to wait for
  }
}

void World::DestroyNow(Object& object) {
  End(object);
  Take(object);
}

void World::Keep(Node& node) {
  // Only a root can move: a node below another, a template or one already kept stays where it is.
  if (node.parent_ || node.level_ == &templates || node.level_ == &kept) return;
  Node::Enter(node.Leave(), nullptr, kept);
  node.Settle();
}

void World::Settle(std::span<Node* const> nodes) {
  std::vector<Component*> changed;
  // All flags are set before the first hook runs, so a hook sees these trees in their new state.
  for (Node* node : nodes) SetActive(*node, changed);
  for (Component* component : changed) component->Settle();
  DropRoutines(changed);
}

void World::SetActive(Node& node, std::vector<Component*>& changed) {
  const bool now = node.active_ && (node.parent_ ? node.parent_->activeInTree_ : node.level_->live_);
  // What is above reaches the children only through this flag, so if it stays the same, nothing
  // changes below. A node switched on under a hidden parent gives false again and ends here.
  if (now == node.activeInTree_) return;
  node.activeInTree_ = now;
  for (const std::shared_ptr<Component>& component : node.components_) changed.push_back(component.get());
  for (const std::unique_ptr<Node>& child : node.children_) SetActive(*child, changed);
}

void World::DropRoutines(std::span<Component* const> changed) {
  const auto stranded = [](const Component* c) { return c->ranRoutines_ && !c->CanRun(); };
  if (std::any_of(changed.begin(), changed.end(), stranded)) routines.DropStranded();
}

void World::AwaitStart(Component& component) {
  if (!std::exchange(component.awaitsStart_, true)) starting_.push_back(&component);
}

void World::End(Object& object) {
  if (auto* node = dynamic_cast<Node*>(&object)) return EndTree(*node);
  if (auto* level = dynamic_cast<Level*>(&object)) {
    for (const std::unique_ptr<Node>& root : level->roots_) EndTree(*root);
  }
  object.gone_ = true;
  object.EndLife();
}

void World::EndTree(Node& node) {
  node.gone_ = true;
  node.EndLife();
  for (const std::shared_ptr<Component>& component : node.components_) {
    component->gone_ = true;
    component->EndLife();
  }
  for (const std::unique_ptr<Node>& child : node.children_) EndTree(*child);
}

void World::Take(Object& object) {
  auto* node = dynamic_cast<Node*>(&object);
  auto* level = dynamic_cast<Level*>(&object);
  auto* single = dynamic_cast<Component*>(&object);
  // Gathered up front, as hooks may change the tree while they run.
  std::vector<Component*> leaving;
  if (single) leaving.push_back(single);
  if (node) node->Gather(leaving);
  if (level) {
    for (const std::unique_ptr<Node>& root : level->roots_) root->Gather(leaving);
  }

  // All are switched off before the first is removed: for A and B that is A off, B off, A removed,
  // B removed. Each flag is cleared before its hook, so a nested call does not run it twice.
  for (Component* component : leaving) {
    if (std::exchange(component->on_, false)) Safely([&] { component->SwitchedOff(); });
  }
  DropRoutines(leaving);
  for (Component* component : leaving) {
    if (std::exchange(component->created_, false)) Safely([&] { component->Removed(); });
  }
  sweepDue_ |= !leaving.empty();

  if (node) {
    taken_.push_back(node->Leave());
  } else if (level) {
    taken_.push_back(levels.Release(*level));
  } else if (single) {
    taken_.push_back(single->node_->Release(*single));
  } else if (const auto asset = assets.extract(object.Id())) {
    taken_.push_back(std::move(asset.mapped()));
  }
}

}  // namespace velmora::host
