/*
 * Loads, shows, hides and unloads a linked scene as the hero crosses the borders of a box.
 * `Update` compares the hero's place with the borders and hands the answer to `SetVisiable`, which
 * acts only on a change. Loading and unloading go through delegates that all areas share, so
 * `RigisterActions` has to come before the first area updates.
 */
#include "render/terrain/dynamic_linked_area.h"

#include "base/describe.h"
#include "host/app/time.h"
#include "render/terrain/lod_behaviour.h"

namespace velmora {

void DynamicLinkedArea::RigisterActions(Delegate<void(const std::string&, Delegate<void()>)> loadAdditiveScene,
                                        Delegate<void()> OnAdditiveLevelLoaded,
                                        Delegate<void(const std::string&)> unLoadAdditiveScene,
                                        Delegate<void()> onDynamicLoaded) {
  loadAdditiveScene_ = std::move(loadAdditiveScene);
  onAdditiveLevelLoaded_ = std::move(OnAdditiveLevelLoaded);
  unloadAdditiveScene_ = std::move(unLoadAdditiveScene);
  onDynamicLoaded_ = std::move(onDynamicLoaded);
}

void DynamicLinkedArea::Start() {
  // Worked out once, so later changes to the box have no effect. A centre of 100 with a half size
  // of 20 gives 80 to 120.
  minAreaX_ = judgePos.x - judgeSize.x;
  maxAreaX_ = judgePos.x + judgeSize.x;
  minAreaZ_ = judgePos.z - judgeSize.z;
  maxAreaZ_ = judgePos.z + judgeSize.z;
}

void DynamicLinkedArea::Update() {
  if (!Hero) return;
  // Comes before the countdown: a hero who returns in the last frame sets the time to 0 and so
  // stops the unloading.
  SetVisiable(!IsOutOfArea());
  if (timeToUnload_ > 0) TimingDown(host::Time().Delta());
}

bool DynamicLinkedArea::IsOutOfArea() const {
  const Vec3 place = Hero->Position();
  return place.x > maxAreaX_ || place.x < minAreaX_ || place.z > maxAreaZ_ || place.z < minAreaZ_;
}

void DynamicLinkedArea::SetVisiable(bool visible) {
  if (visible == isVisible_) return;
  isVisible_ = visible;
  if (!visible) return Hide();
  timeToUnload_ = 0;
  if (linkedRoot_) {
    linkedRoot_->Active(true);
    InitializeLinkedSceneLODBeh();
  } else {
    loadAdditiveScene_(linkedName, Bind<&DynamicLinkedArea::LoadSceneFinish>(this));
  }
}

void DynamicLinkedArea::Hide() {
  // The hero may leave after the scene has loaded but before `RealSceneFinish` has taken hold of
  // its root.
  if (!linkedRoot_) linkedRoot_ = host::FindNode(linkedName);
  if (!linkedRoot_) return;  // still on its way
  linkedRoot_->Active(false);
  // With a time of 0 the countdown never starts, and the scene stays loaded but hidden.
  timeToUnload_ = UnLoadTime;
}

void DynamicLinkedArea::TimingDown(float seconds) {
  timeToUnload_ -= seconds;
  if (timeToUnload_ > 0) return;
  // Exactly 0 keeps `Update` from calling again, so each hiding asks for one unloading at most.
  timeToUnload_ = 0;
  unloadAdditiveScene_(linkedName);
}

void DynamicLinkedArea::LoadSceneFinish() {
  onDynamicLoaded_();
  After(1, Bind<&DynamicLinkedArea::RealSceneFinish>(this));
}

void DynamicLinkedArea::RealSceneFinish() {
  const Ref<host::Node> root = host::FindNode(linkedName);
  if (!root) return;
  linkedRoot_ = root;
  // Collected once for each load and used again whenever the area is shown. Entries may be gone by
  // then, hence the test in `InitializeLinkedSceneLODBeh`.
  lodBehaviours_ = root->GetAllBelow<LODBehaviour>(false);
  InitializeLinkedSceneLODBeh();
  onAdditiveLevelLoaded_();
}

void DynamicLinkedArea::InitializeLinkedSceneLODBeh() {
  for (const Ref<LODBehaviour>& lod : lodBehaviours_) {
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
