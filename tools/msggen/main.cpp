// The protoc plug-in that turns the message schema into the classes of velmora::msg:
//
//   protoc --plugin=protoc-gen-msg --msg_out=DIR -Ischema schema/*.proto
//
// For each schema file X.proto it writes the classes (X.h) and their constant descriptions (X.cpp, in the terms of
// protocol/message_type.h); for all files together the list of ids (msg_def.h) and of classes (catalogue.cpp).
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
using google::protobuf::io::Printer;

// The option "msgid"; 0 for a record.
int IdOf(const Descriptor& message) {
  const FieldDescriptor* option = message.file()->pool()->FindExtensionByName("msg.msgid");
  const auto& set = message.options().unknown_fields();
  for (int i = 0; i < set.field_count(); ++i) {
    if (option && set.field(i).number() == option->number()) return static_cast<int>(set.field(i).varint());
  }
  return 0;
}

struct FieldKind {
  std::string name;  // in MsgUtils::Kind
  std::string type;  // of one value in C++
};

FieldKind KindOf(const FieldDescriptor& field) {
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
    case FieldDescriptor::TYPE_ENUM:
      return {"Enum", field.enum_type()->name()};
    case FieldDescriptor::TYPE_STRING:
      return {"Text", "std::string"};
    case FieldDescriptor::TYPE_BYTES:
      return {"Bytes", "Bytes"};
    case FieldDescriptor::TYPE_MESSAGE:
      return {"Record", field.message_type()->name()};
    default:
      throw std::invalid_argument(field.full_name() + ": no field has the type " + field.type_name());
  }
}

bool IsNumber(const FieldDescriptor& field) {
  return field.cpp_type() != FieldDescriptor::CPPTYPE_STRING && field.cpp_type() != FieldDescriptor::CPPTYPE_MESSAGE;
}

std::string MemberType(const FieldDescriptor& field) {
  const std::string type = KindOf(field).type;
  if (field.is_repeated()) return "std::vector<" + type + ">";
  if (field.message_type()) return "Nested<" + type + ">";
  if (field.type() == FieldDescriptor::TYPE_BYTES || (!IsNumber(field) && field.is_required())) {
    return "std::optional<" + type + ">";
  }
  return type;
}

// protoc knows the C++ keywords and lengthens them by an underscore.
std::string MemberName(const FieldDescriptor& field) {
  const std::string longer = field.name() + "_";
  return google::protobuf::compiler::cpp::FieldName(&field) == longer ? longer : field.name();
}

std::string InitialValue(const FieldDescriptor& field) {
  if (field.is_repeated() || !IsNumber(field)) return "";
  if (!field.has_default_value()) return "{}";
  if (!field.enum_type()) throw std::invalid_argument(field.full_name() + ": only enumerations have defaults");
  return "{" + field.enum_type()->name() + "::" + field.default_value_enum()->name() + "}";
}

std::string RuleOf(const FieldDescriptor& field) {
  return field.is_repeated() ? "Repeated" : field.is_required() ? "Required" : "Optional";
}

void WriteEnum(Printer& out, const EnumDescriptor& type) {
  out.Print("\nenum class $name$ : int32_t {\n", "name", type.name());
  for (int i = 0; i < type.value_count(); ++i) {
    out.Print("  $name$ = $value$,\n", "name", type.value(i)->name(), "value", std::to_string(type.value(i)->number()));
  }
  out.Print("};\n");
}

void WriteClass(Printer& out, const Descriptor& message) {
  out.Print("\nstruct $name$ : msg_base {\n", "name", message.name());
  for (int i = 0; i < message.field_count(); ++i) {
    const FieldDescriptor& field = *message.field(i);
    out.Print("  $type$ $name$$initial$;\n", "type", MemberType(field), "name", MemberName(field), "initial",
              InitialValue(field));
  }
  for (int i = 0; i < message.field_count(); ++i) {
    const FieldDescriptor& field = *message.field(i);
    if (field.is_repeated()) continue;
    std::string twin = field.name();
    twin[0] = static_cast<char>(std::toupper(twin[0]));
    out.Print(IsNumber(field) ? "  $type$ get$twin$() const { return $name$; }\n"
                                "  void set$twin$($type$ value) { $name$ = value; }\n"
                              : "  const $type$& get$twin$() const { return $name$; }\n"
                                "  void set$twin$($type$ value) { $name$ = std::move(value); }\n",
              "type", MemberType(field), "twin", twin, "name", MemberName(field));
  }
  if (message.field_count()) out.Print("  uint8_t* _write(Writer& writer, uint8_t* at) const override;\n");
  out.Print("  const MessageType& _type() const override;\n};\n");
}

