#include "ui/ui_extensions.h"

#include "ui/event_trigger_listener.h"
#include "ui/game_ui_component.h"

namespace velmora {

Ref<host::Node> UIExtensions::GetGameObjectByID(Ref<host::Node> root, std::string_view id) {
  return !root || root->Name() == id ? root : root->Find(id);
}

Game::UI::GameUIComponent* UIExtensions::ToGameUIComponent(Ref<host::Node> go) {
  const auto listener = go ? go->Get<Game::UI::EventTriggerListener>() : nullptr;
  return listener ? listener->parameter.As<Game::UI::GameUIComponent>() : nullptr;
}

}  // namespace velmora
