#include "action/camera/camera_attach.h"

#include <limits>
#include <utility>

#include "action/camera/camera_control.h"
#include "action/camera/camera_curve.h"
#include "host/app/app.h"
#include "host/motion/animation.h"
#include "scene/entity/game_object_util.h"

namespace velmora {

void CameraAttach::Init(const std::string& attachName, const Ref<host::Node>& target, bool aniControllOrientation) {
  FinishCameraAttach();
  target_ = target;
  clipTurnsCamera_ = aniControllOrientation;
  elapsedTime_ = 0;
  duration_ = std::numeric_limits<float>::max();
  rig_.Request(attachName, Bind<&CameraAttach::OnLoaded>(this));
}

void CameraAttach::OnLoaded(Ref<host::Object> asset) {
  rigObject_ = asset.As<host::Node>();
  if (rigObject_) target_ && !CameraCurve::HasCamera() ? Attach() : FinishCameraAttach();
}

void CameraAttach::Attach() {
  const Ref<host::Node> seat = GameObjectUtil::GetBindPoint(rigObject_, "t_camera");
  if (!seat) {
    host::LogError("no t_camera find");
    return;
  }
  velmora::CameraX* camera = CameraX();
  if (!camera || !camera->Camera()) return;
  if (const Ref<CameraControl> control = camera->GetCameraControl()) control_.Set(*control, false);

  rigObject_->Position(target_->Position());
  rigObject_->Rotation(target_->Rotation());
  cameraNode_ = &camera->Camera()->Self();
  oldParent_ = cameraNode_->Parent();
  cameraNode_->Parent(seat);
  cameraNode_->LocalPosition({});
  cameraNode_->LocalAngles({0, 180, 0});
  if (!clipTurnsCamera_) lookAt_ = GameObjectUtil::GetBindPoint(rigObject_, "t_target");
  if (lookAt_) cameraNode_->LookAt(lookAt_->Position());
  duration_ = PlayRig();
}

float CameraAttach::PlayRig() {
  constexpr float forEver = std::numeric_limits<float>::max();
  const Ref<host::Animation> animation = rigObject_->Get<host::Animation>();
  if (!animation) return forEver;
  if (animation->ClipCount() == 1) {
    const Ref<host::AnimationClip> only = animation->Default();
    if (!only) return forEver;
    animation->Play(only->Name());
    return only->length;
  }
  float length = 0;
  bool plays = false;
  for (const std::string& name : animation->Names()) {
    const host::Animation::State* state = animation->Named(name);
    if (!state->clip) continue;
    std::exchange(plays, true) ? animation->PlayQueued(name) : void(animation->Play(name, host::PlayMode::StopAll));
    length += state->clip->length;
  }
  return length > 0 ? length : forEver;
}

void CameraAttach::Update() {
  elapsedTime_ += host::Time().Delta();
  if (duration_ < elapsedTime_) FinishCameraAttach();
  if (lookAt_ && cameraNode_) cameraNode_->LookAt(lookAt_->Position());
}

void CameraAttach::FinishCameraAttach() {
  if (cameraNode_) cameraNode_->Parent(oldParent_);
  control_.End();
  rig_.GiveBack();
  rigObject_ = cameraNode_ = lookAt_ = nullptr;
}

void CameraAttach::OnDestroy() {
  Enable(false);
  LifeOver(true);
}

}  // namespace velmora
