#include "action/camera/camera_acts.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <utility>

#include "action/acts/entity_act.h"
#include "action/camera/camera_attach.h"
#include "action/camera/camera_control_x.h"
#include "action/camera/camera_curve.h"
#include "action/camera/camera_path.h"
#include "action/camera/camera_shake.h"
#include "base/describe.h"
#include "host/app/log.h"
#include "host/draw/camera.h"
#include "scene/entity/entity.h"
#include "scene/root.h"

namespace velmora::Engine::Implement {

// --- Shakes

void ActCameraShake::OnTrigger() {
  static constexpr std::array<std::string_view, 6> names = {
      "VerticalShake", "HorizontalShake", "SpinShake", "ZoomShake", "SimpleVerticalShake", "SimpleHorizontalShake"};
  Enable(false);
  if (SelfActive && !IsHeros()) return;
  const auto name = std::find(names.begin(), names.end(), StrShakeType);
  const auto type = static_cast<CameraShake::CameraShakeType>(name == names.end() ? 0 : name - names.begin());
  shakeComp = CameraShake::Begin(Force, Spring, Attenuation, LifeTime, type);
}

void ActCameraShake::Pause() {
  if (shakeComp) shakeComp->Enable(false);
}

void ActCameraShake::Restart() {
  if (shakeComp && !shakeComp->LifeOver()) shakeComp->Enable(true);
}

void ActCameraShake::OnDestroy() {
  CameraAct::OnDestroy();
  if (shakeComp) shakeComp->OnDestroy();
  shakeComp = nullptr;
}

void ActCameraShake::Describe() {
  velmora::Describe<ActCameraShake>("Engine.Implement.ActCameraShake")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::CameraShake))
      .Field("SelfActive", &ActCameraShake::SelfActive)
      .Field("Force", &ActCameraShake::Force)
      .Field("Spring", &ActCameraShake::Spring)
      .Field("StrShakeType", &ActCameraShake::StrShakeType)
      .Field("Attenuation", &ActCameraShake::Attenuation)
      .Field("LifeTime", &ActCameraShake::LifeTime);
}

// --- Out and back

void ActCameraCurve::OnTrigger() {
  const Ref<CameraControl> control = SelfActive && !IsHeros() ? nullptr : TakeControl();
  if (!control) return Enable(false);
  revertEnd = false;
  out = 0;
  CameraChange orbit;
  isSet = InstantChange && control->Goal().mode != ECameraBehaviourType::EFollow;  // which has an orbit of its own
  if (isSet && Radius != 0) orbit.radius = Radius;
  if (isSet && Y != 0) orbit.y = Y;
  if (RestoreToOriginal) NoteView(orbit);
  control->SetTo(orbit);
  if (RevertTime <= 0) Enable(false);
}

void ActCameraCurve::Update() {
  if (InstantChange) return;
  const float time = LocalTime();
  if (MoveTime > 0 && time >= StartToMove && time <= StartToMove + MoveTime) MoveOut((time - StartToMove) / MoveTime);
  if (RevertTime > 0 && time > StartToRevert && !revertEnd) {
    const float back = (time - StartToRevert) / RevertTime;
    revertEnd = back >= 1;
    MoveOut(1 - back);
  }
}

void ActCameraCurve::MoveOut(float part) {
  const Ref<CameraControl> control = Control();
  if (!control) return;
  out = std::clamp(part, 0.f, 1.f);
  addedRadius.Set(*control, Radius * out);
  addedY.Set(*control, Y * out);
}

void ActCameraCurve::OnDestroy() {
  CameraAct::OnDestroy();
  addedRadius.End();
  addedY.End();
  const CameraChange view = GiveBackView();
  const Ref<CameraControl> control = Control();
  if (!control || !hasTriggered) return;
  const float life = EntityAct()->LiftTime();
  if (!RestoreToOriginal && life > 0 && StartToRevert >= life) {  // it doesn't come back in its act: it stays
    control->radius += Radius * out;
    control->Y += Y * out;
  }
  control->SetTo(view);
  if (isSet) control->Resume(control->Goal().mode);  // others may have let it follow again, from where it was set to
}

