#include "action/camera/camera_transition_area.h"

#include <algorithm>
#include <utility>

#include "action/camera/camera_act.h"
#include "base/describe.h"
#include "engine/root/engine_delegate_core.h"

namespace velmora {

namespace {

// A little less than `MathUtil` has. As the camera drops parts of a degree, some angles come out a whole degree less.
constexpr float degreesOfRadian = 57.295776f;

}  // namespace

void CameraTransitionArea::Created() {
  cameraControl_ = nullptr;  // the level may have its own
  const auto fill = [](TransitionParam& way, float value, float begin, float timeLong) {
    way.value = value;
    way.beginTime = begin;
    way.timeLong = timeLong;
  };
  fill(trsRadius, trsRadiusValue, trsRadiusBegineTime, trsRadiusTimeLong);
  fill(trsY, trsYValue, trsYBegineTime, trsYTimeLong);
  fill(trsAngle, trsAngleValue, trsAngleBegineTime, trsAngleTimeLong);
}

bool CameraTransitionArea::Fits(Vec3 way) const {
  return (glm::dot(way, Self().Right()) > 0) == (edir == ETransitionDir::Left2Right);
}

void CameraTransitionArea::Update() {
  if (!GlobalEnable || !target) return;
  if (!cameraControl_ || !cameraControl_->Self().ActiveInTree()) cameraControl_ = host::FindOne<CameraControl>();
  if (!cameraControl_) return;

  const Vec3 hero = target->Position(), centre = Self().Position();
  const Vec3 lastHero = std::exchange(lastTargetPos_, hero);
  const bool isInside = DistanceIgnoreY(hero, centre) < radius;
  if (isInside == isInArea_) return;
  isInArea_ = isInside;
  if (etype == ETransitionType::Circle) {
    isInside ? cameraControl_->EnterArea(this) : cameraControl_->LeaveArea(this);
  } else if (etype == ETransitionType::CircleDirt && Fits(isInside ? hero - lastHero : hero - centre)) {
    cameraControl_->EnterArea(this);
  }
}

void CameraTransitionArea::ResetCameraParam(Vec3 heroPos, float smoothTime) {
  if (!EngineDelegateCore::NeedCameraTransitionArea) return;
  std::vector<Ref<CameraTransitionArea>> areas = host::FindAll<CameraTransitionArea>();
  const Ref<CameraControl> control = areas.empty() ? nullptr : host::FindOne<CameraControl>();
  if (!control) return;
  const auto away = [heroPos](const Ref<CameraTransitionArea>& area) {
    return DistanceIgnoreY(heroPos, area->Self().Position());
  };
  std::stable_sort(areas.begin(), areas.end(), [&](const auto& a, const auto& b) { return away(a) < away(b); });
  const auto passed = std::find_if(areas.begin(), areas.end(), [heroPos](const Ref<CameraTransitionArea>& area) {
    return area->Fits(heroPos - area->Self().Position());
  });
  if (passed == areas.end()) return;
  control->SmoothRadius((*passed)->trsRadius.value, 0, smoothTime);
  control->SmoothY((*passed)->trsY.value, 0, smoothTime);
  control->SmoothAngle((*passed)->trsAngle.value * degreesOfRadian, 0, smoothTime);
  Engine::Implement::CameraAct::ForgetOrbit(*control);
}

void CameraTransitionArea::Describe() {
  velmora::Describe<CameraTransitionArea>("CameraTransitionArea")
      .Base<host::Component>()
      .Field("etype", &CameraTransitionArea::etype)
      .Field("radius", &CameraTransitionArea::radius)
      .Field("edir", &CameraTransitionArea::edir)
      .Field("trsRadiusValue", &CameraTransitionArea::trsRadiusValue)
      .Field("trsRadiusBegineTime", &CameraTransitionArea::trsRadiusBegineTime)
      .Field("trsRadiusTimeLong", &CameraTransitionArea::trsRadiusTimeLong)
      .Field("trsYValue", &CameraTransitionArea::trsYValue)
      .Field("trsYBegineTime", &CameraTransitionArea::trsYBegineTime)
      .Field("trsYTimeLong", &CameraTransitionArea::trsYTimeLong)
      .Field("trsAngleValue", &CameraTransitionArea::trsAngleValue)
      .Field("trsAngleBegineTime", &CameraTransitionArea::trsAngleBegineTime)
      .Field("trsAngleTimeLong", &CameraTransitionArea::trsAngleTimeLong)
      .Field("trsRadius", &CameraTransitionArea::trsRadius)
      .Field("trsY", &CameraTransitionArea::trsY)
      .Field("trsAngle", &CameraTransitionArea::trsAngle)
      .Field("smooth", &CameraTransitionArea::smooth)
      .Field("accelerateTime", &CameraTransitionArea::accelerateTime)
      .Field("accelerateScale", &CameraTransitionArea::accelerateScale)
      .Field("accelerateTime2", &CameraTransitionArea::accelerateTime2)
      .Field("accelerateScale2", &CameraTransitionArea::accelerateScale2)
      .Field("target", &CameraTransitionArea::target);
}

}  // namespace velmora
