#pragma once

#include <memory>

#include "core/memory_pool.h"

namespace velmora {

namespace Game::UI {
class GameUIComponent;
class HeadUIComponent;
}  // namespace Game::UI

/// Widgets of one kind that nobody needs now. They stay where they are in the tree, out of sight.
class HeadUIPool {
 public:
  HeadUIPool(int prefabType, std::shared_ptr<Game::UI::GameUIComponent> ui);

  /// None when there is none: the caller makes a new one.
  std::shared_ptr<Game::UI::HeadUIComponent> Alloc();
  void Free(const std::shared_ptr<Game::UI::HeadUIComponent>& widget);
  /// Destroys their objects.
  void ReleaseAllComponents();

  const int HeadUIPrefabType;
  const std::shared_ptr<Game::UI::GameUIComponent> ui;  // its place in the layout

 private:
  Utils::MemoryPool<std::shared_ptr<Game::UI::HeadUIComponent>> pool_{10000};
};

}  // namespace velmora
