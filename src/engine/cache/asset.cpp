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
    : mName(std::move(name)), mBundleName(std::move(bundleName)), _assetObj(std::move(object)) {}

Ref<host::Object> Asset::GetAsset(bool& fromPool) {
  fromPool = false;
  if (!AssetValid()) return {};
  ++mReference;
  while (objectPool.Count() > 0) {
    Ref<host::Object> spare = objectPool.Alloc();
    if (!spare) continue;  // it went with its level
    fromPool = true;
    if (const Ref<host::Node> node = spare.As<host::Node>()) {
      node->Renew(*_assetObj.As<host::Node>());
      node->Active(true);
    }
    return spare;
  }
  return InstanceAsset(_assetObj);
}

bool Asset::GetAsset(const AssetCallback& callback) {
  bool fromPool = false;
  const Ref<host::Object> object = GetAsset(fromPool);
  callback(mName, object);
  return fromPool;
}

void Asset::ReleaseAssetReference(const Ref<host::Object>& object) {
  if (!object) return;
  if (mReference <= 0) {
    if (NeedInstance()) host::Destroy(object);
    return;
  }
  --mReference;
  if (const Ref<host::Node> node = object.As<host::Node>()) {
    node->Active(false);
    node->Parent({});
  }
  if (NeedInstance() && !objectPool.Free(object)) host::Destroy(object);
}

bool Asset::GetNeedInstance(const Ref<host::Object>& object) {
  if (object && !needInstanceGet) {
    needInstanceGet = true;
    needInstance = IsTemplate(object);
  }
  return object && needInstance;
}

bool Asset::IsNeedInstance(const Ref<host::Object>& object, const std::string& name) {
  return name.find(".exr") == std::string::npos && IsTemplate(object);
}

Ref<host::Object> Asset::InstanceAsset(const Ref<host::Object>& object) {
  return GetNeedInstance(object) ? object.As<host::Node>()->Copy() : object;
}

bool Asset::CanRelease(bool onLevel) {
  if (!AssetValid()) return true;
  if (!std::exchange(gotConfig, true) && ResourceMgr::Instance().CachedAssets().contains(mName)) return false;
  if (_assetObj.As<host::Font>()) return false;
  const bool loadingPicture = _assetObj.As<host::Picture>() && _assetObj->Name().starts_with("Loading");
  return (onLevel && !loadingPicture) || HasNoReference();
}

void Asset::ReleaseRedudantAsset(bool releaseAll) {
  while (objectPool.Count() > (releaseAll ? 0 : OptimalCacheSize)) host::Destroy(objectPool.Alloc());
}

void Asset::ReleaseAsset(bool withAsset) {
  if (!AssetValid()) return;
  ReleaseRedudantAsset(true);
  if (!withAsset) return;
  if (const Ref<host::Sprite> sprite = _assetObj.As<host::Sprite>()) host::Unload(sprite->Image());
  host::Unload(std::exchange(_assetObj, {}));
}

}  // namespace velmora
