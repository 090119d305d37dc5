#include "host/assets/build.h"

#include <nlohmann/json.hpp>

#include "base/describe.h"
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

void ReadJson(const Json& text, Reader&, Unread& part) {
  part.text = &text;
}

StoredNode StoredNode::Read(const Json& text, Reader& reader) {
  StoredNode node;
  Types::Of(typeid(StoredNode))->Fill(&node, text, reader);
  if (node.layer < 0 || node.layer > 31) throw BadValue("Node.layer: there are the layers 0 to 31");
  return node;
}

void StoredNode::Describe() {
  velmora::Describe<StoredNode>("Node")
      .Field("name", &StoredNode::name)
      .Field("layer", &StoredNode::layer)
      .Field("tag", &StoredNode::tag)
      .Field("static", &StoredNode::fixed)
      .Field("position", &StoredNode::position)
      .Field("rotation", &StoredNode::rotation)
      .Field("scale", &StoredNode::scale)
      .Field("active", &StoredNode::active)
      .Field("components", &StoredNode::components)
      .Field("children", &StoredNode::children);
}

void StoredLevel::Describe() {
  velmora::Describe<StoredLevel>("Level")
      .Field("nodes", &StoredLevel::nodes)
      .Field("lightMaps", &StoredLevel::lightMaps);
}

void StoredReader::ReadTree(Node& root, const Json& text) {
  root_ = &root;
  bool active = true;
  try {
    active = ReadNode(root, text, 0);
  } catch (const BadValue& error) {
    throw BadValue((Path().empty() ? "" : Path() + ": ") + error.what());
  }
  for (const auto& [component, stored] : unread_) {
    const Type& type = *Types::Of(*component);
    at_ = &component->Self();
    try {
      type.Fill(type.self(*component), *stored, *this);
    } catch (const BadValue& error) {
      LogError(Place() + ": " + error.what());
    }
  }
  unread_.clear();
  root.Active(active);
}

bool StoredReader::ReadNode(Node& node, const Json& text, int depth) {
  at_ = &node;
  node.Name(TextUnder(text, "name"));  // first: mistakes are told with it
  if (depth > deepestTree) throw BadValue("A node tree of more than 64 levels");
  const StoredNode own = StoredNode::Read(text, *this);
  node.Layer(own.layer);
  node.Tag(own.tag);
  node.Fixed(own.fixed);
  node.LocalPosition(own.position);
  node.LocalAngles(own.rotation);
  node.Scale(own.scale);
  for (const Unread& component : own.components) AddComponent(node, *component.text);
  for (const Unread& stored : own.children) {
    const Ref<Node> child = Node::Create("", &node);
    child->Active(ReadNode(*child, *stored.text, depth + 1));
  }
  return own.active;
}

void StoredReader::AddComponent(Node& node, const Json& text) {
  if (!text.is_object()) throw BadValue("A component is stored as an object");
  const std::string name = TextUnder(text, "$type");
  const Type* type = Types::Named(name);
  const Ref<Component> component = type ? node.Add(*type) : nullptr;
  if (!component) return void(Missed("component " + name));
  if (const auto enabled = text.find("enabled"); enabled != text.end()) component->Enabled(json::Flag(*enabled));
  unread_.emplace_back(component, &text);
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

void StoredReader::Unknown(const Type& type, const std::string& key) {
  if (key == "enabled") return;  // every component has it
  LogWarning(Place() + ": " + std::string(type.ShortName()) + " has no member " + key);
}

std::vector<float> StoredReader::Numbers(const Json& text, size_t count) {
  return json::Numbers(text, count);
}

Tracked* StoredReader::Missed(const std::string& what) const {
  LogWarning(Place() + " misses " + what);
  return nullptr;
}

std::string StoredReader::Path() const {
  std::string path = at_ ? at_->Name() : "";
  for (const Node* node = at_; node != root_;) {
    node = node->Parent().Get();
    path = node->Name() + "/" + path;
  }
  return path;
}

std::string StoredReader::Place() const {
  return Path().empty() ? subject_ : subject_ + ", " + Path();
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
