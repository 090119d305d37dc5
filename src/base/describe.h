#pragma once

#include <bit>
#include <cstring>
#include <glm/fwd.hpp>
#include <limits>
#include <optional>
#include <type_traits>
#include <utility>

#include "base/type.h"

// Descriptions for the type registry. Include it only in the source file of the class that is described:
//
//   void ActSound::Describe() {
//     velmora::Describe<ActSound>("Engine.Implement.ActSound").Base<ActComponent>()
//         .Property<std::string>("SoundName", &ActSound::SoundName, &ActSound::SoundName)
//         .Field("Probability", &ActSound::Probability);
//   }
//
// Each room lists its `X::Describe();` calls, in order, in its types.cpp.
namespace velmora {

namespace describe_detail {

Type& Register(std::string_view fullName, std::type_index cppType);
const Type& Described(std::type_index cppType);

template <class T>
inline constexpr bool isList = false;
template <class T>
inline constexpr bool isList<std::vector<T>> = true;

template <class V>
concept FloatVector = !std::is_same_v<V, glm::quat> && requires(V v) {
  {V::length()};
  { v[0] } -> std::same_as<float&>;
};

/// Types of other rooms that stored texts hold in a form of their own declare `ReadJson` beside themselves.
template <class V>
concept HasOwnForm = requires(V& v, const Json& text, Reader& reader) {
  ReadJson(text, reader, v);
};

template <class V>
void ReadValue(V& value, const Json& text, Reader& reader) {
  namespace d = value_detail;
  if constexpr (HasOwnForm<V>) {
    ReadJson(text, reader, value);
  } else if constexpr (std::is_same_v<V, bool>) {
    value = json::Flag(text);
  } else if constexpr (std::is_integral_v<V>) {
    constexpr auto high = static_cast<uint64_t>(std::numeric_limits<V>::max());
    value = static_cast<V>(
        json::Whole(text, std::numeric_limits<V>::min(), static_cast<int64_t>(std::min(high, uint64_t{INT64_MAX}))));
  } else if constexpr (std::is_floating_point_v<V>) {
    value = static_cast<V>(json::Number(text));
  } else if constexpr (std::is_enum_v<V>) {
    value = static_cast<V>(json::Named(text, namesOf<V>));
  } else if constexpr (std::is_same_v<V, std::string>) {
    value = json::Text(text);
  } else if constexpr (d::isOptional<V>) {
    ReadValue(value.emplace(), text, reader);
  } else if constexpr (FloatVector<V>) {
    value = V(0.f);
    const std::vector<float> numbers = reader.Numbers(text, V::length());
    for (size_t i = 0; i < numbers.size(); ++i) value[static_cast<int>(i)] = numbers[i];
  } else if constexpr (std::is_same_v<V, glm::quat>) {
    const std::vector<float> n = reader.Numbers(text, 4);
    value = n.empty() ? V(1, 0, 0, 0) : V(n[0], n[1], n[2], n[3]);
  } else if constexpr (d::isRef<V>) {
    using Target = std::remove_pointer_t<decltype(value.Get())>;
    value = V(dynamic_cast<Target*>(reader.Target(text, typeid(Target))));
  } else if constexpr (d::isShared<V>) {
    value = std::dynamic_pointer_cast<typename V::element_type>(reader.Object(text));
    if (!value) throw BadValue("A stored object is of a foreign class");
  } else if constexpr (isList<V>) {
    V all(json::Count(text));
    for (size_t i = 0; i < all.size(); ++i) {
      typename V::value_type item{};
      ReadValue(item, json::Item(text, i), reader);
      all[i] = std::move(item);
    }
    value = std::move(all);
  } else {
    Described(typeid(V)).Fill(&value, text, reader);
  }
}

template <class V>
void CopyValue(V& value, const V& from, const Remap& remap) {
  namespace d = value_detail;
  if constexpr (d::isRef<V>) {
    auto* target = from.Get();
    if (!target) {
      value = V();
      return;
    }
    auto* tracked = const_cast<Tracked*>(TrackedPart(target));
    Tracked* moved = remap(tracked);
    value = moved == tracked ? from : V(dynamic_cast<decltype(target)>(moved));
  } else if constexpr (d::isShared<V>) {
    // Data that belongs to the object is copied with it; what cannot be made anew is shared.
    const Tracked* original = from ? TrackedPart(from.get()) : nullptr;
    const Type* type = original ? Types::Of(*original) : nullptr;
    if (!type || !type->make) {
      value = from;
      return;
    }
    const std::shared_ptr<Tracked> fresh = type->make();
    type->Copy(type->self(*fresh), type->self(const_cast<Tracked&>(*original)), remap);
    value = std::dynamic_pointer_cast<typename V::element_type>(fresh);
  } else if constexpr (isList<V>) {
    V all(from.size());
    for (size_t i = 0; i < from.size(); ++i) {
      typename V::value_type item{};
      CopyValue(item, static_cast<const typename V::value_type&>(from[i]), remap);
      all[i] = std::move(item);
    }
    value = std::move(all);
  } else {
    value = from;
    if constexpr (std::is_class_v<V>) {
      if (const Type* type = Types::Of(std::type_index(typeid(V)))) type->Copy(&value, &from, remap);
    }
  }
}

template <class V>
std::shared_ptr<Tracked> MakeFor() {
  if constexpr (value_detail::isShared<V>) {
    using Target = typename V::element_type;
    if constexpr (std::is_default_constructible_v<Target> && std::is_convertible_v<Target*, Tracked*>) {
      return std::make_shared<Target>();
    }
  }
  return nullptr;
}

template <class C, class R, class... A>
constexpr size_t Arguments(R (C::*)(A...)) {
  return sizeof...(A);
}
template <class C, class R, class... A>
constexpr size_t Arguments(R (C::*)(A...) const) {
  return sizeof...(A);
}

template <class R, class Call>
Value Boxed(Call call) {
  if constexpr (std::is_void_v<R>) {
    call();
    return Value();
  } else {
    return Value::From<std::decay_t<R>>(call());
  }
}

}  // namespace describe_detail

/// The one kind of the C++ type `V`.
template <class V>
const Kind& KindOf() {
  static const Kind kind{
      typeid(V),
      [](const void* value) { return Value::From<V>(*static_cast<const V*>(value)); },
      [](void* value, const Value& from) { *static_cast<V*>(value) = from.To<V>(); },
      [](void* value, const Json& text, Reader& reader) {
        describe_detail::ReadValue(*static_cast<V*>(value), text, reader);
      },
      [](void* value, const void* from, const Remap& remap) {
        describe_detail::CopyValue(*static_cast<V*>(value), *static_cast<const V*>(from), remap);
      },
      &describe_detail::MakeFor<V>,
      [](const std::function<void(void*)>& use) {
        V value{};
        use(&value);
      },
  };
  return kind;
}

template <class C>
class Describe {
 public:
  explicit Describe(std::string_view fullName) : type_(describe_detail::Register(fullName, typeid(C))) {
    if constexpr (std::is_convertible_v<C*, Tracked*>) {
      type_.self = [](Tracked& object) -> void* { return dynamic_cast<C*>(&object); };
      if constexpr (std::is_default_constructible_v<C>) {
        type_.make = []() -> std::shared_ptr<Tracked> { return std::make_shared<C>(); };
      }
    }
  }

