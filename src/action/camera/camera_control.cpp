#include "action/camera/camera_control.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "action/camera/camera_act.h"
#include "action/camera/camera_transition_area.h"
#include "action/camera/follow_target.h"
#include "base/describe.h"
#include "core/math_util.h"
#include "host/app/app.h"
#include "host/draw/camera.h"
#include "host/media/sound.h"
#include "host/motion/animation.h"

namespace velmora {

using Engine::Implement::CameraAct;

namespace {

constexpr const char* introClip = "CameraAnim";
constexpr float halfTurn = std::numbers::pi_v<float>;

bool IsAway(const TransitionParam& way, float now) {
  return std::abs(way.value - now) > 0.001f;
}

/// Within one turn, as radians. Parts of a degree are dropped.
float WholeDegrees(float degrees) {
  const float whole = std::fmod(std::trunc(degrees), 360.f);
  return MathUtil::DegreeToRadian(whole < 0 ? whole + 360 : whole);
}

/// The same direction as `to`, less than half a turn away.
float ShortWay(float from, float to) {
  if (std::abs(from - to) <= halfTurn) return to;
  return to < from ? to + 2 * halfTurn : to - 2 * halfTurn;
}

/// The same direction as `to`, more than half a turn away.
float LongWay(float from, float to) {
  if (std::abs(from - to) >= halfTurn) return to;
  return to < from ? to + 2 * halfTurn : to - 2 * halfTurn;
}

}  // namespace

// --- Its life

void CameraControl::Created() {
  CurCameraBehaviourType(defaultCameraBehaviourType);
}

void CameraControl::Start() {
  angle = NormalizeAngle(angle);
  sourceRadius = cacheRadius = radius;
  sourceY = cacheY = Y;
  sourceAngle = cacheAngle = angle;
  cacheIsSmooth = isSmooth;
  interruptSmooth = false;
  if (mLookAt) {
    lastTargetPos = mLookAt->Position();
    lookatPos = lastTargetPos + LookTargetRotation() * Vec3(0, 0, lookatOffset);
  }
  mCacheCamera = Self().Get<host::Camera>();
  if (const Ref<host::AudioListener> ears = Self().Get<host::AudioListener>()) ears->Enabled(false);
}

void CameraControl::Update() {
  if (!mLookAt) return;
  switch (curCameraBehaviourType) {
    case ECameraBehaviourType::ENormal:
      ProcessBehaviour_Normal();
      break;
    case ECameraBehaviourType::EFollow:
      ProcessBehaviour_Follow();
      break;
    case ECameraBehaviourType::ESmooth:
      ProcessBehaviour_Smooth();
      break;
    case ECameraBehaviourType::EAnimation:
      ProcessBehaviour_Animation();
      break;
    default:
      break;
  }
  interruptSmooth = false;
  lastTargetPos = mLookAt->Position();
  Self().Position(Self().Position() + offSetAdjust);
}

void CameraControl::CurCameraBehaviourType(ECameraBehaviourType value) {
  if (value == curCameraBehaviourType) return;
  const ECameraBehaviourType before = std::exchange(curCameraBehaviourType, value);
  followBegins = value == ECameraBehaviourType::EFollow;
  if (before == ECameraBehaviourType::EAnimation) GiveBackParent();
}

void CameraControl::NextCameraBehaviour() {
  const auto next = std::exchange(nextCameraBehaviourType, ECameraBehaviourType::EInvalid);
  CurCameraBehaviourType(next == ECameraBehaviourType::EInvalid ? defaultCameraBehaviourType : next);
}

bool CameraControl::IsFlat() const {
  return mCacheCamera && mCacheCamera->Flat();
}

// --- Its target

namespace {

bool IsThere(const Ref<host::Node>& trans) {
  if (!trans) host::LogError("trans == null");
  return static_cast<bool>(trans);
}

}  // namespace

void CameraControl::SetTarget(const Ref<host::Node>& trans) {
  if (!IsThere(trans)) return;
  const bool isThere = mLookAt && glm::distance(mLookAt->Position(), trans->Position()) < 0.1f;
  mLookAt = trans;
  if (isThere) return;
  cameraVelocity = {};
  lastTargetPos = trans->Position();
  lookatPos = lastTargetPos + LookTargetRotation() * Vec3(0, 0, lookatOffset);
  Self().Position(lookatPos +
                  Vec3(sourceRadius * std::sin(sourceAngle), sourceY, sourceRadius * std::cos(sourceAngle)));
  Self().LookAt(lookatPos);
}

void CameraControl::ChangeTarget(const Ref<host::Node>& trans, float smoothTime) {
  if (trans == mLookAt || !IsThere(trans)) return;
  mLookAt = trans;
  lastTargetPos = trans->Position();
  tempCameraSmooth = smoothTime;
}

Quat CameraControl::LookTargetRotation() const {
  return Euler({0, mLookAt->Angles().y, 0});
}

void CameraControl::CalculateLookAtPos() {
  const Vec3 target = mLookAt->Position(), facing = LookTargetRotation() * Vec3(0, 0, 1);
  const float step = host::Time().Delta();
  if (!isSmooth || interruptSmooth) {
    const Vec3 goal = lastTargetPos + facing * lookatOffset;
    const float time = tempCameraSmooth != 0 ? tempCameraSmooth : cameraSmoothing;
    lookatPos = Damp(lookatPos, goal, cameraVelocity, time, step);
    lookatPos += target - lastTargetPos;
    if (glm::distance(lookatPos, goal) < 0.0001f) tempCameraSmooth = 0;
    return;
  }
  float lead = 0, time = tempCameraSmooth;
  if (time == 0) {
    const bool moves = !Near(target, lastTargetPos);
    lead = moves ? lookatOffset : 0;
    time = moves ? cameraSmoothing : cameraSmoothStill;
  }
  lookatPos = Damp(lookatPos, target + facing * lead, cameraVelocity, time, step);
}

// --- Where the camera stands

Vec2 CameraControl::Curve() const {
  return curCameraBehaviourType == ECameraBehaviourType::EFollow ? Vec2() : Vec2(curveRadius, curveY);
}

Vec3 CameraControl::LookAtToCamera(float zoom) const {
  const float out = radius + Curve().x;
  return (1 + zoom) * Vec3(out * std::sin(angle), Y + Curve().y, out * std::cos(angle));
}

void CameraControl::Aim() {
  Self().LookAt(lookatPos + offSet + Vec3(xOffset, yOffset, zOffset));
  if (rotateOffset != 0) Self().Turn({0, 0, rotateOffset});
}

void CameraControl::ProcessBehaviour_Normal() {
  CalculateLookAtPos();
  Self().Position(lookatPos + LookAtToCamera(zoomOffset));
  Aim();
  Self().Position(lookatPos - Self().Forward() * (radius + Curve().x) + offSet + Vec3(sxOffset, syOffset, szOffset));
}

void CameraControl::ProcessBehaviour_Follow() {
  velmora::FollowTarget& rig = FollowTarget();
  if (std::exchange(followBegins, false) || rig.mTarget != mLookAt) rig.DoStart(mLookAt, radius, Y, angle, offSet);
  rig.DoUpdate();
  const float vertical = MathUtil::DegreeToRadian(rig.CurVertDegree());
  angle = MathUtil::DegreeToRadian(rig.CurHoriDegree());
  radius = rig.CurDistance() * std::cos(vertical);
  Y = rig.CurDistance() * std::sin(vertical) + offSet.y + rig.VirtualPosOffset().y;
  lookatPos = mLookAt->Position();
}

bool CameraControl::Resizes() const {
  return IsFlat() && IsAway(transitionOrSize, OrthographicSize);
}

bool CameraControl::HasArrived() const {
  return !IsAway(transitionRadius, radius) && !IsAway(transitionY, Y) && !IsAway(transitionAngle, angle) && !Resizes();
}

void CameraControl::ProcessBehaviour_Smooth() {
  if (HasArrived()) {
    NextCameraBehaviour();
    curTime = 0;
    return;
  }
  float scale = curTime < accelerateTime ? accelerateScale : 1;
  if (curTime > accelerateTime2) scale = accelerateScale2;
  curTime += scale * host::Time().SmoothDelta();

  radius = Moved(transitionRadius, sourceRadius, radius, scale);
  Y = MovedHeight(scale);
  angle = Moved(transitionAngle, sourceAngle, angle, 1);
  if (Resizes() && curTime > transitionOrSize.beginTime) {
    OrthographicSize = Moved(transitionOrSize, sourceOrSize, OrthographicSize, 1);
    mCacheCamera->HalfHeight(OrthographicSize);
  }

  CalculateLookAtPos();
  Self().Position(lookatPos + LookAtToCamera());
  Aim();
  Self().Position(lookatPos - Self().Forward() * (radius + Curve().x));
}

float CameraControl::Moved(const TransitionParam& way, float source, float now, float scale) const {
  if (curTime <= way.beginTime || !IsAway(way, now)) return now;
  return Lerp(source, scale * way.value, (curTime - way.beginTime) / way.timeLong);
}

float CameraControl::MovedHeight(float scale) const {
  const auto& [goal, begin, timeLong, acceleration, velocity] = transitionY;
  if (acceleration == 0) return Moved(transitionY, sourceY, Y, scale);
  if (curTime <= begin || !IsAway(transitionY, Y)) return Y;
  const float t = curTime - begin;
  const float height = sourceY + velocity * t + 0.5f * acceleration * t * t;
  return goal < sourceY ? std::max(height, goal) : std::min(height, goal);
}

// --- Transitions

void CameraControl::TakeSources(bool withSize) {
  const bool sized = withSize && IsFlat();
  sourceRadius = radius;
  sourceY = Y;
  sourceAngle = angle;
  if (sized) sourceOrSize = mCacheCamera->HalfHeight();
  if (curCameraBehaviourType == ECameraBehaviourType::ESmooth) return;
  transitionRadius.value = sourceRadius;
  transitionY.value = sourceY;
  transitionAngle.value = sourceAngle;
  if (sized) transitionOrSize.value = sourceOrSize;
}

void CameraControl::BeginSmooth(bool withSize) {
  TakeSources(withSize);
  curTime = 0;
  CurCameraBehaviourType(ECameraBehaviourType::ESmooth);
}

void CameraControl::SmoothRadius(float value, float begin, float time) {
  BeginSmooth(true);
  transitionRadius = {value, begin, time};
}

void CameraControl::SmoothY(float value, float begin, float time) {
  BeginSmooth(true);
  transitionY = {value, begin, time};
}

void CameraControl::SmoothYAcceleration(float value, float begin, float time, float acceleration,
                                        float initialVelocity) {
  BeginSmooth(false);
  transitionY = {value, begin, time, acceleration, initialVelocity};
}

void CameraControl::SmoothAngle(float value, float begin, float time) {
  BeginSmooth(true);
  sourceAngle = NormalizeAngle(angle);
  transitionAngle = {ShortWay(sourceAngle, WholeDegrees(value)), begin, time};
}

void CameraControl::SmoothAngle2(float value, float begin, float time) {
  BeginSmooth(false);
  sourceAngle = NormalizeAngle(angle);
  transitionAngle = {LongWay(sourceAngle, WholeDegrees(value)), begin, time};
}

void CameraControl::SmoothOrSize(float value, float begin, float time) {
  if (!IsFlat()) return;
  TakeSources(true);
  transitionOrSize = {value, begin, time};
}

void CameraControl::Transition(float srcRadius, float srcY, float srcAngle, const TransitionParam& targetRadius,
                               const TransitionParam& targetY, const TransitionParam& targetAngle) {
  BeginSmooth(false);
  sourceRadius = srcRadius;
  sourceY = srcY;
  sourceAngle = srcAngle;
  transitionRadius = targetRadius;
  transitionY = targetY;
  transitionAngle = targetAngle;
  transitionAngle.value = ShortWay(srcAngle, NormalizeAngle(targetAngle.value));
}

float CameraControl::NormalizeAngle(float angle) {
  return WholeDegrees(MathUtil::RadianToDegree(angle));
}

void CameraControl::CacheValue(float radius, float y, float angle) {
  cacheRadius = radius;
  cacheY = y;
  cacheAngle = NormalizeAngle(angle);
}

void CameraControl::EnterArea(const Ref<CameraTransitionArea>& area) {
  mCurArea = area;
  isSmooth = area->smooth;
  accelerateTime = area->accelerateTime;
  accelerateScale = area->accelerateScale;
  accelerateTime2 = area->accelerateTime2;
  accelerateScale2 = area->accelerateScale2;
  AreaTransition(area->trsRadius, area->trsY, area->trsAngle);
}

void CameraControl::LeaveArea(const Ref<CameraTransitionArea>& area) {
  if (area != mCurArea) return;
  isSmooth = cacheIsSmooth;
  const auto backTo = [](float value, TransitionParam way) {
    way.value = value;
    return way;
  };
  AreaTransition(backTo(cacheRadius, area->trsRadius), backTo(cacheY, area->trsY), backTo(cacheAngle, area->trsAngle));
}

void CameraControl::AreaTransition(const TransitionParam& toRadius, const TransitionParam& toY,
                                   const TransitionParam& toAngle) {
  Transition(radius, Y, angle, toRadius, toY, toAngle);
  CameraAct::ForgetOrbit(*this);
}

// --- For those who change the view for a while

CameraView CameraControl::Goal() const {
  CameraView goal{radius,
                  Y,
                  angle,
                  fovChanges > 0 ? targetFov : Fov(),
                  offsetGlides ? offSetTarget : offSet,
                  curCameraBehaviourType};
  if (curCameraBehaviourType == ECameraBehaviourType::ESmooth) {
    goal.radius = transitionRadius.value;
    goal.y = transitionY.value;
    goal.angle = transitionAngle.value;
  }
  if (goal.mode == ECameraBehaviourType::ESmooth || goal.mode == ECameraBehaviourType::EAnimation) {
    const bool isQueued = nextCameraBehaviourType != ECameraBehaviourType::EInvalid;
    goal.mode = isQueued ? nextCameraBehaviourType : defaultCameraBehaviourType;
  }
  return goal;
}

void CameraControl::SetTo(const CameraChange& to) {
  const bool moves = curCameraBehaviourType == ECameraBehaviourType::ESmooth;
  const auto put = [moves](float& now, float& source, TransitionParam& way, std::optional<float> value, float byActs) {
    if (!value) return;
    const bool isOnItsWay = moves && way.value != source;
    if (isOnItsWay && (way.value == value || way.value != byActs)) return;
    now = *value;
    if (moves) source = way.value = *value;
  };
  put(radius, sourceRadius, transitionRadius, to.radius, actRadius);
  put(Y, sourceY, transitionY, to.y, actY);
  put(angle, sourceAngle, transitionAngle, to.angle, actAngle);
  if (moves && HasArrived()) NextCameraBehaviour();
  SetLens(to);
}

void CameraControl::GlideTo(const CameraChange& to, float seconds) {
  const bool isOnItsWay = curCameraBehaviourType == ECameraBehaviourType::ESmooth &&
                          to.radius.value_or(transitionRadius.value) == transitionRadius.value &&
                          to.y.value_or(transitionY.value) == transitionY.value &&
                          to.angle.value_or(transitionAngle.value) == transitionAngle.value;
  if (to.radius && !isOnItsWay) SmoothRadius(actRadius = *to.radius, 0, seconds);
  if (to.y && !isOnItsWay) SmoothY(actY = *to.y, 0, seconds);
  if (to.angle && !isOnItsWay) {
    const float degrees = MathUtil::RadianToDegree(*to.angle);
    SmoothAngle(degrees + std::copysign(0.001f, degrees), 0, seconds);  // whole ones may have lost a little
    actAngle = transitionAngle.value;
  }
  SetLens(to);
}

void CameraControl::SetLens(const CameraChange& to) {
  if (to.fov) Fov(*to.fov);
  if (to.offset && (!offsetGlides || offSetTarget != *to.offset)) offSet = *to.offset;
}

void CameraControl::Resume(ECameraBehaviourType mode) {
  if (mode != ECameraBehaviourType::EFollow) return;
  if (curCameraBehaviourType == ECameraBehaviourType::ESmooth) {
    nextCameraBehaviourType = mode;
  } else {
    CurCameraBehaviourType(mode);
  }
  const CameraView goal = Goal();
  ResetFollowParam(goal.radius, goal.y, goal.angle);
}

// --- Field of view and offsets

float CameraControl::Fov() const {
  const Ref<host::Camera> camera = Self().Get<host::Camera>();
  return camera ? camera->Fov() : 0;
}

void CameraControl::Fov(float value) {
  targetFov = value;  // also when it is there: it may be on its way elsewhere
  if (value == Fov()) return;
  Run(ChangeFov(value > Fov() ? 0.2f : -0.2f));
}

Routine CameraControl::ChangeFov(float step) {
  const Ref<host::Camera> camera = Self().Get<host::Camera>();
  ++fovChanges;
  while (camera && (targetFov - camera->Fov()) * step > 0) {
    camera->Fov(camera->Fov() + step);
    co_await Seconds{0.01f};
  }
  --fovChanges;
}

void CameraControl::OffsetSmoothTo(Vec3 value) {
  offSetTarget = value;
  offsetGlides = true;
  Stop(offsetGlide);
  offsetGlide = Run(Glide(&CameraControl::offSet, &CameraControl::offSetTarget, &CameraControl::OffsetSeconds));
}

void CameraControl::OffSetAdjustSmoothTo(Vec3 value) {
  offSetAdjustTarget = value;
  Stop(adjustGlide);
  adjustGlide =
      Run(Glide(&CameraControl::offSetAdjust, &CameraControl::offSetAdjustTarget, &CameraControl::AdjustSeconds));
}

Routine CameraControl::Glide(Vec3 CameraControl::*offset, Vec3 CameraControl::*target,
                             float (CameraControl::*seconds)()) {
  const Vec3 start = this->*offset;
  float time = 0;
  while (glm::distance(this->*offset, this->*target) > 0.01f) {
    time += host::Time().SmoothDelta();
    this->*offset = Lerp(start, this->*target, time / (this->*seconds)());
    co_await Seconds{0.01f};
  }
  this->*offset = this->*target;
  if (offset == &CameraControl::offSet) offsetGlides = false;
}

float CameraControl::OffsetSeconds() {
  return offsetSmoothTime = std::max(offsetSmoothTime, 0.03f);
}

float CameraControl::AdjustSeconds() {
  if (offSetAdjustSmoothTime < 0.001f) {
    host::LogError("camera offSetAdjustSmoothTo time can not be zero");
    offSetAdjustSmoothTime = 1;
  }
  return offSetAdjustSmoothTime;
}

void CameraControl::YOffset(float value) {
  yOffset = value;
  if (mFollowTarget) mFollowTarget->YOffset(value);
}

void CameraControl::ZOffset(float value) {
  zOffset = value;
  if (mFollowTarget) mFollowTarget->ZOffset(value);
}

void CameraControl::XOffset(float value) {
  xOffset = value;
  if (mFollowTarget) mFollowTarget->XOffset(value);
}

void CameraControl::RotateOffset(float value) {
  rotateOffset = value;
  if (mFollowTarget) mFollowTarget->RotateOffset(value);
}

void CameraControl::ZoomOffset(float value) {
  zoomOffset = value;
  if (mFollowTarget) mFollowTarget->ZoomOffset(value);
}

// --- The intro

// The clip moves the camera within its new parent, which moves with the target. It is no child of the target: the
// camera would go with it.
void CameraControl::PlayAnimation() {
  if (!clip) return;
  GiveBackParent();
  oldParent = Self().Parent();
  newParent = host::Node::Create("TempCameraParent");
  newParent->Position(Self().Position());
  newParent->Rotation(Self().Rotation());
  Self().Parent(newParent);
  Self().LocalPosition({});
  Self().LocalRotation({1, 0, 0, 0});
  mAnim = Self().Get<host::Animation>();
  if (!mAnim) mAnim = Self().Add<host::Animation>();
  mAnim->Add(clip, introClip);
  mAnim->Play(introClip);
  CurCameraBehaviourType(ECameraBehaviourType::EAnimation);
}

void CameraControl::ProcessBehaviour_Animation() {
  if (!mAnim || !mAnim->Playing(introClip)) return NextCameraBehaviour();
  if (!newParent) return;
  CalculateLookAtPos();
  const Vec3 toCamera = LookAtToCamera();
  newParent->Position(lookatPos + toCamera);
  newParent->Rotation(LookRotation(offSet - toCamera));
}

void CameraControl::GiveBackParent() {
  if (!newParent) return;
  if (mAnim) mAnim->Stop();
  Self().Parent(oldParent);
  host::Destroy(std::exchange(newParent, {}));
}

// --- The follow camera

velmora::FollowTarget& CameraControl::FollowTarget() {
  if (!mFollowTarget) mFollowTarget = Self().Get<velmora::FollowTarget>();
  if (!mFollowTarget) mFollowTarget = Self().Add<velmora::FollowTarget>();
  return *mFollowTarget;
}

void CameraControl::ResetFollowParam(float radius, float y, float angle) {
  ResetFollowParam(mLookAt, radius, y, angle, offSet);
}

void CameraControl::ResetFollowParam(const Ref<host::Node>& target, float radius, float y, float angle,
                                     Vec3 focusOffset) {
  FollowTarget().ResetParam(target, radius, y, angle, focusOffset);
}

void CameraControl::SetFollowSpeed(float speed) {
  FollowTarget().mDistanceSpeed = speed;
}

void CameraControl::SetFollowDistanceLimit(float min, float max) {
  FollowTarget().mMinDistance = min;
  FollowTarget().mMaxDistance = max;
}

void CameraControl::UpdateCameraZoom(float deltaDistance) {
  FollowTarget().UpdateCameraZoom(deltaDistance);
}

void CameraControl::UpdateCameraRot(Vec2 deltaOffset) {
  FollowTarget().UpdateCameraRot(deltaOffset);
}

void TransitionParam::Describe() {
  velmora::Describe<TransitionParam>("TransitionParam")
      .Field("value", &TransitionParam::value)
      .Field("beginTime", &TransitionParam::beginTime)
      .Field("timeLong", &TransitionParam::timeLong)
      .Field("acceleration", &TransitionParam::acceleration)
      .Field("initialVelocity", &TransitionParam::initialVelocity);
}

void CameraControl::Describe() {
  velmora::Describe<CameraControl>("CameraControl")
      .Base<host::Component>()
      .Field("OrthographicSize", &CameraControl::OrthographicSize)
      .Field("radius", &CameraControl::radius)
      .Field("Y", &CameraControl::Y)
      .Field("angle", &CameraControl::angle)
      .Field("offSet", &CameraControl::offSet)
      .Field("offSetAdjust", &CameraControl::offSetAdjust)
      .Field("lookatOffset", &CameraControl::lookatOffset)
      .Field("isSmooth", &CameraControl::isSmooth)
      .Field("cameraSmoothing", &CameraControl::cameraSmoothing)
      .Field("cameraSmoothStill", &CameraControl::cameraSmoothStill)
      .Field("accelerateTime", &CameraControl::accelerateTime)
      .Field("accelerateScale", &CameraControl::accelerateScale)
      .Field("accelerateTime2", &CameraControl::accelerateTime2)
      .Field("accelerateScale2", &CameraControl::accelerateScale2)
      .Field("clip", &CameraControl::clip)
      .Field("nextCameraBehaviourType", &CameraControl::nextCameraBehaviourType)
      .Field("defaultCameraBehaviourType", &CameraControl::defaultCameraBehaviourType);
}

}  // namespace velmora
