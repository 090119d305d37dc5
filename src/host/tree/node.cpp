/*
 * Keeps the tree of nodes: where each hangs and stands, what it carries, how it is found and
 * copied. A node in the tree is owned by its parent or, without one, by its level; `Siblings`
 * picks the list, `Enter` and `Leave` move a node between lists. Places are stored relative to the
 * parent and worked out along the chain of parents on each call. `Create`, `Copy`, `Parent` and
 * `Active` go through `Settle`, which has the world run the hooks that are due.
 */
#include "host/tree/node.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>
#include <unordered_map>
#include <utility>

#include "host/app/app.h"
#include "host/tree/world.h"
#include "host/ui/layout.h"

namespace velmora::host {

namespace {

// A scale of 0 leaves nothing to divide by: what was flattened stays at the origin.
Vec3 Inverse(Vec3 scale) {
  for (int axis = 0; axis < 3; ++axis) scale[axis] = scale[axis] == 0 ? 0 : 1 / scale[axis];
  return scale;
}

// Unit rotations are kept to the last bit.
Quat Unit(Quat q) {
  const float size = glm::dot(q, q);
  if (std::abs(size - 1) < 1e-6f) return q;
  return size > 1e-12f ? q / std::sqrt(size) : Quat(1, 0, 0, 0);
}

// The name in front of the first "/"; `path` keeps what stands behind it.
std::string_view NextName(std::string_view& path) {
  const std::string_view name = path.substr(0, path.find('/'));
  // "a/b" gives "a" and leaves "b". Without a slash the count would go one past the end, so it is
  // capped: "a" leaves nothing, just as "a/" does.
  path.remove_prefix(std::min(name.size() + 1, path.size()));
  return name;
}

}  // namespace

Node::Node(Key, std::string name) {
  Name(std::move(name));
}

Node::~Node() = default;

Ref<Node> Node::Create(std::string name, Ref<Node> parent) {
  Node& node = Enter(std::make_unique<Node>(Key(), std::move(name)), parent.Get(), TheWorld().levels.Home());
  node.Settle();
  return &node;
}

Ref<Node> Node::Template(std::string name) {
  // No `Settle` follows, so making a template runs no hooks here.
  return &Enter(std::make_unique<Node>(Key(), std::move(name)), nullptr, TheWorld().templates);
}

Ref<Node> Node::Copy(Ref<Node> parent) const {
  Node& copy = Enter(CopyTree(), parent.Get(), TheWorld().levels.Home());
  copy.Settle();
  return &copy;
}

Ref<Node> Node::Copy(Vec3 position, Quat rotation) const {
  Node& copy = Enter(CopyTree(), nullptr, TheWorld().levels.Home());
  // Placed before `Settle`, so that `Created` and `SwitchedOn` find the copy where it belongs.
  copy.LocalPosition(position);
  copy.LocalRotation(rotation);
  copy.Settle();
  return &copy;
}

void Node::Renew(const Node& original) {
  // Off while it is rebuilt. `TakeShape` then takes over the original's `active_`, and the
  // `Settle` at the end acts on it.
  Active(false);
  for (const Ref<Node>& child : Children()) DestroyNow(child);
  for (const Ref<Component>& component : GetAll<Component>()) DestroyNow(component);
  TakeAfter(original);
  Settle();
}

std::unique_ptr<Node> Node::CopyTree() const {
  auto copy = std::make_unique<Node>(Key(), "");
  copy->TakeAfter(*this);
  return copy;
}

void Node::TakeAfter(const Node& original) {
  Copies copies;
  // All nodes and components are made before any field is copied, since a component may refer to
  // one further down the tree.
  TakeShape(original, copies);
  Name(original.Name() + " copy");

  const Remap remap = [&](Tracked* target) {
    // If a component refers to its own child and to a node elsewhere, its copy refers to the
    // copied child and to that same node elsewhere.
    const auto inside = copies.moved.find(target);
    return inside == copies.moved.end() ? target : inside->second;
  };
  for (const auto& [from, to] : copies.components) {
    const Type* type = Types::Of(*from);
    if (type) Safely([&, from = from, to = to] { type->Copy(type->self(*to), type->self(*from), remap); });
  }
}

void Node::TakeShape(const Node& original, Copies& copies) {
  copies.moved.emplace(&original, this);
  Name(original.Name());
  position_ = original.position_;
  rotation_ = original.rotation_;
  scale_ = original.scale_;
  layer_ = original.layer_;
  marks_ = original.marks_;
  active_ = original.active_;
  fixed_ = original.fixed_;
  tag_ = original.tag_;

  for (const std::shared_ptr<Component>& component : original.components_) {
    // Without `make_` there is no way to make another, so the copy goes without this component,
    // and references to it stay with the original.
    if (component->gone_ || !component->make_) continue;
    auto fresh = std::dynamic_pointer_cast<Component>(component->make_());
    fresh->enabled_ = component->enabled_;
    copies.moved.emplace(component.get(), fresh.get());
    copies.components.emplace_back(component.get(), fresh.get());
    // `Carry` hands `position_` to a UI rectangle, so the place has to be copied before. Unlike
    // `Add` it doesn't settle: no hook sees a half-built tree.
    Carry(std::move(fresh), component->make_);
  }
  for (const std::unique_ptr<Node>& child : original.children_) {
    if (child->gone_) continue;
    children_.push_back(std::make_unique<Node>(Key(), ""));
    children_.back()->parent_ = this;
    children_.back()->TakeShape(*child, copies);
  }
}

void Node::Active(bool on) {
  active_ = on;
  Settle();
}

Ref<Node> Node::Parent() const {
  return parent_;
}

void Node::Parent(Ref<Node> parent, bool keepPlace) {
  const auto moves = [&] {
    const Node* above = parent.Get();
    if (gone_ || above == parent_) return false;
    while (above && above != this) above = above->parent_;
    // The climb from the new parent ends at the top or at this node. In the second case the node
    // would hang below itself, so the move is refused.
    return !above;
  };
  if (!moves()) return;
  TellParentChanged(true);
  if (!moves()) return;  // who heard of it has destroyed or moved something

  const Vec3 position = Position(), scale = scale_ * ScaleAbove();
  const Quat rotation = Rotation();
  // Taken before the node leaves: without a new parent it becomes a root of the level that it was
  // in.
  Level& level = *Root().level_;
  Enter(Leave(), parent.Get(), level);
  if (keepPlace) {
    Position(position);
    Rotation(rotation);
    // With scale 2 below a parent of 3 it had 6 in the world; below a new parent of 4 it gets 6 /
    // 4 = 1.5.
    scale_ = scale * Inverse(ScaleAbove());
  }

  Settle();
  TellParentChanged(false);
}

void Node::TellParentChanged(bool before) {
  std::vector<Component*> all;
  // Gathered first, because the hooks may change the tree; hence `gone_` is asked for each one
  // just before its call.
  Gather(all);
  for (Component* component : all) {
    if (component->on_ && !component->gone_) Safely([&] { component->ParentChanged(before); });
  }
}

Node& Node::Root() {
  return parent_ ? parent_->Root() : *this;
}

const Node& Node::Root() const {
  return parent_ ? parent_->Root() : *this;
}

Ref<Node> Node::Child(size_t index) const {
  return index < children_.size() ? Ref<Node>(children_[index].get()) : nullptr;
}

std::vector<Ref<Node>> Node::Children() const {
  std::vector<Ref<Node>> living;
  for (const std::unique_ptr<Node>& child : children_) {
    if (!child->gone_) living.push_back(child.get());
  }
  return living;
}

int Node::Sibling() const {
  const auto& siblings = Siblings();
  const auto self =
      std::find_if(siblings.begin(), siblings.end(), [&](const auto& node) { return node.get() == this; });
  return static_cast<int>(self - siblings.begin());
}

void Node::Sibling(int index) {
  if (gone_) return;  // it may have left its siblings already
  auto& siblings = Siblings();
  const auto from = siblings.begin() + Sibling();
  // Of A, B, C, D, moving B to 3 gives A, C, D, B, and moving D to 1 gives A, D, B, C: those
  // between shift by one. A negative index means the first place, one that is too large the last.
  const auto to = siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size()) - 1);
  if (from < to) std::rotate(from, from + 1, to + 1);
  if (to < from) std::rotate(to, from, from + 1);
  if (rect_ && from != to) MarkLayout(*rect_);
}

