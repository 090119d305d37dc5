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
  curveHolder_ = nullptr;
  curveTime_ = time / 1000;
  if (CameraAttach* rig = Present<CameraAttach>(*CameraX())) rig->OnDestroy();
  CameraX()->DisableMoveCameras();
  LifeOver(false);  // a name that nobody knows has ended it in this frame
  Enable(true);
  asset_.Request(isWhole ? curveName : curveName + ".asset", Bind<&CameraCurve::OnLoaded>(this));
}

void CameraCurve::OnLoaded(Ref<host::Object> asset) {
  const Ref<host::Camera> camera = CameraX()->Camera();
  curveHolder_ = asset.As<CurveHolderNew>();
  if (!curveHolder_ || !camera) return Stop();
  curveTime_ += host::Time().Delta();
  startPos_ = camera->Self().Position();
  startRotation_ = camera->Self().LocalRotation();
}

void CameraCurve::Update() {
  CameraX()->DisableMoveCameras();  // others may have switched it on meanwhile
  if (asset_.IsOnItsWay()) return;
  const Ref<host::Camera> camera = CameraX()->Camera();
  if (!curveHolder_ || !camera || curveHolder_->TimeOut(curveTime_)) return Stop();
  Vec3 position = curveHolder_->GetPositionByType(curveTime_);
  Quat rotation = curveHolder_->GetRotationByType(curveTime_);
  if (curveHolder_->isLocal) {
    position += startPos_;
    rotation = rotation * startRotation_;
  }
  camera->Self().Position(position);
  camera->Self().LocalRotation(rotation);
  curveTime_ += host::Time().Delta();
}

void CameraCurve::Stop() {
  asset_.GiveBack();
  curveHolder_ = nullptr;
  LifeOver(true);
  Enable(false);
  CameraX()->ResetToDefault();
}

}  // namespace velmora
