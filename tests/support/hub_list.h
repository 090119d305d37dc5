#pragma once

#include "core/hub.h"

namespace velmora {

/// Calls `visit(owner, name, slot)` for every slot of the hub, in order: the full name of its class, its own, and the
/// slot itself.
template <class F>
void ForEachSlot(F&& visit) {
#define HUB_CLASS(space, name)           \
  {                                      \
    namespace Owner = Game::space::name; \
    constexpr const char* owner = "Game." #space "." #name;
#define HUB_SLOT(name, ...) visit(owner, #name, Owner::name);
#define HUB_OPERATION(...)
#define HUB_END }
#include "core/hub_slots.inc"
#undef HUB_CLASS
#undef HUB_SLOT
#undef HUB_OPERATION
#undef HUB_END
}

}  // namespace velmora
