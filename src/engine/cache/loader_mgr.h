#pragma once

#include <memory>
#include <vector>

#include "engine/cache/resource.h"
#include "engine/root/base_component.h"

namespace velmora {

/// The queue of everything that is fetched: the highest priority first, a few at a time. Those that wait for the
/// bundles that they need take no place.
class LoaderMgr : public ResComponent {
 public:
  void AddLoader(std::shared_ptr<Resource> resource);
  void SetLoaderPriority(Resource& resource, LoadPriority priority);
  void Update() override;

  /// Nothing is waited for or fetched.
  bool IsFree() const { return mListLoader.empty() && mDownLoader.empty(); }
  void MaxLoader(int value) { mMaxLoader = value; }
  /// Of those under way; `Default` when none is lower.
  LoadPriority GetDownloadLoaderLowestPrioriy() const;

 private:
  int UpdateActive();
  void StartWaiting(int places);

  std::vector<std::shared_ptr<Resource>> mListLoader;  // waiting
  std::vector<std::shared_ptr<Resource>> mDownLoader;  // active
  int mMaxLoader = 5;
  bool mSortDirty = false;
};

}  // namespace velmora
