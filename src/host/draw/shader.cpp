#include "host/draw/shader.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <vector>

#include "base/describe.h"
#include "host/draw/built_in_shaders.h"

namespace velmora::host {

namespace {

struct PropNames {
  std::map<std::string, int, std::less<>> ids;
  std::vector<const std::string*> names;
};
PropNames& Names() {
  static PropNames names;
  return names;
}

ShaderProperties::Value ReadValue(const Json& text, Reader& reader) {
  if (text.is_number()) return static_cast<float>(json::Number(text));
  if (text.is_array()) {
    const std::vector<float> numbers = reader.Numbers(text, 4);
    return Vec4(numbers[0], numbers[1], numbers[2], numbers[3]);
  }
  if (text.is_null()) return Ref<Texture>();
  return Ref<Texture>(dynamic_cast<Texture*>(reader.Target(text, typeid(Texture))));
}

}  // namespace

Prop::Prop(std::string_view name) {
  PropNames& known = Names();
  auto found = known.ids.find(name);
  if (found == known.ids.end()) {
    found = known.ids.emplace(name, static_cast<int>(known.names.size())).first;
    known.names.push_back(&found->first);
  }
  id = found->second;
}

const std::string& Prop::Name() const {
  return *Names().names[id];
}

void ReadJson(const Json& text, Reader& reader, ShaderProperties& properties) {
  if (!text.is_object()) throw BadValue("Shader properties stand in an object");
  for (const auto& [name, value] : text.items()) properties.all[Prop(name)] = ReadValue(value, reader);
}

template <class V>
V ShaderValues::Get(Prop p) const {
  for (const ShaderProperties* properties : {&own_, &first_}) {
    const auto found = properties->all.find(p);
    if (found == properties->all.end()) continue;
    const V* value = std::get_if<V>(&found->second);
    return value ? *value : V();
  }
  return V();
}

float ShaderValues::Float(Prop p) const {
  return Get<float>(p);
}

Vec4 ShaderValues::Vector(Prop p) const {
  return Get<Vec4>(p);
}

Rgba ShaderValues::Colour(Prop p) const {
  const Vec4 v = Get<Vec4>(p);
  return {v.x, v.y, v.z, v.w};
}

Mat4 ShaderValues::Matrix(Prop p) const {
  return Get<Mat4>(p);
}

Ref<Texture> ShaderValues::Image(Prop p) const {
  return Get<Ref<Texture>>(p);
}

void ShaderValues::Keyword(std::string_view word, bool on) {
  if (on) {
    keywords_.emplace(word);
  } else if (const auto found = keywords_.find(word); found != keywords_.end()) {
    keywords_.erase(found);
  }
}

ShaderValues& ShaderGlobals() {
  static ShaderValues globals;
  return globals;
}

Ref<Shader> Shader::Find(std::string_view name) {
  static std::map<std::string_view, Ref<Shader>> made;
  for (const BuiltInShader& row : builtInShaders) {
    if (row.name != name) continue;
    Ref<Shader>& shader = made[row.name];
    if (!shader) {
      Reader reader;
      auto fresh = std::make_shared<Shader>();
      fresh->Name(std::string(row.name));
      fresh->queue_ = row.queue;
      ReadJson(Json::parse(row.properties), reader, fresh->properties_);
      shader = Held(std::move(fresh));
    }
    return shader;
  }
  return {};
}

bool Shader::Exists(std::string_view name) {
  return std::any_of(std::begin(builtInShaders), std::end(builtInShaders),
                     [name](const BuiltInShader& row) { return row.name == name; });
}

void Shader::Describe() {
  velmora::Describe<Shader>("Shader")
      .Property<std::string>("Name", &Shader::Name, &Shader::Name)
      .Field("Properties", &Shader::properties_)
      .Field("Queue", &Shader::queue_);
}

}  // namespace velmora::host
