#include "world/content_check.h"

#include <algorithm>
#include <filesystem>
#include <nlohmann/json.hpp>
#include <numeric>
#include <sstream>
#include <utility>

#include "action/acts/act_component.h"
#include "action/acts/act_text.h"
#include "base/json.h"
#include "host/assets/stored.h"
#include "host/device/files.h"
#include "host/draw/picture_codec.h"
#include "host/draw/shader.h"
#include "host/navigation/nav_mesh.h"
#include "host/script/domain.h"

namespace velmora {

namespace {

using Engine::Implement::ActReader;
using Engine::Implement::ActText;
using host::AssetKind;

const Json& ListUnder(const Json& object, const char* key) {
  static const Json none = Json::array();
  const auto found = object.find(key);
  return found != object.end() && found->is_array() ? *found : none;
}
std::string TextUnder(const Json& object, const char* key) {
  const auto found = object.find(key);
  return found != object.end() && found->is_string() ? found->get<std::string>() : std::string();
}

/// Calls `use` for every text inside, with its key.
template <class F>
void ForTexts(const Json& json, const F& use, const std::string& key = {}) {
  if (json.is_string()) use(key, json.get_ref<const std::string&>());
  if (!json.is_structured()) return;
  for (const auto& [name, value] : json.items()) ForTexts(value, use, json.is_array() ? key : name);
}

/// Whether a text looks like the name of an asset.
bool NamesAsset(std::string_view text) {
  static constexpr std::string_view endings[] = {".prefab", ".png",  ".jpg",  ".ogg",   ".anim",
                                                 ".mat",    ".mesh", ".font", ".asset", ".shader"};
  return text.find_first_of(" /:") == text.npos &&
         std::any_of(std::begin(endings), std::end(endings), [&](auto ending) { return text.ends_with(ending); });
}

std::string WithoutEnding(const std::string& file) {
  return std::filesystem::path(file).stem();
}

/// "greet" of "hero_greet": models put their own names before it.
std::string LastWord(const std::string& animation) {
  return animation.substr(animation.rfind('_') + 1);
}

/// How many letters are to be changed, added or left out.
size_t Distance(std::string_view a, std::string_view b) {
  std::vector<size_t> row(b.size() + 1);
  std::iota(row.begin(), row.end(), 0);
  for (size_t i = 0; i < a.size(); ++i) {
    size_t before = std::exchange(row[0], i + 1);
    for (size_t j = 0; j < b.size(); ++j) {
      const size_t changed = before + (a[i] != b[j]);
      before = std::exchange(row[j + 1], std::min({changed, row[j] + 1, row[j + 1] + 1}));
    }
  }
  return row.back();
}

Names TypeNames() {
  Names names;
  for (const Type* type : Types::All()) names.insert(type->name);
  return names;
}

/// The mistakes of one file.
class Notes {
 public:
  Notes(std::string file, const ContentNames& known) : file_(std::move(file)), place_(file_), known_(known) {}

  void GoTo(const std::string& node) { place_ = file_ + ", " + node; }
  void Add(const std::string& what) { all.push_back(place_ + ": " + what); }
  void AddUnknown(const Type& type, const std::string& key) {
    std::string members;
    for (const Member& member : type.members) members += (members.empty() ? "" : ", ") + member.name;
    Add(std::string(type.ShortName()) + " has no member " + key + ". It has " + members);
  }
  template <class F>
  void Try(const F& read) {
    try {
      read();
    } catch (const std::exception& error) {
      Add(error.what());
    }
  }
  void Expect(const std::string& name, const Names& known, const std::string& complaint) {
    if (!known.contains(name)) Add(complaint + " " + name + Meant(name, known));
  }
  void CheckNames(const Json& json) {
    ForTexts(json, [this](const std::string& key, const std::string& text) {
      if (key == "$asset" || NamesAsset(text)) Expect(text, known_.assets, "There is no asset");
      if (key == "BindPoint" && text != "self") Expect(text, known_.parts, "No model has a part");
      if ((key == "Animation1" || key == "Animation2" || key == "Animation3") && !text.empty()) {
        Expect(LastWord(text), known_.animations, "No model's Clips have an animation");
      }
    });
  }

  std::vector<std::string> all;

 private:
  const std::string file_;
  std::string place_;
  const ContentNames& known_;
};

/// For whatever the host reads. References lead nowhere here: it looks whether they could.
class HostCheck : public Reader {
 public:
  explicit HostCheck(Notes& notes) : notes_(notes) {}

