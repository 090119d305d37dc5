#include "action/camera/act_camera_control.h"

#include <algorithm>
#include <utility>

#include "action/acts/entity_act.h"
#include "base/describe.h"
#include "host/app/time.h"
#include "host/draw/camera.h"
#include "scene/entity/entity.h"
#include "scene/root.h"

namespace velmora::Engine::Implement {

namespace {

constexpr float degreesOfRadian = 57.29578f;
constexpr float focusTime = 0.5f;  // seconds in which the camera turns to another target
constexpr float slowMotion = 0.2f;

}  // namespace

void ActCameraControl::Start() {
  CameraAct::Start();
  if (StartGetOriValue) SaveView(RestoreToOriginal);
}

void ActCameraControl::OnTrigger() {
  ICamera* camera = Root::Camera();
  if (!camera || (SelfActive && !IsHeros())) return Enable(false);
  if (!StartGetOriValue) SaveView(RestoreToOriginal);
  if (FocusMiddle || (RestoreToOriginal && (FocusSelf || FocusTarget))) {
    oriLookAt = beforeFocus.lock();
    if (!oriLookAt) beforeFocus = oriLookAt = std::make_shared<const Ref<IEntity>>(camera->LookAtTarget());
  }
  if (!ChangeOrbit(*camera)) return;
  if (HeightOffset != 0) camera->Offset({0, HeightOffset, 0});
  if (Fov != 0) camera->Fov(Fov);
  Focus(*camera);
  initialized = true;
  if (RevertTime <= 0) Enable(false);
}

bool ActCameraControl::ChangeOrbit(ICamera& camera) {
  const Ref<CameraControl> control = Control();
  if (InstantChange && StopRestoreToOriginal && control) control->CurCameraBehaviourType(ECameraBehaviourType::ENormal);

  float radius = saved.radius, y = saved.y, angle = saved.angle;
  if (Radius != 0) {
    radius = Radius;
    InstantChange ? camera.Radius(Radius) : camera.SmoothRadius(Radius, 0, MoveTime);
  }
  if (Y != 0) {
    y = Y;
    InstantChange ? camera.Y(Y) : camera.SmoothY(Y, 0, MoveTime);
  }
  if (Angle != 0) {
    const std::optional<float> degrees = WantedAngle();
    if (!degrees) return false;
    angle = *degrees / degreesOfRadian;
    InstantChange ? camera.Angle(angle) : camera.SmoothAngle(*degrees, 0, MoveTime);
  }
  if (!control) return true;
  if (saved.mode == ECameraBehaviourType::EFollow) control->ResetFollowParam(radius, y, angle);
  if (!InstantChange) control->Resume(saved.mode);
  wanted = control->Goal();
  return true;
}

std::optional<float> ActCameraControl::WantedAngle() const {
  if (!AngleIsRelative) return Angle;
  const Ref<host::Camera> camera = host::Camera::Main();
  if (!camera) return {};
  const Vec3 place = Entity()->Position(), ahead = place + Entity()->Rotation() * Vec3(0, 0, 1);
  const bool facesLeft = camera->ToScreen(ahead).x < camera->ToScreen(place).x;
  const float facing = EulerAngles(Entity()->Rotation()).y;
  return OnlyInverse || facesLeft ? facing - Angle : facing + Angle;
}

void ActCameraControl::Focus(ICamera& camera) {
  const auto& targets = EntityAct()->TargetList();
  const Ref<IEntity> target = targets.empty() ? nullptr : Ref<IEntity>(targets.front());
  if (FocusSelf) camera.ChangeLookAt(Entity(), focusTime);
  if (FocusTarget && target) camera.ChangeLookAt(target, focusTime);

  const Vec3 place = target ? target->Position() : EntityAct()->TargetPos();
  if (!FocusMiddle || !*oriLookAt || (!target && place == Vec3())) return;
  middle = host::Node::Create("CameraFocus");
  middle->Position((Entity()->Position() + place) * 0.5f);
  const Ref<CameraControl> control = Control();
  control ? control->ChangeTarget(middle) : camera.SetTarget(middle, true);
}

void ActCameraControl::Update() {
  lifeTime = LocalTime();
  if (SlowEnd > 0 && lifeTime > SlowStart) host::Time().Scale(lifeTime < SlowEnd ? slowMotion : 1);
  if (lifeTime > std::max(MoveTime + RevertTime, SlowEnd)) LifeOver(true);
}

void ActCameraControl::OnDestroy() {
  CameraAct::OnDestroy();
  if (SlowEnd > 0 && std::exchange(lifeTime, 0.f) > SlowStart) host::Time().Scale(1);
  ICamera* camera = Root::Camera();
  if (std::exchange(initialized, false) && camera) Restore(*camera);
  before = nullptr;
  oriLookAt = nullptr;
  host::Destroy(std::exchange(middle, {}));
}

void ActCameraControl::Restore(ICamera& camera) {
  const Ref<CameraControl> control = Control();
  if (camera.GetCameraControl() != control) return;  // another level's
  if (oriLookAt && *oriLookAt && (RestoreToOriginal || middle)) camera.ChangeLookAt(*oriLookAt, 0);
  if (!control) return;
  if (!before) {  // what it has changed stays, but for the mode that it has switched off
    if (InstantChange && StopRestoreToOriginal) control->Resume(saved.mode);
    return;
  }
  const bool glides = (!InstantChange && LifeOver()) || StopRestoreToOriginal;
  glides ? control->GlideTo(*before, RestoreTime) : control->ReturnTo(*before, wanted);
  control->Resume(before->mode);
  if (before->mode == ECameraBehaviourType::EFollow) {
    control->ResetFollowParam(before->radius, before->y, before->angle);
  }
}

void ActCameraControl::Describe() {
  using Act = ActCameraControl;
  velmora::Describe<Act>("Engine.Implement.ActCameraControl")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::CameraControl))
      .Field("SelfActive", &Act::SelfActive)
      .Field("Radius", &Act::Radius)
      .Field("Y", &Act::Y)
      .Field("Angle", &Act::Angle)
      .Field("HeightOffset", &Act::HeightOffset)
      .Field("AngleIsRelative", &Act::AngleIsRelative)
      .Field("OnlyInverse", &Act::OnlyInverse)
      .Field("FocusSelf", &Act::FocusSelf)
      .Field("FocusTarget", &Act::FocusTarget)
      .Field("FocusMiddle", &Act::FocusMiddle)
      .Field("Fov", &Act::Fov)
      .Field("InstantChange", &Act::InstantChange)
      .Field("MoveTime", &Act::MoveTime)
      .Field("RevertTime", &Act::RevertTime)
      .Field("SlowStart", &Act::SlowStart)
      .Field("SlowEnd", &Act::SlowEnd)
      .Field("RestoreToOriginal", &Act::RestoreToOriginal)
      .Field("RestoreTime", &Act::RestoreTime)
      .Field("StartGetOriValue", &Act::StartGetOriValue)
      .Field("StopRestoreToOriginal", &Act::StopRestoreToOriginal);
}

}  // namespace velmora::Engine::Implement
