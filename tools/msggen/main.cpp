// The protoc plug-in that turns the message schema into the classes of velmora::msg:
//
//   protoc --plugin=protoc-gen-msg --msg_out=DIR -Ischema schema/*.proto
//
// For each schema file X.proto it writes the classes (X.h) and their constant descriptions and encoders (X.cpp, in the
// terms of protocol/message_type.h and protocol/codec.h); for all files together the names of the descriptions
// (types.h), the ids (msg_def.h), the lists of all classes (catalogue.cpp) and the developers' requests
// (gm_requests.cpp).
#include <google/protobuf/compiler/code_generator.h>
#include <google/protobuf/compiler/cpp/names.h>
#include <google/protobuf/compiler/plugin.h>
#include <google/protobuf/descriptor.h>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/io/printer.h>
#include <google/protobuf/io/zero_copy_stream.h>
#include <google/protobuf/wire_format.h>

#include <algorithm>
#include <set>
#include <stdexcept>

namespace {

using google::protobuf::Descriptor;
using google::protobuf::EnumDescriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::FileDescriptor;
using google::protobuf::compiler::GeneratorContext;
using google::protobuf::compiler::cpp::StripProto;
using google::protobuf::io::Printer;
using Messages = std::vector<const Descriptor*>;

// The option "msgid"; 0 for a record.
int IdOf(const Descriptor& message) {
  // The option is not compiled into this plug-in, so protobuf keeps it among the unknown fields of
  // the message's options. Its number comes from the declaration in the schema, looked up by name;
  // without that declaration the pointer is null and a message counts as a record.
  const FieldDescriptor* option = message.file()->pool()->FindExtensionByName("msg.msgid");
  const auto& set = message.options().unknown_fields();
  for (int i = 0; i < set.field_count(); ++i) {
    if (option && set.field(i).number() == option->number()) return static_cast<int>(set.field(i).varint());
  }
  return 0;
}

// ---- Fields in C++ ----

bool IsNumber(const FieldDescriptor& field) {  // flags and enumerations too
  // Tested by exclusion: what is neither text, bytes nor a nested message is held as a plain
  // value.
  return field.cpp_type() != FieldDescriptor::CPPTYPE_STRING && field.cpp_type() != FieldDescriptor::CPPTYPE_MESSAGE;
}

// Both parts end up as text in the output: an int32 field has the kind Int32 in the field table
// and the type int32_t in the class.
struct FieldType {
  std::string kind;   // in MsgUtils::Kind
  std::string value;  // the C++ type of one value
};

// Lists what the codec can carry and throws for the rest, such as uint32 or sint64, so that an
// unsupported field stops the generation.
FieldType TypeOf(const FieldDescriptor& field) {
  switch (field.type()) {
    case FieldDescriptor::TYPE_INT32:
      return {"Int32", "int32_t"};
    case FieldDescriptor::TYPE_INT64:
      return {"Int64", "int64_t"};
    case FieldDescriptor::TYPE_BOOL:
      return {"Bool", "bool"};
    case FieldDescriptor::TYPE_FLOAT:
      return {"Float", "float"};
    case FieldDescriptor::TYPE_DOUBLE:
      return {"Double", "double"};
    case FieldDescriptor::TYPE_STRING:
      return {"Text", "std::string"};
    case FieldDescriptor::TYPE_BYTES:
      // Repeated bytes, like repeated enumerations below, leave the switch and reach the throw.
      if (!field.is_repeated()) return {"Bytes", "Bytes"};
      break;
    case FieldDescriptor::TYPE_ENUM:
      if (!field.is_repeated()) return {"Enum", field.enum_type()->name()};
      break;
    case FieldDescriptor::TYPE_MESSAGE:
      return {"Record", field.message_type()->name()};
    default:
      break;
  }
  throw std::invalid_argument(field.full_name() + ": the codec has no such fields");
}

// The order of the tests matters: a repeated message becomes a vector of records, not of Nested.
std::string MemberType(const FieldDescriptor& field) {
  const std::string value = TypeOf(field).value;
  if (field.is_repeated()) return "std::vector<" + value + ">";
  if (field.message_type()) return "Nested<" + value + ">";
  // std::optional is for fields where missing and empty differ, which are bytes and required
  // strings. An optional string is a plain std::string, and empty then means missing.
  const bool maybeNothing = field.type() == FieldDescriptor::TYPE_BYTES || (!IsNumber(field) && field.is_required());
  return maybeNothing ? "std::optional<" + value + ">" : value;
}

// protoc knows the C++ keywords and lengthens them by an underscore.
std::string MemberName(const FieldDescriptor& field) {
  // FieldName also puts names into lower case, so its result is used only if it is exactly the
  // name with an underscore: class becomes class_, while userId stays userId and does not turn
  // into userid.
  const std::string longer = field.name() + "_";
  return google::protobuf::compiler::cpp::FieldName(&field) == longer ? longer : field.name();
}

// This text follows the member in its class, and WriteEncoder compares optional numbers with the
// same value, so both must take it from here to agree. Strings and vectors start empty by
// themselves, numbers need {} to start at zero, and a declared default gives something like
// {Colour::Red}.
std::string InitialValue(const FieldDescriptor& field) {
  if (field.is_repeated() || !IsNumber(field)) return "";
  // An enumeration without a declared default starts at zero as well, even if its first member has
  // another number.
  if (!field.has_default_value()) return "{}";
  if (!field.enum_type()) throw std::invalid_argument(field.full_name() + ": only enumerations have defaults");
  return "{" + field.enum_type()->name() + "::" + field.default_value_enum()->name() + "}";
}

// What precedes each value on the wire.
std::string KeyOf(const FieldDescriptor& field) {
  // The tag times eight plus the wire type: 8 for an int32 with tag 1, 18 for a string with tag 2.
  return std::to_string(google::protobuf::internal::WireFormat::MakeTag(&field));
}

// The field with tag n is at n - 1; none for a tag that the class does not declare.
std::vector<const FieldDescriptor*> ByTag(const Descriptor& message) {
  std::vector<const FieldDescriptor*> fields;
  for (int i = 0; i < message.field_count(); ++i) {
    const FieldDescriptor* field = message.field(i);
    // Fields may be declared in any order, so the list grows to the highest tag so far and never
    // shrinks. Tags 3 and 1 give three places, of which the middle one stays null.
    fields.resize(std::max<size_t>(fields.size(), field->number()));
    fields[field->number() - 1] = field;
  }
  return fields;
}

// ---- X.h ----

void WriteClass(Printer& out, const Descriptor& message) {
  out.Print("\nstruct $name$ : msg_base {\n", "name", message.name());
  for (int i = 0; i < message.field_count(); ++i) {
    const FieldDescriptor& field = *message.field(i);
    out.Print("  $type$ $name$$initial$;\n", "type", MemberType(field), "name", MemberName(field), "initial",
              InitialValue(field));
  }
  for (int i = 0; i < message.field_count(); ++i) {
    const FieldDescriptor& field = *message.field(i);
    // Lists have no accessors and are reached through the public member.
    if (field.is_repeated()) continue;
    std::string twin = field.name();
    // Changes the first letter alone: userId gives getUserId and setUserId. It starts from the
    // schema's name, so the member class_ still has getClass.
    twin[0] = static_cast<char>(std::toupper(twin[0]));
    // Numbers are returned by value, the rest by reference and moved in. The setter needs this->
    // because its parameter would hide a member that is itself called value.
    out.Print(IsNumber(field) ? "  $type$ get$twin$() const { return $name$; }\n"
                                "  void set$twin$($type$ value) { this->$name$ = value; }\n"
                              : "  const $type$& get$twin$() const { return $name$; }\n"
                                "  void set$twin$($type$ value) { this->$name$ = std::move(value); }\n",
              "type", MemberType(field), "twin", twin, "name", MemberName(field));
  }
  // A class without fields inherits _write from its base. WriteSource leaves out the definition
  // under the same condition, and the two must stay in step.
  if (message.field_count()) out.Print("  uint8_t* _write(Writer& writer, uint8_t* at) const override;\n");
  out.Print("  const MessageType& _type() const override;\n};\n");
}

void WriteHeader(Printer& out, const FileDescriptor& file) {
  out.Print(R"(#pragma once

#include <optional>
#include <string>
#include <vector>

#include "protocol/nested.h"
)");
  for (int i = 0; i < file.dependency_count(); ++i) {
    const FileDescriptor& other = *file.dependency(i);
    // GenerateAll writes no header for a file without messages, such as one that merely declares
    // options, so an include would find nothing.
    if (other.message_type_count()) {
      out.Print("#include \"protocol/msg/$file$.h\"\n", "file", StripProto(other.name()));
    }
  }
  out.Print(R"(
namespace velmora::msg {

using MsgUtils::MessageType, MsgUtils::msg_base, MsgUtils::Nested, MsgUtils::Writer;

)");
  // Enumerations precede the classes, which use them as member types and in initial values.
  for (int i = 0; i < file.enum_type_count(); ++i) {
    const EnumDescriptor& type = *file.enum_type(i);
    out.Print("enum class $name$ : int32_t {\n", "name", type.name());
    for (int k = 0; k < type.value_count(); ++k) {
      const auto& member = *type.value(k);
      out.Print("  $name$ = $value$,\n", "name", member.name(), "value", std::to_string(member.number()));
    }
    out.Print("};\n\n");
  }
  // Declares the classes before the first one is defined, since a field may refer to a class
  // further down or to its own.
  for (int i = 0; i < file.message_type_count(); ++i) {
    out.Print("struct $name$;\n", "name", file.message_type(i)->name());
  }
  for (int i = 0; i < file.message_type_count(); ++i) WriteClass(out, *file.message_type(i));
  out.Print("\n}  // namespace velmora::msg\n");
}

// ---- X.cpp ----

void WriteFields(Printer& out, const Descriptor& message) {
  // An entry's place is its tag less one, so a gap gets an empty entry; if it were left out, the
  // fields behind it would stand under wrong tags.
  out.Print("constexpr Field $name$Fields[] = {\n", "name", message.name());
  for (const FieldDescriptor* field : ByTag(message)) {
    if (!field) {
      out.Print("    {},\n");
      continue;
    }
    std::string detail;
    // The columns go by position: first the description of a record, then that of an enumeration,
    // which therefore needs a nullptr before it. Other fields leave both to their defaults.
    if (field->message_type()) detail = ", &types::" + field->message_type()->name();
    if (field->enum_type()) detail = ", nullptr, &types::" + field->enum_type()->name();
    const char* rule = field->is_repeated() ? "Repeated" : field->is_required() ? "Required" : "Optional";
    out.Print("    {Kind::$kind$, Rule::$rule$, offsetof($class$, $member$), $key$, \"$name$\"$detail$},\n", "kind",
              TypeOf(*field).kind, "rule", rule, "class", message.name(), "member", MemberName(*field), "key",
              KeyOf(*field), "name", field->name(), "detail", detail);
  }
  out.Print("};\n");
}

// Presence goes by the value alone: required numbers are always written, all others unless they are zero, empty or
// nothing. The last field comes first, see MsgUtils::Writer.
void WriteEncoder(Printer& out, const Descriptor& message) {
  // An optional string called name with tag 2 gives "if (!this->name.empty()) at = writer.Put(at,
  // 18, this->name);". A required number has the same call without the condition.
  out.Print("uint8_t* $name$::_write(Writer& writer, uint8_t* at) const {\n", "name", message.name());
  const std::vector<const FieldDescriptor*> fields = ByTag(message);
  for (auto next = fields.rbegin(); next != fields.rend(); ++next) {
    // Gaps between the tags need no code here, unlike in the field table.
    if (!*next) continue;
    const FieldDescriptor& field = **next;
    const std::string type = MemberType(field);
    const std::string member = "this->" + MemberName(field);
    std::string value = member;
    out.Print("  ");
    if (field.is_repeated() || type == "std::string") {
      out.Print("if (!$member$.empty()) ", "member", member);
    } else if (!IsNumber(field)) {
      // What remains here is std::optional or Nested, tested for a value and then dereferenced. A
      // required string that has been set is therefore written even if it is empty.
      out.Print("if ($member$) ", "member", member);
      value = "*" + member;
    } else if (!field.is_required()) {
      // Compares with the initial value, not with zero: an enumeration whose declared default is
      // not zero is left out while it holds that default, and written when it holds zero.
      out.Print("if ($member$ != $type$$initial$) ", "member", member, "type", type, "initial", InitialValue(field));
    }
    if (field.enum_type()) value += ", types::" + field.enum_type()->name();
    out.Print("at = writer.Put(at, $key$, $value$);\n", "key", KeyOf(field), "value", value);
  }
  out.Print("  return at;\n}\n");
}

/// `listed` are the classes that some list holds.
void WriteSource(Printer& out, const FileDescriptor& file, const std::set<const Descriptor*>& listed) {
  out.Print(R"(#include "protocol/msg/$file$.h"

#include <cstddef>

#include "protocol/codec.h"
#include "protocol/msg/types.h"

#pragma GCC diagnostic ignored "-Winvalid-offsetof"  // the classes have one base, at their start

namespace velmora::msg {

using namespace MsgUtils;
using MsgUtils::Kind;  // the type registry has one, too

)",
            "file", StripProto(file.name()));
  for (int i = 0; i < file.enum_type_count(); ++i) {
    const EnumDescriptor& type = *file.enum_type(i);
    // The set sorts the numbers and drops repeats, as two names may share one: 5, 1, 5 becomes 1,
    // 5.
    std::set<int> values;
    for (int k = 0; k < type.value_count(); ++k) values.insert(type.value(k)->number());
    out.Print("constexpr int32_t $name$Values[] = {", "name", type.name());
    for (int value : values) out.Print("$value$, ", "value", std::to_string(value));
    out.Print("};\nconstexpr Members types::$name$ = $name$Values;\n\n", "name", type.name());
  }
  for (int i = 0; i < file.message_type_count(); ++i) {
    const Descriptor& message = *file.message_type(i);
    const std::string& name = message.name();
    // C++ has no arrays without elements, so a class without fields gets no table, and its
    // description has {} in that place.
    if (message.field_count()) {
      WriteFields(out, message);
      WriteEncoder(out, message);
    }
    // A record gets the id 0. AddTo is instantiated just for the classes that a repeated field
    // uses; the others have nullptr there.
    out.Print(
        "constexpr MessageType types::$name${\"$name$\", $id$, $fields$, &Make<msg::$name$>, $add$};\n"
        "const MessageType& $name$::_type() const { return types::$name$; }\n\n",
        "name", name, "id", std::to_string(IdOf(message)), "fields", message.field_count() ? name + "Fields" : "{}",
        "add", listed.count(&message) ? "&AddTo<msg::" + name + ">" : "nullptr");
  }
  out.Print("}  // namespace velmora::msg\n");
}

// ---- Of all files ----

void WriteTypes(Printer& out, const Messages& messages, const std::vector<const EnumDescriptor*>& enums) {
  out.Print(R"(#pragma once

#include "protocol/message_type.h"

namespace velmora::msg::types {

using namespace MsgUtils;

)");
  // Constants at namespace scope are local to their file unless declared extern. The sources
  // include this header before they define them, which makes one definition visible to the others
  // and to the catalogue.
  for (const EnumDescriptor* type : enums) out.Print("extern const Members $name$;\n", "name", type->name());
  for (const Descriptor* message : messages) out.Print("extern const MessageType $name$;\n", "name", message->name());
  out.Print("\n}  // namespace velmora::msg::types\n");
}

void WriteIds(Printer& out, const Messages& byId) {
  out.Print(R"(#pragma once

#include <cstdint>

/// The id of every message class, by its name.
namespace velmora::msg::MsgDef {

)");
  // Records are not in this list and so get no constant.
  for (const Descriptor* message : byId) {
    out.Print("inline constexpr int32_t $name$ = $id$;\n", "name", message->name(), "id",
              std::to_string(IdOf(*message)));
  }
  out.Print("\n}  // namespace velmora::msg::MsgDef\n");
}

// Keeps the order of the two lists, so the caller must pass them sorted by id and by name. Records
// stand in the second table alone.
void WriteCatalogue(Printer& out, const Messages& byId, const Messages& byName) {
  out.Print(R"(#include "protocol/catalogue.h"

#include "protocol/msg/types.h"

namespace velmora::msg {

constexpr MessageEntry byId[] = {
)");
  for (const Descriptor* message : byId) {
    out.Print("    {$id$, &types::$name$},\n", "id", std::to_string(IdOf(*message)), "name", message->name());
  }
  out.Print("};\nconstexpr const MsgUtils::MessageType* byName[] = {\n");
  for (const Descriptor* message : byName) out.Print("    &types::$name$,\n", "name", message->name());
  out.Print(R"(};
constexpr std::span<const MessageEntry> messagesById = byId;
constexpr std::span<const MsgUtils::MessageType* const> typesByName = byName;

}  // namespace velmora::msg
)");
}

/// The developers' screen lists what the type registry knows, and fills in what can be typed.
void WriteGmRequests(Printer& out, const Messages& byId) {
  Messages requests;
  // A set, because several requests may come from one file whose header is needed once.
  std::set<std::string> files;
  for (const Descriptor* message : byId) {
    if (!message->name().starts_with("CSGm")) continue;
    requests.push_back(message);
    files.insert(StripProto(message->file()->name()));
  }
  out.Print("#include \"base/describe.h\"\n#include \"protocol/catalogue.h\"\n");
  for (const std::string& file : files) out.Print("#include \"protocol/msg/$file$.h\"\n", "file", file);
  out.Print("\nvoid velmora::msg::DescribeGmRequests() {\n");
  for (const Descriptor* message : requests) {
    // Begins one statement for the class, a chain that the semicolon after the loop ends. A
    // request without suitable fields is still described.
    out.Print("  Describe<$name$>(\"msg.$name$\")", "name", message->name());
    for (int i = 0; i < message->field_count(); ++i) {
      const FieldDescriptor& field = *message->field(i);
      // Passes over lists, nested records and bytes.
      if (field.is_repeated() || !(IsNumber(field) || field.type() == FieldDescriptor::TYPE_STRING)) continue;
      out.Print("\n      .Field(\"$field$\", &$name$::$member$)", "field", field.name(), "name", message->name(),
                "member", MemberName(field));
    }
    out.Print(";\n");
  }
  out.Print("}\n");
}

/// The parser knows the server's messages by the names of their classes, and all of them travel by their ids.
void Check(const Messages& byId, const Messages& byName) {
  for (const Descriptor* message : byName) {
    // Prefix and id go together, and a plain record has neither. One without the other ends the
    // generation with the name of the class.
    const bool travels = message->name().starts_with("CS") || message->name().starts_with("SC");
    if (travels && !IdOf(*message)) throw std::invalid_argument(message->name() + " has no msgid");
    if (!travels && IdOf(*message)) {
      throw std::invalid_argument(message->name() + " has a msgid: call it CS... or SC..., for who sends it");
    }
  }
  // Compares neighbours only, so byId must be sorted by id. With ids 3, 5, 5 it stops at the first
  // 5, and twin[1] is the other one.
  const auto twin = std::ranges::adjacent_find(byId, {}, [](const Descriptor* message) { return IdOf(*message); });
  if (twin != byId.end()) {
    throw std::invalid_argument((*twin)->name() + " and " + twin[1]->name() + " have the same msgid");
  }
}

// Collects the messages and enumerations of the given files, sorts and checks them, and only then
// opens the first output. It keeps no state between calls; what the writers need is passed to them
// as lists.
class Generator : public google::protobuf::compiler::CodeGenerator {
  // The base class demands this method, but ids, type names and catalogue span the schema and
  // cannot be made from one file.
  bool Generate(const FileDescriptor*, const std::string&, GeneratorContext*, std::string* error) const override {
    *error = "needs all files of the schema at once";
    return false;
  }

  // The try block is the whole function body, so what TypeOf, InitialValue or Check throws becomes
  // the error text for protoc.
  bool GenerateAll(const std::vector<const FileDescriptor*>& files, const std::string&, GeneratorContext* context,
                   std::string* error) const override try {
    Messages byId, byName;
    std::vector<const EnumDescriptor*> enums;
    std::set<const Descriptor*> listed;
    for (const FileDescriptor* file : files) {
      for (int i = 0; i < file->enum_type_count(); ++i) enums.push_back(file->enum_type(i));
      for (int i = 0; i < file->message_type_count(); ++i) {
        const Descriptor& message = *file->message_type(i);
        byName.push_back(&message);
        // Records go into byName alone, messages with an id into both lists.
        if (IdOf(message)) byId.push_back(&message);
        for (int k = 0; k < message.field_count(); ++k) {
          // For a list of numbers or strings message_type() is null. That entry matches nothing,
          // as WriteSource looks up the addresses of real messages.
          if (message.field(k)->is_repeated()) listed.insert(message.field(k)->message_type());
        }
      }
    }
    // Sorting makes both tables independent of the order in which the files are named, and Check
    // needs it to find duplicate ids.
    std::ranges::sort(byName, {}, &Descriptor::name);
    std::ranges::sort(byId, {}, [](const Descriptor* message) { return IdOf(*message); });
    Check(byId, byName);

    const auto write = [context](const std::string& name, auto content) {
      // Open leaves the stream to the caller, who has to delete it. The printer is declared after
      // it and so destroyed first: its destructor gives the unused rest of the buffer back to the
      // stream, which must still exist then.
      const std::unique_ptr<google::protobuf::io::ZeroCopyOutputStream> file(context->Open(name));
      Printer out(file.get(), '$');
      content(out);
    };
    for (const FileDescriptor* file : files) {
      if (!file->message_type_count()) continue;
      const std::string name = StripProto(file->name());
      write(name + ".h", [&](Printer& out) { WriteHeader(out, *file); });
      write(name + ".cpp", [&](Printer& out) { WriteSource(out, *file, listed); });
    }
    // These four are written once, from the lists gathered over the files.
    write("types.h", [&](Printer& out) { WriteTypes(out, byName, enums); });
    write("msg_def.h", [&](Printer& out) { WriteIds(out, byId); });
    write("catalogue.cpp", [&](Printer& out) { WriteCatalogue(out, byId, byName); });
    write("gm_requests.cpp", [&](Printer& out) { WriteGmRequests(out, byId); });
    return true;
  } catch (const std::exception& failure) {
    *error = failure.what();
    return false;
  }
};

}  // namespace

int main(int argc, char* argv[]) {
  const Generator generator;
  // PluginMain reads protoc's request from standard input and answers on standard output, so
  // nothing else in this program may print there.
  return google::protobuf::compiler::PluginMain(argc, argv, &generator);
}
