/*
 * Turns folders of assets into bundles that a client can download or be shipped with. Read makes
 * one bundle of each folder, adds its files as assets and ends with Check, which looks for
 * mistakes and completes the dependencies. Publish and Package both start from Pack, which builds
 * the files with their sizes, digests and final names, and both write a map made by MapOf. The
 * bundles_ are the state that all of these share, and errors are thrown as exceptions.
 */
#include "world/resource_site.h"

#include <algorithm>
#include <filesystem>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "app/types.h"
#include "engine/root/json_util.h"
#include "engine/root/sys_conf.h"
#include "engine/update/compress_util.h"
#include "host/device/files.h"
#include "scripts/types.h"
#include "world/config_pack.h"
#include "world/content_check.h"

namespace velmora {

namespace {

namespace fs = std::filesystem;
using host::AssetKind;

constexpr std::string_view bundleEnding = ".bundle";

// The ending is compared as it is written, so ".PNG" is not a picture; an unlisted ending, or
// none, makes a text.
AssetKind KindOf(const std::string& ending) {
  static const std::map<std::string, AssetKind, std::less<>> kinds = {
      {".prefab", AssetKind::Template}, {".png", AssetKind::Picture},   {".jpg", AssetKind::Picture},
      {".sprite", AssetKind::Sprite},   {".ogg", AssetKind::Audio},     {".anim", AssetKind::Clip},
      {".mat", AssetKind::Material},    {".shader", AssetKind::Shader}, {".mesh", AssetKind::Mesh},
      {".font", AssetKind::Font},       {".asset", AssetKind::Data},    {".level", AssetKind::Level}};
  const auto found = kinds.find(ending);
  return found == kinds.end() ? AssetKind::Text : found->second;
}

/// Without what file managers and editors leave there.
std::vector<fs::path> Sorted(const std::string& folder) {
  std::vector<fs::path> paths(fs::directory_iterator(folder), {});
  std::erase_if(paths, [](const fs::path& path) {
    const std::string name = path.filename();
    return name.starts_with('.') || name.ends_with('~');
  });
  // A directory is listed in no fixed order; sorting makes each run add the assets in the same
  // one.
  std::sort(paths.begin(), paths.end());
  return paths;
}

BundleTraits ReadTraits(const fs::path& path) {
  // The file may be missing: the bundle then gets the default traits.
  const std::optional<std::string> text = host::ReadTextFile(path.string());
  if (!text) return {};
  try {
    const auto json = nlohmann::json::parse(*text);
    for (const auto& [key, value] : json.items()) {
      // Without this a misspelt key would be passed over, and its default would apply unnoticed.
      if (key != "level" && key != "closable" && key != "dependencies") throw std::runtime_error("unknown key " + key);
    }
    return {json.value("level", 0), json.value("closable", false),
            json.value("dependencies", std::vector<std::string>())};
  } catch (const std::exception& error) {
    throw std::runtime_error(path.string() + ": " + error.what());
  }
}

}  // namespace

// Sprites and pictures may go by a bare name, the other kinds need a dot in theirs. Names are
// unique within the bundle whatever their kind; Pack compares them across bundles.
BundleSource& BundleSource::Add(AssetKind kind, const std::string& name, Bytes bytes) {
  const bool sprite = kind == AssetKind::Sprite || kind == AssetKind::Picture;
  if (!sprite && name.find('.') == name.npos) throw std::runtime_error("An asset without an ending: " + name);
  if (!assets.Add(name)) throw std::runtime_error("Two assets of one name: " + name);
  content.Add(kind, name, std::move(bytes));
  return *this;
}

BundleSource& BundleSource::Add(AssetKind kind, const std::string& name, std::string_view text) {
  const auto bytes = AsBytes(text);
  return Add(kind, name, Bytes(bytes.begin(), bytes.end()));
}

BundleSource& BundleSource::File(const std::string& path) {
  const fs::path file = path;
  if (fs::is_directory(file)) {
    if (host::ListFiles(path, "*.json").empty()) {
      throw std::runtime_error(path + ": a bundle has no folders, except for tables");
    }
    // The whole folder becomes one text under its own name, which must therefore contain a dot, or
    // Add refuses it.
    return Add(AssetKind::Text, file.filename(), PackConfig(path));
  }
  // The sprite ending may stand last or before another one, and is cut off with all that follows:
  // "hut.sprite" and "hut.sprite.png" both become "hut", so one bundle cannot hold both. A plain
  // "hut.png" keeps its full name.
  const bool sprite = file.extension() == ".sprite" || file.stem().extension() == ".sprite";
  const std::string name = file.filename();
  return Add(KindOf(file.extension()), sprite ? name.substr(0, name.find(".sprite")) : name,
             host::ReadFile(path).value());
}

BundleSource& ResourceSite::Bundle(const std::string& name, BundleTraits traits) {
  if (!name.ends_with(bundleEnding)) throw std::runtime_error("A bundle's name ends in .bundle: " + name);
  const auto [place, fresh] = bundles_.try_emplace(name, std::move(traits));
  if (!fresh) throw std::runtime_error("Two bundles of one name: " + name);
  return place->second;
}

void ResourceSite::Read(const std::string& folder) {
  for (const fs::path& source : Sorted(folder)) {
    // Files that lie beside the bundle folders are passed over.
    if (!fs::is_directory(source)) continue;
    const fs::path traits = source / "bundle.json";
    BundleSource& bundle = Bundle(source.filename().string().append(bundleEnding), ReadTraits(traits));
    for (const fs::path& asset : Sorted(source)) {
      // Already read as the traits, so it does not become an asset.
      if (asset != traits) bundle.File(asset);
    }
  }
  // Only now, as an asset may refer to one in a bundle that was read later.
  Check(folder);
}

void ResourceSite::Check(const std::string& folder) {
  DescribeAll();
  DescribeScripts();
  JsonUtil::InitJson();  // acts store places as texts
  std::map<std::string, Bytes> files;
  ContentNames names;
  // A pass of its own: the names of all bundles must be known before the first reference is
  // judged. The packed files are kept for the second pass.
  for (const auto& [bundle, source] : bundles_) {
    const Bytes& file = files[bundle] = source.content.Take();
    for (const host::StoredAsset& asset : host::ReadContainer(file)) names.Add(bundle, asset);
  }
  std::string all;
  for (auto& [bundle, source] : bundles_) {
    // Starts with what bundle.json declares and adds what the assets turn out to need. The set
    // drops duplicates, and the bundle itself is taken out before the list is written back.
    Names needed(source.traits.dependencies.begin(), source.traits.dependencies.end());
    for (const host::StoredAsset& asset : host::ReadContainer(files[bundle])) {
      // Leads back from the bundle to its source: "hut.bundle" was read from the folder "hut". A
      // packed table folder kept its name, so its path is a directory.
      const std::string path = folder + "/" + fs::path(bundle).stem().string() + "/" + asset.name;
      const auto mistakes =
          fs::is_directory(path) ? FindMistakesInTables(path, names) : FindMistakes(asset, path, names);
      for (const std::string& mistake : mistakes) all += (all.empty() ? "" : "\n") + mistake;
      needed.merge(BundlesFor(asset, names));
    }
    needed.erase(bundle);
    source.traits.dependencies.assign(needed.begin(), needed.end());
  }
  // Thrown after all bundles are through, so that one run reports all mistakes, a line for each.
  if (!all.empty()) throw std::runtime_error(all);
}

Names ResourceSite::Bundles() const {
  Names names;
  for (const auto& [name, source] : bundles_) names.insert(name);
  return names;
}

std::vector<ResourceSite::Packed> ResourceSite::Pack() const {
  std::vector<Packed> packed;
  // Remembers where each asset was seen first, so that the message can name both places.
  std::map<std::string, std::string> homes;
  for (const auto& [name, source] : bundles_) {
    for (const std::string& asset : source.assets) {
      const auto [home, fresh] = homes.emplace(asset, name);
      if (!fresh) {
        throw std::runtime_error(asset + " is in " + home->second + " and in " + name +
                                 ". Names are unique over all folders: delete one, or give it another name.");
      }
    }
    Bytes file = source.content.Take();
    const int size = static_cast<int>(file.size());
    const std::string digest = Md5(file);
    // Changed content gets a new name: no cache on the way serves an old file.
    const std::string finalName =
        fs::path(name).stem().string() + "_" + digest.substr(0, 8) + std::string(bundleEnding);
    BundleInfo info{name, size, source.assets, source.traits.closable, {}, source.traits.level};
    for (const std::string& dependency : source.traits.dependencies) {
      // The map must not name a bundle that this site does not have.
      if (!bundles_.contains(dependency)) {
        throw std::runtime_error(name + " needs " + dependency + ", which is missing" + Meant(dependency, Bundles()));
      }
      info.Dependencies.Add(dependency);
    }
    packed.push_back({std::move(info), {name, finalName, size, digest, source.traits.level}, std::move(file)});
  }
  return packed;
}

std::string ResourceSite::MapOf(const std::vector<Packed>& bundles) {
  std::string lines;
  std::vector<BundleInfo> infos;
  for (const Packed& bundle : bundles) {
    lines += bundle.item.ToString() + "\n";
    infos.push_back(bundle.info);
  }
  BundleMap map;
  // The map first takes in the items, one on each line, and then writes itself out with the infos
  // of the same bundles.
  map.Read(lines, false);
  return map.ToString(infos);
}

void ResourceSite::Publish(const std::string& folder, const std::string& version) const {
  const std::vector<Packed> packed = Pack();
  const std::string map = MapOf(packed);
  const std::string mapFile = folder + "/" + SysConf::BUNDLEMAP_FILE_SERVER;
  const std::string versionFile = folder + "/" + SysConf::VERSION_FILE;
  // The map holds the items with their digests, so an equal map means equal content, and
  // publishing the same version again is allowed. Without a given version there is nothing to
  // compare.
  if (!version.empty() && host::ReadTextFile(versionFile) == version && host::ReadTextFile(mapFile) != map) {
    throw std::runtime_error(
        folder + " has a version " + version +
        " with other content. Clients that have it would never fetch this: give it a new version.");
  }
  // Files of earlier versions are not deleted, so a client that still holds an old map finds its
  // bundles.
  for (const Packed& bundle : packed) host::WriteFile(folder + "/" + bundle.item.FinalName, bundle.file);
  host::WriteFile(mapFile, AsBytes(map));
  // Last: it tells that the rest is there.
  host::WriteFile(versionFile, AsBytes(version.empty() ? Md5(AsBytes(map)) : version));
}

void ResourceSite::Package(const std::string& folder, const std::vector<std::string>& bundles, bool compress) const {
  // Packs the whole site, also when few bundles are wanted, so mistakes in the others still stop
  // it before a file is written.
  std::vector<Packed> packed = Pack();
  for (const std::string& name : bundles) {
    if (!bundles_.contains(name)) {
      throw std::runtime_error("There is no bundle to package: " + name + Meant(name, Bundles()));
    }
  }
  // Keeps the order of Pack; the order of the wanted names, or a name given twice, makes no
  // difference.
  std::erase_if(packed, [&](const Packed& bundle) {
    return std::find(bundles.begin(), bundles.end(), bundle.item.Name) == bundles.end();
  });
  for (const Packed& bundle : packed) {
    const std::string path = folder + (compress ? "/compress/" : "/") + bundle.item.FinalName;
    host::WriteFile(path, bundle.file);
    if (!compress) continue;
    // Leaves "hut_0123abcd.zip" in the compress folder; the plain file was needed only as input
    // and is deleted next.
    CompressUtil::CompressFileLZMA(path, fs::path(path).replace_extension(".zip"));
    host::DeleteFile(path);
  }
  // No bundle lies there in plain form then, so the map is written without any.
  if (compress) packed.clear();
  host::WriteFile(folder + "/" + SysConf::BUNDLEMAP_FILE, AsBytes(MapOf(packed)));
}

}  // namespace velmora
