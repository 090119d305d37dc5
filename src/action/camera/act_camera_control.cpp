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
  if (!StartGetOriValue || !RestoreToOriginal || (SelfActive && !IsHeros())) return;
  const Ref<CameraControl> control = TakeControl();
  if (!control) return;
  NoteView();
  mode.Note(control->Id(), control->Goal().mode);
}

void ActCameraControl::OnTrigger() {
  ICamera* camera = Root::Camera();
  if (!camera || (SelfActive && !IsHeros())) return Enable(false);
  if (const Ref<CameraControl> control = TakeControl(); control && !ChangeView(*control)) return;
  Focus(*camera);
  initialized = true;
  if (RevertTime <= 0) Enable(false);
}

bool ActCameraControl::ChangeView(CameraControl& control) {
  CameraChange orbit, lens;
  if (Radius != 0) orbit.radius = Radius;
  if (Y != 0) orbit.y = Y;
  if (Angle != 0) {
    const std::optional<float> degrees = WantedAngle();
    if (!degrees) return false;
    orbit.angle = *degrees / degreesOfRadian;
  }
  if (HeightOffset != 0) lens.offset = Vec3(0, HeightOffset, 0);
  if (Fov != 0) lens.fov = Fov;

  const CameraView before = control.Goal();
  const bool holds = InstantChange && StopRestoreToOriginal;
  if (RestoreToOriginal) NoteView({orbit.radius, orbit.y, orbit.angle, lens.fov, lens.offset});
  if (holds) {
    mode.Change(control.Id(), before.mode);
    control.radius = before.radius;  // what is on its way would stop halfway
    control.Y = before.y;
    control.angle = before.angle;
    control.CurCameraBehaviourType(ECameraBehaviourType::ENormal);
  } else if (RestoreToOriginal) {
    mode.Note(control.Id(), before.mode);
  }
  InstantChange ? control.SetTo(orbit) : control.GlideTo(orbit, MoveTime);
  if (!holds) control.Resume(before.mode);
  control.SetLens(lens);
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
  const Ref<IEntity> target = targets.empty() ? nullptr : Ref<IEntity>(targets.front()), before = camera.LookAtTarget();
  const Vec3 place = target ? target->Position() : EntityAct()->TargetPos();
  const bool toMiddle = FocusMiddle && before && (target || place != Vec3()), toTarget = FocusTarget && target;
  const Ref<CameraControl> control = Control();
  if (toMiddle || (RestoreToOriginal && (FocusSelf || toTarget))) focus.Change(control ? control->Id() : 0, before);

  if (FocusSelf) camera.ChangeLookAt(Entity(), focusTime);
  if (toTarget) camera.ChangeLookAt(target, focusTime);
  watched = camera.LookAtTarget();
  if (!toMiddle) return;
  middle = host::Node::Create("CameraFocus");
  middle->Position((Entity()->Position() + place) * 0.5f);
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
  const CameraChange view = GiveBackView();
  const std::optional<Ref<IEntity>> target = focus.GiveBack();
  const std::optional<ECameraBehaviourType> before = mode.GiveBack();
  ICamera* camera = Root::Camera();
  const Ref<CameraControl> control = Control();
  const bool isThere = camera && camera->GetCameraControl() == control;  // not another level's
  if (std::exchange(initialized, false) && isThere) {
    const bool isOurs = camera->LookAtTarget() == watched;  // else others have turned it meanwhile
    if (target && *target && isOurs) camera->ChangeLookAt(*target, 0);
    if (control) {
      const bool glides = (!InstantChange && LifeOver()) || StopRestoreToOriginal;
      glides ? control->GlideTo(view, RestoreTime) : control->SetTo(view);
      if (before) control->Resume(*before);
    }
  }
  host::Destroy(std::exchange(middle, {}));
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
