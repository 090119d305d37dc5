#include "action/camera/camera_curve.h"

#include "action/camera/camera_attach.h"
#include "action/camera/curve_holder_new.h"
#include "host/app/time.h"
#include "host/tree/node.h"

namespace velmora {

bool CameraCurve::HasCamera() {
  const velmora::CameraX* camera = Root::MCameraX();
  const CameraCurve* present = camera ? Present<CameraCurve>(*camera) : nullptr;
  return present && present->Enable();
}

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
  if (CameraAttach* rig = Present<CameraAttach>(*CameraX())) rig->OnDestroy();
  CameraX()->DisableMoveCameras();
  LifeOver(false);  // a name that nobody knows has ended it in this frame
  Enable(true);
  mAsset.Request(isWhole ? curveName : curveName + ".asset", Bind<&CameraCurve::OnLoaded>(this));
}

void CameraCurve::OnLoaded(Ref<host::Object> asset) {
  const Ref<host::Camera> camera = CameraX()->Camera();
  mCurveHolder = asset.As<CurveHolderNew>();
  if (!mCurveHolder || !camera) return Stop();
  mCurveTime += host::Time().Delta();
  startPos = camera->Self().Position();
  startQuat = camera->Self().LocalRotation();
}

void CameraCurve::Update() {
  CameraX()->DisableMoveCameras();  // others may have switched it on meanwhile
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
  CameraX()->ResetToDefault();
}

}  // namespace velmora
