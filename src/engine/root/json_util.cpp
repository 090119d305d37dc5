#include "engine/root/json_util.h"

#include <nlohmann/json.hpp>
#include <unordered_map>

#include "base/json.h"
#include "engine/root/engine_file_util.h"

namespace velmora {

namespace {

/// None unless there are exactly so many.
std::vector<float> NumbersIn(const std::string& text, size_t count) {
  std::vector<float> numbers;
  const std::vector<std::string_view> pieces = Split(text, "|");
  if (pieces.size() != count) return numbers;
  for (const std::string_view piece : pieces) {
    const std::optional<float> number = ParseFloat(Trim(piece));
    if (!number) throw BadValue("No vector: " + text);
    numbers.push_back(*number);
  }
  return numbers;
}

}  // namespace

void JsonUtil::InitJson() {
  Reader::NumbersInText = &NumbersIn;
}

std::vector<std::string> JsonUtil::StringToStringArray(std::string_view text, char separator) {
  return StringToArray<std::string>(text, separator);
}

std::string JsonUtil::StringArrayToString(std::span<const std::string> texts) {
  std::string joined;
  for (const std::string& text : texts) joined += (&text == texts.data() ? "" : "|") + text;
  return joined;
}

Value JsonUtil::ConvertData(std::string_view text, std::type_index type) {
  static const std::unordered_map<std::type_index, Value (*)(std::string_view)> kinds{
      {typeid(int32_t), [](std::string_view t) { return Value(NumberIn<int32_t>(t)); }},
      {typeid(int16_t), [](std::string_view t) { return Value(NumberIn<int32_t>(t)); }},
      {typeid(float), [](std::string_view t) { return Value(NumberIn<float>(t)); }},
      {typeid(double), [](std::string_view t) { return Value(NumberIn<double>(t)); }},
      {typeid(bool), [](std::string_view t) { return Value(t != "0" && LowerCase(t) != "false"); }},
      {typeid(std::vector<std::string>), [](std::string_view t) { return Value::Box(StringToStringArray(t)); }},
      {typeid(std::vector<float>), [](std::string_view t) { return Value::Box(StringToArray<float>(t)); }},
      {typeid(std::vector<int32_t>), [](std::string_view t) { return Value::Box(StringToArray<int32_t>(t)); }},
  };
  if (text.empty() && type != typeid(std::string)) return {};
  const auto kind = kinds.find(type);
  return kind == kinds.end() ? Value(std::string(text)) : kind->second(text);
}

std::span<const Member> JsonUtil::GetProperties(const Tracked& object) {
  const Type* type = Types::Of(object);
  return type ? std::span<const Member>(type->members) : std::span<const Member>();
}

const std::type_index* JsonUtil::GetPropertyType(const Tracked& object, std::string_view name) {
  const Type* type = Types::Of(object);
  const Member* member = type ? type->Find(name) : nullptr;
  return member ? &member->kind->cppType : nullptr;
}

void JsonUtil::SaveText(std::string_view text, const std::string& path) {
  EngineFileUtil::SaveText(text, path);
}

std::string JsonUtil::ReadText(const std::string& path) {
  return EngineFileUtil::ReadText(path);
}

Json JsonUtil::ReadJsonObject(const std::string& path) {
  const std::string text = ReadText(path);
  return text.empty() ? Json() : json::Parse(text);
}

std::string Vector3Jason::Write(Vec3 vector) {
  return Format("{0}|{1}|{2}", vector.x, vector.y, vector.z);
}

Vec3 Vector3Jason::Read(std::string_view text) {
  const std::vector<float> n = NumbersIn(std::string(text), 3);
  return n.empty() ? Vec3() : Vec3(n[0], n[1], n[2]);
}

std::string QuaternionJason::Write(Quat rotation) {
  return Format("{0}|{1}|{2}|{3}", rotation.w, rotation.x, rotation.y, rotation.z);
}

Quat QuaternionJason::Read(std::string_view text) {
  const std::vector<float> n = NumbersIn(std::string(text), 4);
  return n.empty() ? Quat(1, 0, 0, 0) : Quat(n[0], n[1], n[2], n[3]);
}

JsonFieldTypes JsonFieldAttribute::GetFieldFlag(const Member& property) {
  const auto* note = property.Note<JsonFieldAttribute>();
  return note ? note->FieldTypeName() : JsonFieldTypes::Null;
}

JsonFieldTypes JsonFieldAttribute::GetFieldFlag(const Tracked& object, std::string_view property) {
  const Type* type = Types::Of(object);
  const Member* member = type ? type->Find(property) : nullptr;
  return member ? GetFieldFlag(*member) : JsonFieldTypes::Null;
}

}  // namespace velmora
