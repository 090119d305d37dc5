#pragma once

#include <functional>
#include <istream>
#include <map>
#include <set>

#include "base/delegate.h"
#include "host/script/instance.h"

namespace velmora::host {

/// How the interpreter is to translate script code. Kept, without effect: this host's scripts are compiled already.
enum class Jit { None = 0, OnDemand = 1, Immediately = 2, Never = 4, ForceInline = 8 };

/// A redirected call while its handler runs: the arguments stand on top of the stack (the receiver first), the handler
/// takes them off and puts its result there, if it has one.
struct CallFrame {
  std::vector<Value>& stack;
  std::span<const Type* const> types;  // type arguments

  Value Pop();
};

/// The script side of a run: which script classes exist, what their objects look like to native code, and which native
/// calls and callbacks scripts may use. Set up on the main thread; `Call` and `CallNative` then work on any.
class Domain {
 public:
  explicit Domain(Jit jit) : jit_(jit) { running_ = this; }
  ~Domain() {
    if (running_ == this) running_ = nullptr;
  }
  Domain(const Domain&) = delete;
  /// The scripts of this run; none before they are loaded. A program has one domain at a time.
  static Domain* Running() { return running_; }
  Jit Mode() const { return jit_; }

  /// Reads an assembly: "script-assembly 1", then the full name of one script class a line. Throws BadValue when it is
  /// damaged or names a class twice or one that this program doesn't contain.
  static std::vector<const Type*> ClassesIn(std::istream& assembly);
  /// The same, for this run. Nothing is loaded when it throws.
  void Load(std::istream& assembly) { loaded_ = ClassesIn(assembly); }
  /// The loaded classes in the assembly's order.
  const std::vector<const Type*>& Loaded() const { return loaded_; }
  const Type* Named(std::string_view name) const;

  /// Objects of script classes that extend `nativeBase` get what `make` makes as their native side; it is a
  /// `HasInstance` too. Classes without an adapter get none.
  void Adapter(const Type& nativeBase, std::function<std::shared_ptr<Tracked>()> make);
  /// A new object as native code sees it: the adaptor of a script object that has one. Throws BadValue for a class that
  /// cannot be made.
  std::shared_ptr<Tracked> Create(const Type& type) const;
  /// Gives a script object that was made by other means its native side.
  std::shared_ptr<Tracked> Adopt(std::shared_ptr<Instance> script) const;

  /// Calls a static method of a loaded class. Throws BadValue when there is none.
  Value Call(std::string_view type, std::string_view method, std::span<const Value> arguments = {}) const;

  /// From now on `handler` runs when scripts call `nativeMethod`.
  void Redirect(std::string nativeMethod, std::function<void(CallFrame&)> handler);
  /// A script's call of a redirected native method. Throws BadValue for any other.
  Value CallNative(std::string_view nativeMethod, std::span<const Type* const> types,
                   std::span<const Value> arguments) const;

  /// Lets scripts pass their methods where native code takes a `D`, by value or by reference.
  template <class D>
  void Signature() {
    signatures_.insert(ShapeOf(static_cast<D*>(nullptr)));
  }
  /// A script's method as a native callback; it keeps the object alive. Two of the same method and object are equal, so
  /// the second can take the first out of a list. Throws BadValue for an unknown signature or method.
  template <class D>
  D Callback(std::shared_ptr<Instance> self, std::string_view method) const {
    return CallbackOf(std::move(self), method, static_cast<D*>(nullptr));
  }

 private:
  template <class R, class... A>
  static std::type_index ShapeOf(Delegate<R(A...)>*) {
    return typeid(R(*)(std::decay_t<A>...));
  }
  template <class R, class... A>
  Delegate<R(A...)> CallbackOf(std::shared_ptr<Instance> self, std::string_view method, Delegate<R(A...)>* form) const {
    const Method& found = CallbackMethod(ShapeOf(form), *self, method, sizeof...(A));
    const Instance* owner = self.get();
    return Delegate<R(A...)>::Named(&found, owner, [self = std::move(self), &found](A... a) -> R {
      const Value values[] = {Value::From<std::decay_t<A>>(a)..., Value()};
      const Value result = Invoke(self->ScriptType(), found, self.get(), std::span(values, sizeof...(A)));
      if constexpr (!std::is_void_v<R>) return result.To<R>();
    });
  }
  const Method& CallbackMethod(std::type_index signature, const Instance& self, std::string_view method,
                               size_t arguments) const;

  static inline Domain* running_ = nullptr;

  Jit jit_;
  std::vector<const Type*> loaded_;
  std::map<const Type*, std::function<std::shared_ptr<Tracked>()>> adapters_;
  std::map<std::string, std::function<void(CallFrame&)>, std::less<>> redirections_;
  std::set<std::type_index> signatures_;
};

}  // namespace velmora::host
