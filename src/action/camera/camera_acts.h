#pragma once

#include "action/camera/camera_act.h"
#include "action/camera/camera_component.h"
#include "engine/assets/asset_loan.h"

namespace velmora {
class CameraAttach;
class CameraPath;
class CameraShake;
}  // namespace velmora

namespace velmora::Engine::Implement {

/// Shakes the camera. The end of the act ends the shake.
class ActCameraShake : public CameraAct {
 public:
  // The act's text.
  bool SelfActive = false;  // only when the player's own hero plays it
  float Force = 1024, Spring = 256, Attenuation = 8;
  float LifeTime = 1;        // seconds
  std::string StrShakeType;  // "VerticalShake", "SpinShake" ...; what is none shakes vertically

  Engine::ActType ActType() const override { return Engine::ActType::CameraShake; }
  void OnTrigger() override;
  void OnDestroy() override;
  void Pause() override;
  /// It begins anew.
  void Restart() override;
  static void Describe();

 private:
  Ref<CameraShake> shake_;
};

/// Moves the camera out and up in one window of the act's time, and back in another.
class ActCameraCurve : public CameraAct {
 public:
  // The act's text. Times are seconds of the act.
  bool SelfActive = false;     // only when the player's own hero plays it
  float Radius = 0, Y = 0;     // how far it moves
  float Angle = 0;             // known, not applied
  bool InstantChange = false;  // radius and height are the new values, from the trigger on
  float StartToMove = 0, MoveTime = 0.5f;
  float StartToRevert = 0, RevertTime = 0.5f;
  bool RestoreToOriginal = false;      // at the end of the act, with all else that others have changed
  bool StopRestoreToOriginal = false;  // known, without effect

  /// Whoever leaves out paths leaves out this, too.
  Engine::ActType ActType() const override { return Engine::ActType::CameraPath; }
  void OnTrigger() override;
  void Update() override;
  void OnDestroy() override;
  static void Describe();

 private:
  void MoveOut(float part);

  ForAWhile<Sum<CameraControl, &CameraControl::curveRadius>> addedRadius_;
  ForAWhile<Sum<CameraControl, &CameraControl::curveY>> addedY_;
  float partOut_ = 0;  // the part of the way by which it is out
  bool isBack_ = false;
  bool isSet_ = false;  // to other values, from the trigger on
};

/// Loads a path that flies the camera around the entity, while its orbit camera rests.
class ActCameraPath : public CameraAct {
 public:
  std::string CameraPathName;  // the act's text: an asset

  Engine::ActType ActType() const override { return Engine::ActType::CameraPath; }
  void OnTrigger() override;
  /// Ends the path when a `CameraCurve` has the camera.
  void Update() override;
  void OnDestroy() override;
  void Pause() override;
  void Restart() override;
  static void Describe();

 private:
  void OnLoaded(Ref<host::Object> asset);

  AssetLoan loan_;
  Ref<CameraPath> cameraPath_;
  CameraRest orbit_, pausedControl_;  // the second for the length of a pause
};

/// Hands the camera to an animated rig at the entity. A pause ends that.
class ActCameraAttach : public CameraAct {
 public:
  // The act's text.
  std::string CameraAttachName;       // an asset
  bool AniControlOrientation = true;  // else the camera looks at the rig's target

  Engine::ActType ActType() const override { return Engine::ActType::CameraAttach; }
  void OnTrigger() override;
  void OnDestroy() override;
  void Pause() override;
  void Restart() override;
  static void Describe();

 private:
  Ref<CameraAttach> attachment_;
};

}  // namespace velmora::Engine::Implement
