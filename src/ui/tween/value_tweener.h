#pragma once

#include "host/math.h"
#include "ui/tween/ui_tweener.h"

namespace velmora {

template <class V>
V Mixed(V from, V to, float factor) {
  return from * (1 - factor) + to * factor;
}
inline Rgba Mixed(Rgba from, Rgba to, float factor) {
  return {Mixed(from.r, to.r, factor), Mixed(from.g, to.g, factor), Mixed(from.b, to.b, factor),
          Mixed(from.a, to.a, factor)};
}

/// What most tweeners share: `T` reads and writes its property as `value`, of type `V`, and this moves it.
template <class T, class V>
class ValueTweener : public UITweener {
 public:
  V from{}, to{};

  void OnUpdate(float factor, bool) override { self().value(Mixed(from, to, factor)); }
  void SetStartToCurrentValue() override { from = self().value(); }
  void SetEndToCurrentValue() override { to = self().value(); }
  void SetCurrentValueToStart() { self().value(from); }
  void SetCurrentValueToEnd() { self().value(to); }

  /// From where the property is now. Without a duration it is at its end at once.
  static Ref<T> Begin(const Ref<host::Node>& go, float duration, V end) {
    const Ref<T> tweener = UITweener::Begin<T>(go, duration);
    if (!tweener) return tweener;
    tweener->from = tweener->value();
    tweener->to = end;
    tweener->EndWithoutDuration();
    return tweener;
  }

 private:
  T& self() { return static_cast<T&>(*this); }
};

/// The property's component on the object, looked up again when it is gone.
template <class C>
class Found {
 public:
  const Ref<C>& On(const host::Node& node, bool belowToo = false) const {
    if (!held_) held_ = belowToo ? node.GetBelow<C>() : node.Get<C>();
    return held_;
  }

 private:
  mutable Ref<C> held_;
};

}  // namespace velmora
