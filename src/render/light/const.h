#pragma once

#include "host/draw/camera.h"
#include "host/draw/texture.h"
#include "host/tree/node.h"
#include "scene/quality/i_quality_mgr.h"

namespace velmora {

/// The light-face picture that the level's shaders lay over the ground around the hero. Two flat cameras draw it from
/// above: the first one the shadows of players, the second one lights and other things on the light-face layer.
class Const {
 public:
  /// Makes what the level lacks.
  void Init();
  /// Turns it off and frees the picture.
  void Disable();
  /// Each frame: the cameras follow.
  void Update();
  /// Before the main camera draws.
  void PreRender();

  const Ref<host::Camera>& MainCamera() const { return mMainCamera; }
  void MainCamera(Ref<host::Camera> value) { mMainCamera = value; }
  const Ref<host::Camera>& LightFaceCamera() const { return mLightFaceCamera; }
  /// The larger the picture, the better.
  void TerrainXQulity(TerrainQualityLevel value);
  bool LightEffectEnable() const { return mLightEffectEnable; }
  void LightEffectEnable(bool value);
  // Half the heights that the cameras see.
  void OrthographicSize(int value) { mOrthographicSize = value; }
  void ShadowOrthoSize(int value) { mShadowOrthoSize = value; }
  void ClearColor(Rgba value) { mClearColor = value; }
  void LookAtPosition(Vec3 value) { mLookAtPosition = value; }
  void LightFaceCameraDir(Vec3 value) { mLightFaceCameraDir = value; }
  // Kept for those who ask.
  bool IsNight() const { return mIsNight; }
  void IsNight(bool value) { mIsNight = value; }
  Vec2 ProbeSize() const { return mProbeSize; }
  void ProbeSize(Vec2 value) { mProbeSize = value; }

  void ShowLightFaceObj(bool show);
  /// Tells the shaders.
  static void EnableLightFace(bool on);

 private:
  void CreateRenderTexture(TerrainQualityLevel quality);
  void DestroyTextures();
  void CreateLightFaceEffectCamera();
  void SunShadowInit();
  void RenderLightFace();

  TerrainQualityLevel mCurQulity = TerrainQualityLevel::High;
  Ref<host::Camera> mMainCamera, mLightFaceCamera, mShadowCamera;
  Ref<host::RenderTarget> mLightFaceTexture;
  Ref<host::Shader> mShadowShader;
  Ref<host::Node> _sun;
  Vec3 mLookAtPosition, mLightFaceCameraDir{0, -1, 0}, mShadowCameraDir{0, -1, 0};
  int mOrthographicSize = 25, mShadowOrthoSize = 25;
  Vec2 mProbeSize{0.5f, 2};
  Rgba mClearColor;
  bool mLightEffectEnable = true, mIsNight = false;
};

}  // namespace velmora
