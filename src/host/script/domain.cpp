/*
 * Turns the lines of a script assembly into described types, makes their objects and carries calls
 * between native code and scripts. `Create` passes a new script object to `Adopt`, which joins it
 * to the adaptor of its nearest native base, so adapters have to be registered before objects are
 * made. Calls into scripts end in `Invoke`, calls out of them in the handler that `Redirect`
 * stored under the method's name.
 */
#include "host/script/domain.h"

#include <algorithm>

namespace velmora::host {

// Arguments come off in reverse: for a receiver r and arguments a, b the handler gets b, then a,
// then r.
Value CallFrame::Pop() {
  if (stack.empty()) throw BadValue("A call with too few arguments");
  Value top = std::move(stack.back());
  stack.pop_back();
  return top;
}

std::vector<const Type*> Domain::ClassesIn(std::istream& assembly) {
  std::string line;
  if (!std::getline(assembly, line) || line != "script-assembly 1") throw BadValue("This is no script assembly");

  std::vector<const Type*> types;
  while (std::getline(assembly, line)) {
    const Type* type = Types::Named(line);
    if (!type || !type->script) {
      throw BadValue("The script assembly needs a newer client: no class " + line +
                     " (misspelt, or missing in src/scripts/types.cpp?)");
    }
    if (std::ranges::count(types, type)) throw BadValue("The script assembly names a class twice: " + line);
    types.push_back(type);
  }
  if (types.empty()) throw BadValue("The script assembly is empty");
  return types;
}

const Type* Domain::Named(std::string_view name) const {
  const auto found = std::ranges::find(loaded_, name, &Type::name);
  return found == loaded_.end() ? nullptr : *found;
}

void Domain::Adapter(const Type& nativeBase, std::function<std::shared_ptr<Tracked>()> make) {
  adapters_[&nativeBase] = std::move(make);
}

std::shared_ptr<Tracked> Domain::Create(const Type& type) const {
  if (!type.make) throw BadValue("No object can be made of " + type.name);
  std::shared_ptr<Tracked> object = type.make();
  auto script = std::dynamic_pointer_cast<Instance>(object);
  return script ? Adopt(std::move(script)) : object;
}

std::shared_ptr<Tracked> Domain::Adopt(std::shared_ptr<Instance> script) const {
  // Climbs to the first class that is no script: script B on script A on native N gives N. Only an
  // adapter for exactly that class counts, not one for a base of N.
  const Type* native = &script->ScriptType();
  while (native && native->script) native = native->base;
  const auto adapter = adapters_.find(native);
  if (adapter == adapters_.end()) return script;

  std::shared_ptr<Tracked> adaptor = adapter->second();
  // The adaptor now owns the script, so it alone is handed on. The cast throws when `make` gave
  // something that is no `HasInstance`.
  dynamic_cast<HasInstance&>(*adaptor).Join(std::move(script), *adaptor);
  return adaptor;
}

Value Domain::Call(std::string_view type, std::string_view method, std::span<const Value> arguments) const {
  const Type* named = Named(type);
  const Method* found = named ? named->FindMethod(method, arguments.size()) : nullptr;
  if (!found || !found->isStatic) {
    throw BadValue("The scripts have no static method " + std::string(type) + "." + std::string(method));
  }
  return Invoke(*named, *found, nullptr, arguments);
}

void Domain::Redirect(std::string nativeMethod, std::function<void(CallFrame&)> handler) {
  redirections_[std::move(nativeMethod)] = std::move(handler);
}

Value Domain::CallNative(std::string_view nativeMethod, std::span<const Type* const> types,
                         std::span<const Value> arguments) const {
  const auto handler = redirections_.find(nativeMethod);
  if (handler == redirections_.end()) throw BadValue("Scripts cannot call " + std::string(nativeMethod));
  std::vector<Value> stack(arguments.begin(), arguments.end());
  CallFrame frame{stack, types};
  handler->second(frame);
  // What lies on top now is the result. A handler without one has to take off all its arguments,
  // else one that is left would pass for it.
  return stack.empty() ? Value() : std::move(stack.back());
}

const Method& Domain::CallbackMethod(std::type_index signature, const Instance& self, std::string_view method,
                                     size_t arguments) const {
  if (!signatures_.contains(signature)) {
    throw BadValue("No callback can be made of " + self.ScriptType().name + "." + std::string(method) +
                   ": src/app/script/registrations.cpp doesn't list its form");
  }
  const Method* found = self.ScriptType().FindMethod(method, arguments);
  if (!found) throw BadValue(self.ScriptType().name + " has no method " + std::string(method) + " for a callback");
  // `Callback` keeps this address and tells callbacks apart by it, so it has to be the type's own
  // `Method`, not a copy.
  return *found;
}

}  // namespace velmora::host
