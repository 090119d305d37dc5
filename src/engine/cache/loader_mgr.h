#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <utility>

#include "engine/cache/resource.h"
#include "engine/root/base_component.h"

namespace velmora {

/// The queue of everything that is fetched: the highest priority first, a few at a time. Those that wait for the
/// bundles that they need take no place and no time.
class LoaderMgr : public ResComponent {
 public:
  void AddLoader(std::shared_ptr<Resource> resource);
  void SetLoaderPriority(Resource& resource, LoadPriority priority);
  /// Its last needed bundle has come, or it was destroyed: it takes its turn again.
  void Wake(const ResourceLoader& loader);
  void Update() override;

  /// Nothing is waited for or fetched.
  bool IsFree() const { return waiting_.empty() && active_.empty() && sleeping_.empty(); }
  void MaxLoader(int value) { maxLoaders_ = value; }
  /// Of those under way; `Default` when none is lower.
  LoadPriority GetDownloadLoaderLowestPrioriy() const;

 private:
  using Place = std::pair<int, uint64_t>;
  static Place PlaceOf(const ResourceLoader& loader);
  int UpdateActive();
  void StartWaiting(int places);

  std::map<Place, std::shared_ptr<Resource>> waiting_;
  // Active, in the order of their start. Those that wait for needed bundles sleep: nobody looks at them in each frame.
  std::map<uint64_t, std::shared_ptr<Resource>> active_, sleeping_;
  uint64_t lastTurn_ = 0;
  int maxLoaders_ = 5;
};

}  // namespace velmora
