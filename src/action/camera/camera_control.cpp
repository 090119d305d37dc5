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
  sourceRadius_ = savedRadius_ = radius;
  sourceY_ = savedY_ = Y;
  sourceAngle_ = savedAngle_ = angle;
  wasSmooth_ = isSmooth;
  interruptSmooth_ = false;
  if (lookAt_) {
    lastTargetPos_ = lookAt_->Position();
    lookAtPos_ = lastTargetPos_ + LookTargetRotation() * Vec3(0, 0, lookatOffset);
  }
  camera_ = Self().Get<host::Camera>();
  if (const Ref<host::AudioListener> ears = Self().Get<host::AudioListener>()) ears->Enabled(false);
}

void CameraControl::Update() {
  if (!lookAt_) return;
  switch (curCameraBehaviourType_) {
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
  interruptSmooth_ = false;
  lastTargetPos_ = lookAt_->Position();
  Self().Position(Self().Position() + offSetAdjust);
}

void CameraControl::CurCameraBehaviourType(ECameraBehaviourType value) {
  if (value == curCameraBehaviourType_) return;
  const ECameraBehaviourType before = std::exchange(curCameraBehaviourType_, value);
  followBegins_ = value == ECameraBehaviourType::EFollow;
  if (before == ECameraBehaviourType::EAnimation) GiveBackParent();
}

void CameraControl::NextCameraBehaviour() {
  const auto next = std::exchange(nextCameraBehaviourType, ECameraBehaviourType::EInvalid);
  CurCameraBehaviourType(next == ECameraBehaviourType::EInvalid ? defaultCameraBehaviourType : next);
}

bool CameraControl::IsFlat() const {
  return camera_ && camera_->Flat();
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
  const bool isThere = lookAt_ && glm::distance(lookAt_->Position(), trans->Position()) < 0.1f;
  lookAt_ = trans;
  if (isThere) return;
  cameraVelocity_ = {};
  lastTargetPos_ = trans->Position();
  lookAtPos_ = lastTargetPos_ + LookTargetRotation() * Vec3(0, 0, lookatOffset);
  Self().Position(lookAtPos_ +
                  Vec3(sourceRadius_ * std::sin(sourceAngle_), sourceY_, sourceRadius_ * std::cos(sourceAngle_)));
  Self().LookAt(lookAtPos_);
}

void CameraControl::ChangeTarget(const Ref<host::Node>& trans, float smoothTime) {
  if (trans == lookAt_ || !IsThere(trans)) return;
  lookAt_ = trans;
  lastTargetPos_ = trans->Position();
  targetSmoothTime_ = smoothTime;
}

Quat CameraControl::LookTargetRotation() const {
  return Euler({0, lookAt_->Angles().y, 0});
}

void CameraControl::CalculateLookAtPos() {
  const Vec3 target = lookAt_->Position(), facing = LookTargetRotation() * Vec3(0, 0, 1);
  const float step = host::Time().Delta();
  if (!isSmooth || interruptSmooth_) {
    const Vec3 goal = lastTargetPos_ + facing * lookatOffset;
    const float time = targetSmoothTime_ != 0 ? targetSmoothTime_ : cameraSmoothing;
    lookAtPos_ = Damp(lookAtPos_, goal, cameraVelocity_, time, step);
    lookAtPos_ += target - lastTargetPos_;
    if (glm::distance(lookAtPos_, goal) < 0.0001f) targetSmoothTime_ = 0;
    return;
  }
  float lead = 0, time = targetSmoothTime_;
  if (time == 0) {
    const bool moves = !Near(target, lastTargetPos_);
    lead = moves ? lookatOffset : 0;
    time = moves ? cameraSmoothing : cameraSmoothStill;
  }
  lookAtPos_ = Damp(lookAtPos_, target + facing * lead, cameraVelocity_, time, step);
}

// --- Where the camera stands

Vec2 CameraControl::Curve() const {
  return curCameraBehaviourType_ == ECameraBehaviourType::EFollow ? Vec2() : Vec2(curveRadius, curveY);
}

Vec3 CameraControl::LookAtToCamera(float zoom) const {
  const float out = radius + Curve().x;
  return (1 + zoom) * Vec3(out * std::sin(angle), Y + Curve().y, out * std::cos(angle));
}

void CameraControl::Aim() {
  Self().LookAt(lookAtPos_ + offSet + Vec3(xOffset_, yOffset_, zOffset_));
  if (rotateOffset_ != 0) Self().Turn({0, 0, rotateOffset_});
}

void CameraControl::ProcessBehaviour_Normal() {
  CalculateLookAtPos();
  Self().Position(lookAtPos_ + LookAtToCamera(zoomOffset_));
  Aim();
  Self().Position(lookAtPos_ - Self().Forward() * (radius + Curve().x) + offSet +
                  Vec3(sxOffset_, syOffset_, szOffset_));
}

void CameraControl::ProcessBehaviour_Follow() {
  velmora::FollowTarget& rig = FollowTarget();
  if (std::exchange(followBegins_, false) || rig.mTarget != lookAt_) rig.DoStart(lookAt_, radius, Y, angle, offSet);
  rig.DoUpdate();
  const float vertical = MathUtil::DegreeToRadian(rig.CurVertDegree());
  angle = MathUtil::DegreeToRadian(rig.CurHoriDegree());
  radius = rig.CurDistance() * std::cos(vertical);
  Y = rig.CurDistance() * std::sin(vertical) + offSet.y + rig.VirtualPosOffset().y;
  lookAtPos_ = lookAt_->Position();
}

bool CameraControl::Resizes() const {
  return IsFlat() && IsAway(transitionSize_, OrthographicSize);
}

bool CameraControl::HasArrived() const {
  return !IsAway(transitionRadius_, radius) && !IsAway(transitionY_, Y) && !IsAway(transitionAngle_, angle) &&
         !Resizes();
}

void CameraControl::ProcessBehaviour_Smooth() {
  if (HasArrived()) {
    NextCameraBehaviour();
    transitionTime_ = 0;
    return;
  }
  float scale = transitionTime_ < accelerateTime ? accelerateScale : 1;
  if (transitionTime_ > accelerateTime2) scale = accelerateScale2;
  transitionTime_ += scale * host::Time().SmoothDelta();

  radius = Moved(transitionRadius_, sourceRadius_, radius, scale);
  Y = MovedHeight(scale);
  angle = Moved(transitionAngle_, sourceAngle_, angle, 1);
  if (Resizes() && transitionTime_ > transitionSize_.beginTime) {
    OrthographicSize = Moved(transitionSize_, sourceSize_, OrthographicSize, 1);
    camera_->HalfHeight(OrthographicSize);
  }

  CalculateLookAtPos();
  Self().Position(lookAtPos_ + LookAtToCamera());
  Aim();
  Self().Position(lookAtPos_ - Self().Forward() * (radius + Curve().x));
}

float CameraControl::Moved(const TransitionParam& way, float source, float now, float scale) const {
  if (transitionTime_ <= way.beginTime || !IsAway(way, now)) return now;
  return Lerp(source, scale * way.value, (transitionTime_ - way.beginTime) / way.timeLong);
}

float CameraControl::MovedHeight(float scale) const {
  const auto& [goal, begin, timeLong, acceleration, velocity] = transitionY_;
  if (acceleration == 0) return Moved(transitionY_, sourceY_, Y, scale);
  if (transitionTime_ <= begin || !IsAway(transitionY_, Y)) return Y;
  const float t = transitionTime_ - begin;
  const float height = sourceY_ + velocity * t + 0.5f * acceleration * t * t;
  return goal < sourceY_ ? std::max(height, goal) : std::min(height, goal);
}

// --- Transitions

void CameraControl::TakeSources(bool withSize) {
  const bool sized = withSize && IsFlat();
  sourceRadius_ = radius;
  sourceY_ = Y;
  sourceAngle_ = angle;
  if (sized) sourceSize_ = camera_->HalfHeight();
  if (curCameraBehaviourType_ == ECameraBehaviourType::ESmooth) return;
  transitionRadius_.value = sourceRadius_;
  transitionY_.value = sourceY_;
  transitionAngle_.value = sourceAngle_;
  if (sized) transitionSize_.value = sourceSize_;
}

void CameraControl::BeginSmooth(bool withSize) {
  TakeSources(withSize);
  transitionTime_ = 0;
  CurCameraBehaviourType(ECameraBehaviourType::ESmooth);
}

void CameraControl::SmoothRadius(float value, float begin, float time) {
  BeginSmooth(true);
  transitionRadius_ = {value, begin, time};
}

void CameraControl::SmoothY(float value, float begin, float time) {
  BeginSmooth(true);
  transitionY_ = {value, begin, time};
}

void CameraControl::SmoothYAcceleration(float value, float begin, float time, float acceleration,
                                        float initialVelocity) {
  BeginSmooth(false);
  transitionY_ = {value, begin, time, acceleration, initialVelocity};
}

void CameraControl::SmoothAngle(float value, float begin, float time) {
  BeginSmooth(true);
  sourceAngle_ = NormalizeAngle(angle);
  transitionAngle_ = {ShortWay(sourceAngle_, WholeDegrees(value)), begin, time};
}

void CameraControl::SmoothAngle2(float value, float begin, float time) {
  BeginSmooth(false);
  sourceAngle_ = NormalizeAngle(angle);
  transitionAngle_ = {LongWay(sourceAngle_, WholeDegrees(value)), begin, time};
}

void CameraControl::SmoothOrSize(float value, float begin, float time) {
  if (!IsFlat()) return;
  TakeSources(true);
  transitionSize_ = {value, begin, time};
}

void CameraControl::Transition(float srcRadius, float srcY, float srcAngle, const TransitionParam& targetRadius,
                               const TransitionParam& targetY, const TransitionParam& targetAngle) {
  BeginSmooth(false);
  sourceRadius_ = srcRadius;
  sourceY_ = srcY;
  sourceAngle_ = srcAngle;
  transitionRadius_ = targetRadius;
  transitionY_ = targetY;
  transitionAngle_ = targetAngle;
  transitionAngle_.value = ShortWay(srcAngle, NormalizeAngle(targetAngle.value));
}

float CameraControl::NormalizeAngle(float angle) {
  return WholeDegrees(MathUtil::RadianToDegree(angle));
}

void CameraControl::CacheValue(float radius, float y, float angle) {
  savedRadius_ = radius;
  savedY_ = y;
  savedAngle_ = NormalizeAngle(angle);
}

void CameraControl::EnterArea(const Ref<CameraTransitionArea>& area) {
  area_ = area;
  isSmooth = area->smooth;
  accelerateTime = area->accelerateTime;
  accelerateScale = area->accelerateScale;
  accelerateTime2 = area->accelerateTime2;
  accelerateScale2 = area->accelerateScale2;
  AreaTransition(area->trsRadius, area->trsY, area->trsAngle);
}

void CameraControl::LeaveArea(const Ref<CameraTransitionArea>& area) {
  if (area != area_) return;
  isSmooth = wasSmooth_;
  const auto backTo = [](float value, TransitionParam way) {
    way.value = value;
    return way;
  };
  AreaTransition(backTo(savedRadius_, area->trsRadius), backTo(savedY_, area->trsY),
                 backTo(savedAngle_, area->trsAngle));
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
                  fovChanges_ > 0 ? targetFov_ : Fov(),
                  isOffsetGliding_ ? offsetTarget_ : offSet,
                  curCameraBehaviourType_};
  if (curCameraBehaviourType_ == ECameraBehaviourType::ESmooth) {
    goal.radius = transitionRadius_.value;
    goal.y = transitionY_.value;
    goal.angle = transitionAngle_.value;
  }
  if (goal.mode == ECameraBehaviourType::ESmooth || goal.mode == ECameraBehaviourType::EAnimation) {
    const bool isQueued = nextCameraBehaviourType != ECameraBehaviourType::EInvalid;
    goal.mode = isQueued ? nextCameraBehaviourType : defaultCameraBehaviourType;
  }
  return goal;
}

