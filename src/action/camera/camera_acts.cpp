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
  shake_ = CameraShake::Begin(Force, Spring, Attenuation, LifeTime, type);
}

void ActCameraShake::Pause() {
  if (shake_) shake_->Enable(false);
}

void ActCameraShake::Restart() {
  if (shake_ && !shake_->LifeOver()) shake_->Enable(true);
}

void ActCameraShake::OnDestroy() {
  CameraAct::OnDestroy();
  if (shake_) shake_->OnDestroy();
  shake_ = nullptr;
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
  isBack_ = false;
  partOut_ = 0;
  CameraChange orbit;
  isSet_ = InstantChange && control->Goal().mode != ECameraBehaviourType::EFollow;  // which has an orbit of its own
  if (isSet_ && Radius != 0) orbit.radius = Radius;
  if (isSet_ && Y != 0) orbit.y = Y;
  if (RestoreToOriginal) NoteView(orbit);
  control->SetTo(orbit);
  if (RevertTime <= 0) Enable(false);
}

void ActCameraCurve::Update() {
  if (InstantChange) return;
  const float time = LocalTime();
  if (MoveTime > 0 && time >= StartToMove && time <= StartToMove + MoveTime) MoveOut((time - StartToMove) / MoveTime);
  if (RevertTime > 0 && time > StartToRevert && !isBack_) {
    const float back = (time - StartToRevert) / RevertTime;
    isBack_ = back >= 1;
    MoveOut(1 - back);
  }
}

void ActCameraCurve::MoveOut(float part) {
  const Ref<CameraControl> control = Control();
  if (!control) return;
  partOut_ = std::clamp(part, 0.f, 1.f);
  addedRadius_.Set(*control, Radius * partOut_);
  addedY_.Set(*control, Y * partOut_);
}

void ActCameraCurve::OnDestroy() {
  CameraAct::OnDestroy();
  addedRadius_.End();
  addedY_.End();
  const CameraChange view = GiveBackView();
  const Ref<CameraControl> control = Control();
  if (!control || !hasTriggered) return;
  const float life = EntityAct()->LiftTime();
  if (!RestoreToOriginal && life > 0 && StartToRevert >= life) {  // it doesn't come back in its act: it stays
    control->radius += Radius * partOut_;
    control->Y += Y * partOut_;
  }
  control->SetTo(view);
  if (isSet_) control->Resume(control->Goal().mode);  // others may have let it follow again, from where it was set to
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
  loan_.Request(CameraPathName, Bind<&ActCameraPath::OnLoaded>(this));
}

void ActCameraPath::OnLoaded(Ref<host::Object> asset) {
  const Ref<host::Node> object = asset.As<host::Node>();
  cameraPath_ = object ? object->Get<CameraPath>() : nullptr;
  if (!cameraPath_ || !Entity()) return;
  const Ref<host::Camera> camera = host::Camera::Main();
  const Ref<CameraControlX> present = camera ? camera->Self().Get<CameraControlX>() : nullptr;
  if (present) orbit_.Set(*present, false);
  object->Position(Entity()->Position());
  cameraPath_->lookAtTarget = true;
  cameraPath_->target = Entity()->GameObject();
  cameraPath_->playOnAwake = true;
}

void ActCameraPath::Update() {
  if (CameraCurve::HasCamera()) loan_.GiveBack();
}

// A path that holds no longer places the camera; its control would bring it back to the hero meanwhile.
void ActCameraPath::Pause() {
  if (!cameraPath_) return;
  const ICamera* camera = Root::Camera();
  const Ref<CameraControl> present = camera ? camera->GetCameraControl() : nullptr;
  if (cameraPath_->IsPlaying() && present) pausedControl_.Set(*present, false);
  cameraPath_->PausePath();
}

void ActCameraPath::Restart() {
  if (cameraPath_) cameraPath_->ResumePath();
  pausedControl_.End();
}

void ActCameraPath::OnDestroy() {
  CameraAct::OnDestroy();
  orbit_.End();
  pausedControl_.End();
  loan_.GiveBack();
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
  attachment_ = CameraAttach::AddCameraAttach();
  if (!attachment_) return host::LogWarning("attach component == null");
  attachment_->Enable(true);
  attachment_->Init(CameraAttachName, Entity()->GameObject(), AniControlOrientation);
}

void ActCameraAttach::Pause() {
  if (attachment_) attachment_->Enable(false);
}

void ActCameraAttach::Restart() {
  if (attachment_ && !attachment_->LifeOver()) attachment_->Enable(true);
}

void ActCameraAttach::OnDestroy() {
  CameraAct::OnDestroy();
  if (attachment_) attachment_->OnDestroy();
  attachment_ = nullptr;
}

void ActCameraAttach::Describe() {
  velmora::Describe<ActCameraAttach>("Engine.Implement.ActCameraAttach")
      .Base<ActComponent>()
      .Note(ActTypeNameAttribute(Engine::ActType::CameraAttach))
      .Field("CameraAttachName", &ActCameraAttach::CameraAttachName)
      .Field("AniControlOrientation", &ActCameraAttach::AniControlOrientation);
}

}  // namespace velmora::Engine::Implement
