#pragma once

#include <set>
#include <string>
#include <vector>

#include "host/assets/container.h"

namespace velmora {

/// What assets may refer to.
struct ContentNames {
  /// Adds an asset, and the parts of a model.
  void Add(const host::StoredAsset& asset);

  std::set<std::string, std::less<>> assets, parts;
};

/// What the game would stumble over in an asset, or pass over in silence: a line for each mistake with `file`, the
/// place in it, and what belongs there. Reads it as the game does, but makes nothing.
std::vector<std::string> FindMistakes(const host::StoredAsset& asset, const std::string& file,
                                      const ContentNames& known);

}  // namespace velmora