void CameraControl::SetTo(const CameraChange& to) {
  const bool moves = curCameraBehaviourType_ == ECameraBehaviourType::ESmooth;
  const auto put = [moves](float& now, float& source, TransitionParam& way, std::optional<float> value, float byActs) {
    if (!value) return;
    const bool isOnItsWay = moves && way.value != source;
    if (isOnItsWay && (way.value == value || way.value != byActs)) return;
    now = *value;
    if (moves) source = way.value = *value;
  };
  put(radius, sourceRadius_, transitionRadius_, to.radius, actRadius_);
  put(Y, sourceY_, transitionY_, to.y, actY_);
  put(angle, sourceAngle_, transitionAngle_, to.angle, actAngle_);
  if (moves && HasArrived()) NextCameraBehaviour();
  SetLens(to);
}

void CameraControl::GlideTo(const CameraChange& to, float seconds) {
  const bool isOnItsWay = curCameraBehaviourType_ == ECameraBehaviourType::ESmooth &&
                          to.radius.value_or(transitionRadius_.value) == transitionRadius_.value &&
                          to.y.value_or(transitionY_.value) == transitionY_.value &&
                          to.angle.value_or(transitionAngle_.value) == transitionAngle_.value;
  if (to.radius && !isOnItsWay) SmoothRadius(actRadius_ = *to.radius, 0, seconds);
  if (to.y && !isOnItsWay) SmoothY(actY_ = *to.y, 0, seconds);
  if (to.angle && !isOnItsWay) {
    const float degrees = MathUtil::RadianToDegree(*to.angle);
    SmoothAngle(degrees + std::copysign(0.001f, degrees), 0, seconds);  // whole ones may have lost a little
    actAngle_ = transitionAngle_.value;
  }
  SetLens(to);
}

