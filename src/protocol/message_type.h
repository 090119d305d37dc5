#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "protocol/msg_base.h"

// What the classes of the schema are made of. All of it is constant data, written by tools/msggen.
namespace velmora::MsgUtils {

enum class Kind : uint8_t { None, Int32, Int64, Bool, Float, Double, Enum, Text, Bytes, Record };
enum class Rule : uint8_t { Optional, Required, Repeated };

/// The values of an enumeration, ascending.
using Members = std::span<const int32_t>;

/// The C++ type of the member follows from kind and rule: a repeated field is a `std::vector`, a record is `Nested`,
/// a required text and every byte array are `std::optional`, all others are plain values.
struct Field {
  Kind kind = Kind::None;
  Rule rule = Rule::Optional;
  uint16_t offset = 0;
  uint32_t key = 0;  // what precedes each value on the wire: the tag and the wire type
  const char* name = "";
  const MessageType* record = nullptr;
  const Members* members = nullptr;
};

struct MessageType {
  std::string_view name;
  int32_t id;  // 0 for a record
  /// By tag: the field with tag n is at n - 1. Tags that the class does not declare are of kind `None`.
  std::span<const Field> fields;
  std::unique_ptr<msg_base> (*make)();
  /// Appends a new record to a `std::vector` of this class, after making room for `more` of them. None for a class
  /// that no list holds.
  msg_base& (*add)(void* list, size_t more);
};

template <class T>
std::unique_ptr<msg_base> Make() {
  return std::unique_ptr<msg_base>(new T());  // make_unique of 4,000 classes takes as long to compile as all the rest
}

template <class T>
msg_base& AddTo(void* list, size_t more) {
  auto& items = *static_cast<std::vector<T>*>(list);
  const size_t wanted = items.size() + more;
  if (wanted > items.capacity()) items.reserve(std::max(wanted, 2 * items.capacity()));
  return items.emplace_back();
}

}  // namespace velmora::MsgUtils
