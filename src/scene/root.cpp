#include "scene/root.h"

#include "action/camera/camera_x.h"
#include "host/tree/node.h"
#include "scene/level/game_scene.h"
#include "scene/quality/quality_mgr.h"

namespace velmora {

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
  return root ? root->_mScene.get() : nullptr;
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

void Root::Init() {
  RootCore::Init();
  _mScene = std::make_shared<GameScene>();
}

void Root::Update() {
  RootCore::Update();
  if (!_mScene) return;
  _mScene->Update();
  _mScene->Camera().Update();
}

void Root::OnSceneLoaded() {
  RootCore::OnSceneLoaded();
  _mScene->Camera().EnterScene();
  _mScene->OnEnter();
}

void Root::Destroy() {
  if (_mScene) {
    _mScene->DeInit();
    _mScene->OnDestroy();
    _mScene.reset();
  }
  RootCore::Destroy();
}

}  // namespace velmora