void WriteHeader(Printer& out, const FileDescriptor& file) {
  out.Print(
      "#pragma once\n\n#include <optional>\n#include <string>\n#include <vector>\n\n"
      "#include \"protocol/nested.h\"\n");
  for (int i = 0; i < file.dependency_count(); ++i) {
    const FileDescriptor& other = *file.dependency(i);
    if (other.message_type_count()) {
      out.Print("#include \"protocol/msg/$file$.h\"\n", "file",
                google::protobuf::compiler::cpp::StripProto(other.name()));
    }
  }
  out.Print(
      "\nnamespace velmora::msg {\n\nusing MsgUtils::MessageType, MsgUtils::msg_base, MsgUtils::Nested, "
      "MsgUtils::Writer;\n");
  for (int i = 0; i < file.enum_type_count(); ++i) WriteEnum(out, *file.enum_type(i));
  out.Print("\n");
  for (int i = 0; i < file.message_type_count(); ++i) {
    out.Print("struct $name$;\n", "name", file.message_type(i)->name());
  }
  for (int i = 0; i < file.message_type_count(); ++i) WriteClass(out, *file.message_type(i));
  out.Print("\n}  // namespace velmora::msg\n");
}

/// Everything that the fields of a file refer to: records and enumerations by name.
struct Uses {
  std::set<std::string> records, enums;
  void Add(const FileDescriptor& file) {
    for (int i = 0; i < file.message_type_count(); ++i) {
      for (int k = 0; k < file.message_type(i)->field_count(); ++k) {
        const FieldDescriptor& field = *file.message_type(i)->field(k);
        if (field.message_type()) records.insert(field.message_type()->name());
        if (field.enum_type()) enums.insert(field.enum_type()->name());
      }
    }
  }
};

std::string KeyOf(const FieldDescriptor& field) {
  return std::to_string(google::protobuf::internal::WireFormat::MakeTag(&field));
}

// The field with tag n is at n - 1; none for a tag that the class does not declare.
std::vector<const FieldDescriptor*> ByTag(const Descriptor& message) {
  std::vector<const FieldDescriptor*> fields;
  for (int i = 0; i < message.field_count(); ++i) {
    const FieldDescriptor* field = message.field(i);
    fields.resize(std::max<size_t>(fields.size(), field->number()));
    fields[field->number() - 1] = field;
  }
  return fields;
}

void WriteFields(Printer& out, const Descriptor& message) {
  out.Print("constexpr Field $name$Fields[] = {\n", "name", message.name());
  for (const FieldDescriptor* field : ByTag(message)) {
    if (!field) {
      out.Print("    {},\n");
      continue;
    }
    std::string detail;
    if (field->message_type()) detail = ", &types::" + field->message_type()->name();
    if (field->enum_type()) detail = ", nullptr, &types::" + field->enum_type()->name();
    out.Print("    {Kind::$kind$, Rule::$rule$, offsetof($class$, $member$), $key$, \"$name$\"$detail$},\n",  //
              "kind", KindOf(*field).name, "rule", RuleOf(*field), "class", message.name(), "member",
              MemberName(*field), "key", KeyOf(*field), "name", field->name(), "detail", detail);
  }
  out.Print("};\n");
}

// Presence goes by the value alone: required numbers are always written, all others unless they are zero, empty or
// nothing. The last field comes first, see MsgUtils::Writer.
void WriteEncoder(Printer& out, const Descriptor& message) {
  out.Print("uint8_t* $name$::_write(Writer& writer, uint8_t* at) const {\n", "name", message.name());
  const std::vector<const FieldDescriptor*> fields = ByTag(message);
  for (auto at = fields.rbegin(); at != fields.rend(); ++at) {
    if (!*at) continue;
    const FieldDescriptor& field = **at;
    const std::string member = "this->" + MemberName(field);
    const std::string type = MemberType(field);
    std::string condition, value = member;
    if (field.is_repeated() || type == "std::string") {
      condition = "if (!" + member + ".empty()) ";
    } else if (!IsNumber(field)) {
      condition = "if (" + member + ") ";
      value = "*" + member;
    } else if (!field.is_required()) {
      condition = "if (" + member + " != " + type + InitialValue(field) + ") ";
    }
    if (field.enum_type()) value += ", types::" + field.enum_type()->name();
    out.Print("  $condition$at = writer.Put(at, $key$, $value$);\n", "condition", condition, "key", KeyOf(field),
              "value", value);
  }
  out.Print("  return at;\n}\n");
}

