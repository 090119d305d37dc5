#include "scene/root.h"

#include "host/tree/node.h"
#include "scene/level/game_scene.h"

namespace velmora {

namespace {

class QualityValues : public IQualityMgr {
 public:
  void SetProj(ELodProj value) override { proj = value; }
  void HeightQuality() override { quality = QualityType::Height; }
  void MidQuality() override { quality = QualityType::Mid; }
  void LowQuality() override { quality = QualityType::Low; }
  QualityType CurQualityType() const override { return quality; }
  void SetLODQuality(TerrainQualityLevel) override {}
  QualityType EffectQuality() const override { return effects; }
  void EffectQuality(QualityType value) override { effects = value; }
  bool CanCacheObject() override { return true; }

 private:
  ELodProj proj = ELodProj::Zorvik;
  QualityType quality = QualityType::Height, effects = QualityType::Height;
};

}  // namespace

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

IQualityMgr& Root::QualityMgr() {
  static QualityValues values;
  return values;
}

void Root::Init() {
  RootCore::Init();
  _mScene = std::make_shared<GameScene>();
}

void Root::Update() {
  RootCore::Update();
  if (!_mScene) return;
  _mScene->Update();
}

void Root::OnSceneLoaded() {
  RootCore::OnSceneLoaded();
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
