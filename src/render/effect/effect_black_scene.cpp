#include "render/effect/effect_black_scene.h"

#include <algorithm>

#include "base/describe.h"
#include "host/app/time.h"
#include "host/draw/renderers.h"
#include "render/light/light_face_effect.h"

namespace velmora {

namespace {
const host::Prop lightTest("lightTest");
}  // namespace

void EffectBlackScene::SceneBlack(float time, const std::vector<Ref<host::Node>>& ObjArray) {
  if (!LightFaceEffect::SingletonInst()) return;
  for (const Ref<host::Node>& object : ObjArray) {
    const auto& known = mLightObjArray;
    if (std::find(known.begin(), known.end(), object) == known.end()) mLightObjArray.push_back(object);
  }
  Begin(std::max(time, expectedEndTime - host::Time().Now()));
}

void EffectBlackScene::Begin(float time) {
  Stop(_running);
  _running = Run(DarkFor(time));
}

Routine EffectBlackScene::DarkFor(float time) {
  expectedEndTime = host::Time().Now() + time;
  Dark();
  co_await Seconds{time};
  Light();
  OnBlackScreenFinished();
}

void EffectBlackScene::Pause() {
  const float remaining = expectedEndTime - host::Time().Now();
  if (remaining <= 0) return;
  pauseRemainingTime = remaining;
  Stop(_running);
}

void EffectBlackScene::Resume() {
  if (pauseRemainingTime > 0) Begin(std::exchange(pauseRemainingTime, 0.f));
}

void EffectBlackScene::SwitchedOff() {
  Light();  // nobody would do it any more
  expectedEndTime = pauseRemainingTime = 0;
}

void EffectBlackScene::Dark() {
  for (const Ref<host::Node>& object : mLightObjArray) {
    if (!object) continue;
    for (const Ref<host::Renderer>& renderer : object->GetAllBelow<host::Renderer>(false)) {
      for (const Ref<host::Material>& material : renderer->Own()) {
        if (!material) continue;
        material->Set(lightTest, 1 / mDarkScale);
        mMaterialList.push_back(material);
      }
    }
  }
}

void EffectBlackScene::Light() {
  for (const Ref<host::Material>& material : mMaterialList) {
    if (material) material->Set(lightTest, 1.f);
  }
  mMaterialList.clear();
  mLightObjArray.clear();
}

void EffectBlackScene::Describe() {
  velmora::Describe<EffectBlackScene>("EffectBlackScene")
      .Base<host::Component>()
      .Field("mDarkScale", &EffectBlackScene::mDarkScale);
}

}  // namespace velmora
