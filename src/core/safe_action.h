#pragma once

#include <tuple>

#include "base/delegate.h"

namespace velmora::Utils {

/// A slot through which parts of the client call each other: it holds handlers and can always be invoked. Register
/// with `slot += handler` and unregister with `slot -= handler`; a handler that is held already moves to the end.
/// Copies share the slot's handlers until one of them is changed.
template <class D>
class SafeSlot;

template <class R, class... A>
class SafeSlot<Delegate<R(A...)>> {
 public:
  using Handler = Delegate<R(A...)>;

  SafeSlot() = default;
  /// Holds the handlers as they are, doubled ones too.
  SafeSlot(Handler act) : held_(new Held{std::move(act)}) {}

  /// Takes `b` out of `a` as well: older copies of the slot no longer reach it.
  friend SafeSlot operator+(const SafeSlot& a, const Handler& b) {
    if (!a.held_) return b;
    a.held_->act -= b;
    return a.held_->act + b;
  }
  friend SafeSlot operator-(const SafeSlot& a, const Handler& b) { return a.Act() - b; }
  SafeSlot& operator+=(const Handler& b) { return *this = *this + b; }
  SafeSlot& operator-=(const Handler& b) { return *this = *this - b; }

  /// Calls the handlers in order and answers the last one's result; `R{}` when there are none.
  R SafeInvoke(A... a) const {
    if (!held_) return R();
    return held_->act(std::forward<A>(a)...);
  }
  /// The same: `host::Safely(slot, arguments...)`.
  R operator()(A... a) const { return SafeInvoke(std::forward<A>(a)...); }
  bool IsNull() const { return !held_ || !held_->act; }
  /// Drops the handlers; the slot stays usable.
  void Dispose() {
    if (held_) held_->act = nullptr;
  }
  Handler Act() const { return held_ ? held_->act : Handler(); }

 private:
  struct Held {
    Handler act;
    size_t uses = 0;
  };
  Counted<Held> held_;
};

namespace safe_detail {

// The result type of a SafeFunc stands last.
template <class R, class... A>
Delegate<R(A...)> FuncOf(std::tuple<A...>*, R*);
template <class Arguments, class... T>
struct Split;
template <class... A, class R>
struct Split<std::tuple<A...>, R> {
  using Func = Delegate<R(A...)>;
};
template <class... A, class First, class Second, class... T>
struct Split<std::tuple<A...>, First, Second, T...> : Split<std::tuple<A..., First>, Second, T...> {};

}  // namespace safe_detail

template <class... A>
using SafeAction = SafeSlot<Delegate<void(A...)>>;
/// `SafeFunc<int, bool>` takes an int and answers a bool.
template <class... T>
using SafeFunc = SafeSlot<typename safe_detail::Split<std::tuple<>, T...>::Func>;

/// For scripts: calls a delegate that may be none; that answers the default.
struct EventsExtension {
  template <class R, class... A, class... T>
  static R SafeInvoke(const Delegate<R(A...)>& handlers, T&&... arguments) {
    return handlers(std::forward<T>(arguments)...);
  }
};

/// Puts the method into the slot, or takes it out: `Wire<&NetMod::Disconnect>(Net::Disconnect, this, on)`.
template <auto Method, class D, Polymorphic T>
void Wire(SafeSlot<D>& slot, T* self, bool on) {
  const D handler = D::template Bind<Method>(self);
  on ? slot += handler : slot -= handler;
}

}  // namespace velmora::Utils
