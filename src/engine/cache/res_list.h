#pragma once

#include <string>
#include <vector>

#include "base/ordered.h"
#include "engine/root/base_component.h"

namespace velmora {

/// A batch of bundles and files, with one asset of each.
class ResList : public ResComponent {
 public:
  /// With all bundles that it needs. Without `asset`: its last one.
  void AddBundle(const std::string& name, const std::string& asset = {});
  /// The bundle that holds it.
  void AddAsset(const std::string& name);
  /// A plain file.
  void AddWWW(const std::string& name);

 protected:
  OrderedSet<std::string> mListRes;
  std::vector<std::string> mListAsset;  // at the same places
};

}  // namespace velmora