  void Check(AssetKind kind, const Json& json) {
    if (kind == AssetKind::Template) return CheckTree(json);
    if (kind != AssetKind::Level) {
      const std::string name(kind == AssetKind::Data ? TextUnder(json, "$type") : host::ClassOf(kind));
      const Type* type = Types::Named(name);
      return type ? CheckMembers(*type, json) : notes_.Add("There is no class " + name + Meant(name, TypeNames()));
    }
    host::StoredLevel level;
    Types::Of(typeid(level))->Fill(&level, json, *this);
    for (const host::Unread& node : level.nodes) CheckTree(*node.text);
  }

  Tracked* Target(const Json& reference, std::type_index wanted) override {
    if (reference.is_string() && wanted == typeid(host::Shader)) {
      const auto name = reference.get<std::string>();
      if (!host::Shader::Exists(name)) notes_.Add("There is no shader " + name);
    } else if (reference.contains("$node") && top_) {
      const std::string path = TextUnder(reference, "$node");
      const Json* node = Follow(*top_, path);
      if (!node || !Carries(*node, wanted))
        notes_.Add("There is no node \"" + path +
                   "\" of the kind that belongs here; paths begin below the topmost one");
    } else if (!reference.is_null() && !reference.contains("$asset")) {
      throw BadValue("A reference is stored as {\"$node\": path} or {\"$asset\": name}");
    }
    return nullptr;
  }
  void Unknown(const Type& type, const std::string& key) override {
    if (key != "enabled") notes_.AddUnknown(type, key);
  }
  std::vector<float> Numbers(const Json& text, size_t count) override { return json::Numbers(text, count); }

 private:
  void CheckTree(const Json& tree) {
    top_ = &tree;
    CheckNode(tree, "");
  }

  void CheckNode(const Json& text, const std::string& above) {
    const std::string path = above + TextUnder(text, "name");
    notes_.GoTo(path);
    notes_.Try([&] { host::StoredNode::Read(text, *this); });
    for (const Json& component : ListUnder(text, "components")) {
      const std::string name = TextUnder(component, "$type");
      const Type* type = Types::Named(name);
      const bool isOne = type && type->make && dynamic_cast<host::Component*>(type->make().get());
      isOne ? CheckMembers(*type, component) : notes_.Add("There is no component " + name + Meant(name, TypeNames()));
    }
    for (const Json& child : ListUnder(text, "children")) CheckNode(child, path + "/");
  }

  /// As `Type::Fill`, but without an object, and to the end.
  void CheckMembers(const Type& type, const Json& object) {
    notes_.CheckNames(object);
    for (const auto& [key, text] : object.items()) {
      const Member* member = type.Find(key);
      if (!member && !key.starts_with('$')) Unknown(type, key);
      if (!member || text.is_null()) continue;
      try {
        member->kind->onStack([&, &stored = text](void* value) { member->kind->read(value, stored, *this); });
      } catch (const BadValue& error) {
        notes_.Add(std::string(type.ShortName()) + "." + key + ": " + error.what());
      }
    }
  }

  static const Json* Follow(const Json& node, std::string_view path) {
    if (path.empty()) return &node;
    const size_t end = std::min(path.find('/'), path.size());
    for (const Json& child : ListUnder(node, "children")) {
      if (TextUnder(child, "name") != path.substr(0, end)) continue;
      if (const Json* found = Follow(child, path.substr(std::min(end + 1, path.size())))) return found;
    }
    return nullptr;
  }
  static bool Carries(const Json& node, std::type_index wanted) {
    const Type* type = Types::Of(wanted);
    const Json& components = ListUnder(node, "components");
    return wanted == typeid(host::Node) ||
           std::any_of(components.begin(), components.end(), [&](const Json& component) {
             const Type* own = Types::Named(TextUnder(component, "$type"));
             return own && (own->cppType == wanted || (type && own->Is(*type)));
           });
  }

  Notes& notes_;
  const Json* top_ = nullptr;
};

class ActCheck : public ActReader {
 public:
  ActCheck(Notes& notes, const Json& act) : ActReader(act), notes_(notes) {
    notes_.CheckNames(act);
    ActText text;
    Types::Of(typeid(text))->Fill(&text, act, *this);
  }

