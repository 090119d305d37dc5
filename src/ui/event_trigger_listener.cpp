#include "ui/event_trigger_listener.h"

#include "host/tree/node.h"

namespace velmora::Game::UI {

EventTriggerListener& EventTriggerListener::Get(Ref<host::Node> object) {
  const Ref<EventTriggerListener> present = object->Get<EventTriggerListener>();
  return present ? *present : *object->Add<EventTriggerListener>();
}

}  // namespace velmora::Game::UI
