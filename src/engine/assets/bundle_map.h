#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "base/ordered.h"
#include "engine/root/base_component.h"

namespace velmora {

/// Thrown for a bundle map that cannot be read. Nothing of it has been taken over then.
struct BadBundleMap : std::runtime_error {
  using runtime_error::runtime_error;
};

/// One line of the bundle map, "name:finalName:size:md5:level": where a bundle's file is found and what it must be.
class BundleMapItem {
 public:
  static BundleMapItem FromString(std::string_view line);
  std::string ToString() const;

  std::string Name;
  std::string FinalName;  // the file's name, locally and on the resource server; empty in a package without the file
  int Size = 0;           // bytes
  std::string MD5;        // of the file, in hexadecimal digits
  int Level = 0;          // the download level that it belongs to
};

/// What the map's encoded last line tells of one bundle.
struct BundleInfo {
  /// Tells the resource manager's asset index and bundle list.
  void Register() const;

  std::string Name;
  int Size = 0;  // bytes
  OrderedSet<std::string> Assets;
  bool CanForceRelease = false;  // see `Bundle`
  OrderedSet<std::string> Dependencies;
  int Level = 0;  // the download level that it belongs to
};

/// The text that tells which asset bundles exist.
class BundleMap {
 public:
  /// Replaces the items by those of `text`. With `Register`, the resource manager's asset index and bundle list learn
  /// what the text tells; with an info list, that is appended there. Throws BadBundleMap and changes nothing when the
  /// text is damaged or a file name would leave its folder.
  void Read(std::string_view text, bool Register = true, std::vector<BundleInfo>* infoList = nullptr);
  /// The same, adding to what the map holds: the first line of a name counts.
  void AppendRead(std::string_view text, bool Register = true, std::vector<BundleInfo>* infoList = nullptr);

  std::string ToString() const;
  /// The whole text with its encoded line; that line alone without `totalWrite`.
  std::string ToString(const std::vector<BundleInfo>& infoList, bool totalWrite = true) const;

  const OrderedMap<std::string, BundleMapItem>& BundleMapDict() const { return items_; }

  /// The highest download level that a map has named so far; it never falls.
  int maxLevel = 0;

 private:
  OrderedMap<std::string, BundleMapItem> items_;
};

/// Holds one bundle map and answers under which name a bundle's file is stored.
class BundleRename : public ResComponent {
 public:
  void Read(std::string_view text, bool Register = true) { bundlemap.Read(text, Register); }
  void AppendRead(std::string_view text, bool Register = true) { bundlemap.AppendRead(text, Register); }
  int GetMaxBundleLevel() const { return bundlemap.maxLevel; }
  // None for a bundle that the map doesn't name.
  const BundleMapItem* GetBundleItemFromOriginalName(const std::string& originalName) const;
  /// The name of its file, which is empty in a package without the file.
  const std::string* GetBundleNameFromOriginalName(const std::string& originalName) const;

  BundleMap bundlemap;
};

}  // namespace velmora
