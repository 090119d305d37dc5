#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "base/ordered.h"
#include "base/value.h"
#include "core/safe_action.h"
#include "host/math.h"

// The hub: the client's parts and the scripts don't call each other, they meet in the slots of these classes. In
// `Game::Events` whoever knows something invokes the slot and any number listen; in `Game::Functions` one party
// provides a service, and a slot without a provider answers the default value. What a handler throws passes to whoever
// invokes the slot: who has more to do says `host::Safely(Events::Net::OnConnect)`. Main thread only.
namespace velmora {

namespace host {
class AudioSource;
class Camera;
class Node;
class Picture;
}  // namespace host
namespace MsgUtils {
class msg_base;
}
namespace Game {
class TriggerParam;
}
namespace Game::UI {
class ClientGmObject;
class Frame;
class HeadUIComponent;
class UILogicBase;
}  // namespace Game::UI
class BundleDlInfo;
class LoadingData;

using Utils::SafeAction;
using Utils::SafeFunc;

// The classes are namespaces, and hub.cpp makes the slots: so only who uses one pays for its type.
#define HUB_CLASS(space, name) namespace Game::space::name {
#define HUB_SLOT(name, ...) extern __VA_ARGS__ name;
#define HUB_OPERATION(...) __VA_ARGS__;
#define HUB_END }
#include "core/hub_slots.inc"
#undef HUB_CLASS
#undef HUB_SLOT
#undef HUB_OPERATION
#undef HUB_END

}  // namespace velmora
