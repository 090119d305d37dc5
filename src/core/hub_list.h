#pragma once

#include "core/hub.h"

namespace velmora {

/// For the test of the hub alone; nothing in the client walks the slots.
/// Calls `visit(owner, name, slot, scripts)` for every slot of the hub, in order: the full name of its class, its own,
/// the slot itself, and whether scripts reach it.
template <class F>
void ForEachSlot(F&& visit) {
  constexpr bool Yes = true, No = false;
#define HUB_CLASS(space, name)           \
  {                                      \
    namespace Owner = Game::space::name; \
    constexpr const char* owner = "Game." #space "." #name;
#define HUB_SLOT(scripts, name, ...) visit(owner, #name, Owner::name, scripts);
#define HUB_OPERATION(...)
#define HUB_END }
#include "core/hub_slots.inc"
#undef HUB_CLASS
#undef HUB_SLOT
#undef HUB_OPERATION
#undef HUB_END
}

}  // namespace velmora
