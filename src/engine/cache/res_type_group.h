#pragma once

#include <map>
#include <memory>
#include <string>

#include "base/ordered.h"
#include "engine/cache/asset.h"
#include "engine/cache/resource.h"
#include "engine/root/base_component.h"

namespace velmora {

/// What the groups for the different kinds of files have in common: the fetches under way, and loaded assets by name.
class ResTypeGroup : public ResComponent {
 public:
  /// A fetch for the caller to start with `LoadRes`.
  virtual std::shared_ptr<Resource> CreateResource(const std::string& name, LoadPriority priority);
  /// The one under way, else one that is just handing out its result; or none.
  std::shared_ptr<Resource> GetDownloadResource(const std::string& name) const;
  /// The game scene is being left: ends all fetches but those from the server.
  void RemoveAllResource();
  /// Forgets the assets, and the fetches that are done.
  virtual void Clear();

  virtual Asset& SetAsset(const std::string& name, Ref<host::Object> object, const std::string& bundleName = {});
  /// Takes a reference; none when the name is unknown.
  virtual Ref<host::Object> GetAsset(const std::string& name);
  virtual bool HasLoaded(const std::string& name) const { return assets_.Has(name); }
  virtual bool IsResCached(const std::string& name) const { return assets_.Has(name); }
  /// False when the group doesn't know the name.
  virtual bool ReleaseAssetReference(const std::string& name, const Ref<host::Object>& object);
  virtual void SetAssetReleasePriority(const std::string&, int, const Ref<host::Object>&) {}

  virtual bool RemoveAsset(const std::string& name, bool force = true);
  virtual void RemoveAllAsset(bool onLevel);
  virtual void RemoveAssetOnLevel() { RemoveAllAsset(true); }
  virtual void ForceReleaseAll();
  /// The game scene is being left.
  virtual void ReleaseAssetbundle() {}

 protected:
  std::multimap<std::string, std::shared_ptr<Resource>> mDownResource;  // the fetches by name

 private:
  /// The last to hear of a result: the fetch is over.
  void OnLoadWWW(const std::string& name, host::WebRequest request);

  OrderedMap<std::string, std::shared_ptr<Asset>> assets_;
};

}  // namespace velmora
