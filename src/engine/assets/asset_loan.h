#pragma once

#include <string>

#include "engine/assets/i_project_resource.h"

namespace velmora {

/// One asset that somebody needs for a while. An object of the scene is an instance of their own, which goes when it is
/// given back.
class AssetLoan : public Tracked {
 public:
  AssetLoan() = default;
  AssetLoan(const AssetLoan&) = delete;
  ~AssetLoan() override { GiveBack(); }

  /// Gives back what it has. `arrived` gets none when there is no such asset.
  void Request(const std::string& name, Delegate<void(Ref<host::Object>)> arrived = {},
               LoadPriority priority = LoadPriority::Default);
  const Ref<host::Object>& Asset() const { return asset_; }
  bool IsOnItsWay() const { return isOnItsWay_; }
  /// Also takes back a request that is on its way.
  void GiveBack();
  /// The same, but the asset stays in the level that is being left, and goes with it.
  void LeaveBehind();

 private:
  void Answer(const std::string& name, Ref<host::Object> asset);
  void Missing() { Answer(name_, nullptr); }

  std::string name_;
  Ref<host::Object> asset_;
  Delegate<void(Ref<host::Object>)> onArrived_;
  bool isOnItsWay_ = false;
};

}  // namespace velmora
