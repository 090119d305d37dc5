/*
 * Holds the descriptions of classes and uses them to read, write, copy and create objects whose
 * C++ type the caller does not know. Register files each Type under its name and its C++ type, and
 * the lookups in Types find it again. Reader::Object takes the class from "$type", makes the
 * object and lets Type::Fill pass every known key to its Member, which reads straight into the
 * field or goes through accessors. The json functions check each stored value and throw BadValue
 * when it does not fit.
 */
#include "base/type.h"

#include <cmath>
#include <map>
#include <nlohmann/json.hpp>

#include "base/describe.h"

namespace velmora {

namespace {

// `owned` keeps the types alive; the other three hold plain pointers to them.
struct Registry {
  std::vector<std::unique_ptr<Type>> owned;
  std::vector<const Type*> all;
  std::map<std::string, const Type*, std::less<>> byName;
  std::map<std::type_index, const Type*> byCppType;
};

// Built on the first call, so it is ready even for classes that register before main.
Registry& TheRegistry() {
  static Registry registry;
  return registry;
}

[[noreturn]] void RefuseJson(const Json& text, const std::string& wanted) {
  throw BadValue("A stored " + std::string(text.type_name()) + " stands where " + wanted + " belongs");
}

void* Shift(void* self, std::ptrdiff_t offset) {
  return static_cast<std::byte*>(self) + offset;
}
const void* Shift(const void* self, std::ptrdiff_t offset) {
  return static_cast<const std::byte*>(self) + offset;
}

}  // namespace

// A plain member is boxed where it lies, at its offset. One with accessors has no field to point
// at, so its getter fills a temporary that is boxed instead.
Value Member::Get(const void* self) const {
  const void* at = Shift(self, offset_);
  if (!accessors_) return kind->box(at);
  Value result;
  kind->onStack([&](void* value) {
    accessors_->get(*accessors_, at, value);
    result = kind->box(value);
  });
  return result;
}

void Member::Set(void* self, const Value& from) const {
  void* at = Shift(self, offset_);
  if (!accessors_) return kind->unbox(at, from);
  kind->onStack([&](void* value) {
    kind->unbox(value, from);
    accessors_->set(*accessors_, at, value);
  });
}

// With accessors the getter is not called first, so what the member held before does not reach
// `read`. A plain member is read over its present content.
void Member::Read(void* self, const Json& text, Reader& reader) const {
  void* at = Shift(self, offset_);
  if (!accessors_) return kind->read(at, text, reader);
  kind->onStack([&](void* value) {
    kind->read(value, text, reader);
    accessors_->set(*accessors_, at, value);
  });
}

// Accessors need two temporaries: one for what the source's getter yields, one for the remapped
// copy, which is all the setter sees.
void Member::Copy(void* self, const void* from, const Remap& remap) const {
  void* at = Shift(self, offset_);
  const void* source = Shift(from, offset_);
  if (!accessors_) return kind->copy(at, source, remap);
  kind->onStack([&](void* original) {
    accessors_->get(*accessors_, source, original);
    kind->onStack([&](void* value) {
      kind->copy(value, original, remap);
      accessors_->set(*accessors_, at, value);
    });
  });
}

std::string_view Type::ShortName() const {
  // Without a dot, rfind gives npos, and npos + 1 wraps to 0: the whole name is the short one.
  return std::string_view(name).substr(name.rfind('.') + 1);
}

// True for the type itself too. Comparing addresses is enough, as Register allows one Type per
// class.
bool Type::Is(const Type& other) const {
  for (const Type* type = this; type; type = type->base) {
    if (type == &other) return true;
  }
  return false;
}

const Member* Type::Find(std::string_view member) const {
  // Searches from the back, so of several members with one name the last added wins.
  for (size_t i = members.size(); i-- > 0;) {
    if (members[i].name == member) return &members[i];
  }
  return nullptr;
}

// Methods of one name are told apart by their number of arguments alone; among equals the last
// wins, as in Find.
const Method* Type::FindMethod(std::string_view method, size_t arguments) const {
  for (size_t i = methods.size(); i-- > 0;) {
    if (methods[i].name == method && methods[i].arguments == arguments) return &methods[i];
  }
  return nullptr;
}

void Type::Fill(void* self, const Json& object, Reader& reader) const {
  if (!object.is_object()) RefuseJson(object, "an object");
  for (const auto& [key, text] : object.items()) {
    const Member* member = Find(key);
    // Keys with a '$', such as "$type", are notes to the reader and are not reported as unknown.
    if (!member && !key.starts_with('$')) reader.Unknown(*this, key);
    // A stored null leaves the member as it is.
    if (!member || text.is_null()) continue;
    try {
      member->Read(self, text, reader);
    } catch (const BadValue& error) {
      // Each level of Fill that the error passes puts its own class and key in front, so the
      // message ends up as a path to the bad value.
      throw BadValue(std::string(ShortName()) + "." + key + ": " + error.what());
    }
  }
}

void Type::Copy(void* self, const void* from, const Remap& remap) const {
  for (const Member& member : members) member.Copy(self, from, remap);
}

const std::vector<const Type*>& Types::All() {
  return TheRegistry().all;
}

const Type* Types::Named(std::string_view fullName) {
  const auto& names = TheRegistry().byName;
  // The map's std::less<> lets it search by string_view without building a string.
  const auto found = names.find(fullName);
  return found == names.end() ? nullptr : found->second;
}

const Type* Types::Of(const Tracked& object) {
  return Of(std::type_index(typeid(object)));
}

const Type* Types::Of(std::type_index cppType) {
  const auto& types = TheRegistry().byCppType;
  const auto found = types.find(cppType);
  return found == types.end() ? nullptr : found->second;
}

Type& describe_detail::Register(std::string_view fullName, std::type_index cppType) {
  Registry& registry = TheRegistry();
  auto type = std::make_unique<Type>();
  type->name = fullName;
  type->cppType = cppType;
  if (!registry.byName.emplace(type->name, type.get()).second ||
      !registry.byCppType.emplace(cppType, type.get()).second) {
    throw std::logic_error("Described twice: " + type->name);
  }
  registry.all.push_back(type.get());
  // Moving the unique_ptr leaves the Type in its place, so the pointers filed above stay valid,
  // also when the vector grows.
  registry.owned.push_back(std::move(type));
  return *registry.owned.back();
}

const Type& describe_detail::Described(std::type_index cppType) {
  if (const Type* type = Types::Of(cppType)) return *type;
  throw std::logic_error(std::string("Used before it is described: ") + cppType.name());
}

const Type* Reader::TypeNamed(std::string_view name) {
  return Types::Named(name);
}

Tracked* Reader::Target(const Json&, std::type_index) {
  return nullptr;
}

std::vector<float> Reader::Numbers(const Json& text, size_t count) {
  // Text is accepted only if NumbersInText is set; otherwise json::Numbers refuses it as not being
  // a list.
  if (text.is_string() && NumbersInText) return NumbersInText(text.get_ref<const std::string&>(), count);
  return json::Numbers(text, count);
}

std::shared_ptr<Tracked> Reader::Object(const Json& text) {
  // Anything but an object gets the end iterator, so one test covers both the wrong kind and the
  // missing key.
  const auto name = text.is_object() ? text.find("$type") : text.end();
  if (name == text.end() || !name->is_string()) RefuseJson(text, "an object with its \"$type\"");
  const auto& wanted = name->get_ref<const std::string&>();
  const Type* type = TypeNamed(wanted);
  if (!type || !type->make) throw BadValue("No such class can be made: " + wanted);
  std::shared_ptr<Tracked> object = type->make();
  // Member offsets count from the address that `self` gives, so Fill must get that one and not the
  // Tracked pointer.
  type->Fill(type->self(*object), text, *this);
  return object;
}

bool json::Flag(const Json& text) {
  if (!text.is_boolean()) RefuseJson(text, "true or false");
  return text.get<bool>();
}

int64_t json::Whole(const Json& text, int64_t low, int64_t high) {
  // Must come before the conversion to int64_t, which would turn such a number negative.
  if (text.is_number_unsigned() && text.get<uint64_t>() > static_cast<uint64_t>(INT64_MAX)) {
    RefuseJson(text, "a smaller number");
  }
  int64_t number = 0;
  if (text.is_number_integer()) {
    number = text.get<int64_t>();
  } else {
    const double real = json::Number(text);
    // 3.0 passes as 3, while 3.5 is refused. The limit lies below 2^53, up to which a double holds
    // every whole number exactly.
    if (real != std::floor(real) || std::abs(real) > 9e15) RefuseJson(text, "a whole number");
    number = static_cast<int64_t>(real);
  }
  if (number < low || number > high) RefuseJson(text, "a number of a smaller kind");
  return number;
}

double json::Number(const Json& text) {
  if (!text.is_number()) RefuseJson(text, "a number");
  return text.get<double>();
}

std::string json::Text(const Json& text) {
  if (!text.is_string()) RefuseJson(text, "a text");
  return text.get<std::string>();
}

int64_t json::Named(const Json& text, std::span<const std::pair<std::string_view, int64_t>> names) {
  // A number is taken as it stands, without a check that one of the names has that value.
  if (!text.is_string()) return Whole(text, INT64_MIN, INT64_MAX);
  for (const auto& [name, value] : names) {
    if (name == text.get_ref<const std::string&>()) return value;
  }
  std::string all;
  // Builds the list for the message, such as "one of A, B".
  for (const auto& [name, value] : names) all += (all.empty() ? "one of " : ", ") + std::string(name);
  RefuseJson(text, all.empty() ? "a number" : all);
}

std::vector<float> json::Numbers(const Json& text, size_t count) {
  if (!text.is_array() || text.size() != count) RefuseJson(text, "a list of " + std::to_string(count) + " numbers");
  std::vector<float> numbers;
  for (const Json& number : text) numbers.push_back(static_cast<float>(Number(number)));
  return numbers;
}

size_t json::Count(const Json& list) {
  if (!list.is_array()) RefuseJson(list, "a list");
  return list.size();
}

const Json& json::Item(const Json& list, size_t index) {
  // An index past the end throws the JSON library's own exception, not BadValue, so callers should
  // stay below Count.
  return list.at(index);
}

}  // namespace velmora