  /// `B` is described earlier; its members and methods come first.
  template <class B>
  Describe& Base() {
    static_assert(
        requires(B * base) { static_cast<C*>(base); }, "Neither a foreign class nor a virtual base");
    const Type& base = describe_detail::Described(typeid(B));
    type_.base = &base;
    const std::ptrdiff_t shift = ShiftOf<B>();
    for (Member member : base.members) {
      member.offset_ += shift;
      type_.members.push_back(std::move(member));
    }
    for (velmora::Method method : base.methods) {
      if (shift != 0 && !method.isStatic) {
        method.call = [call = method.call, shift](void* self, std::span<const Value> arguments) {
          return call(static_cast<std::byte*>(self) + shift, arguments);
        };
      }
      type_.methods.push_back(std::move(method));
    }
    return *this;
  }

  template <class V, class B, class... N>
  Describe& Field(std::string_view name, V B::*field, N... notes) {
    // A pointer to a data member is the member's offset.
    const V C::*own = field;
    Add<V>(name, {std::move(notes)...}).offset_ = std::bit_cast<std::ptrdiff_t>(own);
    return *this;
  }

  /// The pair of overloads of a property: `.Property<float>("Speed", &X::Speed, &X::Speed)`.
  template <class V, class... N>
  Describe& Property(std::string_view name, V (C::*get)() const, void (C::*set)(V), N... notes) {
    return AddProperty<V>(name, get, set, {std::move(notes)...});
  }
  template <class V, class... N>
  Describe& Property(std::string_view name, V (C::*get)() const, void (C::*set)(const V&), N... notes) {
    return AddProperty<V>(name, get, set, {std::move(notes)...});
  }
  template <class V, class... N>
  Describe& Property(std::string_view name, const V& (C::*get)() const, void (C::*set)(V), N... notes) {
    return AddProperty<V>(name, get, set, {std::move(notes)...});
  }
  template <class V, class... N>
  Describe& Property(std::string_view name, const V& (C::*get)() const, void (C::*set)(const V&), N... notes) {
    return AddProperty<V>(name, get, set, {std::move(notes)...});
  }

  template <class B, class R, class... A>
  Describe& Method(std::string_view name, R (B::*method)(A...)) {
    return AddMethod<R, A...>(name, [method](void* self, auto&&... a) -> R {
      return (static_cast<C*>(self)->*method)(std::forward<decltype(a)>(a)...);
    });
  }
  template <class B, class R, class... A>
  Describe& Method(std::string_view name, R (B::*method)(A...) const) {
    return AddMethod<R, A...>(name, [method](void* self, auto&&... a) -> R {
      return (static_cast<const C*>(self)->*method)(std::forward<decltype(a)>(a)...);
    });
  }
  template <class R, class... A>
  Describe& Static(std::string_view name, R (*function)(A...)) {
    AddMethod<R, A...>(name, [function](void*, auto&&... a) -> R { return function(std::forward<decltype(a)>(a)...); });
    type_.methods.back().isStatic = true;
    return *this;
  }

