#pragma once

#include <array>
#include <memory>

#include "base/delegate.h"
#include "base/for_a_while.h"
#include "host/tree/node.h"
#include "render/camera_layers.h"
#include "render/light/const.h"
#include "render/light/delta_data.h"

namespace velmora {

class LODBehaviour;
class RenderImage;
class TerrainBehaviour;
class XBloom;

/// Who may add something to a level's light, fog and glow.
enum class E_EFFECT { ENVIR = 0, FLASH = 1, DARK = 2, SIEHEN_DARK = 3, MAX = 4 };

/// The lighting of a level, on its main camera: writes what all shaders read, every frame, and applies the quality of
/// the picture. While the resource service replaces the level it stands still.
class LightFaceEffect : public host::Component {
 public:
  /// The level's one; none without it.
  static const Ref<LightFaceEffect>& SingletonInst() { return instance_; }

  // The second argument doesn't count: `mProj` does.
  void SetQualityLevel(TerrainQualityLevel level, ELodProj proj = ELodProj::NONE);
  /// Of the terrain, the grass and linked scenes.
  void SetLODQuality(TerrainQualityLevel level, ELodProj proj = ELodProj::NONE);
  /// Applies both again.
  void QualityInit();
  const Delegate<void(TerrainQualityLevel)>& QualityChange() const { return qualityChange_; }
  /// One more who is told.
  void QualityChange(const Delegate<void(TerrainQualityLevel)>& value) { qualityChange_ += value; }
  static void SetLoadBias(float bias);
  void SetLodBeh(Ref<LODBehaviour> lod) { lodBehaviour_ = lod; }

  bool LightEffectEnable() const { return lightEffectEnable; }
  void LightEffectEnable(bool value);
  bool GlowEnable() const { return glow; }
  void GlowEnable(bool value);

  // Whether the main camera leaves out the level's objects with its effects, or the effects alone.
  bool CullingSceneObj() const;
  void CullingSceneObj(bool value);
  bool CullingSceneEffect() const;
  void CullingSceneEffect(bool value);

  /// What the lights and the light face follow.
  const Ref<host::Node>& LookAtTarget() const { return lookAtTarget_; }
  void LookAtTarget(Ref<host::Node> value) { lookAtTarget_ = value; }

  // Full-screen effects on the finished picture, in the order of adding; see `RenderImage`.
  using ImageEffect = Delegate<void(host::RenderTarget& source, host::RenderTarget& destination)>;
  void AddImageEffect(const ImageEffect& effect);
  void RemoveImageEffect(const ImageEffect& effect);

  /// None empties the slot; `slot` is an `E_EFFECT`, others are ignored.
  void SetDeltaData(std::shared_ptr<const DeltaData> data, int slot);
  /// Fixes the fog until it is reverted.
  void SetCurFog(Rgba color, float intensity, float start, float end, float height);
  void RevertFogSettingAfterScenario();

  Const& ConstInst() { return const_; }
  const Ref<host::Camera>& LightFaceCamera() const { return const_.LightFaceCamera(); }
  XBloom& BloomInst();
  RenderImage& RenderImageInst();

  void Restart() {}
  void UpdateGrassForEditor();

  // The level's data.
  TerrainQualityLevel mRenderQuality = TerrainQualityLevel::High, mLODQuality = TerrainQualityLevel::High;
  ELodProj mProj = ELodProj::NONE;
  bool lightEffectEnable = true;
  int orthographicSize = 20, shadowOrthoSize = 10;
  float lightFaceScale = 1, roleLightAdjust = 0;
  Rgba clearColor{0.5f, 0.5f, 0.5f, 1}, nightColor{0.5f, 0.5f, 0.5f, 1};
  float curLight = 1;  // 1: full day, 0: deep night
  Vec2 probeSize{0.15f, 0.5f};
  bool glow = true;
  float intensity = 0.3f, threshhold = 0;  // of the glow
  Vec3 pointLightPos{-4, 4, 0}, specLightPos{0, 4, 0}, lightfaceCamDir{0, -1, 0};
  Vec3 LoadBias{1, 0.75f, 0.5f};  // how far away details are seen, at each quality
  Rgba fogColor{1, 1, 1, 1};
  float fogIntensity = 1, fogStart = 5, fogEnd = 100, fogHeight = 50;
  bool CameraNeedDepth = false;
  // Of the grass, where the level has no terrain root.
  Vec3 offset;
  float waveTime = 0;
  int terrainLength = 0;

  // What skills add to the light for a while.
  float addedLightFaceScale = 0, addedRoleLightAdjust = 0;

  /// Repeats the general settings every frame, for levels with day and night.
  static inline bool HandleDayAndNight = false;

  void Created() override;
  void SwitchedOn() override;
  void SwitchedOff() override;
  void Start() override;
  void BeforeView(host::Camera& camera) override;
  static void Describe();

 private:
  struct Fog {
    Rgba color;
    float intensity, start, end, height;
    void Apply() const;
  };

  void Update() override;
  void GenericInit();
  void RefreshLightFace();
  void UpdateGlow();
  void UpdateFog();
  void UpdateLight();
  void FollowTarget();
  Rgba DayColor() const { return Lerp(nightColor, clearColor, curLight); }
  template <class V>
  V Sum(V DeltaData::*delta) const;
  /// True without a main camera.
  bool Sees(int layers) const;
  void LeaveOut(ForAWhile<CameraLayers>& change, int layers, bool value);

  static constexpr float night_ = 0.98f;  // begins below that much light
  static inline Ref<LightFaceEffect> instance_;

  ForAWhile<CameraLayers> withoutObjects_, withoutEffects_;
  Const const_;
  Ref<XBloom> bloom_;
  Ref<RenderImage> renderImage_;
  Ref<TerrainBehaviour> terrain_;
  Ref<LODBehaviour> lodBehaviour_;
  Delegate<void(TerrainQualityLevel)> qualityChange_;
  std::array<std::shared_ptr<const DeltaData>, static_cast<size_t>(E_EFFECT::MAX)> deltas_;
  Ref<host::Node> lookAtTarget_;
  bool isInScenarioState_ = false;
  Fog levelFog_{};  // as the level would have it now
};

}  // namespace velmora
