#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "host/assets/container.h"

namespace velmora {

using Names = std::set<std::string, std::less<>>;

/// What files may refer to.
struct ContentNames {
  /// Adds an asset, and what a model has.
  void Add(const std::string& bundle, const host::StoredAsset& asset);

  Names assets, parts, animations;
  /// That can be entered.
  Names levels;
  std::map<std::string, std::string, std::less<>> homes;  // the bundle of each asset
};

/// What the game would stumble over in an asset, or pass over in silence: a line for each mistake with `file`, the
/// place in it, and what belongs there. Reads it as the game does, but makes nothing.
std::vector<std::string> FindMistakes(const host::StoredAsset& asset, const std::string& file,
                                      const ContentNames& known);
/// The same for a folder of configuration tables, whose rows name levels and assets.
std::vector<std::string> FindMistakesInTables(const std::string& folder, const ContentNames& known);

/// The bundles that must be open when the asset is made.
Names BundlesFor(const host::StoredAsset& asset, const ContentNames& known);

/// "; is hut.mesh meant?", when something like it is known.
std::string Meant(std::string_view wrong, const Names& known);

}  // namespace velmora
