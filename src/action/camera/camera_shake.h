#pragma once

#include "action/camera/camera_component.h"

namespace velmora {

/// Shakes the camera like a damped spring, in steps of 1/60 s at any frame rate.
class CameraShake : public CameraComponent {
 public:
  enum class CameraShakeType {
    VerticalShake = 0,
    HorizontalShake = 1,
    SpinShake = 2,
    ZoomShake = 3,
    // Without turning the camera.
    SimpleVertical = 4,
    SimpleHorizontal = 5,
  };

  /// The one that the scene's camera has. None without a scene.
  static CameraShake* AddCameraShake() { return OfSceneCamera<CameraShake>(); }

  /// The same, shaking anew. Complains when there is no scene.
  static CameraShake* Begin(float force, float spring, float attenuation, float existTime, CameraShakeType type);

  // Its fields count from when it is switched on.
  float force = 60;  // of the first push
  float spring = 250;
  float attenuation = 30;
  float timescale = 1;
  CameraShakeType Type() const { return type_; }
  /// An unknown one shakes vertically.
  void Type(CameraShakeType value) { type_ = value; }
  float ExistTime() const { return existTime_; }
  void ExistTime(float seconds) { existTime_ = seconds; }

  float GetPull() const { return pull_; }

  void Update() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnDestroy() override;

 private:
  static constexpr float frameTime_ = 0.016666668f;

  void Step();
  // What a step moves.
  void ShakeVertical();
  void ShakeHorizontal();
  void ShakeSpin();
  void ShakeZoom();
  void ShakeVertical_S();
  void ShakeHorizontal_S();

  CameraShakeType type_ = CameraShakeType::VerticalShake;
  float existTime_ = 1;
  float time_ = 0, lastRemainingTime_ = 0;  // simulated, and still to come
  float pull_ = 0, velocity_ = 0, acceleration_ = 0;
  void (CameraShake::*shakeOnce_)() = &CameraShake::ShakeVertical;
};

}  // namespace velmora
