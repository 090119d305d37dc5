#pragma once

#include <span>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "base/text/format.h"
#include "base/text/split.h"
#include "base/type.h"
#include "host/math.h"

namespace velmora {

/// What the engine layer's stored texts have in common: vectors as text, lists with separators, typed cells.
struct JsonUtil {
  /// From here on JSON texts hold vectors and rotations in the forms of Vector3Jason and QuaternionJason.
  static void InitJson();

  /// The pieces, empty ones too; none for an empty text.
  static std::vector<std::string> StringToStringArray(std::string_view text, char separator = '|');
  static std::string StringArrayToString(std::span<const std::string> texts);
  /// With "," between the elements.
  template <class T>
  static std::string ArrayToString(std::span<const T> array);
  /// Numbers are rounded to `precision` decimals, halves to the even digit. Throws BadFormat for what is no number.
  template <class T>
  static std::vector<T> StringToArray(std::string_view text, char separator = ',', int precision = 2);
  /// The cell as a value of that C++ type; the text itself for a type that cells don't have. An empty one gives none.
  static Value ConvertData(std::string_view text, std::type_index type);

  static std::span<const Member> GetProperties(const Tracked& object);
  /// None when the object has no such member.
  static const std::type_index* GetPropertyType(const Tracked& object, std::string_view name);

  static void SaveText(std::string_view text, const std::string& path);
  /// Empty when there is no such file.
  static std::string ReadText(const std::string& path);
  /// Null when there is no such file; throws when it holds something else.
  static Json ReadJsonObject(const std::string& path);
};

// A piece that is no number throws BadValue.

/// "x|y|z". Another count of pieces reads as zero.
struct Vector3Jason {
  static std::string Write(Vec3 vector);
  static Vec3 Read(std::string_view text);
};
/// "w|x|y|z". Another count of pieces reads as no turn.
struct QuaternionJason {
  static std::string Write(Quat rotation);
  static Quat Read(std::string_view text);
};

struct Vector3Extension {
  /// On the ground: heights are not compared.
  static bool EqualsVector3(Vec3 a, Vec3 b) { return a.x == b.x && a.z == b.z; }
};

// Notes on described members, for editing tools.

enum class JsonFieldTypes {
  Null = 0,
  UnEditable = 1,
  BindPoint = 2,
  Animation = 3,
  ActEvent = 4,
  HasChildren = 5,
  PackType = 6,
  PreProcess = 7,
  PostProcess = 8,
  ValidFuncs = 9,
  QuakeType = 10,
};

class JsonFieldAttribute {
 public:
  explicit JsonFieldAttribute(JsonFieldTypes fieldType) : fieldType_(fieldType) {}
  JsonFieldTypes FieldTypeName() const { return fieldType_; }

  // `Null` for a member without the note, and for none.
  static JsonFieldTypes GetFieldFlag(const Member& property);
  static JsonFieldTypes GetFieldFlag(const Tracked& object, std::string_view property);

 private:
  JsonFieldTypes fieldType_;
};

namespace Engine::Implement {

class DisplayNameAttribute {
 public:
  DisplayNameAttribute() = default;
  explicit DisplayNameAttribute(std::string displayName) : displayName_(std::move(displayName)) {}

  const std::string& DisplayName() const { return displayName_; }
  const std::string& DisplayNameValue() const { return displayName_; }
  void DisplayNameValue(std::string value) { displayName_ = std::move(value); }
  bool IsDefaultAttribute() const { return *this == DisplayNameAttribute(); }
  bool operator==(const DisplayNameAttribute&) const = default;

 private:
  std::string displayName_;
};

}  // namespace Engine::Implement

template <class T>
std::string JsonUtil::ArrayToString(std::span<const T> array) {
  std::string text;
  for (const T& element : array) text += (&element == array.data() ? "" : ",") + ToText(Value::From(element));
  return text;
}

template <class T>
std::vector<T> JsonUtil::StringToArray(std::string_view text, char separator, int precision) {
  std::vector<T> array;
  if (text.empty()) return array;
  for (const std::string_view piece : Split(text, {&separator, 1})) {
    if constexpr (std::is_floating_point_v<T>) {
      array.push_back(static_cast<T>(RoundEven(NumberIn<float>(piece), precision)));
    } else if constexpr (std::is_integral_v<T>) {
      array.push_back(NumberIn<T>(piece));
    } else {
      array.emplace_back(piece);
    }
  }
  return array;
}

}  // namespace velmora
