#pragma once

#include "base/delegate.h"
#include "base/value.h"
#include "host/tree/component.h"

namespace velmora::Game::UI {

/// Turns the pointer events of one UI object into callbacks.
class EventTriggerListener : public host::Component {
 public:
  using VoidDelegate = Delegate<void(Ref<host::Node> go)>;
  using BoolDelegate = Delegate<void(Ref<host::Node> go, bool state)>;

  /// The object's listener, added when missing.
  static EventTriggerListener& Get(Ref<host::Node> object);

  Value parameter;  // the widget that wraps the object
};

}  // namespace velmora::Game::UI
