#pragma once

#include <concepts>
#include <cstddef>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/type.h"
#include "host/math.h"
#include "host/tree/component.h"
#include "host/tree/object.h"

namespace velmora::host {

class Level;
class UIRect;

/// A scene object with its place: a named spot in tree and space that carries components. A fresh one is active, at
/// the root of the active level, and stands at the origin.
class Node final : public Object {
  struct Key {};  // nodes are made by `Create` and `Copy` only

 public:
  static Ref<Node> Create(std::string name, Ref<Node> parent = {});
  /// A node in no level: nothing on it ever runs and no search finds it. `Copy` brings it to life.
  static Ref<Node> Template(std::string name);
  /// The whole tree, named name + " copy". Described members are copied, references inside the tree lead into the
  /// copy, everything else starts fresh. An inactive node gives an inactive copy.
  Ref<Node> Copy(Ref<Node> parent = {}) const;
  /// The same, put in its place before the first hook runs.
  Ref<Node> Copy(Vec3 position, Quat rotation) const;
  /// Becomes what a copy of `original` would be, for about the same price. It stays where it hangs, but nothing else
  /// of what has been done with it does: all that is on it and below it is new.
  void Renew(const Node& original);

  /// Its own flag; a node below an inactive one is hidden all the same.
  bool Active() const { return active_; }
  void Active(bool on);
  bool ActiveInTree() const { return activeInTree_; }

  int Layer() const { return layer_; }
  void Layer(int layer) { layer_ = layer; }
  /// Bit n of the mask: layer n.
  bool IsOn(int layers) const { return (static_cast<uint32_t>(layers) >> (layer_ & 31) & 1) != 0; }
  const std::string& Tag() const { return tag_; }
  void Tag(std::string tag) { tag_ = std::move(tag); }
  // Kept for those who ask.
  bool Fixed() const { return fixed_; }
  void Fixed(bool fixed) { fixed_ = fixed; }
  int Marks() const { return marks_; }
  void Marks(int bits) { marks_ = bits; }

  Ref<Node> Parent() const;
  /// None: becomes a root. `keepPlace`: stays where it is in the world, else keeps its local place. A node cannot go
  /// below itself; nothing happens then.
  void Parent(Ref<Node> parent, bool keepPlace = true);
  Node& Root();
  const Node& Root() const;
  /// The level that its root stands in. Kept nodes have one of their own.
  const Level& InLevel() const { return *Root().level_; }
  /// Destroyed children keep their index until the end of the frame: `Child` reads none there.
  size_t ChildCount() const { return children_.size(); }
  Ref<Node> Child(size_t index) const;
  /// Those that live.
  std::vector<Ref<Node>> Children() const;
  /// The index among its siblings.
  int Sibling() const;
  void Sibling(int index);
  void First() { Sibling(0); }
  void Last();
  /// By names of children joined by "/", inactive ones too.
  Ref<Node> Find(std::string_view path) const;

  template <std::derived_from<Component> T>
  Ref<T> Add() {
    const Maker make = []() -> std::shared_ptr<Tracked> { return std::make_shared<T>(); };
    return Add(std::make_shared<T>(), make).template As<T>();
  }
  /// None when the type is no component or cannot be made.
  Ref<Component> Add(const Type& type);
  /// A component that was made elsewhere. Copies of the node have it only when `another` makes them one.
  Ref<Component> Add(std::shared_ptr<Component> component, std::shared_ptr<Tracked> (*another)() = nullptr);

  // `T` is a component class or any interface that components implement. On this node, in component order.
  template <class T>
  Ref<T> Get() const;
  template <class T>
  std::vector<Ref<T>> GetAll() const;
  // This node first, then below it, depth first.
  template <class T>
  Ref<T> GetBelow(bool inactiveToo = true) const;
  template <class T>
  std::vector<Ref<T>> GetAllBelow(bool inactiveToo = true) const;
  /// This node first, then upwards.
  template <class T>
  Ref<T> GetAbove() const;

  // Whoever is sent to a place that is infinite, or no number, stays where he is.
  Vec3 Position() const { return parent_ ? parent_->PointToWorld(LocalPosition()) : LocalPosition(); }
  void Position(Vec3 position);
  Vec3 LocalPosition() const { return rect_ ? PlaceOfRect() : position_; }
  void LocalPosition(Vec3 position);
  Quat Rotation() const;
  void Rotation(Quat rotation);
  Quat LocalRotation() const { return rotation_; }
  void LocalRotation(Quat rotation);
  // Rotations as `Euler` angles.
  Vec3 Angles() const { return EulerAngles(Rotation()); }
  void Angles(Vec3 degrees) { Rotation(Euler(degrees)); }
  Vec3 LocalAngles() const { return EulerAngles(rotation_); }
  void LocalAngles(Vec3 degrees) { LocalRotation(Euler(degrees)); }
  /// Local.
  Vec3 Scale() const { return scale_; }
  void Scale(Vec3 scale) { scale_ = scale; }

  Vec3 Forward() const { return Rotation() * Vec3(0, 0, 1); }
  Vec3 Right() const { return Rotation() * Vec3(1, 0, 0); }
  Vec3 Up() const { return Rotation() * Vec3(0, 1, 0); }
  Mat4 ToWorld() const;
  Mat4 ToLocal() const;
  Vec3 PointToWorld(Vec3 point) const;
  Vec3 PointToLocal(Vec3 point) const;
  /// Equal lengths along the ray stay equal: its direction is scaled as space is.
  Ray RayToLocal(const Ray& ray) const;
  // Directions: turned, never scaled.
  Vec3 TurnToWorld(Vec3 direction) const { return Rotation() * direction; }
  Vec3 TurnToLocal(Vec3 direction) const;
  void LookAt(Vec3 point, Vec3 up = {0, 1, 0});
  /// About its own axes.
  void Turn(Vec3 degrees) { LocalRotation(rotation_ * Euler(degrees)); }