void Node::Last() {
  Sibling(static_cast<int>(Siblings().size()) - 1);
}

Ref<Node> Node::Find(std::string_view path) const {
  return Follow(path, true);
}

Node* Node::Follow(std::string_view path, bool inactiveToo) const {
  const std::string_view name = NextName(path);
  for (const std::unique_ptr<Node>& child : children_) {
    if (child->gone_ || (!inactiveToo && !child->activeInTree_) || child->Name() != name) continue;
    if (path.empty()) return child.get();
    // When the rest isn't found below this child, the search goes on, as another child may have
    // the same name.
    if (Node* found = child->Follow(path, inactiveToo)) return found;
  }
  return nullptr;
}

Node* Node::FindActive(std::string_view path) {
  if (gone_ || !activeInTree_) return nullptr;
  // The path may begin at any depth: it is tried from here, then whole again from each child. An
  // inactive node ends the search in its branch.
  std::string_view rest = path;
  if (NextName(rest) == Name()) {
    if (rest.empty()) return this;
    if (Node* found = Follow(rest, false)) return found;
  }
  for (const std::unique_ptr<Node>& child : children_) {
    if (Node* found = child->FindActive(path)) return found;
  }
  return nullptr;
}

Ref<Component> Node::Add(const Type& type) {
  return Add(type.make ? std::dynamic_pointer_cast<Component>(type.make()) : nullptr, type.make);
}

