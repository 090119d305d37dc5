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
    const auto& known = objects_;
    if (std::find(known.begin(), known.end(), object) == known.end()) objects_.push_back(object);
  }
  Begin(std::max(time, expectedEndTime_ - host::Time().Now()));
}

void EffectBlackScene::Begin(float time) {
  Stop(running_);
  running_ = Run(DarkFor(time));
}

Routine EffectBlackScene::DarkFor(float time) {
  expectedEndTime_ = host::Time().Now() + time;
  Dark();
  co_await Seconds{time};
  Light();
  OnBlackScreenFinished();
}

void EffectBlackScene::Pause() {
  const float remaining = expectedEndTime_ - host::Time().Now();
  if (remaining <= 0) return;
  pauseRemainingTime_ = remaining;
  Stop(running_);
}

void EffectBlackScene::Resume() {
  if (pauseRemainingTime_ > 0) Begin(std::exchange(pauseRemainingTime_, 0.f));
}

void EffectBlackScene::SwitchedOff() {
  Light();  // nobody would do it any more
  expectedEndTime_ = pauseRemainingTime_ = 0;
}

void EffectBlackScene::Dark() {
  for (const Ref<host::Node>& object : objects_) {
    if (!object) continue;
    for (const Ref<host::Renderer>& renderer : object->GetAllBelow<host::Renderer>(false)) {
      for (const Ref<host::Material>& material : renderer->Own()) {
        if (!material) continue;
        material->Set(lightTest, 1 / mDarkScale);
        materials_.push_back(material);
      }
    }
  }
}

void EffectBlackScene::Light() {
  for (const Ref<host::Material>& material : materials_) {
    if (material) material->Set(lightTest, 1.f);
  }
  materials_.clear();
  objects_.clear();
}

void EffectBlackScene::Describe() {
  velmora::Describe<EffectBlackScene>("EffectBlackScene")
      .Base<host::Component>()
      .Field("mDarkScale", &EffectBlackScene::mDarkScale);
}

}  // namespace velmora