void WriteDescriptions(Printer& out, const FileDescriptor& file, const Uses& everywhere) {
  const std::string header = google::protobuf::compiler::cpp::StripProto(file.name());
  out.Print(
      "#include \"protocol/msg/$header$.h\"\n\n#include <cstddef>\n\n#include \"protocol/codec.h\"\n\n"
      "#pragma GCC diagnostic ignored \"-Winvalid-offsetof\"  // the classes have one base, at their start\n\n"
      "namespace velmora::msg {\n\nusing namespace MsgUtils;\n\nnamespace types {\n",
      "header", header);
  Uses uses;
  uses.Add(file);
  for (int i = 0; i < file.message_type_count(); ++i) uses.records.insert(file.message_type(i)->name());
  for (int i = 0; i < file.enum_type_count(); ++i) uses.enums.insert(file.enum_type(i)->name());
  for (const std::string& name : uses.records) out.Print("extern const MessageType $name$;\n", "name", name);
  for (const std::string& name : uses.enums) out.Print("extern const Members $name$;\n", "name", name);
  out.Print("}  // namespace types\n\n");

  for (int i = 0; i < file.enum_type_count(); ++i) {
    const EnumDescriptor& type = *file.enum_type(i);
    std::set<int> values;
    for (int k = 0; k < type.value_count(); ++k) values.insert(type.value(k)->number());
    out.Print("constexpr int32_t $name$Values[] = {", "name", type.name());
    for (int value : values) out.Print("$value$, ", "value", std::to_string(value));
    out.Print("};\nconstexpr Members types::$name$ = $name$Values;\n\n", "name", type.name());
  }
  for (int i = 0; i < file.message_type_count(); ++i) {
    const Descriptor& message = *file.message_type(i);
    if (message.field_count()) {
      WriteFields(out, message);
      WriteEncoder(out, message);
    }
    out.Print(
        "constexpr MessageType types::$name${\"$name$\", $id$, $fields$, &Make<msg::$name$>, $add$};\n"
        "const MessageType& $name$::_type() const { return types::$name$; }\n\n",
        "name", message.name(), "id", std::to_string(IdOf(message)), "fields",
        message.field_count() ? message.name() + "Fields" : "{}", "add",
        everywhere.records.count(message.name()) ? "&AddTo<msg::" + message.name() + ">" : "nullptr");
  }
  out.Print("}  // namespace velmora::msg\n");
}

using Messages = std::vector<const Descriptor*>;

void WriteIds(Printer& out, const Messages& byId) {
  out.Print(
      "#pragma once\n\n#include <cstdint>\n\nnamespace velmora::msg {\n\n"
      "/// The id of every message class, by its name.\nnamespace MsgDef {\n");
  for (const Descriptor* message : byId) {
    out.Print("inline constexpr int32_t $name$ = $id$;\n", "name", message->name(), "id",
              std::to_string(IdOf(*message)));
  }
  out.Print("}  // namespace MsgDef\n\n}  // namespace velmora::msg\n");
}

void WriteCatalogue(Printer& out, const Messages& byId, const Messages& byName) {
  out.Print(
      "#include \"protocol/catalogue.h\"\n\nnamespace velmora::msg {\n\nusing MsgUtils::MessageType;\n\n"
      "namespace types {\n");
  for (const Descriptor* message : byName) out.Print("extern const MessageType $name$;\n", "name", message->name());
  out.Print("}  // namespace types\n\nconstexpr MessageEntry byId[] = {\n");
  for (const Descriptor* message : byId) {
    out.Print("    {$id$, &types::$name$},\n", "id", std::to_string(IdOf(*message)), "name", message->name());
  }
  out.Print("};\nconstexpr const MessageType* byName[] = {\n");
  for (const Descriptor* message : byName) out.Print("    &types::$name$,\n", "name", message->name());
  out.Print(
      "};\nconst std::span<const MessageEntry> messagesById = byId;\n"
      "const std::span<const MessageType* const> typesByName = byName;\n\n}  // namespace velmora::msg\n");
}

class Generator : public google::protobuf::compiler::CodeGenerator {
  bool Generate(const FileDescriptor*, const std::string&, GeneratorContext*, std::string* error) const override {
    *error = "needs all files of the schema at once";
    return false;
  }

  bool GenerateAll(const std::vector<const FileDescriptor*>& files, const std::string&, GeneratorContext* context,
                   std::string* error) const override try {
    Uses uses;
    Messages byId, byName;
    for (const FileDescriptor* file : files) {
      uses.Add(*file);
      for (int i = 0; i < file->message_type_count(); ++i) {
        byName.push_back(file->message_type(i));
        if (IdOf(*byName.back())) byId.push_back(byName.back());
      }
    }
    std::ranges::sort(byName, {}, &Descriptor::name);
    std::ranges::sort(byId, {}, [](const Descriptor* message) { return IdOf(*message); });

    const auto write = [context](const std::string& name, auto content) {
      const std::unique_ptr<google::protobuf::io::ZeroCopyOutputStream> file(context->Open(name));
      Printer out(file.get(), '$');
      content(out);
    };
    for (const FileDescriptor* file : files) {
      if (!file->message_type_count()) continue;
      const std::string name = google::protobuf::compiler::cpp::StripProto(file->name());
      write(name + ".h", [&](Printer& out) { WriteHeader(out, *file); });
      write(name + ".cpp", [&](Printer& out) { WriteDescriptions(out, *file, uses); });
    }
    write("msg_def.h", [&](Printer& out) { WriteIds(out, byId); });
    write("catalogue.cpp", [&](Printer& out) { WriteCatalogue(out, byId, byName); });
    return true;
  } catch (const std::exception& failure) {
    *error = failure.what();
    return false;
  }
};

}  // namespace

int main(int argc, char* argv[]) {
  const Generator generator;
  return google::protobuf::compiler::PluginMain(argc, argv, &generator);
}
