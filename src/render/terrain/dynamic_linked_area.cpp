#include "render/terrain/dynamic_linked_area.h"

#include "base/describe.h"
#include "host/app/time.h"
#include "render/terrain/lod_behaviour.h"

namespace velmora {

void DynamicLinkedArea::RigisterActions(Delegate<void(const std::string&, Delegate<void()>)> loadAdditiveScene,
                                        Delegate<void()> OnAdditiveLevelLoaded,
                                        Delegate<void(const std::string&)> unLoadAdditiveScene,
                                        Delegate<void()> onDynamicLoaded) {
  _loadAdditiveScene = std::move(loadAdditiveScene);
  _onAdditiveLevelLoaded = std::move(OnAdditiveLevelLoaded);
  _unLoadAdditiveScene = std::move(unLoadAdditiveScene);
  _onDynamicLoaded = std::move(onDynamicLoaded);
}

void DynamicLinkedArea::Start() {
  _minAreaX = judgePos.x - judgeSize.x;
  _maxAreaX = judgePos.x + judgeSize.x;
  _minAreaZ = judgePos.z - judgeSize.z;
  _maxAreaZ = judgePos.z + judgeSize.z;
}

void DynamicLinkedArea::Update() {
  if (!Hero) return;
  SetVisiable(!IsOutOfArea());
  if (_curTime > 0) TimingDown(host::Time().Delta());
}

bool DynamicLinkedArea::IsOutOfArea() const {
  const Vec3 place = Hero->Position();
  return place.x > _maxAreaX || place.x < _minAreaX || place.z > _maxAreaZ || place.z < _minAreaZ;
}

void DynamicLinkedArea::SetVisiable(bool visible) {
  if (visible == _isVisible) return;
  _isVisible = visible;
  if (!visible) return Hide();
  _curTime = 0;
  if (_linkedRoot) {
    _linkedRoot->Active(true);
    InitializeLinkedSceneLODBeh();
  } else {
    _loadAdditiveScene(linkedName, Bind<&DynamicLinkedArea::LoadSceneFinish>(this));
  }
}

void DynamicLinkedArea::Hide() {
  if (!_linkedRoot) _linkedRoot = host::FindNode(linkedName);
  if (!_linkedRoot) return;  // still on its way
  _linkedRoot->Active(false);
  _curTime = UnLoadTime;
}

void DynamicLinkedArea::TimingDown(float seconds) {
  _curTime -= seconds;
  if (_curTime > 0) return;
  _curTime = 0;
  _unLoadAdditiveScene(linkedName);
}

void DynamicLinkedArea::LoadSceneFinish() {
  _onDynamicLoaded();
  After(1, Bind<&DynamicLinkedArea::RealSceneFinish>(this));
}

void DynamicLinkedArea::RealSceneFinish() {
  const Ref<host::Node> root = host::FindNode(linkedName);
  if (!root) return;
  _linkedRoot = root;
  mLodBehs = root->GetAllBelow<LODBehaviour>(false);
  InitializeLinkedSceneLODBeh();
  _onAdditiveLevelLoaded();
}

void DynamicLinkedArea::InitializeLinkedSceneLODBeh() {
  for (const Ref<LODBehaviour>& lod : mLodBehs) {
    if (lod) lod->ChunkVisibleUpdate();
  }
}

void DynamicLinkedArea::Describe() {
  velmora::Describe<DynamicLinkedArea>("DynamicLinkedArea")
      .Base<host::Component>()
      .Field("linkedName", &DynamicLinkedArea::linkedName)
      .Field("judgePos", &DynamicLinkedArea::judgePos)
      .Field("judgeSize", &DynamicLinkedArea::judgeSize)
      .Field("UnLoadTime", &DynamicLinkedArea::UnLoadTime)
      .Field("localPos", &DynamicLinkedArea::localPos)
      .Field("localScale", &DynamicLinkedArea::localScale)
      .Field("localQua", &DynamicLinkedArea::localQua);
}

}  // namespace velmora
