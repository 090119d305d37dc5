#include "engine/assets/string_delegate.h"

#include "engine/assets/resource_mgr.h"
#include "engine/cache/asset_bundle_group.h"
#include "host/app/log.h"
#include "host/assets/bundle.h"

namespace velmora {

void StringDelegate::GetString(const std::string& name, const TextCallback& callback) {
  if (const auto known = texts_.find(name); known != texts_.end()) {
    callback(name, std::string(known->second));  // the callback may leave the scene
    return;
  }
  if (callback) waiting_[name].push_back(callback);
  const auto missing = Delegate<void()>::While(this, [this, name] { OnGetAsset(name, {}); });
  ResourceMgr::Instance().AssetBundleGroup().GetAsset(name, Bind<&StringDelegate::OnGetAsset>(this),
                                                      LoadPriority::Default, missing);
}

void StringDelegate::OnGetAsset(const std::string& name, Ref<host::Object> asset) {
  const Ref<host::TextAsset> file = asset.As<host::TextAsset>();
  const std::string text = file ? file->Text() : "";
  if (file) texts_[name] = text;
  if (const auto waiting = waiting_.extract(name)) {
    for (const TextCallback& handler : waiting.mapped()) host::Safely(handler, name, text);
  }
  ResourceMgr::Instance().ReleaseAsset(name, asset);
}

}  // namespace velmora
