#include "scene/root.h"

#include "action/acts/entity_act.h"
#include "action/camera/camera_x.h"
#include "engine/assets/project_resource.h"
#include "host/app/log.h"
#include "host/tree/node.h"
#include "scene/level/game_scene.h"
#include "scene/quality/quality_mgr.h"

namespace velmora {

using Engine::Implement::EntityAct;

Root::Root() = default;
Root::~Root() = default;

void Root::Start(Ref<host::Node> context, Delegate<void()> onReady, bool editor) {
  Begin(context->Add<Root>(), std::move(onReady), editor);
}

IGameScene* Root::Scene() {
  return SceneImp();
}

GameScene* Root::SceneImp() {
  const auto* root = dynamic_cast<const Root*>(MSystem());
  return root ? root->scene_.get() : nullptr;
}

Engine::ICamera* Root::Camera() {
  return MCameraX();
}

CameraX* Root::MCameraX() {
  const GameScene* scene = SceneImp();
  return scene ? &scene->Camera() : nullptr;
}

IQualityMgr& Root::QualityMgr() {
  static velmora::QualityMgr manager;
  return manager;
}

void Root::PreLoadActAsset(const std::string& name, Delegate<void(const std::string&)> callBack) {
  if (name.empty()) return host::LogError("预加载的动作名称为空");
  const std::shared_ptr<EntityAct> act = EntityAct::GetActInstance(name);
  if (act->HasTextOf(name)) {
    act->PreLoadMyBundle();
    act->OnDestroy();  // back into the pool
    return callBack(name);
  }
  act->ActName = name;
  act->LoadWithNotPlay(std::move(callBack));
}

void Root::Init() {
  RootCore::Init();
  scene_ = std::make_shared<GameScene>();
  ResMgrImp()->DoPreLoadActAsset = Bind<&Root::PreLoadActAsset>();
}

void Root::Update() {
  RootCore::Update();
  if (!scene_) return;
  scene_->Update();
  scene_->Camera().Update();
}

void Root::OnSceneLoaded() {
  RootCore::OnSceneLoaded();
  scene_->Camera().EnterScene();
  scene_->OnEnter();
}

void Root::Destroy() {
  if (scene_) {
    scene_->DeInit();
    scene_->OnDestroy();
    scene_.reset();
  }
  EntityAct::ClearPool();
  RootCore::Destroy();
}

}  // namespace velmora
