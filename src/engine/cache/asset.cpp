#include "engine/cache/asset.h"

#include "engine/assets/resource_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "host/assets/bundle.h"
#include "host/draw/sprite.h"
#include "host/tree/node.h"
#include "host/ui/font.h"

namespace velmora {

namespace {

bool IsTemplate(const Ref<host::Object>& object) {
  const Ref<host::Node> node = object.As<host::Node>();
  return node && !(EngineDelegateCore::PrefabUnInstantiateRule && EngineDelegateCore::PrefabUnInstantiateRule(node));
}

}  // namespace

Asset::Asset(Ref<host::Object> object, std::string name, std::string bundleName)
    : name_(std::move(name)), bundleName_(std::move(bundleName)), object_(std::move(object)) {}

Ref<host::Object> Asset::GetAsset(bool& fromPool) {
  fromPool = false;
  if (!AssetValid()) return {};
  ++referenceCount_;
  while (objectPool_.Count() > 0) {
    Ref<host::Object> spare = objectPool_.Alloc();
    if (!spare) continue;  // it went with its level
    fromPool = true;
    if (const Ref<host::Node> node = spare.As<host::Node>()) {
      node->Renew(*object_.As<host::Node>());
      node->Active(true);
    }
    return spare;
  }
  return InstanceAsset(object_);
}

bool Asset::GetAsset(const AssetCallback& callback) {
  bool fromPool = false;
  const Ref<host::Object> object = GetAsset(fromPool);
  callback(name_, object);
  return fromPool;
}

void Asset::ReleaseAssetReference(const Ref<host::Object>& object) {
  if (!object) return;
  if (referenceCount_ <= 0) {
    if (NeedInstance()) host::Destroy(object);
    return;
  }
  --referenceCount_;
  if (const Ref<host::Node> node = object.As<host::Node>()) {
    node->Active(false);
    node->Parent({});
  }
  if (NeedInstance() && !objectPool_.Free(object)) host::Destroy(object);
}

bool Asset::GetNeedInstance(const Ref<host::Object>& object) {
  if (object && !isNeedKnown_) {
    isNeedKnown_ = true;
    needsInstance_ = IsTemplate(object);
  }
  return object && needsInstance_;
}

bool Asset::IsNeedInstance(const Ref<host::Object>& object, const std::string& name) {
  return name.find(".exr") == std::string::npos && IsTemplate(object);
}

Ref<host::Object> Asset::InstanceAsset(const Ref<host::Object>& object) {
  return GetNeedInstance(object) ? object.As<host::Node>()->Copy() : object;
}

bool Asset::CanRelease(bool onLevel) {
  if (!AssetValid()) return true;
  if (!std::exchange(hasAskedConfig_, true) && ResourceMgr::Instance().CachedAssets().contains(name_)) return false;
  if (object_.As<host::Font>()) return false;
  const bool loadingPicture = object_.As<host::Picture>() && object_->Name().starts_with("Loading");
  return (onLevel && !loadingPicture) || HasNoReference();
}

void Asset::ReleaseRedudantAsset(bool releaseAll) {
  while (objectPool_.Count() > (releaseAll ? 0 : optimalPoolSize_)) host::Destroy(objectPool_.Alloc());
}

void Asset::ReleaseAsset(bool withAsset) {
  if (!AssetValid()) return;
  ReleaseRedudantAsset(true);
  if (!withAsset) return;
  if (const Ref<host::Sprite> sprite = object_.As<host::Sprite>()) host::Unload(sprite->Image());
  host::Unload(std::exchange(object_, {}));
}

}  // namespace velmora
