#pragma once

#include <memory>
#include <string>

#include "base/ordered.h"

namespace velmora {

/// What the bundle map says of one bundle, with the flags that keep it in the cache.
class Bundle : public std::enable_shared_from_this<Bundle> {
 public:
  Bundle(std::string name, int size) : mName(std::move(name)), mSize(size) {}

  const std::string& Name() const { return mName; }
  /// In bytes: the unit of the cache budget.
  int Size() const { return mSize; }
  void Size(int value) { mSize = value; }
  const OrderedSet<std::string>& Files() const { return mSetFile; }
  void AddFile(const std::string& asset) { mSetFile.Add(asset); }
  const OrderedSet<std::string>& DependsOn() const { return dependOn; }
  OrderedSet<std::string>& DependsOn() { return dependOn; }

  std::string FirstAsset;
  bool BundlePersistent = false;  // never released, its file never closed
  bool AssetPersistent = false;   // never released; its file may be closed
  bool IsDependency = false;      // others need it: its file stays open
  bool CanForceRelease = false;   // its file may be closed while its assets are in use

 private:
  std::string mName;
  int mSize;
  OrderedSet<std::string> mSetFile;
  OrderedSet<std::string> dependOn;
};

}  // namespace velmora
