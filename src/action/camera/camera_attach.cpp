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
  mTarget = target;
  mAniControllOrientation = aniControllOrientation;
  mTimeCount = 0;
  mTimeLong = std::numeric_limits<float>::max();
  mRig.Request(attachName, Bind<&CameraAttach::OnLoaded>(this));
}

void CameraAttach::OnLoaded(Ref<host::Object> asset) {
  mAttachGO = asset.As<host::Node>();
  if (mAttachGO) mTarget && !CameraCurve::HasCamera() ? Attach() : FinishCameraAttach();
}

void CameraAttach::Attach() {
  const Ref<host::Node> seat = GameObjectUtil::GetBindPoint(mAttachGO, "t_camera");
  if (!seat) {
    host::LogError("no t_camera find");
    return;
  }
  velmora::CameraX* camera = CameraX();
  if (!camera || !camera->Camera()) return;
  if (const Ref<CameraControl> control = camera->GetCameraControl()) mCtrl.Set(*control, false);

  mAttachGO->Position(mTarget->Position());
  mAttachGO->Rotation(mTarget->Rotation());
  mCameraTrans = &camera->Camera()->Self();
  mCameraParent = mCameraTrans->Parent();
  mCameraTrans->Parent(seat);
  mCameraTrans->LocalPosition({});
  mCameraTrans->LocalAngles({0, 180, 0});
  if (!mAniControllOrientation) mCameraLookAt = GameObjectUtil::GetBindPoint(mAttachGO, "t_target");
  if (mCameraLookAt) mCameraTrans->LookAt(mCameraLookAt->Position());
  mTimeLong = PlayRig();
}

float CameraAttach::PlayRig() {
  constexpr float forEver = std::numeric_limits<float>::max();
  const Ref<host::Animation> animation = mAttachGO->Get<host::Animation>();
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
  mTimeCount += host::Time().Delta();
  if (mTimeLong < mTimeCount) FinishCameraAttach();
  if (mCameraLookAt && mCameraTrans) mCameraTrans->LookAt(mCameraLookAt->Position());
}

void CameraAttach::FinishCameraAttach() {
  if (mCameraTrans) mCameraTrans->Parent(mCameraParent);
  mCtrl.End();
  mRig.GiveBack();
  mAttachGO = mCameraTrans = mCameraLookAt = nullptr;
}

void CameraAttach::OnDestroy() {
  Enable(false);
  LifeOver(true);
}

}  // namespace velmora