Ref<Component> Node::Add(std::shared_ptr<Component> component, Maker another) {
  // A type without `make`, or one whose objects are no components, arrives here as null.
  if (gone_ || !component) return {};
  Component* added = component.get();
  Carry(std::move(component), another);
  added->Settle();
  return added;
}

void Node::Carry(std::shared_ptr<Component> component, Maker another) {
  component->node_ = this;
  component->make_ = another;
  if (auto* rect = dynamic_cast<UIRect*>(component.get()); rect && !rect_) {
    // From now on `LocalPosition` sets the rectangle's place instead of `position_`; `Release`
    // brings it back.
    rect->At3(position_);
    rect_ = rect;
  }
  components_.push_back(std::move(component));
}

Vec3 Node::PlaceOfRect() const {
  return rect_->Place();
}

void Node::PlaceOfRect(Vec3 position) {
  rect_->Place(position);
}

void Node::Position(Vec3 position) {
  LocalPosition(parent_ ? parent_->PointToLocal(position) : position);
}

void Node::LocalPosition(Vec3 position) {
  // A place that isn't finite is dropped and the old one stays, since it would spread to
  // everything below.
  if (IsFinite(position)) rect_ ? PlaceOfRect(position) : void(position_ = position);
}

Quat Node::Rotation() const {
  return parent_ ? parent_->Rotation() * rotation_ : rotation_;
}

void Node::Rotation(Quat rotation) {
  LocalRotation(parent_ ? glm::conjugate(parent_->Rotation()) * rotation : rotation);
}

void Node::LocalRotation(Quat rotation) {
  rotation_ = Unit(rotation);
}

Mat4 Node::ToWorld() const {
  const Mat4 own = Place(LocalPosition(), rotation_, scale_);
  return parent_ ? parent_->ToWorld() * own : own;
}

Mat4 Node::ToLocal() const {
  // `ToWorld` scales, turns and moves; the way back undoes this in reverse order, and the parents'
  // part comes before the node's own.
  const Mat4 own = glm::scale(Mat4(1), Inverse(scale_)) * glm::mat4_cast(glm::conjugate(rotation_)) *
                   glm::translate(Mat4(1), -LocalPosition());
  return parent_ ? own * parent_->ToLocal() : own;
}

Vec3 Node::PointToWorld(Vec3 point) const {
  for (const Node* node = this; node; node = node->parent_) {
    // At place 10 with scale 2 and no turn, 1 becomes 10 + 2 * 1 = 12; `PointToLocal` takes it
    // back as (12 - 10) / 2 = 1.
    point = node->LocalPosition() + node->rotation_ * (node->scale_ * point);
  }
  return point;
}

Vec3 Node::PointToLocal(Vec3 point) const {
  if (parent_) point = parent_->PointToLocal(point);
  return glm::conjugate(rotation_) * (point - LocalPosition()) * Inverse(scale_);
}

