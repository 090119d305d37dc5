#pragma once

#include <memory>
#include <string>

#include "base/ordered.h"

namespace velmora {

/// What the bundle map says of one bundle, with the flags that keep it in the cache.
class Bundle : public std::enable_shared_from_this<Bundle> {
 public:
  Bundle(std::string name, int size) : name_(std::move(name)), size_(size) {}

  const std::string& Name() const { return name_; }
  /// In bytes: the unit of the cache budget.
  int Size() const { return size_; }
  void Size(int value) { size_ = value; }
  /// The names of its assets.
  const OrderedSet<std::string>& Files() const { return files_; }
  void AddFile(const std::string& asset) { files_.Add(asset); }
  /// The names of the bundles that it needs.
  const OrderedSet<std::string>& DependsOn() const { return dependsOn_; }
  OrderedSet<std::string>& DependsOn() { return dependsOn_; }

  std::string FirstAsset;         // as the map lists them; empty without assets
  bool BundlePersistent = false;  // never released, its file never closed
  bool AssetPersistent = false;   // never released; its file may be closed
  bool IsDependency = false;      // others need it: its file stays open
  bool CanForceRelease = false;   // its file may be closed while its assets are in use

 private:
  std::string name_;
  int size_;
  OrderedSet<std::string> files_;
  OrderedSet<std::string> dependsOn_;
};

}  // namespace velmora
