#pragma once

#include <concepts>
#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeindex>
#include <typeinfo>
#include <utility>
#include <variant>
#include <vector>

#include "base/tracked.h"

namespace velmora {

/// Thrown when a value is asked for something that it doesn't hold.
struct BadValue : std::runtime_error {
  using runtime_error::runtime_error;
};

namespace value_detail {

// A list has `==` whatever its items are: ask them.
template <class T>
inline constexpr bool hasEquality = std::equality_comparable<T>;
template <class T>
inline constexpr bool hasEquality<std::vector<T>> = hasEquality<T>;

}  // namespace value_detail

class Value;
using ValueList = std::vector<Value>;
/// A list is shared by reference, and told apart from an array.
struct ValueArray {
  ValueList items;
};

/// Any object, number or text: for frame parameters, format arguments and script calls.
class Value {
 public:
  Value() noexcept = default;
  Value(bool v) : data_(v) {}
  Value(int32_t v) : data_(v) {}
  Value(int64_t v) : data_(v) {}
  Value(float v) : data_(v) {}
  Value(double v) : data_(v) {}
  Value(std::string v) : data_(std::move(v)) {}
  Value(const char* v) : data_(std::string(v)) {}
  Value(std::shared_ptr<ValueList> list);
  Value(std::shared_ptr<ValueArray> array);
  /// Keeps the object alive.
  template <Polymorphic T>
  Value(std::shared_ptr<T> held) {
    if (auto* part = const_cast<Tracked*>(TrackedPart(held.get()))) {
      data_ = Object{part, std::shared_ptr<Tracked>(std::move(held), part)};
    }
  }
  /// Only sees the object: reads as none once it is gone.
  template <Polymorphic T>
  Value(T* seen) {
    if (auto* part = const_cast<Tracked*>(TrackedPart(seen))) data_ = Object{part, nullptr};
  }
  /// Vectors, enumerations, delegates and other plain types.
  template <class T>
  static Value Box(T other) {
    Value value;
    value.data_ = std::shared_ptr<const AnyBox>(std::make_shared<BoxOf<T>>(std::move(other)));
    return value;
  }

  /// Also true when the object in it is gone.
  bool IsNone() const;

  /// The number, bool or text when it is exactly of kind `T`.
  template <class T>
  const T* If() const {
    return std::get_if<T>(&data_);
  }
  std::shared_ptr<ValueList> List() const;    // none when it is no list
  std::shared_ptr<ValueArray> Array() const;  // none when it is no array
  /// The object when it lives and is a `T`.
  template <class T>
  T* As() const {
    const auto* object = If<Object>();
    return object ? dynamic_cast<T*>(object->seen.Get()) : nullptr;
  }
  /// The same, shared; none when this value only sees its object.
  template <class T>
  std::shared_ptr<T> Shared() const {
    const auto* object = If<Object>();
    return object ? std::dynamic_pointer_cast<T>(object->held) : nullptr;
  }
  template <class T>
  const T* Boxed() const {
    const auto* box = If<std::shared_ptr<const AnyBox>>();
    return box && (*box)->type == typeid(T) ? &static_cast<const BoxOf<T>&>(**box).content : nullptr;
  }

  /// Boxes any C++ value: small integers become int, unsigned ones the next larger kind.
  template <class V>
  static Value From(V v);
  /// Unboxes. An int widens to long, float and double; everything else is exact or throws `BadValue`.
  template <class V>
  V To() const;

  /// Numbers compare by kind and value (int 1 and long 1 differ), boxes by `==` when they have it, objects by
  /// identity; everything gone equals none.
  bool operator==(const Value& other) const;
  /// What it holds, for error texts: "int", "text", "none" ...
  std::string_view KindName() const;

 private:
  struct Object {
    Ref<Tracked> seen;
    std::shared_ptr<Tracked> held;
  };
  struct AnyBox {
    explicit AnyBox(std::type_index t) : type(t) {}
    virtual ~AnyBox() = default;
    virtual bool Equals(const AnyBox& other) const = 0;  // asked for boxes of one type only
    std::type_index type;
  };
  template <class T>
  struct BoxOf final : AnyBox {
    explicit BoxOf(T c) : AnyBox(typeid(T)), content(std::move(c)) {}
    bool Equals(const AnyBox& other) const override {
      if constexpr (value_detail::hasEquality<T>) {
        return content == static_cast<const BoxOf&>(other).content;
      } else {
        return this == &other;
      }
    }
    T content;
  };

