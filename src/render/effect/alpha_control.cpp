#include "render/effect/alpha_control.h"

#include <algorithm>
#include <cmath>

#include "base/describe.h"
#include "host/app/time.h"

namespace velmora {

namespace {
const host::Prop alphaProp("_Alpha");
}  // namespace

void AlphaFade::Created() {
  renderers_ = Self().GetAllBelow<host::Renderer>(false);
  mCurAlpha = GetCurAlpha();
}

float AlphaFade::GetCurAlpha() const {
  for (const Ref<host::Renderer>& renderer : renderers_) {
    const Ref<host::Material> material = renderer ? renderer->SharedMaterial() : nullptr;
    if (material && material->Has(alphaProp)) return material->Float(alphaProp);
  }
  return 1;
}

bool AlphaFade::Arrived(float delta) const {
  return std::abs(mCurAlpha - mTargetAlpha) <= delta;
}

void AlphaFade::Show(float alpha) {
  mCurAlpha = alpha;
  EnableRenders(true);
  for (const Ref<host::Renderer>& renderer : renderers_) {
    const Ref<host::Material> material = renderer ? renderer->OwnMaterial() : nullptr;
    if (material && material->Has(alphaProp)) material->Set(alphaProp, alpha);
  }
}

void AlphaFade::EnableRenders(bool on) {
  for (const Ref<host::Renderer>& renderer : renderers_) {
    if (renderer) renderer->Enabled(on);
  }
}

void AlphaFade::Finish() {
  mCurAlpha = mTargetAlpha;
  if (mTargetAlpha == 0) EnableRenders(false);
  Enabled(false);
}

void AlphaControl::TargetAlpha(float value) {
  if (value == mCurAlpha) return Enabled(false);
  mCurAlpha = GetCurAlpha();
  mTargetAlpha = value;
  Enabled(true);
  if (value == 1) EnableRenders(true);
}

void AlphaControl::Update() {
  constexpr float delta = 0.01f;
  if (!Arrived(delta)) {
    float part = FadeSpeed * host::Time().Delta();
    if (mTargetAlpha == 1 && mCurAlpha <= 0.2f) part *= mCurAlpha + 0.05f;  // comes out of nothing slowly
    Show(Lerp(mCurAlpha, mTargetAlpha, part));
  }
  if (Arrived(delta)) Finish();
}

void AlphaControl::Describe() {
  velmora::Describe<AlphaControl>("AlphaControl").Base<host::Component>().Field("FadeSpeed", &AlphaControl::FadeSpeed);
}

void AlphaControlByTime::TargetAlpha(float value) {
  if (value == mCurAlpha) return Enabled(false);
  elapsedTime_ = 0;
  beginAlpha_ = mCurAlpha = GetCurAlpha();
  mTargetAlpha = value;
  Enabled(true);
}

void AlphaControlByTime::Update() {
  if (Arrived(0.001f)) return Finish();
  elapsedTime_ = std::min(elapsedTime_ + host::Time().Delta(), fadeTime_);
  Show(Lerp(beginAlpha_, mTargetAlpha, elapsedTime_ / fadeTime_));
}

void AlphaControlByTime::Describe() {
  velmora::Describe<AlphaControlByTime>("AlphaControlByTime")
      .Base<host::Component>()
      .Property<float>("fadeTime", &AlphaControlByTime::FadeTime, &AlphaControlByTime::FadeTime);
}

}  // namespace velmora