Ray Node::RayToLocal(const Ray& ray) const {
  const auto [origin, direction] = parent_ ? parent_->RayToLocal(ray) : ray;
  const Quat back = glm::conjugate(rotation_);
  const Vec3 scale = Inverse(scale_);
  // The direction is turned and scaled but not moved, and its length isn't set back to 1: with
  // scale 2, a length of 1 becomes 0.5. So the same factor along both rays leads to the same
  // point.
  return {back * (origin - LocalPosition()) * scale, back * direction * scale};
}

Vec3 Node::TurnToLocal(Vec3 direction) const {
  return glm::conjugate(Rotation()) * direction;
}

void Node::LookAt(Vec3 point, Vec3 up) {
  Rotation(LookRotation(point - Position(), up));
}

Vec3 Node::ScaleAbove() const {
  Vec3 scale(1, 1, 1);
  for (const Node* node = parent_; node; node = node->parent_) scale *= node->scale_;
  return scale;
}

std::vector<std::unique_ptr<Node>>& Node::Siblings() const {
  return parent_ ? parent_->children_ : level_->roots_;
}

Node& Node::Enter(std::unique_ptr<Node> node, Node* parent, Level& level) {
  Node& entering = *node;
  entering.parent_ = parent;
  // Only a root knows its level; the others reach it through `Root`. Both fields have to be set
  // before `Siblings` is asked for the list.
  entering.level_ = parent ? nullptr : &level;
  entering.Siblings().push_back(std::move(node));
  return entering;
}

std::unique_ptr<Node> Node::Leave() {
  auto& siblings = Siblings();
  const auto place = siblings.begin() + Sibling();
  // `parent_` and `level_` still name the old place afterwards, so a node that lives on has to go
  // through `Enter` next.
  std::unique_ptr<Node> self = std::move(*place);
  siblings.erase(place);
  return self;
}

std::shared_ptr<Component> Node::Release(Component& component) {
  const auto place =
      std::find_if(components_.begin(), components_.end(), [&](const auto& own) { return own.get() == &component; });
  std::shared_ptr<Component> released = std::move(*place);
  components_.erase(place);
  if (released.get() == rect_) {
    position_ = rect_->Place();
    rect_ = nullptr;
  }
  return released;
}

void Node::Settle() {
  Node* const self = this;
  TheWorld().Settle({&self, 1});
}

void Node::Gather(std::vector<Component*>& all) const {
  for (const std::shared_ptr<Component>& component : components_) all.push_back(component.get());
  for (const std::unique_ptr<Node>& child : children_) child->Gather(all);
}

Ref<Node> FindNode(std::string_view path) {
  for (const Ref<Node>& root : ActiveRoots()) {
    if (Node* found = root->FindActive(path)) return found;
  }
  return {};
}

std::vector<Ref<Node>> ActiveRoots() {
  std::vector<Ref<Node>> active;
  const auto add = [&](const Level& level) {
    for (const Ref<Node>& root : level.Roots()) {
      if (root->ActiveInTree()) active.push_back(root);
    }
  };
  World& world = TheWorld();
  // The active level comes first, so `FindNode` prefers its nodes to those of the same name
  // elsewhere.
  const Ref<Level> first = world.levels.Active();
  add(*first);
  for (int i = 0; i < world.levels.Count(); ++i) {
    const Ref<Level> level = world.levels.At(i);
    if (level != first) add(*level);
  }
  add(world.kept);
  return active;
}

void Send(std::string_view node, std::string_view method, std::string text) {
  // The texts are copied, as the work may run after the caller's have ended.
  OnMain([node = std::string(node), method = std::string(method), text = std::move(text)] {
    const Ref<Node> target = FindNode(node);
    if (!target) return;
    for (const Ref<Component>& component : target->GetAll<Component>()) {
      if (!component) continue;  // one before it destroyed it
      const Type* type = Types::Of(*component);
      // Each component with a method of that name and one argument gets the text, not just the
      // first; the others are passed over silently.
      const Method* found = type ? type->FindMethod(method, 1) : nullptr;
      const Value argument(text);
      if (found) Safely([&] { found->call(type->self(*component), {&argument, 1}); });
    }
  });
}

}  // namespace velmora::host
