#pragma once

#include <string>

#include "action/camera/camera_component.h"
#include "engine/assets/asset_loan.h"

namespace velmora {

class CurveHolderNew;

/// Flies the camera along stored curves, while its behaviour control rests. Rigs and paths of skills give way.
class CameraCurve : public CameraComponent {
 public:
  /// One has the scene's camera at present.
  static bool HasCamera();
  /// For one flight. None while the scene's camera has one.
  static CameraCurve* AddCameraCurve();

  /// From so many milliseconds on. ".asset" may be left out of the name.
  void Play(const std::string& curveName, float time = 0);
  /// The camera goes back to its target. Whoever plays a curve without an end calls it.
  void Stop();
  float CurveTime() const { return curveTime_; }

  void Update() override;
  void EnterScene() override {
    if (Enable()) Stop();
  }

 private:
  void OnLoaded(Ref<host::Object> asset);

  AssetLoan asset_;
  Ref<CurveHolderNew> curveHolder_;
  float curveTime_ = 0;
  // Where the camera was.
  Vec3 startPos_;
  Quat startRotation_;
};

}  // namespace velmora
