#pragma once

#include <string>

#include "action/camera/camera_component.h"
#include "engine/assets/asset_loan.h"

namespace velmora {

/// Hands the camera to an animated rig until the rig's animation ends: the camera hangs at the rig's point "t_camera".
/// Switched off, it gives the camera back at once.
class CameraAttach : public CameraComponent {
 public:
  /// The one that the scene's camera has. None without a scene.
  static CameraAttach* AddCameraAttach() { return OfSceneCamera<CameraAttach>(); }

  /// Loads the rig and puts it where `target` is by then. Without `aniControllOrientation` the camera looks at the
  /// rig's point "t_target" all the time.
  void Init(const std::string& attachName, const Ref<host::Node>& target, bool aniControllOrientation);

  void Update() override;
  void OnDisabled() override { FinishCameraAttach(); }
  void OnDestroy() override;

 private:
  void OnLoaded(Ref<host::Object> asset);
  void Attach();
  /// Answers how long the rig's animation takes.
  float PlayRig();
  void FinishCameraAttach();

  AssetLoan rig_;
  bool clipTurnsCamera_ = false;
  Ref<host::Node> target_;
  Ref<host::Node> rigObject_;
  Ref<host::Node> lookAt_, cameraNode_, oldParent_;
  CameraRest control_;
  float elapsedTime_ = 0, duration_ = 0;  // seconds since `Init`; when they reach the second, the camera goes back
};

}  // namespace velmora
