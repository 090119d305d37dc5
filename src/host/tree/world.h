#pragma once

#include <map>
#include <memory>
#include <span>
#include <vector>

#include "host/scene/levels.h"
#include "host/tree/node.h"
#include "host/tree/waiting.h"

namespace velmora::host {

/// All that there is, and what components do in a frame. The host's own: the client sees nodes, components and levels.
/// Destroyed objects keep their memory until the end of the frame, so hooks may destroy whatever they like.
class World {
 public:
  // The phases of a frame that belong to components.
  void Start();
  void Update();
  void Animate();
  void LateUpdate();
  /// The last hooks of what was destroyed; then its memory is freed.
  void Remove();
  /// At the end of the App.
  void RemoveAll();

  void Destroy(Object& object);
  void DestroyNow(Object& object);
  void Keep(Node& node);

  /// Tells nodes, and all below them, whether they are active in the tree now, and runs the hooks that follow.
  void Settle(std::span<Node* const> nodes);
  void AwaitStart(Component& component);

  Levels levels;
  Level kept{"", true}, templates{"", false};
  DelayedCalls calls;
  Routines routines;
  std::map<uint64_t, std::shared_ptr<Object>> assets;  // by id, so by age
  bool dropsUnused = false;                            // of them, at the end of this frame

  struct Watcher {
    Ref<Component> component;
    bool seen = false;     // what it was told
    bool seenNow = false;  // in this frame
  };
  std::vector<Watcher> watchers;  // of their renderers' visibility

 private:
  template <void (Component::*Hook)()>
  static void Run(const std::vector<Component*>& components);
  static void SetActive(Node& node, std::vector<Component*>& changed);
  void End(Object& object);
  void EndTree(Node& node);
  void Take(Object& object);
  void DropRoutines(std::span<Component* const> changed);

  std::vector<Component*> starting_, updating_, animating_, updatingLate_;
  std::vector<Object*> destroyed_;              // their last hooks are due
  std::vector<std::shared_ptr<Object>> taken_;  // out of the tree
  bool sweepDue_ = false;                       // the lists hold some that have nothing more to do
};
World& TheWorld();

}  // namespace velmora::host
