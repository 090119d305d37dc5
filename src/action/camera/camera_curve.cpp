#include "action/camera/camera_curve.h"

#include "action/camera/camera_control.h"
#include "action/camera/curve_holder_new.h"
#include "host/app/time.h"
#include "host/tree/node.h"

namespace velmora {

CameraCurve* CameraCurve::AddCameraCurve() {
  velmora::CameraX* camera = Root::MCameraX();
  if (!camera || Present<CameraCurve>(*camera)) return nullptr;
  CameraCurve& added = camera->AddComponent<CameraCurve>();
  added.Enable(false);
  return &added;
}

void CameraCurve::Play(const std::string& curveName, float time) {
  const bool isWhole = curveName.find(".asset") != std::string::npos;
  mCurveHolder = nullptr;
  mCurveTime = time / 1000;
  LetRest();
  LifeOver(false);  // a name that nobody knows has ended it in this frame
  Enable(true);
  mAsset.Request(isWhole ? curveName : curveName + ".asset", Bind<&CameraCurve::OnLoaded>(this));
}

void CameraCurve::OnLoaded(Ref<host::Object> asset) {
  const Ref<host::Camera> camera = CameraX()->Camera();
  mCurveHolder = asset.As<CurveHolderNew>();
  if (!mCurveHolder || !camera) return Stop();
  LetRest();  // others may have switched it on meanwhile
  mCurveTime += host::Time().Delta();
  startPos = camera->Self().Position();
  startQuat = camera->Self().LocalRotation();
}

void CameraCurve::Update() {
  if (mAsset.IsOnItsWay()) return;
  const Ref<host::Camera> camera = CameraX()->Camera();
  if (!mCurveHolder || !camera || mCurveHolder->TimeOut(mCurveTime)) return Stop();
  Vec3 position = mCurveHolder->GetPositionByType(mCurveTime);
  Quat rotation = mCurveHolder->GetRotationByType(mCurveTime);
  if (mCurveHolder->isLocal) {
    position += startPos;
    rotation = rotation * startQuat;
  }
  camera->Self().Position(position);
  camera->Self().LocalRotation(rotation);
  mCurveTime += host::Time().Delta();
}

void CameraCurve::Stop() {
  mAsset.GiveBack();
  mCurveHolder = nullptr;
  LifeOver(true);
  Enable(false);
  control.End();
  const Ref<CameraControl> present = CameraX()->GetCameraControl();
  if (present && !CameraRest::Without(*present)) CameraX()->ResetToDefault();  // also when it was off before
}

void CameraCurve::LetRest() {
  if (const Ref<CameraControl> present = CameraX()->GetCameraControl()) control.Set(*present, false);
}

}  // namespace velmora
