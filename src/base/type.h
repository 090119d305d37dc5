#pragma once

#include <any>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <span>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "base/value.h"

// The type registry: what is created, filled, bound or listed by name is described once, by `Describe<C>` in the
// class's own source file (base/describe.h), and found here. Filled at start-up, read-only afterwards.
namespace velmora {

using Json = nlohmann::ordered_json;
class Reader;
/// Answers what an object of a copied tree became in the copy; the same object when it lies outside.
using Remap = std::function<Tracked*(Tracked*)>;

/// What can be done with one C++ type whose values stand in described members. Each function takes the address of
/// such a value. There is one for each type: `KindOf<V>()` in base/describe.h.
struct Kind {
  std::type_index cppType;
  Value (*box)(const void* value);
  void (*unbox)(void* value, const Value& from);  // throws BadValue
  void (*read)(void* value, const Json& text, Reader& reader);
  void (*copy)(void* value, const void* from, const Remap& remap);
  std::shared_ptr<Tracked> (*make)();                            // a fresh object for a `shared_ptr` member; else none
  void (*onStack)(const std::function<void(void* value)>& use);  // calls `use` with a fresh value
};

/// A field or a property: nobody who goes by name tells them apart. `self` is the address of the described object.
class Member {
 public:
  std::string name;
  const Kind* kind = nullptr;
  std::vector<std::any> notes;

  /// The first note when it is an `N`.
  template <class N>
  const N* FirstNote() const {
    return notes.empty() ? nullptr : std::any_cast<N>(&notes.front());
  }
  template <class N>
  const N* Note() const {
    for (const std::any& note : notes) {
      if (const N* found = std::any_cast<N>(&note)) return found;
    }
    return nullptr;
  }

  Value Get(const void* self) const;
  void Set(void* self, const Value& value) const;
  void Read(void* self, const Json& text, Reader& reader) const;
  void Copy(void* self, const void* from, const Remap& remap) const;

 private:
  template <class C>
  friend class Describe;
  // A property's accessors, kept as raw member pointers; the two functions know their real type.
  struct Accessors {
    alignas(void*) std::byte getter[2 * sizeof(void*)];
    alignas(void*) std::byte setter[2 * sizeof(void*)];
    void (*get)(const Accessors& accessors, const void* self, void* value);
    void (*set)(const Accessors& accessors, void* self, const void* value);
  };

  std::ptrdiff_t offset_ = 0;  // of the field; of the part of the object that declares the property
  std::shared_ptr<const Accessors> accessors_;
};

struct Method {
  std::string name;
  size_t arguments = 0;
  bool isStatic = false;
  std::function<Value(void* self, std::span<const Value> arguments)> call;
};

class Type {
 public:
  std::string name;  // the full one: "Engine.Implement.ActSound"
  std::type_index cppType = typeid(void);
  const Type* base = nullptr;  // of a script class without a script base: the native class that it extends
  bool script = false;
  std::vector<Member> members;  // the base's first, in the order described
  std::vector<Method> methods;
  std::vector<std::any> notes;
  std::shared_ptr<Tracked> (*make)() = nullptr;  // none: abstract, or a plain struct
  void* (*self)(Tracked& object) = nullptr;  // the address that members and methods want; none: it is no such object

  std::string_view ShortName() const;
  bool Is(const Type& other) const;
  template <class N>
  std::vector<N> Notes() const {
    std::vector<N> found;
    for (const std::any& note : notes) {
      if (const N* match = std::any_cast<N>(&note)) found.push_back(*match);
    }
    return found;
  }

  const Member* Find(std::string_view member) const;
  /// The most derived one of that name and count.
  const Method* FindMethod(std::string_view method, size_t arguments) const;

  /// Sets the members that `object` names, in its order; null values are skipped, and the reader hears of unknown keys.
  /// A value that doesn't fit throws BadValue and ends the filling there.
  void Fill(void* self, const Json& object, Reader& reader) const;
  void Copy(void* self, const void* from, const Remap& remap) const;
};

struct Types {
  /// In the order described, which is part of the behaviour.
  static const std::vector<const Type*>& All();
  static const Type* Named(std::string_view fullName);
  /// By what the object is at run time; none when that class is not described.
  static const Type* Of(const Tracked& object);
  static const Type* Of(std::type_index cppType);
};

/// Answers what a stored object cannot say itself. The plain one finds types by full name and no targets.
class Reader {
 public:
  virtual ~Reader() = default;
  /// The class that "$type" names; none or a throw refuses the object.
  virtual const Type* TypeNamed(std::string_view name);
  /// What a reference points at, of class `wanted` (the C++ type of the member's target); none leaves it empty.
  virtual Tracked* Target(const Json& reference, std::type_index wanted);
  /// A key that no member of the class has. The plain one doesn't mind.
  virtual void Unknown(const Type&, const std::string&) {}
  /// The `count` numbers of a vector; empty: the member takes its default value. A rotation is w, x, y, z.
  virtual std::vector<float> Numbers(const Json& text, size_t count);
  /// Reads vectors that are stored as a JSON string; set by the room that stores them so. Without it they are refused.
  static inline std::vector<float> (*NumbersInText)(const std::string& text, size_t count) = nullptr;

  /// Makes and fills what "$type" names.
  std::shared_ptr<Tracked> Object(const Json& text);
};

/// The texts that name an enumeration's values; specialise it where stored texts spell them out.
template <class E>
inline constexpr std::span<const std::pair<std::string_view, int64_t>> namesOf{};

// Strict reading of single JSON values: each throws BadValue when the text holds something else.
namespace json {
bool Flag(const Json& text);
int64_t Whole(const Json& text, int64_t low, int64_t high);
double Number(const Json& text);
std::string Text(const Json& text);
int64_t Named(const Json& text, std::span<const std::pair<std::string_view, int64_t>> names);  // or a number
std::vector<float> Numbers(const Json& text, size_t count);
size_t Count(const Json& list);
const Json& Item(const Json& list, size_t index);
}  // namespace json

}  // namespace velmora
