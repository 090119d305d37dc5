/*
 * Stores widgets between two actors. Free parks a widget and turns its renders off; Alloc turns
 * them on again but leaves it parked, so it stays out of sight until a container places it.
 */
#include "ui_content/head_ui_pool.h"

#include "host/ui/rect.h"
#include "ui_content/head_ui_component.h"
#include "ui_content/head_ui_container.h"

namespace velmora {

HeadUIPool::HeadUIPool(int prefabType, std::shared_ptr<Game::UI::GameUIComponent> place)
    : HeadUIPrefabType(prefabType), ui(std::move(place)) {}

std::shared_ptr<Game::UI::HeadUIComponent> HeadUIPool::Alloc() {
  while (std::shared_ptr<Game::UI::HeadUIComponent> stored = pool_.Alloc()) {
    if (!stored->gameObject) continue;  // somebody has destroyed it
    stored->SetEnableRenders(true);
    return stored;
  }
  return nullptr;
}

void HeadUIPool::Free(const std::shared_ptr<Game::UI::HeadUIComponent>& widget) {
  // A widget whose object is gone isn't stored; Alloc tests again, as the object may be destroyed
  // while it waits.
  if (!widget->gameObject) return;
  // When it is given out again it may wait for its container.
  if (widget->Widget()) widget->Widget()->At(HeadUIContainer::Parked);
  widget->SetEnableRenders(false);
  pool_.Free(widget);
}

void HeadUIPool::ReleaseAllComponents() {
  while (const std::shared_ptr<Game::UI::HeadUIComponent> stored = pool_.Alloc()) host::Destroy(stored->gameObject);
}

}  // namespace velmora
