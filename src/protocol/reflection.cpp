#include "protocol/reflection.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <string>
#include <vector>

#include "protocol/nested.h"

namespace velmora::MsgUtils {

namespace {

/// The member, which is of that C++ type.
template <class T>
T& MemberAs(const msg_base& message, const Field& field) {
  return *reinterpret_cast<T*>(reinterpret_cast<std::byte*>(const_cast<msg_base*>(&message)) + field.offset);
}

/// Calls `use` with the member in its C++ type.
template <class Use>
auto WithMember(const msg_base& message, const Field& field, Use use) {
  const auto plain = [&]<class T>(T) {
    return field.rule == Rule::Repeated ? use(MemberAs<std::vector<T>>(message, field))
                                        : use(MemberAs<T>(message, field));
  };
  switch (field.kind) {
    case Kind::Int32:
      return plain(int32_t());
    case Kind::Int64:
      return plain(int64_t());
    case Kind::Bool:
      return plain(bool());
    case Kind::Float:
      return plain(float());
    case Kind::Double:
      return plain(double());
    case Kind::Text:
      if (field.rule == Rule::Required) return use(MemberAs<std::optional<std::string>>(message, field));
      return plain(std::string());
    case Kind::Bytes:
      return use(MemberAs<std::optional<Bytes>>(message, field));
    default:
      throw BadValue(std::string(field.name) + " is a record or a list of records");
  }
}

}  // namespace

const Field* FindField(const MessageType& type, std::string_view name) {
  const auto found = std::ranges::find_if(
      type.fields, [name](const Field& field) { return field.kind != Kind::None && field.name == name; });
  return found == type.fields.end() ? nullptr : &*found;
}

Value Get(const msg_base& message, const Field& field) {
  if (field.kind == Kind::Enum) {
    int32_t number = 0;
    std::memcpy(&number, &MemberAs<std::byte>(message, field), sizeof(number));
    return number;
  }
  if (field.kind == Kind::Record && field.rule != Rule::Repeated) {
    auto& nested = MemberAs<AnyNested>(message, field);
    return nested ? Value(&HeldOrMade(nested, *field.record)) : Value();
  }
  return WithMember(message, field, [](const auto& member) { return Value::From(member); });
}

void Set(msg_base& message, const Field& field, const Value& value) {
  if (field.kind == Kind::Enum) {
    const auto number = value.To<int32_t>();
    if (!std::ranges::binary_search(*field.members, number)) {
      throw BadValue(std::string(field.name) + " has no such value");
    }
    std::memcpy(&MemberAs<std::byte>(message, field), &number, sizeof(number));
    return;
  }
  WithMember(message, field, [&]<class T>(T& member) { member = value.To<T>(); });
}

}  // namespace velmora::MsgUtils
