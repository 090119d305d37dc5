#include "render/light/light_face_effect.h"

#include <algorithm>

#include "base/describe.h"
#include "engine/root/root_core.h"
#include "host/app/log.h"
#include "host/draw/drawing.h"
#include "render/layer_def.h"
#include "render/light/environment_area.h"
#include "render/screen/render_image.h"
#include "render/screen/x_bloom.h"
#include "render/terrain/grass_interaction.h"
#include "render/terrain/lod_behaviour.h"
#include "render/terrain/terrain_behaviour.h"

namespace velmora {

namespace {

using host::Prop;
using host::ShaderGlobals;

const Prop fogColorProp("_FogColor"), fogIntensityProp("_FogIntensity"), fogStartProp("_FogStart"),
    fogEndProp("_FogEnd"), fogHeightProp("_FogHeight");
const Prop lightFaceScaleProp("_LightFaceScale"), roleLightProp("_RoleLightAdjust"), clearColorProp("_ClearColor"),
    gameTimeProp("_GameTime"), pointLightProp("_PointLight"), specLightProp("_SpecLight");

int SceneObjects() {
  return 1 << LayerDef::SceneObj;
}
int SceneEffects() {
  return 1 << LayerDef::SceneEffect;
}
int NotForMainCamera() {
  return 1 << LayerDef::UI | 1 << LayerDef::_3DUI | 1 << LayerDef::UIMODEL | 1 << LayerDef::LIGHT_FACE |
         1 << LayerDef::Shadow_Light_Face | 1 << LayerDef::Walk_Surface | 1 << LayerDef::Only_Depth;
}

bool LevelIsReplaced() {
  IProjectResource* resources = RootCore::ResMgr();
  return resources && resources->IsLoadingAddtiveScene();
}

}  // namespace

// --- Its life

void LightFaceEffect::Created() {
  if (instance_ && &instance_->Self().InLevel() == &Self().InLevel()) {  // that of the last level may still be kept
    host::LogError("Attention please. There is not allowed more than one LightFaceEffect in the scene.");
  }
  instance_ = this;
}

void LightFaceEffect::SwitchedOn() {
  if (LevelIsReplaced()) return;  // the first update makes up for it
  const_.Init();
  GenericInit();
}

void LightFaceEffect::SwitchedOff() {
  const_.Disable();
}

void LightFaceEffect::Start() {
  const Ref<host::Camera> camera = Self().Get<host::Camera>();
  const_.MainCamera(camera);
  const Ref<host::Node> terrain = host::FindNode("TerrainX");
  if (terrain) terrain_ = terrain->Get<TerrainBehaviour>();

  UpdateGlow();
  UpdateFog();
  UpdateLight();
  GenericInit();
  QualityInit();
  if (camera) {
    camera->Layers(camera->Layers() & ~NotForMainCamera());
    camera->Clear(host::ClearMode::Sky);
    camera->Background({0, 0, 0, 1});
  }
  UpdateGrassForEditor();
}

void LightFaceEffect::Update() {
  if (LevelIsReplaced()) return;
  const_.Update();
  EnvironmentArea::AllUpdate();
  if (HandleDayAndNight) GenericInit();
  UpdateGlow();
  UpdateFog();
  UpdateLight();
  FollowTarget();
  if (mRenderQuality != TerrainQualityLevel::Low) GrassInteraction::Instance().DoUpdate();
}

void LightFaceEffect::BeforeView(host::Camera&) {
  if (!LevelIsReplaced()) const_.PreRender();
}

void LightFaceEffect::GenericInit() {
  GlowEnable(glow);
  const_.ShadowOrthoSize(shadowOrthoSize);
  curLight = std::clamp(curLight, 0.f, 1.f);
  ShaderGlobals().Set(gameTimeProp, curLight);
  const_.IsNight(curLight < night_);
  RefreshLightFace();
  const_.ProbeSize(probeSize);
  const_.ClearColor(DayColor());
  const_.LightFaceCameraDir(lightfaceCamDir);
  if (const Ref<host::Camera>& camera = const_.MainCamera()) camera->DepthTexture(CameraNeedDepth);
}

void LightFaceEffect::UpdateGrassForEditor() {
  GrassInteraction& grass = GrassInteraction::Instance();
  if (terrain_) {
    grass.DoStart(terrain_->Self().Position(), terrain_->mGrassWaveTime, terrain_->mLength, terrain_->QualityLevel());
  } else {
    grass.DoStart(offset, waveTime, terrainLength, mRenderQuality);
  }
}

// --- Quality

void LightFaceEffect::SetQualityLevel(TerrainQualityLevel level, ELodProj) {
  mRenderQuality = level;
  const auto apply = [this](float part, float bias) {
    const_.OrthographicSize(static_cast<int>(static_cast<float>(orthographicSize) * part));
    SetLoadBias(bias);
  };
  if (level == TerrainQualityLevel::High) apply(1, LoadBias.x);
  if (level == TerrainQualityLevel::Mid) apply(0.75f, LoadBias.y);
  if (level == TerrainQualityLevel::Low) apply(0.4f, LoadBias.z);
  host::Safely(qualityChange_, level);

  const bool high = level == TerrainQualityLevel::High, mid = level == TerrainQualityLevel::Mid;
  ShaderGlobals().Keyword("QUALITY_HIGH", high);
  ShaderGlobals().Keyword("QUALITY_MID", mid);
  ShaderGlobals().Keyword("QUALITY_LOW", !high && !mid);
  GlowEnable(glow);
  RefreshLightFace();
  const_.TerrainXQulity(level);
}

void LightFaceEffect::SetLODQuality(TerrainQualityLevel level, ELodProj) {
  mLODQuality = level;
  if (terrain_) {
    terrain_->SetQualityLevel(level, mProj);
  } else {
    GrassInteraction::Instance().SwitchQuality(level);
  }
  if (lodBehaviour_) lodBehaviour_->QualityLevel(level);
}

void LightFaceEffect::QualityInit() {
  SetQualityLevel(mRenderQuality);
  SetLODQuality(mLODQuality);
}

void LightFaceEffect::SetLoadBias(float bias) {
  host::Drawing().lodBias = bias;
}

void LightFaceEffect::LightEffectEnable(bool value) {
  lightEffectEnable = value;
  RefreshLightFace();
}

void LightFaceEffect::RefreshLightFace() {
  const bool good = mRenderQuality == TerrainQualityLevel::High || mRenderQuality == TerrainQualityLevel::Mid;
  const_.LightEffectEnable(lightEffectEnable && (good || curLight < night_ || mProj == ELodProj::Reserve0));
}

void LightFaceEffect::GlowEnable(bool value) {
  glow = value;
  BloomInst().Enabled(glow && mRenderQuality == TerrainQualityLevel::High && mProj != ELodProj::Reserve0);
}

// --- What the main camera sees

bool LightFaceEffect::Sees(int layers) const {
  const Ref<host::Camera>& camera = const_.MainCamera();
  return !camera || (camera->Layers() & layers) != 0;
}

void LightFaceEffect::LeaveOut(ForAWhile<CameraLayers>& change, int layers, bool value) {
  const Ref<host::Camera>& camera = const_.MainCamera();
  if (camera && value) change.Set(*camera, layers);
  if (!value) change.End();
}

bool LightFaceEffect::CullingSceneObj() const {
  return !Sees(SceneObjects());
}

void LightFaceEffect::CullingSceneObj(bool value) {
  LeaveOut(withoutObjects_, SceneObjects(), value);
  CullingSceneEffect(value);
}

bool LightFaceEffect::CullingSceneEffect() const {
  return !Sees(SceneEffects());
}

void LightFaceEffect::CullingSceneEffect(bool value) {
  LeaveOut(withoutEffects_, SceneEffects(), value);
}

XBloom& LightFaceEffect::BloomInst() {
  if (!bloom_) bloom_ = Self().Get<XBloom>();
  if (!bloom_) bloom_ = Self().Add<XBloom>();
  return *bloom_;
}

RenderImage& LightFaceEffect::RenderImageInst() {
  if (!renderImage_) renderImage_ = Self().Get<RenderImage>();
  if (!renderImage_) {
    renderImage_ = Self().Add<RenderImage>();
    renderImage_->Enabled(false);
  }
  return *renderImage_;
}

void LightFaceEffect::AddImageEffect(const ImageEffect& effect) {
  RenderImageInst().AddImageEffect(effect);
}

void LightFaceEffect::RemoveImageEffect(const ImageEffect& effect) {
  RenderImageInst().RemoveImageEffect(effect);
}

// --- Light, fog and glow

void LightFaceEffect::SetDeltaData(std::shared_ptr<const DeltaData> data, int slot) {
  if (slot >= 0 && slot < static_cast<int>(E_EFFECT::MAX)) deltas_[slot] = std::move(data);
}

template <class V>
V LightFaceEffect::Sum(V DeltaData::*delta) const {
  V sum{};
  for (const std::shared_ptr<const DeltaData>& data : deltas_) {
    if (data) sum += (*data).*delta;
  }
  return sum;
}

void LightFaceEffect::UpdateGlow() {
  XBloom& bloom = BloomInst();
  bloom.mIntensity = intensity + Sum(&DeltaData::deltaIntensity);
  bloom.mThreshhold = threshhold + Sum(&DeltaData::deltaThreshhold);
}

void LightFaceEffect::UpdateFog() {
  const Vec3 color = Vec3(fogColor.r, fogColor.g, fogColor.b) + Sum(&DeltaData::deltaFogColor);
  levelFog_ = {{color.x, color.y, color.z, fogColor.a},
               fogIntensity + Sum(&DeltaData::deltaFogIntensity),
               fogStart + Sum(&DeltaData::deltaFogStart),
               fogEnd + Sum(&DeltaData::deltaFogEnd),
               fogHeight + Sum(&DeltaData::deltaFogHeight)};
  if (!isInScenarioState_) levelFog_.Apply();
}

void LightFaceEffect::Fog::Apply() const {
  ShaderGlobals().Set(fogColorProp, color);
  ShaderGlobals().Set(fogIntensityProp, intensity);
  ShaderGlobals().Set(fogStartProp, start);
  ShaderGlobals().Set(fogEndProp, end);
  ShaderGlobals().Set(fogHeightProp, height);
}

void LightFaceEffect::SetCurFog(Rgba color, float intensity, float start, float end, float height) {
  isInScenarioState_ = true;
  Fog{color, intensity, start, end, height}.Apply();
}

void LightFaceEffect::RevertFogSettingAfterScenario() {
  isInScenarioState_ = false;
  levelFog_.Apply();
}

void LightFaceEffect::UpdateLight() {
  ShaderGlobals().Set(lightFaceScaleProp, lightFaceScale + addedLightFaceScale + Sum(&DeltaData::deltaLightFaceScale));
  ShaderGlobals().Set(roleLightProp, roleLightAdjust + addedRoleLightAdjust + Sum(&DeltaData::deltaRoleLightAdjust));
  const Rgba color = DayColor();
  ShaderGlobals().Set(clearColorProp, Vec4(color.r, color.g, color.b, color.a) - 0.5f);
}

void LightFaceEffect::FollowTarget() {
  if (!lookAtTarget_) return;
  const Vec3 target = lookAtTarget_->Position();
  ShaderGlobals().Set(pointLightProp, Vec4(target + pointLightPos, 0));
  ShaderGlobals().Set(specLightProp, Vec4(target + specLightPos, 0));
  const_.LookAtPosition(target);
}

void LightFaceEffect::Describe() {
  velmora::Describe<LightFaceEffect>("LightFaceEffect")
      .Base<host::Component>()
      .Field("mRenderQuality", &LightFaceEffect::mRenderQuality)
      .Field("mLODQuality", &LightFaceEffect::mLODQuality)
      .Field("mProj", &LightFaceEffect::mProj)
      .Field("lightEffectEnable", &LightFaceEffect::lightEffectEnable)
      .Field("orthographicSize", &LightFaceEffect::orthographicSize)
      .Field("shadowOrthoSize", &LightFaceEffect::shadowOrthoSize)
      .Field("lightFaceScale", &LightFaceEffect::lightFaceScale)
      .Field("roleLightAdjust", &LightFaceEffect::roleLightAdjust)
      .Field("clearColor", &LightFaceEffect::clearColor)
      .Field("nightColor", &LightFaceEffect::nightColor)
      .Field("curLight", &LightFaceEffect::curLight)
      .Field("probeSize", &LightFaceEffect::probeSize)
      .Field("glow", &LightFaceEffect::glow)
      .Field("intensity", &LightFaceEffect::intensity)
      .Field("threshhold", &LightFaceEffect::threshhold)
      .Field("pointLightPos", &LightFaceEffect::pointLightPos)
      .Field("specLightPos", &LightFaceEffect::specLightPos)
      .Field("lightfaceCamDir", &LightFaceEffect::lightfaceCamDir)
      .Field("LoadBias", &LightFaceEffect::LoadBias)
      .Field("fogColor", &LightFaceEffect::fogColor)
      .Field("fogIntensity", &LightFaceEffect::fogIntensity)
      .Field("fogStart", &LightFaceEffect::fogStart)
      .Field("fogEnd", &LightFaceEffect::fogEnd)
      .Field("fogHeight", &LightFaceEffect::fogHeight)
      .Field("mLookAtTarget", &LightFaceEffect::lookAtTarget_)
      .Field("CameraNeedDepth", &LightFaceEffect::CameraNeedDepth)
      .Field("offset", &LightFaceEffect::offset)
      .Field("waveTime", &LightFaceEffect::waveTime)
      .Field("terrainLength", &LightFaceEffect::terrainLength);
}

}  // namespace velmora
