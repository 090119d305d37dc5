#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/bytes.h"
#include "host/assets/container.h"
#include "host/scene/levels.h"

namespace velmora::host {

class BundleOpening;

class TextAsset final : public Object {
 public:
  static Ref<TextAsset> Create(std::string name, velmora::Bytes bytes);

  const velmora::Bytes& Bytes() const { return bytes_; }
  /// Without a byte-order mark.
  std::string Text() const { return std::string(TextOf(bytes_)); }

 private:
  velmora::Bytes bytes_;
};

/// An asset on its way; copies are the same one. A routine can await it.
class AssetRequest {
 public:
  explicit operator bool() const { return state_ != nullptr; }
  /// From the next frame on.
  bool Done() const;
  /// None when the bundle has no such asset, when the asset is damaged, or when the bundle was closed meanwhile.
  Ref<Object> Result() const;
  /// For log lines.
  std::string Text() const;

 private:
  friend class Bundle;
  struct State;
  std::shared_ptr<State> state_;
};

/// An open bundle of assets. Each asset is made once, on first need, and is shared by all who ask for it.
class Bundle final : public Object {
 public:
  /// Reads and checks the file in the background. `md5` in hexadecimal; empty: any content will do.
  static BundleOpening Open(std::string path, std::string md5 = {});
  // None, with a line in the log, when the content is damaged, or the file is open already.
  static Ref<Bundle> OpenNow(const std::string& path, const std::string& md5 = {});
  static Ref<Bundle> FromBytes(const velmora::Bytes& bytes, const std::string& md5 = {});

  /// By the whole name. As a sprite, a picture gives a sprite that shows all of it.
  AssetRequest Load(std::string_view name, AssetKind kind = AssetKind::Any);
  /// The same at once.
  Ref<Object> LoadNow(std::string_view name, AssetKind kind = AssetKind::Any);
  std::vector<Ref<Object>> All(AssetKind kind);
  bool Has(std::string_view name) const;
  /// In `first`, which may be none, then in the open bundles by age.
  static Ref<Object> Find(std::string_view name, AssetKind kind, Bundle* first = nullptr);

  /// The bundle is gone afterwards. `withObjects`: so is everything that was loaded from it.
  void Close(bool withObjects);

 private:
  struct Entry;
  struct File;
  static Ref<Bundle> Add(std::shared_ptr<File> file);
  static Ref<Bundle> Refuse(const std::string& path, const std::string& why);
  static std::optional<LevelPlan> PlanLevel(const std::string& name);
  Entry* Named(std::string_view name) const;
  Ref<Object> Give(Entry& entry, AssetKind kind);
  Ref<Object> Make(const Entry& entry);
  Ref<Object> Read(const Entry& entry, const std::string& subject);

  std::shared_ptr<File> file_;
};

/// A bundle that is being opened; copies are the same one. A routine can await it.
class BundleOpening {
 public:
  explicit operator bool() const { return state_ != nullptr; }
  bool Done() const;
  /// 0 to 1. Still 0 when it is done: it failed.
  float Progress() const;
  Ref<Bundle> Result() const;
  /// The file was read, and it isn't what its digest promised.
  bool Damaged() const;

 private:
  friend class Bundle;
  struct State;
  std::shared_ptr<State> state_;
};

/// What ships with the program: "FakeShadow/FakeShadow". The same object each time; none when there is no such thing.
Ref<Object> BuiltIn(std::string_view path);

/// Frees one asset at once. Its bundle can load it again.
void Unload(Ref<Object> asset);
/// Frees the assets and templates that no reference leads to; an open bundle keeps its own.
void DropUnused();

}  // namespace velmora::host
