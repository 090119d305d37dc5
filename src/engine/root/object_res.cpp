#include "engine/root/object_res.h"

#include <stdexcept>

#include "engine/root/root_core.h"

namespace velmora {

void ObjectRes::CheckAlive() const {
  if (mResStatus == ResStatus::DESTROYED) throw std::logic_error("Entity already destroyed");
}

void ObjectRes::Name(std::string value) {
  CheckAlive();
  if (value == name_) return;
  DestoryObject();
  mResStatus = ResStatus::NONE;
  name_ = std::move(value);
}

void ObjectRes::Load() {
  CheckAlive();
  if (mResStatus != ResStatus::NONE) return;
  if (name_.empty()) return OnNothing();
  mResStatus = ResStatus::WAIT;
  LoadRes(name_, Answer());
}

void ObjectRes::Reload() {
  CheckAlive();
  DestoryObject();
  mResStatus = ResStatus::NONE;
  Load();
}

void ObjectRes::LoadRes(const std::string& name, const AssetCallback& callback) {
  IProjectResource* service = RootCore::ResMgr();
  if (service) service->GetAsset(name, callback, loadPriority_, Bind<&ObjectRes::OnNothing>(this));
}

void ObjectRes::OnAnswer(const std::string& name, Ref<host::Object> asset) {
  CheckAlive();
  mObject = std::move(asset);
  mResStatus = mObject ? ResStatus::OK : ResStatus::ERROR;
  OnLoadRes(name);
  OnResLoaded();
  if (mResStatus == ResStatus::ERROR) OnNothing();
}

void ObjectRes::CancelRequest() {
  IProjectResource* service = RootCore::ResMgr();
  if (service && mResStatus == ResStatus::WAIT) service->ReleaseAssetCallback(name_, Answer());
}

void ObjectRes::DestoryObject() {
  CancelRequest();
  IProjectResource* service = RootCore::ResMgr();
  if (service && (mResStatus == ResStatus::OK || mResStatus == ResStatus::ERROR)) {
    service->ReleaseAsset(name_, mObject);
  }
  mObject = nullptr;
  mResStatus = ResStatus::DESTROYED;
}

void ObjectRes::Destroy() {
  DestoryObject();
  OnDestroy();
  EndLife();
}

void ObjectRes::OnLeaveScene() {
  if (mResStatus != ResStatus::WAIT) return;
  CancelRequest();
  mResStatus = ResStatus::NONE;
  OnNothing();
}

void GameObjectRes::GameObject(const Ref<host::Node>& value) {
  CancelRequest();
  mObject = value;
  mResStatus = ResStatus::OK;
  OnLoadRes(value->Name());
}

void GameObjectRes::OnLoadRes(const std::string&) {
  mGameObject = mObject.As<host::Node>();
  if (mGameObject) {
    host::Keep(mGameObject);
  } else {
    mResStatus = ResStatus::ERROR;
  }
}

void GameObjectRes::DestoryObject() {
  mGameObject = nullptr;
  ObjectRes::DestoryObject();
}

}  // namespace velmora
