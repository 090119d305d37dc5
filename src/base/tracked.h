#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <stdexcept>
#include <type_traits>

#include "base/counted.h"

namespace velmora {

/// Thrown when a reference is used whose object is gone.
struct Missing : std::runtime_error {
  using runtime_error::runtime_error;
};

/// The root of everything that others hold without owning it. It costs one null pointer until somebody asks for a
/// reference, a bound delegate or the id. Copies and assignments are new lives of their own.
class Tracked {
 public:
  Tracked() = default;
  Tracked(const Tracked&) {}
  Tracked& operator=(const Tracked&) { return *this; }
  virtual ~Tracked();

  /// Given once, never reused: the key for maps. It still answers after the life has ended.
  uint64_t Id() const;
  /// How many references and watches there are to this object.
  size_t References() const { return life_ ? life_->uses - 1 : 0; }

 protected:
  /// From here on all references to this object read as none, those taken later included.
  void EndLife() noexcept;

 private:
  friend class Watch;
  struct Life {
    uint64_t id;
    bool alive;
    size_t uses = 0;
  };
  const Counted<Life>& LifeBlock() const;

  mutable Counted<Life> life_;
};

/// Knows whether an object still lives, without knowing the object.
class Watch {
 public:
  Watch() = default;
  explicit Watch(const Tracked& target) : life_(target.LifeBlock()) {}

  /// True when it never watched anything.
  bool Empty() const { return !life_; }
  bool Alive() const { return life_ && life_->alive; }
  /// Equal watches watch the same object, dead or alive.
  friend bool operator==(const Watch&, const Watch&) = default;

 private:
  Counted<Tracked::Life> life_;
};

template <class T>
concept Polymorphic = std::is_polymorphic_v<T>;

/// The tracked part of `object`. Interfaces are not `Tracked` themselves: their implementation is.
template <Polymorphic T>
const Tracked* TrackedPart(const T* object) {
  if constexpr (std::is_convertible_v<const T*, const Tracked*>) {
    return object;
  } else {
    const auto* part = dynamic_cast<const Tracked*>(object);
    if (object && !part) throw std::logic_error("An object that is not tracked cannot be referred to");
    return part;
  }
}

/// A reference that does not own: it reads as none from the moment its object is gone.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* target) : target_(target) {
    if (target) life_ = Watch(*TrackedPart(target));
  }
  template <class U>
  requires std::convertible_to<U*, T*> Ref(const Ref<U>& other)
      : target_(other.Get()),  // a virtual base is found by looking into the object
        life_(other.life_) {}

  T* Get() const { return life_.Alive() ? target_ : nullptr; }
  explicit operator bool() const { return life_.Alive(); }

  /// Both throw `Missing` when the object is gone.
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (!life_.Alive()) throw Missing(life_.Empty() ? "No object is set" : "The object is gone");
    return *target_;
  }

  /// None when the object is no `U`.
  template <class U>
  Ref<U> As() const {
    return Ref<U>(dynamic_cast<U*>(Get()));
  }

  /// Everything that is gone equals none.
  friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }

 private:
  template <class U>
  friend class Ref;

  T* target_ = nullptr;
  Watch life_;
};

}  // namespace velmora
