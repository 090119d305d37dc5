#include "render/light/const.h"

#include <glm/gtc/matrix_access.hpp>

#include "host/app/log.h"
#include "host/draw/renderers.h"
#include "render/layer_def.h"
#include "render/light/main_light_face.h"
#include "render/shader_find.h"

namespace velmora {

namespace {

/// `camera`: the present one, which scripts may have hidden.
Ref<host::Camera> FindOrMakeCamera(const Ref<host::Camera>& camera, const char* name, bool clearOld) {
  if (clearOld && camera) host::Destroy(&camera->Self());
  if (camera) return camera;
  Ref<host::Node> object = clearOld ? nullptr : host::FindNode(name);
  if (!object) object = host::Node::Create(name);
  const Ref<host::Camera> found = object->Get<host::Camera>();
  return found ? found : object->Add<host::Camera>();
}

void SetUp(host::Camera& camera, int halfHeight, int layer, float order) {
  camera.Flat(true);
  camera.HalfHeight(static_cast<float>(halfHeight));
  camera.Near(0.3f);
  camera.Far(50);
  camera.Layers(1 << layer);
  camera.Depth(order);
  camera.Hdr(false);
}

void Follow(const host::Camera& camera, Vec3 point, Vec3 direction) {
  camera.Self().Position(point - 40.f * direction);
  camera.Self().Rotation(LookRotation(direction));
}

Mat4 ViewProjection(const host::Camera& camera) {
  const host::Node& eye = camera.Self();
  return camera.Projection() * Const::MatrixLookAtLH(eye.Position(), eye.Right(), eye.Up(), eye.Forward());
}

void Enable(const Ref<host::Camera>& camera, bool on, const char* name) {
  if (camera) {
    camera->Enabled(on);
  } else {
    host::LogError(std::string(name) + " is null");
  }
}

}  // namespace

void Const::Init(bool clearOld) {
  CreateRenderTexture(quality_);
  CreateLightFaceEffectCamera(clearOld);
  EnableLightFace(lightEffectEnable_);
  SunShadowInit();
}

void Const::Disable() {
  EnableLightFace(false);
  DestroyTextures();
  for (const Ref<host::Camera>& camera : {lightFaceCamera_, shadowCamera_}) {
    if (camera) camera->Enabled(false);  // else it would draw on the screen
  }
}

void Const::TerrainXQulity(TerrainQualityLevel value) {
  if (value == quality_) return;
  quality_ = value;
  if (lightFaceTexture_) CreateRenderTexture(value);  // else the next `Init` does
}

void Const::LightEffectEnable(bool value) {
  if (value == lightEffectEnable_) return;
  lightEffectEnable_ = value;
  EnableLightFace(value);
  Enable(lightFaceCamera_, value, "mLightFaceCamera");
  Enable(shadowCamera_, value, "mShadowCamera");
}

void Const::IsNight(bool value) {
  isNight_ = value;
  if (mMainLightFace) mMainLightFace->IsNight(value);
}

void Const::ProbeSize(Vec2 value) {
  probeSize_ = value;
  if (mMainLightFace) mMainLightFace->ProbeSize(value);
}

void Const::EnableLightFace(bool on) {
  host::ShaderGlobals().Keyword("LIGHT_FACE_ON", on);
  host::ShaderGlobals().Keyword("LIGHT_FACE_OFF", !on);
}

void Const::ShowLightFaceObj(bool show) {
  if (lightFaceCamera_) lightFaceCamera_->Self().Active(show);
}

void Const::CreateRenderTexture(TerrainQualityLevel quality) {
  DestroyTextures();
  const int size = quality == TerrainQualityLevel::High ? 1024 : quality == TerrainQualityLevel::Mid ? 512 : 256;
  lightFaceTexture_ = host::RenderTarget::Create(size, size, 0, "LightFaceTexture");
  for (const Ref<host::Camera>& camera : {lightFaceCamera_, shadowCamera_}) {
    if (camera) camera->Target(lightFaceTexture_);
  }
}

void Const::DestroyTextures() {
  host::Destroy(lightFaceTexture_);
}

void Const::CreateLightFaceEffectCamera(bool clearOld) {
  lightFaceCamera_ = FindOrMakeCamera(lightFaceCamera_, "[Light_Camera]", clearOld);
  SetUp(*lightFaceCamera_, orthographicSize_, LayerDef::LIGHT_FACE, 1);
  lightFaceCamera_->Enabled(false);
  lightFaceCamera_->Clear(host::ClearMode::Colour);
  lightFaceCamera_->Background(clearColor_);
  lightFaceCamera_->Target(lightFaceTexture_);

  shadowCamera_ = FindOrMakeCamera(shadowCamera_, "[Shadow_Camera]", clearOld);
  SetUp(*shadowCamera_, shadowOrthoSize_, LayerDef::Player, 0);
  shadowCamera_->Enabled(lightEffectEnable_);
  shadowCamera_->Clear(host::ClearMode::Nothing);
  shadowCamera_->Target(lightFaceTexture_);
}

void Const::SunShadowInit() {
  shadowShader_ = ShaderFind::Find("Engine/Other/FakeShadow");
  shadowCameraDir_ = {0, -1, 0};
  if (!sun_) sun_ = host::FindNode("sun");  // later it may be off
  if (!sun_) return;
  shadowCameraDir_ = sun_->Forward();
  const Ref<host::Node> second = host::FindNode("sun01");
  if (!second) return;
  sun_->Active(false);
  if (const Ref<host::Light> light = second->Get<host::Light>()) {
    light->layers = -1;
    light->mode = 0;
  }
}

void Const::Update() {
  if (!lightEffectEnable_) return;
  if (!lightFaceCamera_ || !shadowCamera_) return Init();  // they went with their level
  lightFaceCameraDir_ = Normalized(lightFaceCameraDir_);
  Follow(*lightFaceCamera_, lookAtPosition_, lightFaceCameraDir_);
  lightFaceCamera_->HalfHeight(static_cast<float>(orthographicSize_));
  Follow(*shadowCamera_, lookAtPosition_, shadowCameraDir_);
  shadowCamera_->HalfHeight(static_cast<float>(shadowOrthoSize_));
  if (mMainLightFace) mMainLightFace->Self().Position(lookAtPosition_);
}

void Const::PreRender() {
  if (!lightEffectEnable_) return;
  if (!lightFaceCamera_ || !shadowCamera_) return Init();
  host::ShaderGlobals().Set("_texViewProj", ViewProjection(*lightFaceCamera_));
  host::ShaderGlobals().Set("_shadowViewProj", ViewProjection(*shadowCamera_));
  RenderLightFace();
  host::ShaderGlobals().Set("_LightFace", Ref<host::Texture>(lightFaceTexture_));
}

Mat4 Const::MatrixLookAtLH(Vec3 eye, Vec3 xaxis, Vec3 yaxis, Vec3 zaxis) {
  Mat4 view(1);
  int row = 0;
  for (const Vec3& axis : {Normalized(xaxis), Normalized(yaxis), -Normalized(zaxis)}) {
    view = glm::row(view, row++, Vec4(axis, -glm::dot(axis, eye)));
  }
  return view;
}

void Const::RenderLightFace() {
  shadowCamera_->Clear(host::ClearMode::Colour);
  shadowCamera_->Background(clearColor_);
  shadowCamera_->Layers(1 << LayerDef::Player);
  shadowCamera_->Replace(shadowShader_, "");
  lightFaceCamera_->Clear(host::ClearMode::Nothing);
  lightFaceCamera_->Layers(1 << LayerDef::LIGHT_FACE);
}

}  // namespace velmora
