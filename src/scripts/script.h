#pragma once

#include <string_view>
#include <vector>

#include "app/main.h"
#include "core/safe_action.h"
#include "host/script/domain.h"
#include "net/msg_handler.h"

// What script classes share. Scripts reach the client through the hub, the module manager and the native classes that
// they extend; native code reaches them only by name, through the domain.
namespace velmora::Game {

/// The script class of that name. Throws BadValue when the assembly of this run doesn't name it.
inline const Type& ScriptClass(std::string_view name) {
  if (const Type* type = Main::Inst->AppDomain()->Named(name)) return *type;
  throw BadValue("Hotfix.bytes doesn't name " + std::string(name));
}

/// Makes a list so many widgets of the script class `T` long, and answers them: none where the list has no template to
/// make one of. For native widgets it has an `EnsureSize` of its own.
template <class T>
std::vector<T*> Children(const Value& list, int count) {
  const host::Domain& scripts = *Main::Inst->AppDomain();
  const Type* const widget[] = {&ScriptClass(Types::Of(typeid(T))->name)};
  const Value size[] = {list, count};
  scripts.CallNative("GameUIContainer.EnsureSize<T>(int)", widget, size);
  std::vector<T*> all;
  for (int i = 0; i < count; ++i) {
    const Value place[] = {list, i};
    all.push_back(scripts.CallNative("GameUIContainer.GetChild<T>(int)", widget, place).As<T>());
  }
  return all;
}

/// A method of `self` as a native callback of that type. It is found by its name, and equal each time: so it can be
/// taken out again. It must be, as it keeps `self` alive. Where nobody takes it out, as for an answer that comes once
/// or a click on an own button, a closure will do: `While(this, [this] { ... })` ends with `self`.
template <class D>
D Callback(const host::Instance& self, std::string_view method) {
  const auto& owner = dynamic_cast<const host::HasInstance&>(*self.Adaptor());
  return Main::Inst->AppDomain()->Callback<D>(owner.instance, method);
}

/// Puts a method into a slot of the hub, or takes it out.
template <class D>
void Wire(Utils::SafeSlot<D>& slot, const host::Instance& self, std::string_view method, bool on) {
  const D handler = Callback<D>(self, method);
  on ? slot += handler : slot -= handler;
}

/// Lets a method hear the server's messages of class `M`, or no longer.
template <class M>
void Hear(const host::Instance& self, std::string_view method, bool on) {
  const auto handler = Callback<MsgUtils::ScriptMsgAction>(self, method);
  (on ? MsgUtils::MsgHandler::RegIL : MsgUtils::MsgHandler::UnRegIL)(M()._msgid(), handler);
}

}  // namespace velmora::Game
