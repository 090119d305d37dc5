#include "render/nature_world.h"

#include "base/clock.h"
#include "host/app/log.h"
#include "render/light/light_face_effect.h"

namespace velmora {

void NatureWorld::Start() {
  host::Keep(this);
}

void NatureWorld::Init(float scale) {
  mTimeScale = scale;
  isInitialized_ = true;
}

void NatureWorld::ClearParam() {
  for (auto* table : {&mTime2NightColor, &mTime2FogColor}) table->clear();
  for (auto* table : {&mTime2Light, &mTime2LightScale, &mTime2RoleLight, &mTime2FogIntensity}) table->clear();
}

double NatureWorld::getTime() {
  const DateTime now = Clock::Main().Local();
  return now.Hour() * 3600 + now.Minute() * 60 + now.Second() + now.Millisecond() / 1000.0;
}

void NatureWorld::Update() {
  if (!isInitialized_) return;
  mCurTime = getTime();
  const double slots = mCurTime / TimeInterval;
  CurTimeIdx = static_cast<int>(slots);
  if (CurTimeIdx != LastTimeIdx) {
    host::Safely(OnTimeReached, CurTimeIdx);
    LastTimeIdx = CurTimeIdx;
  }
  NextTimeIdx = (CurTimeIdx + 1) % TimeCnt;
  Ratio = static_cast<float>(slots - CurTimeIdx);

  const Ref<LightFaceEffect>& lighting = LightFaceEffect::SingletonInst();
  if (!lighting) return;
  const auto apply = [this](auto& value, const auto& table) {
    if (table.size() == TimeCnt) value = table[CurTimeIdx];
  };
  apply(lighting->nightColor, mTime2NightColor);
  apply(lighting->curLight, mTime2Light);
  apply(lighting->lightFaceScale, mTime2LightScale);
  apply(lighting->roleLightAdjust, mTime2RoleLight);
  apply(lighting->fogColor, mTime2FogColor);
  apply(lighting->fogIntensity, mTime2FogIntensity);
}

}  // namespace velmora
