#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/bundle_map.h"
#include "host/assets/container.h"
#include "world/content_check.h"

namespace velmora {

/// What the bundle map tells of a bundle besides its assets.
struct BundleTraits {
  int level = 0;          // the download level
  bool closable = false;  // its file may be closed while its assets are in use
  std::vector<std::string> dependencies;
};

/// A bundle while it is being filled.
class BundleSource {
 public:
  explicit BundleSource(BundleTraits of = {}) : traits(std::move(of)) {}

  /// Pictures are PNG or JPEG files, texts any bytes; all else is JSON. Throws std::runtime_error for a name without an
  /// ending: the client would ask for a sprite.
  BundleSource& Add(host::AssetKind kind, const std::string& name, Bytes content);
  BundleSource& Add(host::AssetKind kind, const std::string& name, std::string_view text);
  BundleSource& Text(const std::string& name, std::string_view text) { return Add(host::AssetKind::Text, name, text); }
  BundleSource& Template(const std::string& name, std::string_view json) {
    return Add(host::AssetKind::Template, name, json);
  }
  /// One file; its ending tells what it is. "icon.sprite" and "icon.sprite.png" become the sprite "icon". A folder with
  /// tables becomes a configuration database.
  BundleSource& File(const std::string& path);

  BundleTraits traits;
  OrderedSet<std::string> assets;
  host::ContainerWriter content;
};

/// Packs asset bundles and what belongs to them: the map, the version, the files that ship with the program.
class ResourceSite {
 public:
  /// `name` ends in ".bundle". Throws std::runtime_error when there is one of that name.
  BundleSource& Bundle(const std::string& name, BundleTraits traits = {});
  /// A folder of bundles: a folder for each with its assets, and an optional "bundle.json" with "level", "closable" and
  /// "dependencies". Bundles whose assets they refer to are dependencies anyway. Throws std::runtime_error with every
  /// mistake that the game would find in them, or pass over.
  void Read(const std::string& folder);

  // Both throw std::runtime_error for an asset that is in two bundles and a dependency that is missing.
  /// Writes what the resource server serves. Content without a version of its own gets its digest for one, so that
  /// clients notice every change. Throws std::runtime_error when the folder has other content under that version.
  void Publish(const std::string& folder, const std::string& version = {}) const;
  /// Writes what ships with the program: the map, and the bundles named. `compress`: as files that the first start
  /// unpacks. The map leaves those out, so that a client which could not unpack them downloads them.
  void Package(const std::string& folder, const std::vector<std::string>& bundles = {}, bool compress = false) const;

 private:
  struct Packed {
    BundleInfo info;
    BundleMapItem item;
    Bytes file;
  };
  void Check(const std::string& folder);
  Names Bundles() const;
  std::vector<Packed> Pack() const;
  static std::string MapOf(const std::vector<Packed>& bundles);

  std::map<std::string, BundleSource> bundles_;
};

}  // namespace velmora