  Node(Key, std::string name);
  ~Node() override;

 private:
  friend class UIRect;
  friend class World;
  friend Ref<Node> FindNode(std::string_view path);
  using Maker = std::shared_ptr<Tracked> (*)();
  struct Copies {
    std::unordered_map<const Tracked*, Tracked*> moved;
    std::vector<std::pair<Component*, Component*>> components;
  };

  // Calls `use(T&)` for all in the order of a search, until it answers true.
  template <class T, class F>
  bool Search(F&& use) const;
  template <class T, class F>
  bool SearchBelow(bool inactiveToo, F&& use) const;
  Node* Follow(std::string_view path, bool inactiveToo) const;
  /// The first active one, itself included, that the path leads to.
  Node* FindActive(std::string_view path);
  /// All components, in the same order.
  void Gather(std::vector<Component*>& all) const;

  std::unique_ptr<Node> CopyTree() const;
  // For one with nothing on it and below it.
  void TakeAfter(const Node& original);
  void TakeShape(const Node& original, Copies& copies);
  /// Below `parent`, or without one as a root of `level`.
  static Node& Enter(std::unique_ptr<Node> node, Node* parent, Level& level);
  std::unique_ptr<Node> Leave();
  void Carry(std::shared_ptr<Component> component, Maker another);
  std::shared_ptr<Component> Release(Component& component);
  std::vector<std::unique_ptr<Node>>& Siblings() const;
  /// Brings itself and all below to what they should be now.
  void Settle();
  void TellParentChanged(bool before);
  Vec3 ScaleAbove() const;
  Vec3 PlaceOfRect() const;
  void PlaceOfRect(Vec3 position);

  Node* parent_ = nullptr;
  Level* level_ = nullptr;  // of a root
  std::vector<std::unique_ptr<Node>> children_;
  std::vector<std::shared_ptr<Component>> components_;
  UIRect* rect_ = nullptr;  // knows the position, where there is one
  Vec3 position_, scale_{1, 1, 1};
  Quat rotation_;
  int layer_ = 0, marks_ = 0;
  bool active_ = true, activeInTree_ = false, fixed_ = false;
  std::string tag_;
};

/// A path of names joined by "/", from a root or from any node. Active nodes only; the active level first, then the
/// others by age, then kept nodes.
Ref<Node> FindNode(std::string_view path);
/// The active roots in that order.
std::vector<Ref<Node>> ActiveRoots();
// On active nodes, in that order.
template <class T>
Ref<T> FindOne();
template <class T>
std::vector<Ref<T>> FindAll();

/// Calls the described method of that name with one text argument on every component of the active node, in the
/// arrivals of the next frame. From any thread. Names that nobody has are ignored.
void Send(std::string_view node, std::string_view method, std::string text);

template <class T, class F>
bool Node::Search(F&& use) const {
  for (size_t i = 0; i < components_.size(); ++i) {
    if (components_[i]->gone_) continue;
    auto* found = dynamic_cast<T*>(components_[i].get());
    if (found && use(*found)) return true;
  }
  return false;
}

template <class T, class F>
bool Node::SearchBelow(bool inactiveToo, F&& use) const {
  if (gone_ || (!inactiveToo && !activeInTree_)) return false;
  if (Search<T>(use)) return true;
  for (size_t i = 0; i < children_.size(); ++i) {
    if (children_[i]->template SearchBelow<T>(inactiveToo, use)) return true;
  }
  return false;
}

template <class T>
Ref<T> Node::Get() const {
  Ref<T> result;
  Search<T>([&](T& found) { return (result = &found), true; });
  return result;
}

template <class T>
std::vector<Ref<T>> Node::GetAll() const {
  std::vector<Ref<T>> all;
  Search<T>([&](T& found) { return all.push_back(&found), false; });
  return all;
}

template <class T>
Ref<T> Node::GetBelow(bool inactiveToo) const {
  Ref<T> result;
  SearchBelow<T>(inactiveToo, [&](T& found) { return (result = &found), true; });
  return result;
}

template <class T>
std::vector<Ref<T>> Node::GetAllBelow(bool inactiveToo) const {
  std::vector<Ref<T>> all;
  SearchBelow<T>(inactiveToo, [&](T& found) { return all.push_back(&found), false; });
  return all;
}

template <class T>
Ref<T> Node::GetAbove() const {
  Ref<T> result;
  for (const Node* node = this; node && !result; node = node->parent_) result = node->Get<T>();
  return result;
}

template <class T>
Ref<T> FindOne() {
  for (const Ref<Node>& root : ActiveRoots()) {
    if (Ref<T> found = root->template GetBelow<T>(false)) return found;
  }
  return {};
}

template <class T>
std::vector<Ref<T>> FindAll() {
  std::vector<Ref<T>> all;
  for (const Ref<Node>& root : ActiveRoots()) {
    for (Ref<T>& found : root->template GetAllBelow<T>(false)) all.push_back(std::move(found));
  }
  return all;
}

}  // namespace velmora::host