  template <class N>
  Describe& Note(N note) {
    type_.notes.emplace_back(std::move(note));
    return *this;
  }

  /// A class of the script side.
  Describe& Script() {
    type_.script = true;
    return *this;
  }
  /// The native class that a script class derives from, through its adaptor. The overrides that the class has are
  /// described by themselves; those that nobody could call are refused.
  template <class NativeBase>
  Describe& Extends() {
    type_.base = &describe_detail::Described(typeid(NativeBase));
    // A name that stands in a second base as well is ambiguous when the class has it, also as a private one.
#define VELMORA_OVERRIDE(name)                                                                             \
  struct name##Again {                                                                                     \
    int name;                                                                                              \
  };                                                                                                       \
  struct name##Twice : C, name##Again {};                                                                  \
  if constexpr (!requires { &name##Twice::name; }) {                                                       \
    static_assert(                                                                                         \
        requires { this->Method(#name, &C::name); }, #name " must be public, and no other have its name"); \
    if constexpr (requires { &NativeBase::name; }) {                                                       \
      static_assert(describe_detail::Arguments(&C::name) == describe_detail::Arguments(&NativeBase::name), \
                    #name " must take as many arguments as the native one");                               \
    }                                                                                                      \
    this->Method(#name, &C::name);                                                                         \
  }
    // Of modules, of screens and widgets, of what stands over heads, of controllers.
    VELMORA_OVERRIDE(Start)
    VELMORA_OVERRIDE(Update)
    VELMORA_OVERRIDE(Dispose)
    VELMORA_OVERRIDE(OnStateChange)
    VELMORA_OVERRIDE(EnableInCurrentState)
    VELMORA_OVERRIDE(setEnable)
    VELMORA_OVERRIDE(OnInit)
    VELMORA_OVERRIDE(OnShow)
    VELMORA_OVERRIDE(OnShowRefresh)
    VELMORA_OVERRIDE(OnHide)
    VELMORA_OVERRIDE(OnUpdate)
    VELMORA_OVERRIDE(SynBufState)
    VELMORA_OVERRIDE(SynGuardState)
    VELMORA_OVERRIDE(GetShowHp)
    VELMORA_OVERRIDE(SetShowHpValue)
    VELMORA_OVERRIDE(CreateEntity)
    VELMORA_OVERRIDE(OnDispose)
#undef VELMORA_OVERRIDE
    return *this;
  }

 private:
  template <class B>
  static std::ptrdiff_t ShiftOf() {
    alignas(C) static std::byte somewhere[sizeof(C)];  // never constructed: only its address counts
    auto* whole = reinterpret_cast<C*>(somewhere);
    return reinterpret_cast<std::byte*>(static_cast<B*>(whole)) - somewhere;
  }

  template <class V>
  Member& Add(std::string_view name, std::vector<std::any> notes) {
    Member& member = type_.members.emplace_back();
    member.name = name;
    member.kind = &KindOf<V>();
    member.notes = std::move(notes);
    return member;
  }

  template <class V, class G, class S>
  Describe& AddProperty(std::string_view name, G get, S set, std::vector<std::any> notes) {
    auto accessors = std::make_shared<Member::Accessors>();
    static_assert(sizeof(get) == sizeof(accessors->getter) && sizeof(set) == sizeof(accessors->setter));
    std::memcpy(accessors->getter, &get, sizeof(get));
    std::memcpy(accessors->setter, &set, sizeof(set));
    accessors->get = [](const Member::Accessors& a, const void* self, void* value) {
      G getter;
      std::memcpy(&getter, a.getter, sizeof(getter));
      *static_cast<V*>(value) = (static_cast<const C*>(self)->*getter)();
    };
    accessors->set = [](const Member::Accessors& a, void* self, const void* value) {
      S setter;
      std::memcpy(&setter, a.setter, sizeof(setter));
      (static_cast<C*>(self)->*setter)(*static_cast<const V*>(value));
    };
    Add<V>(name, std::move(notes)).accessors_ = std::move(accessors);
    return *this;
  }

  template <class R, class... A, class Call>
  Describe& AddMethod(std::string_view name, Call call) {
    type_.methods.push_back(
        {std::string(name), sizeof...(A), false, [call](void* self, [[maybe_unused]] std::span<const Value> arguments) {
           return [&]<size_t... I>(std::index_sequence<I...>) {
             return describe_detail::Boxed<R>(
                 [&]() -> R { return call(self, arguments[I].template To<std::decay_t<A>>()...); });
           }
           (std::index_sequence_for<A...>());
         }});
    return *this;
  }

  Type& type_;
};

}  // namespace velmora
