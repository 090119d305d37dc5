#include "engine/assets/asset_loan.h"

#include <utility>

#include "engine/cache/asset.h"
#include "engine/root/root_core.h"
#include "host/tree/node.h"

namespace velmora {

void AssetLoan::Request(const std::string& name, Delegate<void(Ref<host::Object>)> arrived, LoadPriority priority) {
  GiveBack();
  name_ = name;
  onArrived_ = std::move(arrived);
  isOnItsWay_ = true;
  if (name.empty()) return Missing();
  if (IProjectResource* resources = RootCore::ResMgr()) {
    resources->GetAsset(name, Bind<&AssetLoan::Answer>(this), priority, Bind<&AssetLoan::Missing>(this));
  }
}

void AssetLoan::Answer(const std::string&, Ref<host::Object> asset) {
  asset_ = std::move(asset);
  isOnItsWay_ = false;
  std::exchange(onArrived_, {})(asset_);
}

void AssetLoan::GiveBack() {
  const Ref<host::Object> asset = std::exchange(asset_, {});
  IProjectResource* resources = RootCore::ResMgr();
  if (resources && isOnItsWay_) resources->ReleaseAssetCallback(name_, Bind<&AssetLoan::Answer>(this));
  if (resources && asset) resources->ReleaseAsset(name_, asset);
  onArrived_ = nullptr;
  isOnItsWay_ = false;
  if (asset.As<host::Node>()) host::Destroy(asset);
}

void AssetLoan::LeaveBehind() {
  IProjectResource* resources = RootCore::ResMgr();
  velmora::Asset* const record = resources && asset_ ? resources->GetAssetDirect(name_) : nullptr;
  if (record && !record->HasNoReference()) record->Reference(record->Reference() - 1);
  asset_ = nullptr;
  GiveBack();
}

}  // namespace velmora