  template <class V>
  [[noreturn]] void Refuse() const {
    RefuseAs(typeid(V).name());
  }
  [[noreturn]] void RefuseAs(const char* wanted) const;

  std::variant<std::monostate, bool, int32_t, int64_t, float, double, std::string, std::shared_ptr<ValueList>,
               std::shared_ptr<ValueArray>, Object, std::shared_ptr<const AnyBox>>
      data_;
};

namespace value_detail {

template <class T>
inline constexpr bool isShared = false;
template <Polymorphic T>
inline constexpr bool isShared<std::shared_ptr<T>> = true;
template <class T>
inline constexpr bool isRef = false;
template <class T>
inline constexpr bool isRef<Ref<T>> = true;
template <class T>
inline constexpr bool isOptional = false;
template <class T>
inline constexpr bool isOptional<std::optional<T>> = true;
template <class T>
inline constexpr bool isObjectPointer =
    std::is_pointer_v<T>&& std::is_polymorphic_v<std::remove_cv_t<std::remove_pointer_t<T>>>;

}  // namespace value_detail

template <class V>
Value Value::From(V v) {
  namespace d = value_detail;
  if constexpr (std::is_same_v<V, Value>) {
    return v;
  } else if constexpr (std::is_integral_v<V> && !std::is_same_v<V, bool>) {
    if constexpr (sizeof(V) < 4 || std::is_same_v<V, int32_t>) {
      return Value(static_cast<int32_t>(v));
    } else {
      return Value(static_cast<int64_t>(v));
    }
  } else if constexpr (std::is_enum_v<V>) {
    return Box(v);
  } else if constexpr (d::isRef<V>) {
    return Value(v.Get());
  } else if constexpr (d::isOptional<V>) {
    return v ? From(*std::move(v)) : Value();
  } else if constexpr (std::is_constructible_v<std::string, V>) {
    return Value(std::string(std::move(v)));
  } else if constexpr (std::is_constructible_v<Value, V>) {
    return Value(std::move(v));
  } else {
    return Box(std::move(v));
  }
}

template <class V>
V Value::To() const {
  namespace d = value_detail;
  if constexpr (std::is_same_v<V, Value>) {
    return *this;
  } else if constexpr (std::is_integral_v<V> && !std::is_same_v<V, bool>) {
    const auto* small = If<int32_t>();
    const auto* large = If<int64_t>();
    if (!small && !large) Refuse<V>();
    const int64_t number = small ? *small : *large;
    if (!std::in_range<V>(number) || (large && sizeof(V) < 4) || (large && std::is_same_v<V, int32_t>)) Refuse<V>();
    return static_cast<V>(number);
  } else if constexpr (std::is_floating_point_v<V>) {
    if (const V* exact = If<V>()) return *exact;
    if (const auto* whole = If<int32_t>()) return static_cast<V>(*whole);
    Refuse<V>();
  } else if constexpr (d::isOptional<V>) {
    return IsNone() ? V() : V(To<typename V::value_type>());
  } else if constexpr (std::is_same_v<V, bool> || std::is_same_v<V, std::string>) {
    if (const V* exact = If<V>()) return *exact;
    Refuse<V>();
  } else if constexpr (std::is_same_v<V, std::shared_ptr<ValueList>> ||
                       std::is_same_v<V, std::shared_ptr<ValueArray>>) {
    if (const V* exact = If<V>()) return *exact;
    if (IsNone()) return nullptr;
    Refuse<V>();
  } else if constexpr (d::isObjectPointer<V>) {
    V object = As<std::remove_pointer_t<V>>();
    if (!object && !IsNone()) Refuse<V>();
    return object;
  } else if constexpr (d::isRef<V>) {
    return V(To<decltype(std::declval<V>().Get())>());
  } else if constexpr (d::isShared<V>) {
    V object = Shared<typename V::element_type>();
    if (!object && !IsNone()) Refuse<V>();
    return object;
  } else {
    if (const V* exact = Boxed<V>()) return *exact;
    Refuse<V>();
  }
}

}  // namespace velmora