void CameraControl::SetLens(const CameraChange& to) {
  if (to.fov) Fov(*to.fov);
  if (to.offset && (!isOffsetGliding_ || offsetTarget_ != *to.offset)) offSet = *to.offset;
}

void CameraControl::Resume(ECameraBehaviourType mode) {
  if (mode != ECameraBehaviourType::EFollow) return;
  if (curCameraBehaviourType_ == ECameraBehaviourType::ESmooth) {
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
  targetFov_ = value;  // also when it is there: it may be on its way elsewhere
  if (value == Fov()) return;
  Self().ActiveInTree() ? void(Run(ChangeFov(value > Fov() ? 0.2f : -0.2f))) : ArriveAtFov();
}

void CameraControl::SwitchedOff() {
  if (fovChanges_ > 0 && !Self().ActiveInTree()) ArriveAtFov();
}

// Routines end with the node, and begin on none that is switched off.
void CameraControl::ArriveAtFov() {
  fovChanges_ = 0;
  if (const Ref<host::Camera> camera = Self().Get<host::Camera>()) camera->Fov(targetFov_);
}

Routine CameraControl::ChangeFov(float step) {
  const Ref<host::Camera> camera = Self().Get<host::Camera>();
  ++fovChanges_;
  while (camera && (targetFov_ - camera->Fov()) * step > 0) {
    camera->Fov(camera->Fov() + step);
    co_await Seconds{0.01f};
  }
  --fovChanges_;
}

void CameraControl::OffsetSmoothTo(Vec3 value) {
  offsetTarget_ = value;
  isOffsetGliding_ = true;
  Stop(offsetGlide_);
  offsetGlide_ = Run(Glide(&CameraControl::offSet, &CameraControl::offsetTarget_, &CameraControl::OffsetSeconds));
}

void CameraControl::OffSetAdjustSmoothTo(Vec3 value) {
  adjustTarget_ = value;
  Stop(adjustGlide_);
  adjustGlide_ = Run(Glide(&CameraControl::offSetAdjust, &CameraControl::adjustTarget_, &CameraControl::AdjustSeconds));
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
  if (offset == &CameraControl::offSet) isOffsetGliding_ = false;
}

float CameraControl::OffsetSeconds() {
  return offsetSmoothTime_ = std::max(offsetSmoothTime_, 0.03f);
}

float CameraControl::AdjustSeconds() {
  if (adjustSmoothTime_ < 0.001f) {
    host::LogError("camera offSetAdjustSmoothTo time can not be zero");
    adjustSmoothTime_ = 1;
  }
  return adjustSmoothTime_;
}

void CameraControl::YOffset(float value) {
  yOffset_ = value;
  if (followTarget_) followTarget_->YOffset(value);
}

void CameraControl::ZOffset(float value) {
  zOffset_ = value;
  if (followTarget_) followTarget_->ZOffset(value);
}

void CameraControl::XOffset(float value) {
  xOffset_ = value;
  if (followTarget_) followTarget_->XOffset(value);
}

void CameraControl::RotateOffset(float value) {
  rotateOffset_ = value;
  if (followTarget_) followTarget_->RotateOffset(value);
}

void CameraControl::ZoomOffset(float value) {
  zoomOffset_ = value;
  if (followTarget_) followTarget_->ZoomOffset(value);
}

// --- The intro

// The clip moves the camera within its new parent, which moves with the target. It is no child of the target: the
// camera would go with it.
void CameraControl::PlayAnimation() {
  if (!clip) return;
  GiveBackParent();
  oldParent_ = Self().Parent();
  newParent_ = host::Node::Create("TempCameraParent");
  newParent_->Position(Self().Position());
  newParent_->Rotation(Self().Rotation());
  Self().Parent(newParent_);
  Self().LocalPosition({});
  Self().LocalRotation({1, 0, 0, 0});
  animation_ = Self().Get<host::Animation>();
  if (!animation_) animation_ = Self().Add<host::Animation>();
  animation_->Add(clip, introClip);
  animation_->Play(introClip);
  CurCameraBehaviourType(ECameraBehaviourType::EAnimation);
}

void CameraControl::ProcessBehaviour_Animation() {
  if (!animation_ || !animation_->Playing(introClip)) return NextCameraBehaviour();
  if (!newParent_) return;
  CalculateLookAtPos();
  const Vec3 toCamera = LookAtToCamera();
  newParent_->Position(lookAtPos_ + toCamera);
  newParent_->Rotation(LookRotation(offSet - toCamera));
}

void CameraControl::GiveBackParent() {
  if (!newParent_) return;
  if (animation_) animation_->Stop();
  Self().Parent(oldParent_);
  host::Destroy(std::exchange(newParent_, {}));
}

// --- The follow camera

velmora::FollowTarget& CameraControl::FollowTarget() {
  if (!followTarget_) followTarget_ = Self().Get<velmora::FollowTarget>();
  if (!followTarget_) followTarget_ = Self().Add<velmora::FollowTarget>();
  return *followTarget_;
}

void CameraControl::ResetFollowParam(float radius, float y, float angle) {
  ResetFollowParam(lookAt_, radius, y, angle, offSet);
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
