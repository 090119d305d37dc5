/*
 * Runs script methods and leads from either side of a two-sided object to the other. Each `Invoke`
 * keeps a record on its own C++ stack, linked to that of its caller, so `ScriptStack` can walk the
 * calls of a thread outwards from the innermost.
 */
#include "host/script/instance.h"

#include <exception>

#include "host/app/log.h"

namespace velmora::host {

namespace {

struct Running {
  const Type& type;
  const Method& method;
  const Running* caller;
};
thread_local const Running* innermost = nullptr;
thread_local std::exception_ptr told;  // the last exception whose place the log knows
thread_local LogQuota failures;

/// `side` as a value that keeps alive what `whole` keeps alive.
Value SideOf(const Value& whole, Tracked* side) {
  // Shares the ownership of `whole` but points to `side`. Where there is no ownership to share,
  // the result is a bare pointer.
  if (auto held = whole.Shared<Tracked>()) return std::shared_ptr<Tracked>(std::move(held), side);
  return side;
}

}  // namespace

const Type& Instance::ScriptType() const {
  if (!type_) type_ = Types::Of(*this);
  if (!type_) throw std::logic_error(std::string("A script class that is not described: ") + typeid(*this).name());
  return *type_;
}

std::string Instance::OwnText() const {
  const Method* own = ScriptType().FindMethod("ToString", 0);
  return own ? Invoke(ScriptType(), *own, const_cast<Instance*>(this), {}).To<std::string>() : ScriptType().name;
}

void HasInstance::Join(std::shared_ptr<Instance> script, Tracked& adaptor) {
  instance = std::move(script);
  // Only a `Ref` leads back: the adaptor owns the script, and a shared pointer here would keep
  // both alive for ever.
  instance->adaptor_ = &adaptor;
}

Value ToScript(const Value& object) {
  const auto* adaptor = object.As<HasInstance>();
  return adaptor ? SideOf(object, adaptor->instance.get()) : object;
}

Value ToNative(const Value& object) {
  const auto* script = object.As<Instance>();
  return script && script->Adaptor() ? SideOf(object, script->Adaptor()) : object;
}

Value Invoke(const Type& type, const Method& method, Instance* self, std::span<const Value> arguments) {
  const Running running{type, method, innermost};
  struct Leave {
    // Runs on a return and on a throw, but after the handler below, so the log still finds this
    // method in the stack.
    ~Leave() { innermost = innermost->caller; }
  } leave;
  innermost = &running;
  try {
    return method.call(self ? type.self(*self) : nullptr, arguments);
  } catch (const std::exception& error) {
    // On its way out it passes every caller; the first one tells.
    if (const std::exception_ptr thrown = std::current_exception(); thrown != told) {
      // Holding the exception keeps its address from being reused, so a later one can't be taken
      // for it.
      told = thrown;
      if (failures.Take()) LogWarning(error.what() + ("\n" + ScriptStack()));
    }
    throw;
  }
}

std::string ScriptStack() {
  std::string text;
  for (const Running* at = innermost; at; at = at->caller) {
    if (!text.empty()) text += '\n';
    text += "at " + at->type.name + "." + at->method.name;
  }
  return text;
}

}  // namespace velmora::host
