#pragma once

#include <cstdint>
#include <string>

#include "base/delegate.h"
#include "base/ordered.h"
#include "engine/root/base_component.h"

namespace velmora {

/// How much of some files of the running download batch has arrived. Follows one set of files at a time.
class DownloadingProgress : public ResComponent {
 public:
  using Handler = Delegate<void(float progress, int64_t done, int64_t total)>;

  /// By the bundle's name, or an extra file's own.
  void AddRes(const std::string& name);
  /// After the names: notes their sizes.
  void Start() override;
  /// Each is held once.
  void AddHandler(const Handler& handler, const Delegate<void()>& end);
  void Update() override;
  void Clear();

 private:
  OrderedSet<std::string> resources_;
  int64_t totalSize_ = 0;
  bool isDone_ = false;
  float lastUpdateTime_ = 0;  // real time
  Handler onProgress_;
  Delegate<void()> onEnd_;
};

}  // namespace velmora
