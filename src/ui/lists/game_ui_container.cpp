#include "ui/lists/game_ui_container.h"

#include "ui/widgets/event_trigger_listener.h"

namespace velmora::Game::UI {

void GameUIContainer::OnInit() {
  GameUIComponent::OnInit();
  const Ref<host::Node> first = gameObject->Child(0);
  if (!first || first->Name() != "Template") return;
  _template = first;
  _template->Active(false);
}

std::vector<Ref<host::Node>> GameUIContainer::Items() const {
  std::vector<Ref<host::Node>> items = gameObject->Children();
  std::erase_if(items, [](const Ref<host::Node>& child) {
    const std::string& name = child->Name();
    return name == "Template" || name.find("pool") != name.npos || name.find("cache") != name.npos;
  });
  return items;
}

int GameUIContainer::ChildCount() const {
  return static_cast<int>(Items().size());
}

Ref<host::Node> GameUIContainer::GetChildByIndex(int idx) const {
  const std::vector<Ref<host::Node>> items = Items();
  return idx >= 0 && idx < static_cast<int>(items.size()) ? items[static_cast<size_t>(idx)] : nullptr;
}

Ref<host::Node> GameUIContainer::AddChild() {
  const Ref<host::Node> child = _template->Copy(gameObject);
  child->Active(true);
  return child;
}

std::shared_ptr<GameUIComponent> GameUIContainer::RemoveChildByIndex(int idx) {
  const Ref<host::Node> child = GetChildByIndex(idx);
  if (!child) return nullptr;
  auto widget = EventTriggerListener::Get(child).parameter.Shared<GameUIComponent>();
  if (widget) widget->Dispose(false);
  host::Destroy(child);
  return widget;
}

}  // namespace velmora::Game::UI
