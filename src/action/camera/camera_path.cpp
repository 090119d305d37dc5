#include "action/camera/camera_path.h"

#include "base/describe.h"
#include "host/app/app.h"
#include "host/draw/camera.h"

namespace velmora {

namespace {

void Shape(Curve& curve, CPC_ECurveType type) {
  if (type == CPC_ECurveType::EaseInAndOut) curve = Curve::Ease({0, 0}, {1, 1});
  if (type == CPC_ECurveType::Linear) curve = Curve::Line({0, 0}, {1, 1});
}

}  // namespace

void CameraPath::Start() {
  const Ref<host::Camera> mainCamera = host::Camera::Main();
  if (!mainCamera) host::LogError("There is no main camera in the scene!");
  if (!useMainCamera && !selectedCamera) {
    host::LogError("No camera selected for following path, defaulting to main camera");
  }
  if (useMainCamera || !selectedCamera) selectedCamera = mainCamera;
  if (lookAtTarget && !target) {
    host::LogError("No target selected to look at, defaulting to normal rotation");
    lookAtTarget = false;
  }
  for (CPC_Point& point : points) {
    Shape(point.rotationCurve, point.curveTypeRotation);
    Shape(point.positionCurve, point.curveTypePosition);
  }
  if (playOnAwake) PlayPath(playOnAwakeTime);
}

// --- The flight

void CameraPath::PlayPath(float time) {
  Stop(flight_);
  paused_ = false;
  playing_ = true;
  flight_ = Run(FollowPath(time <= 0 ? 0.001f : time));
}

void CameraPath::StopPath() {
  Stop(flight_);
  paused_ = playing_ = false;
}

void CameraPath::PausePath() {
  paused_ = true;
  playing_ = false;
}

void CameraPath::ResumePath() {
  playing_ = playing_ || paused_;
  paused_ = false;
}

void CameraPath::UpdateTimeInSeconds(float seconds) {
  timePerSegment_ = seconds / static_cast<float>(static_cast<int>(points.size()) - 1 + (looped ? 1 : 0));
}

Routine CameraPath::FollowPath(float time) {
  UpdateTimeInSeconds(time);
  waypoint_ = 0;
  timeInWaypoint_ = 0;
  while (selectedCamera && !points.empty() && StayOnPath()) {
    if (!paused_) {
      timeInWaypoint_ += host::Time().Delta() / timePerSegment_;
      RefreshTransform();
    }
    co_await NextFrame{};
  }
  paused_ = playing_ = false;
}

bool CameraPath::StayOnPath() {
  const int count = static_cast<int>(points.size());
  while (timeInWaypoint_ >= 1) {
    ++waypoint_;
    if (!looped && waypoint_ == count - 1) return false;
    if (waypoint_ == count && afterLoop == CPC_EAfterLoop::Continue) waypoint_ = 0;
    if (waypoint_ >= count) return false;
    timeInWaypoint_ = 0;
  }
  return true;
}

void CameraPath::RefreshTransform() {
  if (!selectedCamera || points.empty()) return;
  host::Node& camera = selectedCamera->Self();
  camera.Position(GetBezierPosition(waypoint_, timeInWaypoint_));
  if (lookAtTarget && target) {
    camera.LookAt(target->Position());
  } else {
    camera.Rotation(GetLerpRotation(waypoint_, timeInWaypoint_));
  }
}

// --- Its shape

int CameraPath::GetNextIndex(int index) const {
  return index + 1 == static_cast<int>(points.size()) ? 0 : index + 1;
}

Vec3 CameraPath::GetBezierPosition(int pointIndex, float time) const {
  const CPC_Point &from = points.at(pointIndex), &to = points.at(GetNextIndex(pointIndex));
  const float u = from.positionCurve.At(time);
  const Vec3 leave = from.position + from.handlenext, arrive = to.position + to.handleprev;
  const Vec3 a = Lerp(from.position, leave, u), b = Lerp(leave, arrive, u), c = Lerp(arrive, to.position, u);
  return Lerp(Lerp(a, b, u), Lerp(b, c, u), u);
}

Quat CameraPath::GetLerpRotation(int pointIndex, float time) const {
  const CPC_Point &from = points.at(pointIndex), &to = points.at(GetNextIndex(pointIndex));
  return MixFree(from.rotation, to.rotation, from.rotationCurve.At(time));
}

void CPC_Point::Describe() {
  velmora::Describe<CPC_Point>("CPC_Point")
      .Field("position", &CPC_Point::position)
      .Field("rotation", &CPC_Point::rotation)
      .Field("handleprev", &CPC_Point::handleprev)
      .Field("handlenext", &CPC_Point::handlenext)
      .Field("curveTypeRotation", &CPC_Point::curveTypeRotation)
      .Field("rotationCurve", &CPC_Point::rotationCurve)
      .Field("curveTypePosition", &CPC_Point::curveTypePosition)
      .Field("positionCurve", &CPC_Point::positionCurve)
      .Field("chained", &CPC_Point::chained);
}

void CPC_Visual::Describe() {
  velmora::Describe<CPC_Visual>("CPC_Visual")
      .Field("pathColor", &CPC_Visual::pathColor)
      .Field("inactivePathColor", &CPC_Visual::inactivePathColor)
      .Field("frustrumColor", &CPC_Visual::frustrumColor)
      .Field("handleColor", &CPC_Visual::handleColor);
}

void CameraPath::Describe() {
  velmora::Describe<CameraPath>("CameraPath")
      .Base<host::Component>()
      .Field("useMainCamera", &CameraPath::useMainCamera)
      .Field("selectedCamera", &CameraPath::selectedCamera)
      .Field("lookAtTarget", &CameraPath::lookAtTarget)
      .Field("target", &CameraPath::target)
      .Field("playOnAwake", &CameraPath::playOnAwake)
      .Field("playOnAwakeTime", &CameraPath::playOnAwakeTime)
      .Field("points", &CameraPath::points)
      .Field("looped", &CameraPath::looped)
      .Field("afterLoop", &CameraPath::afterLoop)
      .Field("visual", &CameraPath::visual)
      .Field("alwaysShow", &CameraPath::alwaysShow);
}

}  // namespace velmora
