/*
 * Makes and fills messages with the stock protobuf library, from a schema that is read at run time
 * instead of generated classes. The constructor loads the schema into the pool, Make creates an
 * empty message for a descriptor from that pool, and Fill walks through its fields by reflection
 * and gives them random values. The messages depend on the factory and the pool, so the Stock
 * object has to outlive them.
 */
#include "protocol/stock.h"

#include <google/protobuf/descriptor.pb.h>

#include <fstream>
#include <limits>
#include <stdexcept>

namespace velmora {

using google::protobuf::Descriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

Stock::Stock() : factory_(&pool_) {
  std::ifstream file(SCHEMA, std::ios::binary);
  google::protobuf::FileDescriptorSet schema;
  if (!schema.ParseFromIstream(&file)) throw std::runtime_error("The schema cannot be read");
  // The schema must list a file after those it imports, since BuildFile fails on an import that
  // the pool doesn't know yet.
  for (const auto& part : schema.file()) {
    if (!pool_.BuildFile(part)) throw std::runtime_error("The schema is not valid: " + part.name());
    if (part.package() == "msg") classCount_ += static_cast<size_t>(part.message_type_size());
  }
}

std::unique_ptr<Message> Stock::Make(const Descriptor& type) {
  return std::unique_ptr<Message>(factory_.GetPrototype(&type)->New());
}

namespace {

template <class T>
T Whole(std::mt19937& random) {
  // 127 and 128 lie on either side of the step from one to two bytes on the wire; negative values
  // take ten.
  constexpr T edges[] = {1, -1, 127, 128, std::numeric_limits<T>::max(), std::numeric_limits<T>::min()};
  if (random() % 2) return edges[random() % std::size(edges)];
  // Setting the lowest bit rules out zero: a draw of 6 becomes 7.
  return static_cast<T>(random()) | 1;  // never zero
}

}  // namespace

void Stock::Fill(Message& message, std::mt19937& random, int depth) const {
  const auto& type = *message.GetDescriptor();
  const auto& access = *message.GetReflection();
  for (int i = 0; i < type.field_count(); ++i) {
    const FieldDescriptor* field = type.field(i);
    const bool always = field->is_required() && field->cpp_type() != FieldDescriptor::CPPTYPE_MESSAGE;
    // At depth 0 a field is skipped one time in four, at depth 1 every second time, and from depth
    // 3 on always, which ends the recursion for classes that contain themselves. Required records
    // may be skipped too, so a filled message can be incomplete.
    if (!always && static_cast<int>(random() % 4) <= depth) continue;
    // Sets a single field once, or adds one to three elements to a list; make runs anew for each
    // element.
    const auto put = [&](auto set, auto add, auto make) {
      if (!field->is_repeated()) return (access.*set)(&message, field, make());
      for (unsigned count = random() % 3 + 1; count > 0; --count) (access.*add)(&message, field, make());
    };
    using R = google::protobuf::Reflection;
    switch (field->cpp_type()) {
      case FieldDescriptor::CPPTYPE_INT32:
        put(&R::SetInt32, &R::AddInt32, [&] { return Whole<int32_t>(random); });
        break;
      case FieldDescriptor::CPPTYPE_INT64:
        put(&R::SetInt64, &R::AddInt64, [&] { return Whole<int64_t>(random); });
        break;
      case FieldDescriptor::CPPTYPE_BOOL:
        // A single flag is always true, as false would equal the default; in a list both values
        // may occur.
        put(&R::SetBool, &R::AddBool, [&] { return field->is_repeated() ? random() % 2 != 0 : true; });
        break;
      case FieldDescriptor::CPPTYPE_FLOAT:
        put(&R::SetFloat, &R::AddFloat, [&] { return 0.5f + random() % 1000; });
        break;
      case FieldDescriptor::CPPTYPE_DOUBLE:
        put(&R::SetDouble, &R::AddDouble, [&] { return -0.1 - random() % 1000; });
        break;
      case FieldDescriptor::CPPTYPE_ENUM: {  // the first member is the default
        const int others = field->enum_type()->value_count() - 1;
        // Index 0 is left out: with three members the draw gives 1 or 2. The enumeration needs at
        // least two members, or the remainder would be taken by zero.
        access.SetEnum(&message, field, field->enum_type()->value(1 + random() % others));
        break;
      }
      case FieldDescriptor::CPPTYPE_STRING:
        // One to forty letters and a character of three bytes, so the length in bytes differs from
        // the number of characters.
        put(&R::SetString, &R::AddString, [&] { return std::string(1 + random() % 40, 'a') + "天"; });
        break;
      case FieldDescriptor::CPPTYPE_MESSAGE:
        if (!field->is_repeated()) {
          // MutableMessage makes the record present even if Fill then skips all of its fields.
          Fill(*access.MutableMessage(&message, field), random, depth + 1);
        } else {
          for (unsigned count = random() % 4; count > 0; --count) {
            Fill(*access.AddMessage(&message, field), random, depth + 1);
          }
        }
        break;
      default:
        throw std::logic_error("No such fields in the schema");
    }
  }
}

}  // namespace velmora
