/*
 * Ties a widget to an actor's entry, reusing emptied details before adding new ones.
 */
#include "ui_content/head_ui_info_entry.h"

#include "ui_content/head_ui_component.h"
#include "ui_content/head_ui_container.h"

namespace velmora {

void HeadUIInfoEntry::Register(const Ref<host::Node>& bindingPoint, int prefabType,
                               const std::shared_ptr<Game::UI::HeadUIComponent>& ui, HeadUIContainer& container) {
  HeadUIInfoDetail* detail = nullptr;
  for (HeadUIInfoDetail& present : detailList) {
    if (present.UIComponent == ui) {
      present.CachedTransform = bindingPoint;
      return;
    }
    // The search goes on after an empty detail, since the widget may come later. With A, empty, B:
    // registering B only renews its binding point, while C takes the second place.
    if (!present.UIComponent) detail = &present;
  }
  if (!detail) detail = &detailList.emplace_back();
  detail->CachedTransform = bindingPoint;
  detail->UIComponent = ui;
  detail->UIPrefabType = prefabType;
  // Taken once, so a widget that doesn't follow stays put when the actor moves on.
  if (!ui->NeedFollow && bindingPoint) detail->ShowPosition = bindingPoint->Position() + ui->BasePosition();
  container.RegisterHeadUI(*detail);
}

}  // namespace velmora
