#pragma once

#include "host/draw/camera.h"
#include "host/draw/texture.h"
#include "host/tree/node.h"
#include "render/terrain/level_of_detail.h"

namespace velmora {

class MainLightFace;

/// The light-face picture that the level's shaders lay over the ground around the hero. Two flat cameras draw it from
/// above: the first one the shadows of players, the second one lights and other things on the light-face layer.
class Const {
 public:
  /// Makes what the level lacks. `clearOld`: new cameras in any case.
  void Init(bool clearOld = false);
  /// Turns it off and frees the picture.
  void Disable();
  /// Each frame: the cameras follow.
  void Update();
  /// Before the main camera draws.
  void PreRender();

  const Ref<host::Camera>& MainCamera() const { return mainCamera_; }
  void MainCamera(Ref<host::Camera> value) { mainCamera_ = value; }
  const Ref<host::Camera>& LightFaceCamera() const { return lightFaceCamera_; }
  /// The larger the picture, the better.
  void TerrainXQulity(TerrainQualityLevel value);
  bool LightEffectEnable() const { return lightEffectEnable_; }
  void LightEffectEnable(bool value);
  // Half the heights that the cameras see.
  void OrthographicSize(int value) { orthographicSize_ = value; }
  void ShadowOrthoSize(int value) { shadowOrthoSize_ = value; }
  void ClearColor(Rgba value) { clearColor_ = value; }
  void LookAtPosition(Vec3 value) { lookAtPosition_ = value; }
  void LightFaceCameraDir(Vec3 value) { lightFaceCameraDir_ = value; }
  // For `mMainLightFace`.
  bool IsNight() const { return isNight_; }
  void IsNight(bool value);
  Vec2 ProbeSize() const { return probeSize_; }
  void ProbeSize(Vec2 value);

  void ShowLightFaceObj(bool show);
  /// Tells the shaders.
  static void EnableLightFace(bool on);
  /// From the world into the space of a camera at `eye`, which looks along `zaxis`.
  static Mat4 MatrixLookAtLH(Vec3 eye, Vec3 xaxis, Vec3 yaxis, Vec3 zaxis);

  // The steps of the above.
  void CreateRenderTexture(TerrainQualityLevel quality);
  void DestroyTextures();
  void CreateLightFaceEffectCamera(bool clearOld);
  void SunShadowInit();
  void RenderLightFace();
  /// Does nothing: whoever has one sets it.
  void CreateMainLightFace() {}

  /// Follows the cameras and hears of the night. None: nobody has set one.
  Ref<MainLightFace> mMainLightFace;

 private:
  TerrainQualityLevel quality_ = TerrainQualityLevel::High;
  Ref<host::Camera> mainCamera_, lightFaceCamera_, shadowCamera_;
  Ref<host::RenderTarget> lightFaceTexture_;
  Ref<host::Shader> shadowShader_;
  Ref<host::Node> sun_;
  Vec3 lookAtPosition_, lightFaceCameraDir_{0, -1, 0}, shadowCameraDir_{0, -1, 0};
  int orthographicSize_ = 25, shadowOrthoSize_ = 25;
  Vec2 probeSize_{0.5f, 2};
  Rgba clearColor_;
  bool lightEffectEnable_ = true, isNight_ = false;
};

}  // namespace velmora
