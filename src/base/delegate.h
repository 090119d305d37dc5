#pragma once

#include <algorithm>
#include <concepts>
#include <cstddef>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/tracked.h"

namespace velmora {

template <class Signature>
class Delegate;

/// An ordered, immutable list of handlers, held as a value. Two handlers are equal when they are the same method on
/// the same object, the same function, or copies of one closure. Handlers whose object is gone are skipped.
/// A call walks the list as it was when the call began: handlers may change the variable that they are called from.
/// Main thread only.
template <class R, class... A>
class Delegate<R(A...)> {
 public:
  Delegate() = default;
  Delegate(std::nullptr_t) {}

  /// `Bind<&NetMod::OnPause>(this)`. Take a handler out with the same `&Class::Method` that put it in.
  template <auto Method, Polymorphic T>
  static Delegate Bind(T* target) {
    return Delegate(Handler{&identity_<Method>, Watch(*TrackedPart(target)), {}, target, [](void* object, A... a) -> R {
                              return (static_cast<T*>(object)->*Method)(std::forward<A>(a)...);
                            }});
  }
  /// `To<&Screen::Reset>()`: a free or static function.
  template <auto Function>
  static Delegate To() {
    return Delegate(Handler{
        &identity_<Function>, {}, {}, nullptr, [](void*, A... a) -> R { return Function(std::forward<A>(a)...); }});
  }
  /// A closure has an identity of its own, shared by the copies of this delegate. Keep one to remove it later.
  template <class F>
  requires(std::is_invocable_r_v<R, F&, A...> && !std::same_as<std::decay_t<F>, Delegate>) Delegate(F closure)
      : Delegate(OfClosure(Watch(), std::move(closure))) {}
  /// A closure that is skipped once `owner` is gone: the form for closures that hold a pointer.
  template <class F>
  static Delegate While(const Tracked* owner, F closure) {
    return OfClosure(Watch(*owner), std::move(closure));
  }
  /// The same, but equal to every other one with this `code` and `owner`: for methods that are found at run time.
  template <class F>
  static Delegate Named(const void* code, const Tracked* owner, F closure) {
    Delegate named = While(owner, std::move(closure));
    named.list_->handlers.front().code = code;
    return named;
  }

  /// Whether it holds any handler, those of dead objects included.
  explicit operator bool() const { return static_cast<bool>(list_); }
  size_t Count() const { return list_ ? list_->handlers.size() : 0; }

  /// Calls all in order; answers the last one's result, or `R{}`. What a handler throws ends the call.
  R operator()(A... a) const {
    const Counted<List> list = list_;
    if constexpr (std::is_void_v<R>) {
      if (!list) return;
      for (const Handler& handler : list->handlers) {
        if (handler.Callable()) handler.call(handler.object, a...);
      }
    } else {
      R result{};
      if (!list) return result;
      for (const Handler& handler : list->handlers) {
        if (handler.Callable()) result = handler.call(handler.object, a...);
      }
      return result;
    }
  }