  void Unknown(const Type& type, const std::string& key) override {
    // What texts may carry, and every play sets anew.
    static const std::set<std::string> replaced = {"ActName",     "LocalTime",      "ForceLowQuality",   "FadeToLenth",
                                                   "BackToStand", "ImmediatelyRun", "IsNotCheckPreLoad", "TypeFilters",
                                                   "ActSpeed",    "IsIgored"};
    if (!replaced.contains(key)) notes_.AddUnknown(type, key);
  }
  std::vector<float> Numbers(const Json& text, size_t count) override {
    std::vector<float> numbers = Reader::Numbers(text, count);
    if (numbers.empty()) throw BadValue("Acts store " + std::to_string(count) + " numbers as a text like \"1|2|3\"");
    return numbers;
  }

 private:
  Notes& notes_;
};

void CheckText(const std::string& name, std::string_view text, Notes& notes) {
  if (name == "Hotfix.bytes") {
    std::istringstream assembly{std::string(text)};
    host::Domain::ClassesIn(assembly);
  }
  if (!text.starts_with('{')) return;
  const Json json = json::Parse(text);
  if (name.starts_with("navmesh_")) host::NavMesh().Load(text);
  if (json.contains("ListComponent") || json.contains("LiftTime")) ActCheck(notes, json);
}

}  // namespace

void ContentNames::Add(const std::string& bundle, const host::StoredAsset& asset) {
  assets.insert(asset.name);
  homes.emplace(asset.name, bundle);
  if (asset.kind != AssetKind::Template && asset.kind != AssetKind::Level) return;
  const Json tree = json::ParseOrNull(AsText(asset.content));
  // A damaged level is told as such, not as one that tables miss.
  if (asset.kind == AssetKind::Level && tree.is_null()) levels.insert(WithoutEnding(asset.name));
  ForTexts(tree, [&](const std::string& key, const std::string& text) {
    if (asset.kind == AssetKind::Level) {
      if (key == "name" && text == "terrain") levels.insert(WithoutEnding(asset.name));
      return;
    }
    if (key == "name") parts.insert(text);
    if (text.ends_with(".anim")) animations.insert(LastWord(WithoutEnding(text)));
  });
}

std::string Meant(std::string_view wrong, const Names& known) {
  const auto difference = [wrong](const std::string& name) {
    return name.starts_with(wrong) && name[wrong.size()] == '.' ? 1 : Distance(wrong, name);
  };
  const auto closest = std::ranges::min_element(known, {}, difference);
  const bool isClose = closest != known.end() && difference(*closest) <= std::min<size_t>(2, wrong.size() / 2);
  return isClose ? "; is " + *closest + " meant?" : "";
}

Names BundlesFor(const host::StoredAsset& asset, const ContentNames& known) {
  Names bundles;
  if (asset.kind == AssetKind::Text) return bundles;  // who reads it asks for what it names
  ForTexts(json::ParseOrNull(AsText(asset.content)), [&](const std::string& key, const std::string& text) {
    if (key != "$asset" && key != "lightMaps") return;
    const auto home = known.homes.find(text);
    if (home != known.homes.end()) bundles.insert(home->second);
  });
  return bundles;
}

std::vector<std::string> FindMistakesInTables(const std::string& folder, const ContentNames& known) {
  std::vector<std::string> all;
  for (const std::string& path : host::ListFiles(folder, "*.json")) {
    Notes notes(path, known);
    const bool namesLevels = path.ends_with("/ConfScene.json");
    int count = 0;
    for (const Json& row : json::ParseOrNull(host::ReadTextFile(path).value())) {
      notes.GoTo("row " + std::to_string(++count));
      notes.CheckNames(row);
      const std::string level = namesLevels ? TextUnder(row, "asset") : "";
      if (!level.empty()) notes.Expect(level, known.levels, "No level with an object \"terrain\" is called");
    }
    all.insert(all.end(), notes.all.begin(), notes.all.end());
  }
  return all;
}

std::vector<std::string> FindMistakes(const host::StoredAsset& asset, const std::string& file,
                                      const ContentNames& known) {
  Notes notes(file, known);
  notes.Try([&] {
    const std::string_view text = TextOf(asset.content);
    if (asset.kind == AssetKind::Text) return CheckText(asset.name, text, notes);
    if (asset.kind == AssetKind::Picture) {
      if (!host::ReadPicture(asset.content)) throw BadValue("No PNG or JPEG picture");
      return;
    }
    if (asset.kind == AssetKind::Audio && !text.starts_with('{')) {
      throw BadValue("Sounds are described, not stored: {\"Length\": seconds}");
    }
    HostCheck(notes).Check(asset.kind, json::Parse(text));
  });
  return std::move(notes.all);
}

}  // namespace velmora
