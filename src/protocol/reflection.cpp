#include "protocol/reflection.h"

#include <algorithm>
#include <optional>
#include <string>

namespace velmora::MsgUtils {

namespace {

/// Calls `use` with the member in its C++ type.
template <class Use>
auto WithMember(msg_base& message, const Field& field, Use use) {
  void* const member = reinterpret_cast<std::byte*>(&message) + field.offset;
  switch (field.rule == Rule::Repeated ? Kind::None : field.kind) {
    case Kind::Int32:
      return use(*static_cast<int32_t*>(member));
    case Kind::Int64:
      return use(*static_cast<int64_t*>(member));
    case Kind::Bool:
      return use(*static_cast<bool*>(member));
    case Kind::Float:
      return use(*static_cast<float*>(member));
    case Kind::Double:
      return use(*static_cast<double*>(member));
    case Kind::Text:
      if (field.rule == Rule::Required) return use(*static_cast<std::optional<std::string>*>(member));
      return use(*static_cast<std::string*>(member));
    default:
      throw BadValue(std::string(field.name) + " is no number, flag or text");
  }
}

}  // namespace

const Field* FindField(const MessageType& type, std::string_view name) {
  const auto found = std::ranges::find_if(
      type.fields, [name](const Field& field) { return field.kind != Kind::None && field.name == name; });
  return found == type.fields.end() ? nullptr : &*found;
}

Value Get(const msg_base& message, const Field& field) {
  return WithMember(const_cast<msg_base&>(message), field, [](const auto& member) { return Value::From(member); });
}

void Set(msg_base& message, const Field& field, const Value& value) {
  WithMember(message, field, [&]<class T>(T& member) { member = value.To<T>(); });
}

}  // namespace velmora::MsgUtils
