#include "host/assets/bundle.h"

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>
#include <unordered_map>

#include "base/json.h"
#include "host/app/log.h"
#include "host/app/on_main.h"
#include "host/assets/stored.h"
#include "host/device/files.h"
#include "host/draw/drawing.h"
#include "host/draw/picture.h"
#include "host/draw/sprite.h"
#include "host/threads.h"
#include "host/tree/world.h"

namespace velmora::host {

namespace {

struct DamagedBundle : BadBundle {
  using BadBundle::BadBundle;
};

void CheckDigest(std::span<const uint8_t> file, std::string md5) {
  std::transform(md5.begin(), md5.end(), md5.begin(), [](char c) { return c >= 'A' && c <= 'F' ? c - 'A' + 'a' : c; });
  if (!md5.empty() && Md5(file) != md5) throw DamagedBundle("Its digest is not " + md5);
}

std::string WithoutEnding(const std::string& name) {
  return name.substr(0, name.rfind('.'));
}

std::map<uint64_t, Ref<Bundle>>& OpenBundles() {
  static std::map<uint64_t, Ref<Bundle>> bundles;  // by id, so by age; one that was dropped as unused reads as none
  return bundles;
}

/// None when the file is not open.
Ref<Bundle>& OpenFrom(const std::string& path) {
  static std::unordered_map<std::string, Ref<Bundle>> bundles;
  return bundles[path];
}

}  // namespace

std::string_view ClassOf(AssetKind kind) {
  switch (kind) {
    case AssetKind::Sprite:
      return "Sprite";
    case AssetKind::Audio:
      return "AudioClip";
    case AssetKind::Clip:
      return "AnimationClip";
    case AssetKind::Material:
      return "Material";
    case AssetKind::Shader:
      return "Shader";
    case AssetKind::Mesh:
      return "Mesh";
    case AssetKind::Font:
      return "Font";
    default:
      return {};
  }
}

struct Bundle::Entry {
  AssetKind kind;
  std::string name;
  std::shared_ptr<const velmora::Bytes> content;  // shared with pictures that nobody has looked at, and with workers
  Ref<Object> object = nullptr;
  Ref<Object> sprite = nullptr;  // of a picture that was asked for as one
  bool busy = false;             // being made right now
};

struct Bundle::File {
  File(std::string from, const velmora::Bytes& bytes, const std::string& md5) : path(std::move(from)) {
    CheckDigest(bytes, md5);
    // Each asset has bytes of its own: a picture that outlives its bundle keeps only these.
    for (const auto& [kind, name, content] : ReadContainer(bytes)) {
      entries.push_back({kind, name, std::make_shared<velmora::Bytes>(content.begin(), content.end())});
    }
    for (size_t i = 0; i < entries.size(); ++i) places.emplace(entries[i].name, i);
  }
  static std::shared_ptr<File> Read(const std::string& path, const std::string& md5) {
    const std::optional<velmora::Bytes> bytes = ReadFile(path);
    if (!bytes) throw BadBundle("There is no such file");
    return std::make_shared<File>(path, *bytes, md5);
  }

