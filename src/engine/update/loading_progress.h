#pragma once

#include <string>
#include <unordered_map>

#include "base/delegate.h"
#include "engine/cache/res_list.h"

namespace velmora {

/// How far some bundles, with all that they need, are loaded into memory. Follows one set at a time.
class LoadingProgress : public ResList {
 public:
  /// After the names: notes their sizes. `end` comes in the frame after the last report.
  void Follow(const Delegate<void(float)>& handler, const Delegate<void()>& end);
  void Update() override;
  void Clear();
  /// What a bundle shows at least until it is loaded; it never falls.
  void UpdateProgress(const std::string& name, float progress);

 private:
  float ProgressOf(const std::string& name);

  int64_t mTotalSize = 0;
  bool mDone = false;
  Delegate<void(float progress)> ProgressHandler;
  Delegate<void()> OnEnd;
  std::unordered_map<std::string, float> progressMap;  // the best so far: a load that starts over doesn't fall back
};

}  // namespace velmora
