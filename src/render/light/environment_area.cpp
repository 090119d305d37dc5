#include "render/light/environment_area.h"

#include <algorithm>
#include <utility>

#include "base/describe.h"
#include "host/app/log.h"
#include "host/app/time.h"
#include "render/light/light_face_effect.h"

namespace velmora {

namespace {

constexpr int slot = static_cast<int>(E_EFFECT::ENVIR);

const Ref<LightFaceEffect>& Lighting() {
  return LightFaceEffect::SingletonInst();
}

void Fill(std::shared_ptr<const DeltaData> data) {
  if (Lighting()) Lighting()->SetDeltaData(std::move(data), slot);
}

/// Moves all that an area changes towards `goal`; `part` 1: it arrives, wherever it was.
void Move(DeltaData& data, const DeltaData& goal, float part) {
  const auto move = [&](auto DeltaData::*value) {
    data.*value = part < 1 ? data.*value + part * (goal.*value - data.*value) : goal.*value;
  };
  for (float DeltaData::*value :
       {&DeltaData::deltaLightFaceScale, &DeltaData::deltaRoleLightAdjust, &DeltaData::deltaFogIntensity,
        &DeltaData::deltaFogStart, &DeltaData::deltaFogEnd, &DeltaData::deltaFogHeight, &DeltaData::deltaIntensity,
        &DeltaData::deltaThreshhold}) {
    move(value);
  }
  move(&DeltaData::deltaFogColor);
}

}  // namespace

std::vector<Ref<EnvironmentArea>> EnvironmentArea::areas_;

// --- All areas

void EnvironmentArea::SetTarget(Ref<host::Node> target) {
  if (Lighting()) Lighting()->LookAtTarget(target);
  for (const Ref<EnvironmentArea>& area : areas_) {
    if (!area) continue;
    area->target = target;
    area->InArea();
  }
}

void EnvironmentArea::ChangeTarget(const Ref<host::Node>& before, const Ref<host::Node>& now) {
  for (const Ref<EnvironmentArea>& area : areas_) {
    if (area && area->target && area->target == before) area->target = now;
  }
}

void EnvironmentArea::SetTargetPos(Vec3 pos) {
  if (Lighting()) Lighting()->LookAtTarget(nullptr);
  for (const Ref<EnvironmentArea>& area : areas_) {
    if (!area) continue;
    area->target = nullptr;
    area->targetPos = pos;
    area->InArea();
  }
}

Ref<EnvironmentArea> EnvironmentArea::Open(const std::string& name) {
  const Ref<host::Node> object = host::FindNode(name);
  const Ref<EnvironmentArea> area = object ? object->Get<EnvironmentArea>() : nullptr;
  if (area) {
    area->isClosing_ = false;
    area->Enabled(true);
  } else {
    const char* missing = object ? "Can't find EnvironmentArea component in" : "Can't find ";
    host::LogError(missing + name);
  }
  return area;
}

EnvironmentArea* EnvironmentArea::Nearest() {
  EnvironmentArea* nearest = nullptr;
  float distance = 999;
  for (const Ref<EnvironmentArea>& area : areas_) {
    if (!area || !(area->distance_ < std::min(area->radius, distance))) continue;  // it may be no number
    nearest = area.Get();
    distance = area->distance_;
  }
  return nearest;
}

void EnvironmentArea::AllUpdate() {
  EnvironmentArea* const nearest = Nearest();
  for (size_t i = 0; i < areas_.size(); ++i) {  // what they show may hold more of them
    const Ref<EnvironmentArea> area = areas_[i];
    const bool left = area && area != nearest && area->showsInside_ && area->distance_ > area->radius;
    if (left) area->ShowEffects();
  }
  const Ref<EnvironmentArea> last = std::exchange(chosen_, nearest);
  if (nearest && last != nearest) nearest->takeover_ = last ? nearest->timeLong : 0;
  nearest ? nearest->UpdateChosen() : void(*seen_ = {});
  Fill(seen_);
}

// --- One area

void EnvironmentArea::Start() {
  After(1, Bind<&EnvironmentArea::FindTarget>(this));
  Every(1, 0.1f, Bind<&EnvironmentArea::InArea>(this));
}

void EnvironmentArea::SwitchedOn() {
  areas_.push_back(this);
}

void EnvironmentArea::SwitchedOff() {
  std::erase_if(areas_, [this](const Ref<EnvironmentArea>& area) { return !area || area == this; });
  Fill(nullptr);
}

void EnvironmentArea::Close() {
  goal_ = {};
  isClosing_ = true;
  isFirstRun_ = true;
}

void EnvironmentArea::FindTarget() {
  if (Lighting()) target = Lighting()->LookAtTarget();
}

float EnvironmentArea::Ratio() {
  distance_ = glm::distance(TargetPos(), Self().Position());
  if (radius == radiusCore) return distance_ <= radius ? 0.f : 2.f;
  return (distance_ - radiusCore) / (radius - radiusCore);
}

void EnvironmentArea::InArea() {
  if (!target) FindTarget();
  if (isClosing_ || !Lighting()) return;
  const LightFaceEffect& base = *Lighting();
  const float t = std::clamp(Ratio(), 0.f, 1.f);
  const auto delta = [t](float own, float levels) { return Lerp(own, levels, t) - levels; };
  goal_.deltaLightFaceScale = delta(lightScale, base.lightFaceScale);
  goal_.deltaRoleLightAdjust = delta(roleLightAdjust, base.roleLightAdjust);
  goal_.deltaFogColor = {delta(fogColor.r, base.fogColor.r), delta(fogColor.g, base.fogColor.g),
                         delta(fogColor.b, base.fogColor.b)};
  goal_.deltaFogIntensity = delta(fogIntensity, base.fogIntensity);
  goal_.deltaFogStart = delta(fogStart, base.fogStart);
  goal_.deltaFogEnd = delta(fogEnd, base.fogEnd);
  goal_.deltaFogHeight = delta(fogHeight, base.fogHeight);
  goal_.deltaIntensity = delta(glowIntensity, base.intensity);
  goal_.deltaThreshhold = delta(glowThreshhold, base.threshhold);
  if (isFirstRun_) Reset();
}

void EnvironmentArea::Reset() {
  isFirstRun_ = false;
  if (Nearest() == this) *seen_ = goal_;
}

void EnvironmentArea::UpdateChosen() {
  if (!Lighting()) return;
  if (!target) FindTarget();
  ShowEffects();
  const float time = host::Time().Delta();
  const bool comes = takeover_ > 0;  // two areas of the same light may have another fog
  const bool nearly = !comes && std::abs(goal_.deltaLightFaceScale - seen_->deltaLightFaceScale) < 0.01f;
  Move(*seen_, goal_, nearly || timeLong < 0.1f ? 1 : std::min(1.f, time / (comes ? takeover_ : timeLong)));
  takeover_ -= time;
}

void EnvironmentArea::ShowEffects() {
  showsInside_ = Ratio() <= 1;
  const bool good = Lighting() && Lighting()->mRenderQuality == TerrainQualityLevel::High;
  if (showEff) showEff->Active(showsInside_ && good);
  if (hideEff) hideEff->Active(!showsInside_ && good);
}

void EnvironmentArea::Describe() {
  velmora::Describe<EnvironmentArea>("EnvironmentArea")
      .Base<host::Component>()
      .Field("radius", &EnvironmentArea::radius)
      .Field("radiusCore", &EnvironmentArea::radiusCore)
      .Field("timeLong", &EnvironmentArea::timeLong)
      .Field("target", &EnvironmentArea::target)
      .Field("targetPos", &EnvironmentArea::targetPos)
      .Field("lightScale", &EnvironmentArea::lightScale)
      .Field("roleLightAdjust", &EnvironmentArea::roleLightAdjust)
      .Field("glowIntensity", &EnvironmentArea::glowIntensity)
      .Field("glowThreshhold", &EnvironmentArea::glowThreshhold)
      .Field("fogColor", &EnvironmentArea::fogColor)
      .Field("fogIntensity", &EnvironmentArea::fogIntensity)
      .Field("fogStart", &EnvironmentArea::fogStart)
      .Field("fogEnd", &EnvironmentArea::fogEnd)
      .Field("fogHeight", &EnvironmentArea::fogHeight)
      .Field("showEff", &EnvironmentArea::showEff)
      .Field("hideEff", &EnvironmentArea::hideEff);
}

}  // namespace velmora
