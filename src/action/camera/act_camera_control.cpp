#include "action/camera/act_camera_control.h"

#include <algorithm>
#include <utility>

#include "action/acts/entity_act.h"
#include "action/camera/camera_control_x.h"
#include "base/describe.h"
#include "host/draw/camera.h"
#include "scene/entity/entity.h"
#include "scene/root.h"

namespace velmora::Engine::Implement {

namespace {

constexpr float degreesOfRadian = 57.29578f;
constexpr float focusTime = 0.5f;  // seconds in which the camera turns to another target
constexpr float slowMotion = 0.2f;
constexpr const char* middleName = "CameraFocus";  // nobody else is called so

}  // namespace

void ActCameraControl::Start() {
  CameraAct::Start();
  if (!StartGetOriValue || !RestoreToOriginal || (SelfActive && !IsHeros())) return;
  const Ref<CameraControl> control = TakeControl();
  if (!control) return;
  NoteView();
  mode_.Note(control->Id(), control->Goal().mode, false);
}

void ActCameraControl::OnTrigger() {
  ICamera* camera = Root::Camera();
  if (!camera || (SelfActive && !IsHeros())) return Enable(false);
  if (const Ref<CameraControl> control = TakeControl(); control && !ChangeView(*control)) return;
  Turn(*camera);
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
  if (holds || RestoreToOriginal) mode_.Note(control.Id(), before.mode, holds);
  if (holds) {
    control.radius = before.radius;  // what is on its way would stop halfway
    control.Y = before.y;
    control.angle = before.angle;
    control.CurCameraBehaviourType(ECameraBehaviourType::ENormal);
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

ActCameraControl::Focus::Value ActCameraControl::Focus::Get(const ICamera& camera) {
  const Ref<CameraControl> control = camera.GetCameraControl();
  const Ref<CameraControlX> orbit = camera.GetGOECameraControl();
  const Ref<host::Node> place = control ? control->LookAt() : orbit ? orbit->mTarget : nullptr;
  return {camera.LookAtTarget(), place && place->Name() == middleName ? place : nullptr};
}

void ActCameraControl::Focus::Set(ICamera& camera, const Value& value) {
  if (value.who) camera.ChangeLookAt(value.who, value.seconds);
  if (!value.middle) return;
  const Ref<CameraControl> control = camera.GetCameraControl();
  control ? control->ChangeTarget(value.middle) : camera.SetTarget(value.middle, true);
}

void ActCameraControl::Turn(ICamera& camera) {
  const auto& targets = EntityAct()->TargetList();
  const Ref<IEntity> before = camera.LookAtTarget(), target = targets.empty() ? nullptr : Ref<IEntity>(targets.front());
  Ref<IEntity> who;
  if (FocusSelf) who = Entity();
  if (FocusTarget && target) who = target;

  const Vec3 place = target ? target->Position() : EntityAct()->TargetPos();
  if (FocusMiddle && before && (target || place != Vec3())) {
    middle_ = host::Node::Create(middleName);
    middle_->Position((Entity()->Position() + place) * 0.5f);
  }
  if (middle_ || (who && RestoreToOriginal)) {
    focus_.Set(camera, {who ? who : before, middle_, focusTime});
  } else if (who) {
    camera.ChangeLookAt(who, focusTime);
  }
}

void ActCameraControl::Update() {
  const float time = LocalTime();
  if (time < SlowEnd && time > SlowStart) speed_.Set(host::Time(), slowMotion);
  if (time >= SlowEnd) speed_.End();
  if (time > std::max(MoveTime + RevertTime, SlowEnd)) LifeOver(true);
}

void ActCameraControl::OnDestroy() {
  CameraAct::OnDestroy();
  speed_.End();
  focus_.End();
  host::Destroy(std::exchange(middle_, {}));
  const CameraChange view = GiveBackView();
  const std::optional<ECameraBehaviourType> before = mode_.GiveBack();
  const Ref<CameraControl> control = Control();
  if (!control || !hasTriggered) return;
  const bool glides = (!InstantChange && LifeOver()) || StopRestoreToOriginal;
  glides ? control->GlideTo(view, RestoreTime) : control->SetTo(view);
  if (before) control->Resume(*before);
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
