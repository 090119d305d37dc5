#pragma once

#include <cstdint>
#include <deque>
#include <memory>

#include "host/math.h"
#include "host/tree/node.h"

namespace velmora {

class HeadUIContainer;

namespace Game::UI {
class HeadUIComponent;
}

/// A widget that hangs over an actor.
struct HeadUIInfoDetail {
  static constexpr int NoPool = -1;

  int UIPrefabType = NoPool;  // the pool that the widget goes back to
  HeadUIContainer* Container = nullptr;
  Ref<host::Node> CachedTransform;                         // the point that it follows
  std::shared_ptr<Game::UI::HeadUIComponent> UIComponent;  // none: free for another one
  Vec3 ShowPosition{0};                                    // of a widget that doesn't follow
  bool IsReady = false;                                    // the widget stands in the container
};

/// All widgets of one actor. Details never move in memory, and are used again.
struct HeadUIInfoEntry {
  static constexpr int64_t Free = -1;

  /// A widget that is registered already only gets the new binding point.
  void Register(const Ref<host::Node>& bindingPoint, int prefabType,
                const std::shared_ptr<Game::UI::HeadUIComponent>& ui, HeadUIContainer& container);

  int64_t ActorID = Free;
  std::deque<HeadUIInfoDetail> detailList;
};

}  // namespace velmora