void ActCameraCurve::Describe() {
  velmora::Describe<ActCameraCurve>("Engine.Implement.ActCameraCurve")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::CameraCurve))
      .Field("SelfActive", &ActCameraCurve::SelfActive)
      .Field("Radius", &ActCameraCurve::Radius)
      .Field("Y", &ActCameraCurve::Y)
      .Field("Angle", &ActCameraCurve::Angle)
      .Field("InstantChange", &ActCameraCurve::InstantChange)
      .Field("StartToMove", &ActCameraCurve::StartToMove)
      .Field("MoveTime", &ActCameraCurve::MoveTime)
      .Field("StartToRevert", &ActCameraCurve::StartToRevert)
      .Field("RevertTime", &ActCameraCurve::RevertTime)
      .Field("RestoreToOriginal", &ActCameraCurve::RestoreToOriginal)
      .Field("StopRestoreToOriginal", &ActCameraCurve::StopRestoreToOriginal);
}

// --- Paths

void ActCameraPath::OnTrigger() {
  loan.Request(CameraPathName, Bind<&ActCameraPath::OnLoaded>(this));
}

void ActCameraPath::OnLoaded(Ref<host::Object> asset) {
  const Ref<host::Node> object = asset.As<host::Node>();
  cameraPath = object ? object->Get<CameraPath>() : nullptr;
  if (!cameraPath || !Entity()) return;
  const Ref<host::Camera> camera = host::Camera::Main();
  const Ref<CameraControlX> present = camera ? camera->Self().Get<CameraControlX>() : nullptr;
  if (present) orbit.Set(*present, false);
  object->Position(Entity()->Position());
  cameraPath->lookAtTarget = true;
  cameraPath->target = Entity()->GameObject();
  cameraPath->playOnAwake = true;
}

void ActCameraPath::Update() {
  if (CameraCurve::HasCamera()) loan.GiveBack();
}

// A path that holds no longer places the camera; its control would bring it back to the hero meanwhile.
void ActCameraPath::Pause() {
  if (!cameraPath) return;
  const ICamera* camera = Root::Camera();
  const Ref<CameraControl> present = camera ? camera->GetCameraControl() : nullptr;
  if (cameraPath->IsPlaying() && present) control.Set(*present, false);
  cameraPath->PausePath();
}

void ActCameraPath::Restart() {
  if (cameraPath) cameraPath->ResumePath();
  control.End();
}

void ActCameraPath::OnDestroy() {
  CameraAct::OnDestroy();
  orbit.End();
  control.End();
  loan.GiveBack();
}

void ActCameraPath::Describe() {
  velmora::Describe<ActCameraPath>("Engine.Implement.ActCameraPath")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::CameraPath))
      .Field("CameraPathName", &ActCameraPath::CameraPathName);
}

// --- Rigs

void ActCameraAttach::OnTrigger() {
  Enable(false);
  attachComp = CameraAttach::AddCameraAttach();
  if (!attachComp) return host::LogWarning("attach component == null");
  attachComp->Enable(true);
  attachComp->Init(CameraAttachName, Entity()->GameObject(), AniControlOrientation);
}

void ActCameraAttach::Pause() {
  if (attachComp) attachComp->Enable(false);
}

void ActCameraAttach::Restart() {
  if (attachComp && !attachComp->LifeOver()) attachComp->Enable(true);
}

void ActCameraAttach::OnDestroy() {
  CameraAct::OnDestroy();
  if (attachComp) attachComp->OnDestroy();
  attachComp = nullptr;
}

void ActCameraAttach::Describe() {
  velmora::Describe<ActCameraAttach>("Engine.Implement.ActCameraAttach")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::CameraAttach))
      .Field("CameraAttachName", &ActCameraAttach::CameraAttachName)
      .Field("AniControlOrientation", &ActCameraAttach::AniControlOrientation);
}

}  // namespace velmora::Engine::Implement
