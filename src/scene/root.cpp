#include "scene/root.h"

#include "host/tree/node.h"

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
  return nullptr;
}

IQualityMgr& Root::QualityMgr() {
  static QualityValues values;
  return values;
}

void Root::Init() {
  RootCore::Init();
}

void Root::Update() {
  RootCore::Update();
}

void Root::OnSceneLoaded() {
  RootCore::OnSceneLoaded();
}

void Root::Destroy() {
  RootCore::Destroy();
}

}  // namespace velmora