  friend Delegate operator+(const Delegate& a, const Delegate& b) {
    if (!a) return b;
    if (!b) return a;
    std::vector<Handler> all = a.list_->handlers;
    all.insert(all.end(), b.list_->handlers.begin(), b.list_->handlers.end());
    return Delegate(std::move(all));
  }
  /// Takes out the last run of handlers of `a` that equals `b`.
  friend Delegate operator-(const Delegate& a, const Delegate& b) {
    if (!a || !b || a.Count() < b.Count()) return a;
    std::vector<Handler> left = a.list_->handlers;
    const std::vector<Handler>& run = b.list_->handlers;
    for (size_t start = left.size() - run.size() + 1; start-- > 0;) {
      const auto first = left.begin() + static_cast<std::ptrdiff_t>(start);
      if (!std::equal(run.begin(), run.end(), first)) continue;
      left.erase(first, first + static_cast<std::ptrdiff_t>(run.size()));
      return Delegate(std::move(left));
    }
    return a;
  }
  Delegate& operator+=(const Delegate& other) { return *this = *this + other; }
  Delegate& operator-=(const Delegate& other) { return *this = *this - other; }
  /// The handlers behind the first that equals `one`; all, without such a handler.
  Delegate Behind(const Delegate& one) const {
    if (!list_ || !one) return *this;
    const std::vector<Handler>& all = list_->handlers;
    const auto at = std::find(all.begin(), all.end(), one.list_->handlers.front());
    return at == all.end() ? *this : Delegate(std::vector<Handler>(at + 1, all.end()));
  }
  /// Those of its handlers that `other` holds as well.
  Delegate AlsoIn(const Delegate& other) const {
    if (!list_ || !other) return {};
    std::vector<Handler> both = list_->handlers;
    const std::vector<Handler>& held = other.list_->handlers;
    std::erase_if(both, [&](const Handler& one) { return std::find(held.begin(), held.end(), one) == held.end(); });
    return Delegate(std::move(both));
  }
  friend bool operator==(const Delegate& a, const Delegate& b) {
    return a.list_ == b.list_ || (a.list_ && b.list_ && a.list_->handlers == b.list_->handlers);
  }

 private:
  // The address of this variable names the method: unlike code, variables are never folded together. Not const, for
  // the same reason.
  template <auto Code>
  static inline char identity_ = 0;

  struct Closure {
    virtual ~Closure() = default;
    size_t uses = 0;
  };
  template <class F>
  struct ClosureOf final : Closure {
    explicit ClosureOf(F f) : function(std::move(f)) {}
    F function;
  };

  struct Handler {
    const void* code;          // the method's identity; a closure is its own
    Watch owner;               // empty: always callable
    Counted<Closure> closure;  // keeps `object` alive for closures
    void* object;
    R (*call)(void* object, A... a);

    bool Callable() const { return owner.Empty() || owner.Alive(); }
    friend bool operator==(const Handler& a, const Handler& b) { return a.code == b.code && a.owner == b.owner; }
  };
  struct List {
    std::vector<Handler> handlers;
    size_t uses = 0;
  };

  explicit Delegate(Handler handler) : list_(new List) { list_->handlers.push_back(std::move(handler)); }
  explicit Delegate(std::vector<Handler> handlers) {
    if (!handlers.empty()) list_ = Counted(new List{std::move(handlers)});
  }

  template <class F>
  static Delegate OfClosure(Watch owner, F closure) {
    auto* held = new ClosureOf<F>(std::move(closure));
    return Delegate(Handler{held, std::move(owner), Counted<Closure>(held), held, [](void* object, A... a) -> R {
                              return static_cast<ClosureOf<F>*>(object)->function(std::forward<A>(a)...);
                            }});
  }

  Counted<List> list_;
};

// The short forms, wherever the place tells the type of the delegate:
//
//   slot += Bind<&NetMod::OnPause>(this);                   // a method; `slot -= ...` takes it out again
//   UITools::SetTimeout = Bind<&TimerMod::SetTimeout>();    // a free or static function
//   model.OnLoadResource(While(this, [this] { Walk(0); }))  // a closure, until the object is gone

template <auto Method, Polymorphic T>
struct BoundMethod {
  T* target;

  template <class R, class... A>
  operator Delegate<R(A...)>() const {
    return Delegate<R(A...)>::template Bind<Method>(target);
  }
};
template <auto Method, Polymorphic T>
BoundMethod<Method, T> Bind(T* target) {
  return {target};
}

template <auto Function>
struct BoundFunction {
  template <class R, class... A>
  operator Delegate<R(A...)>() const {
    return Delegate<R(A...)>::template To<Function>();
  }
};
template <auto Function>
BoundFunction<Function> Bind() {
  return {};
}

template <class F>
struct BoundClosure {
  const Tracked* owner;
  F closure;

  template <class R, class... A>
  operator Delegate<R(A...)>() && {
    return Delegate<R(A...)>::While(owner, std::move(closure));
  }
};
template <class F>
BoundClosure<F> While(const Tracked* owner, F closure) {
  return {owner, std::move(closure)};
}

}  // namespace velmora
