/*
 * Builds, tests, compares and names what a `Value` holds. The none test, equality and the kind's
 * name go by the index of the variant `data_`, where 0 is none, so the name table must keep to the
 * order of the variant's alternatives.
 */
#include "base/value.h"

namespace velmora {

Value::Value(std::shared_ptr<ValueList> list) {
  // A null pointer isn't stored, so the value stays none.
  if (list) data_ = std::move(list);
}

Value::Value(std::shared_ptr<ValueArray> array) {
  if (array) data_ = std::move(array);
}

bool Value::IsNone() const {
  const auto* object = If<Object>();
  return data_.index() == 0 || (object && !object->seen);
}

std::shared_ptr<ValueList> Value::List() const {
  const auto* list = If<std::shared_ptr<ValueList>>();
  return list ? *list : nullptr;
}

std::shared_ptr<ValueArray> Value::Array() const {
  const auto* array = If<std::shared_ptr<ValueArray>>();
  return array ? *array : nullptr;
}

bool Value::operator==(const Value& other) const {
  // Settled before the indexes are compared: an object that is gone equals a plain none, though
  // they stand at 9 and 0.
  if (IsNone() || other.IsNone()) return IsNone() == other.IsNone();
  if (data_.index() != other.data_.index()) return false;
  return std::visit(
      [&other]<class T>(const T& mine) {
        const T& theirs = std::get<T>(other.data_);
        if constexpr (std::is_same_v<T, Object>) {
          return mine.seen == theirs.seen;
        } else if constexpr (std::is_same_v<T, std::shared_ptr<const AnyBox>>) {
          // The types come first because `Equals` casts the other box to its own type unchecked.
          return mine->type == theirs->type && mine->Equals(*theirs);
        } else {
          // Lists and arrays compare by pointer: two separate lists with equal items differ.
          return mine == theirs;
        }
      },
      data_);
}

std::string_view Value::KindName() const {
  static constexpr std::string_view names[] = {"none", "bool", "int",   "long",   "float", "double",
                                               "text", "list", "array", "object", "box"};
  return names[data_.index()];
}

void Value::RefuseAs(const char* wanted) const {
  throw BadValue("A value that holds " + std::string(KindName()) + " was asked for " + wanted);
}

}  // namespace velmora
