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

void ActCameraControl::Start() {
  CameraAct::Start();
  if (StartGetOriValue) SaveValues();
}

void ActCameraControl::SaveValues() {
  const ICamera* camera = Root::Camera();
  if (!camera) return;
  original = View::Of(*camera);
  if (original.control) oldCameraBehaviour = original.control->CurCameraBehaviourType();
}

void ActCameraControl::OnTrigger() {
  ICamera* camera = Root::Camera();
  if (!camera || (SelfActive && !IsHeros())) return Enable(false);
  if (!StartGetOriValue) SaveValues();
  const Ref<CameraControl>& control = original.control;
  if (InstantChange && StopRestoreToOriginal && control) control->CurCameraBehaviourType(ECameraBehaviourType::ENormal);
  if (FocusMiddle || FocusSelf || FocusTarget) oriLookAt = camera->LookAtTarget();

  float radius = original.radius, y = original.y, angle = original.angle;
  if (Radius != 0) {
    radius = Radius;
    InstantChange ? camera->Radius(Radius) : camera->SmoothRadius(Radius, 0, MoveTime);
  }
  if (Y != 0) {
    y = Y;
    InstantChange ? camera->Y(Y) : camera->SmoothY(Y, 0, MoveTime);
  }
  if (Angle != 0) {
    const std::optional<float> degrees = WantedAngle();
    if (!degrees) return;
    angle = *degrees / 57.29578f;
    InstantChange ? camera->Angle(angle) : camera->SmoothAngle(*degrees, 0, MoveTime);
  }
  if (control && oldCameraBehaviour == ECameraBehaviourType::EFollow) control->ResetFollowParam(radius, y, angle);
  if (HeightOffset != 0) camera->Offset({0, HeightOffset, 0});
  if (Fov != 0) camera->Fov(Fov);
  Focus(*camera);
  initialized = true;
  if (RevertTime <= 0) Enable(false);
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
  if (FocusSelf) camera.ChangeLookAt(Entity(), 0.5f);
  if (FocusTarget && target) camera.ChangeLookAt(target, 0.5f);

  const Vec3 place = target ? target->Position() : EntityAct()->TargetPos();
  if (!FocusMiddle || !oriLookAt || (!target && place == Vec3())) return;
  middle = host::Node::Create("CameraFocus");
  middle->Position((Entity()->Position() + place) * 0.5f);
  original.control ? original.control->ChangeTarget(middle) : camera.SetTarget(middle, true);
}

void ActCameraControl::Update() {
  lifeTime = LocalTime();
  if (SlowEnd > 0 && lifeTime > SlowStart) host::Time().Scale(lifeTime < SlowEnd ? 0.2f : 1);
  if (lifeTime > std::max(MoveTime + RevertTime, SlowEnd)) LifeOver(true);
}

void ActCameraControl::OnDestroy() {
  CameraAct::OnDestroy();
  if (SlowEnd > 0 && std::exchange(lifeTime, 0.f) > SlowStart) host::Time().Scale(1);
  if (!std::exchange(initialized, false)) return;
  if (ICamera* camera = Root::Camera()) Restore(*camera);
  oriLookAt = nullptr;
  host::Destroy(std::exchange(middle, {}));
}

void ActCameraControl::Restore(ICamera& camera) {
  if (!original.IsOf(camera)) return;
  if (oriLookAt && (RestoreToOriginal || middle)) camera.ChangeLookAt(oriLookAt, 0);
  if (!RestoreToOriginal) return;
  if ((!InstantChange && LifeOver()) || StopRestoreToOriginal) {
    camera.SmoothRadius(original.radius, 0, RestoreTime);
    camera.SmoothY(original.y, 0, RestoreTime);
    camera.SmoothAngle(original.angle * 57.29578f, 0, RestoreTime);
    camera.Fov(original.fov);
    camera.Offset(original.offset);
  } else {
    original.PutBack(camera);
  }
  if (original.control && oldCameraBehaviour == ECameraBehaviourType::EFollow) {
    original.control->ResetFollowParam(original.radius, original.y, original.angle);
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