  std::string path;  // empty: it came as bytes
  std::vector<Entry> entries;
  std::map<std::string_view, size_t> places;
};

// --- Opening

struct BundleOpening::State {
  bool done = false, damaged = false;
  Ref<Bundle> bundle;
};

bool BundleOpening::Done() const {
  return state_ && state_->done;
}

float BundleOpening::Progress() const {
  return Result() ? 1 : 0;
}

Ref<Bundle> BundleOpening::Result() const {
  return state_ ? state_->bundle : nullptr;
}

bool BundleOpening::Damaged() const {
  return state_ && state_->damaged;
}

BundleOpening Bundle::Open(std::string path, std::string md5) {
  BundleOpening opening;
  opening.state_ = std::make_shared<BundleOpening::State>();
  Workers::Loading().Do(
      [path = std::move(path), md5 = std::move(md5), asked = std::weak_ptr(opening.state_)](const std::stop_token&) {
        std::shared_ptr<File> file;
        std::string error;
        bool damaged = false;
        try {
          file = File::Read(path, md5);
        } catch (const std::exception& failure) {
          error = failure.what();
          damaged = dynamic_cast<const DamagedBundle*>(&failure);
        }
        // No share of the file stays here: references to its assets belong to the main thread.
        OnMain([=, file = std::move(file)] {
          const std::shared_ptr<BundleOpening::State> state = asked.lock();
          if (!state) return;  // nobody waits for it any more
          state->done = true;
          state->damaged = damaged;
          state->bundle = file ? Add(file) : Refuse(path, error);
        });
      });
  return opening;
}

Ref<Bundle> Bundle::OpenNow(const std::string& path, const std::string& md5) {
  try {
    return Add(File::Read(path, md5));
  } catch (const std::exception& failure) {
    return Refuse(path, failure.what());
  }
}

Ref<Bundle> Bundle::FromBytes(const velmora::Bytes& bytes, const std::string& md5) {
  try {
    return Add(std::make_shared<File>("", bytes, md5));
  } catch (const BadBundle& failure) {
    return Refuse("from memory", failure.what());
  }
}

Ref<Bundle> Bundle::Refuse(const std::string& path, const std::string& why) {
  LogError("The bundle " + path + " cannot be opened: " + why);
  return {};
}

Ref<Bundle> Bundle::Add(std::shared_ptr<File> file) {
  const std::string path = file->path;
  if (!path.empty() && OpenFrom(path)) return Refuse(path, "It is open already");

  auto bundle = std::make_shared<Bundle>();
  bundle->Name(path.empty() ? "a bundle from memory" : path.substr(path.rfind('/') + 1));
  bundle->file_ = std::move(file);
  if (!Scenes().Others) Scenes().Others = PlanLevel;
  OpenFrom(path) = bundle.get();
  return OpenBundles()[bundle->Id()] = Held(bundle);
}

void Bundle::Close(bool withObjects) {
  if (withObjects) {
    for (const Entry& entry : file_->entries) {
      DestroyNow(entry.sprite);
      DestroyNow(entry.object);
    }
  }
  OpenBundles().erase(Id());
  DestroyNow(this);
}

// --- Assets

struct AssetRequest::State {
  Ref<Bundle> bundle;
  std::string name;
  AssetKind kind;
  bool done = false;
  Ref<Object> result = nullptr;
};

bool AssetRequest::Done() const {
  return state_ && state_->done;
}

Ref<Object> AssetRequest::Result() const {
  return state_ ? state_->result : nullptr;
}

std::string AssetRequest::Text() const {
  return state_ ? "request for " + state_->name : "";
}

AssetRequest Bundle::Load(std::string_view name, AssetKind kind) {
  AssetRequest request;
  request.state_ = std::make_shared<AssetRequest::State>(AssetRequest::State{this, std::string(name), kind});
  OnMain([asked = std::weak_ptr(request.state_)] {
    const std::shared_ptr<AssetRequest::State> state = asked.lock();
    if (!state) return;
    state->done = true;
    if (state->bundle) state->result = state->bundle->LoadNow(state->name, state->kind);
  });
  return request;
}

Ref<Object> Bundle::LoadNow(std::string_view name, AssetKind kind) {
  Entry* entry = Named(name);
  return entry ? Give(*entry, kind) : nullptr;
}

std::vector<Ref<Object>> Bundle::All(AssetKind kind) {
  std::vector<Ref<Object>> all;
  for (Entry& entry : file_->entries) {
    if (Ref<Object> object = Give(entry, kind)) all.push_back(std::move(object));
  }
  return all;
}

bool Bundle::Has(std::string_view name) const {
  return Named(name) != nullptr;
}

Ref<Object> Bundle::Find(std::string_view name, AssetKind kind, Bundle* first) {
  if (first && first->Has(name)) return first->LoadNow(name, kind);
  for (const auto& [id, bundle] : OpenBundles()) {
    if (bundle && bundle->Has(name)) return bundle->LoadNow(name, kind);
  }
  return {};
}

Bundle::Entry* Bundle::Named(std::string_view name) const {
  const auto found = file_->places.find(name);
  return found == file_->places.end() ? nullptr : &file_->entries[found->second];
}

Ref<Object> Bundle::Give(Entry& entry, AssetKind kind) {
  const bool wholePicture = kind == AssetKind::Sprite && entry.kind == AssetKind::Picture;
  if (entry.kind == AssetKind::Level) return {};
  if (kind != AssetKind::Any && kind != entry.kind && !wholePicture) return {};
  if (!entry.object && !entry.busy) {
    entry.busy = true;  // assets that need each other get none instead of an endless walk
    entry.object = Make(entry);
    entry.busy = false;
  }
  if (!wholePicture) return entry.object;
  if (!entry.sprite && entry.object) entry.sprite = Sprite::Create(entry.object.As<Picture>());
  return entry.sprite;
}

Ref<Object> Bundle::Make(const Entry& entry) {
  const std::string subject = entry.name + " of " + Name();
  try {
    Ref<Object> object = Read(entry, subject);
    if (object->Name().empty()) object->Name(WithoutEnding(entry.name));
    return object;
  } catch (const std::exception& failure) {
    LogError(subject + " cannot be loaded: " + failure.what());
    return {};
  }
}

Ref<Object> Bundle::Read(const Entry& entry, const std::string& subject) {
  const AssetKind kind = entry.kind;
  if (kind == AssetKind::Text) return TextAsset::Create("", *entry.content);
  if (kind == AssetKind::Picture) {
    const Ref<Picture> picture = Picture::Create(1, 1);
    if (picture->LoadHead(entry.content)) return picture;
    DestroyNow(picture);
    throw BadValue("No PNG or JPEG picture");
  }

  const Json text = json::Parse(AsText(*entry.content));
  StoredReader reader(subject, this);
  if (kind == AssetKind::Template) {
    const Ref<Node> root = Node::Template("");
    try {
      reader.ReadTree(*root, text);
    } catch (...) {
      DestroyNow(root);
      throw;
    }
    return root;
  }
  std::shared_ptr<Tracked> made;
  if (kind == AssetKind::Data) {
    made = reader.Object(text);
  } else {
    const Type* type = Types::Named(ClassOf(kind));
    if (!type) throw BadValue("This program has no assets of its kind");
    made = type->make();
    type->Fill(type->self(*made), text, reader);
  }
  auto asset = std::dynamic_pointer_cast<Object>(made);
  if (!asset || dynamic_cast<Component*>(made.get())) throw BadValue("Its class is none of an asset");
  return Held(asset);
}

// --- Levels

namespace {

/// A level's text as a worker reads it.
struct LevelText {
  bool read = false;
  Json json;
  std::string error;
};

void BuildLevel(const std::string& name, const LevelText& text, Bundle* bundle) {
  if (!text.error.empty()) throw BadValue("The level " + name + " is damaged: " + text.error);
  StoredReader reader(name, bundle);
  StoredLevel level;
  Types::Of(typeid(StoredLevel))->Fill(&level, text.json, reader);
  for (const Unread& node : level.nodes) {
    try {
      BuildTree(*node.text, {}, name, bundle);
    } catch (const std::exception& error) {
      Log().Write(LogKind::Exception, name + ", " + error.what());
    }
  }
  for (const std::string& map : level.lightMaps) {
    Drawing().lightMaps.push_back(Bundle::Find(map, AssetKind::Picture, bundle).As<Picture>());
  }
}

}  // namespace

/// A level's text is read in the background; its nodes are made when it goes live.
std::optional<LevelPlan> Bundle::PlanLevel(const std::string& name) {
  for (const auto& open : OpenBundles()) {
    const Ref<Bundle>& bundle = open.second;
    const Entry* entry = bundle ? bundle->Named(name + ".level") : nullptr;
    if (!entry || entry->kind != AssetKind::Level) continue;
    const auto text = std::make_shared<LevelText>();
    Workers::Loading().Do([text, stored = entry->content](const std::stop_token&) {
      try {
        text->json = json::Parse(AsText(*stored));
      } catch (const BadValue& error) {
        text->error = error.what();
      }
      OnMain([text] { text->read = true; });
    });
    return LevelPlan{[text, bundle, name] { BuildLevel(name, *text, bundle.Get()); },
                     [text] { return text->read ? 1.f : 0.f; }};
  }
  return std::nullopt;
}

// --- Single assets

Ref<TextAsset> TextAsset::Create(std::string name, velmora::Bytes bytes) {
  auto asset = std::make_shared<TextAsset>();
  asset->Name(std::move(name));
  asset->bytes_ = std::move(bytes);
  return Held(asset);
}

void Unload(Ref<Object> asset) {
  DestroyNow(std::move(asset));
}

void DropUnused() {
  for (const Ref<Node>& root : TheWorld().templates.Roots()) {
    if (root->References() == 1) DestroyNow(root);  // ours
  }
  // Whatever goes may have been the last to use something else.
  while (std::erase_if(TheWorld().assets, [](const auto& asset) { return asset.second->References() == 0; }) > 0) {
  }
}

}  // namespace velmora::host
