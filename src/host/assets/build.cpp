#include "host/assets/build.h"

#include <nlohmann/json.hpp>

#include "base/json.h"
#include "host/app/log.h"
#include "host/assets/bundle.h"
#include "host/assets/stored.h"
#include "host/draw/shader.h"
#include "host/draw/sprite.h"

namespace velmora::host {

namespace {

constexpr int deepestTree = 64;

/// The component of that class on the node, or the node itself.
Tracked* Pick(const Ref<Node>& node, std::type_index wanted) {
  if (!node || wanted == typeid(Node)) return node.Get();
  const Type* type = Types::Of(wanted);
  for (const Ref<Component>& held : node->GetAll<Component>()) {
    Component& component = *held;
    const Type* own = Types::Of(component);
    if (std::type_index(typeid(component)) == wanted || (type && own && own->Is(*type))) return &component;
  }
  return nullptr;
}

std::string TextUnder(const Json& object, const char* key) {
  const auto found = object.find(key);
  return found == object.end() ? std::string() : json::Text(*found);
}

}  // namespace

void StoredReader::ReadTree(Node& root, const Json& text) {
  root_ = &root;
  ReadNode(root, text, 0);
  for (const auto& [component, stored] : unread_) {
    const Type& type = *Types::Of(*component);
    try {
      type.Fill(type.self(*component), *stored, *this);
    } catch (const BadValue& error) {
      Log().Write(LogKind::Error, subject_ + ", " + component->Name() + ": " + error.what());
    }
  }
  unread_.clear();
  const auto active = text.find("active");
  root.Active(active == text.end() || json::Flag(*active));
}

void StoredReader::ReadNode(Node& node, const Json& text, int depth) {
  if (depth > deepestTree) throw BadValue("A node tree of more than 64 levels");
  if (!text.is_object()) throw BadValue("A node is stored as an object");
  const auto vector = [this](const Json& numbers) {
    const std::vector<float> v = Numbers(numbers, 3);
    return Vec3(v[0], v[1], v[2]);
  };
  for (const auto& [key, value] : text.items()) {
    if (key == "name") node.Name(json::Text(value));
    if (key == "layer") node.Layer(static_cast<int>(json::Whole(value, 0, 31)));
    if (key == "tag") node.Tag(json::Text(value));
    if (key == "static") node.Fixed(json::Flag(value));
    if (key == "position") node.LocalPosition(vector(value));
    if (key == "rotation") node.LocalAngles(vector(value));
    if (key == "scale") node.Scale(vector(value));
    if (key == "active" && depth > 0) node.Active(json::Flag(value));
    if (key == "components") AddComponents(node, value);
    if (key == "children") {
      for (size_t i = 0; i < json::Count(value); ++i)
        ReadNode(*Node::Create("", &node), json::Item(value, i), depth + 1);
    }
  }
}

void StoredReader::AddComponents(Node& node, const Json& list) {
  for (size_t i = 0; i < json::Count(list); ++i) {
    const Json& text = json::Item(list, i);
    if (!text.is_object()) throw BadValue("A component is stored as an object");
    const std::string name = TextUnder(text, "$type");
    const Type* type = Types::Named(name);
    const Ref<Component> component = type ? node.Add(*type) : nullptr;
    if (!component) {
      Missed("component " + name);
      continue;
    }
    if (const auto enabled = text.find("enabled"); enabled != text.end()) component->Enabled(json::Flag(*enabled));
    unread_.push_back({component, &text});
  }
}

Tracked* StoredReader::Target(const Json& reference, std::type_index wanted) {
  if (reference.is_null()) return nullptr;  // a gap in a list
  if (reference.is_string() && wanted == typeid(Shader)) {
    const auto name = json::Text(reference);
    const Ref<Shader> shader = Shader::Find(name);
    return shader ? shader.Get() : Missed("shader " + name);
  }
  if (!reference.is_object()) throw BadValue("A reference is stored as {\"$node\": path} or {\"$asset\": name}");

  if (reference.contains("$node") && root_) {
    const std::string path = TextUnder(reference, "$node");
    Tracked* target = Pick(path.empty() ? Ref<Node>(root_) : root_->Find(path), wanted);
    return target ? target : Missed("node \"" + path + "\"");
  }
  const std::string name = TextUnder(reference, "$asset");
  const AssetKind kind = wanted == typeid(Sprite) ? AssetKind::Sprite : AssetKind::Any;
  const Ref<host::Object> asset = Bundle::Find(name, kind, home_);
  if (const Ref<Node> node = asset.As<Node>()) return Pick(node, wanted);
  return asset ? asset.Get() : Missed("asset " + name);
}

Tracked* StoredReader::Missed(const std::string& what) const {
  Log().Write(LogKind::Warning, subject_ + " misses " + what);
  return nullptr;
}

Ref<Node> BuildTree(const Json& text, Ref<Node> parent, std::string subject, Bundle* home) {
  Ref<Node> root = Node::Create("", std::move(parent));
  root->Active(false);
  try {
    StoredReader(std::move(subject), home).ReadTree(*root, text);
  } catch (...) {
    DestroyNow(root);
    throw;
  }
  return root;
}

Ref<Node> Build(std::string_view json, Ref<Node> parent) {
  return BuildTree(json::Parse(json), std::move(parent), "A node tree", nullptr);
}

}  // namespace velmora::host
