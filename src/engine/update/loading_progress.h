#pragma once

#include <cstdint>
#include <string>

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
  struct Share {
    float best = 0;      // so far: a load that starts over doesn't fall back
    int64_t loaded = 0;  // bytes, at the last look
  };
  void LookAt(const std::string& name, Share& share);
  float ProgressOf(const std::string& name, float& best);

  OrderedMap<std::string, Share> shares_;          // what is followed
  OrderedMap<std::string, Share>::iterator next_;  // to look at
  int64_t totalSize_ = 0, loadedSize_ = 0;         // bytes
  bool isDone_ = false;
  Delegate<void(float progress)> onProgress_;
  Delegate<void()> onEnd_;
};

}  // namespace velmora
