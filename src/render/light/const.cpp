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
  CreateRenderTexture(mCurQulity);
  CreateLightFaceEffectCamera(clearOld);
  EnableLightFace(mLightEffectEnable);
  SunShadowInit();
}

void Const::Disable() {
  EnableLightFace(false);
  DestroyTextures();
  for (const Ref<host::Camera>& camera : {mLightFaceCamera, mShadowCamera}) {
    if (camera) camera->Enabled(false);  // else it would draw on the screen
  }
}

void Const::TerrainXQulity(TerrainQualityLevel value) {
  if (value == mCurQulity) return;
  mCurQulity = value;
  if (mLightFaceTexture) CreateRenderTexture(value);  // else the next `Init` does
}

void Const::LightEffectEnable(bool value) {
  if (value == mLightEffectEnable) return;
  mLightEffectEnable = value;
  EnableLightFace(value);
  Enable(mLightFaceCamera, value, "mLightFaceCamera");
  Enable(mShadowCamera, value, "mShadowCamera");
}

void Const::IsNight(bool value) {
  mIsNight = value;
  if (mMainLightFace) mMainLightFace->IsNight(value);
}

void Const::ProbeSize(Vec2 value) {
  mProbeSize = value;
  if (mMainLightFace) mMainLightFace->ProbeSize(value);
}

void Const::EnableLightFace(bool on) {
  host::ShaderGlobals().Keyword("LIGHT_FACE_ON", on);
  host::ShaderGlobals().Keyword("LIGHT_FACE_OFF", !on);
}

void Const::ShowLightFaceObj(bool show) {
  if (mLightFaceCamera) mLightFaceCamera->Self().Active(show);
}

void Const::CreateRenderTexture(TerrainQualityLevel quality) {
  DestroyTextures();
  const int size = quality == TerrainQualityLevel::High ? 1024 : quality == TerrainQualityLevel::Mid ? 512 : 256;
  mLightFaceTexture = host::RenderTarget::Create(size, size, 0, "LightFaceTexture");
  for (const Ref<host::Camera>& camera : {mLightFaceCamera, mShadowCamera}) {
    if (camera) camera->Target(mLightFaceTexture);
  }
}

void Const::DestroyTextures() {
  host::Destroy(mLightFaceTexture);
}

void Const::CreateLightFaceEffectCamera(bool clearOld) {
  mLightFaceCamera = FindOrMakeCamera(mLightFaceCamera, "[Light_Camera]", clearOld);
  SetUp(*mLightFaceCamera, mOrthographicSize, LayerDef::LIGHT_FACE, 1);
  mLightFaceCamera->Enabled(false);
  mLightFaceCamera->Clear(host::ClearMode::Colour);
  mLightFaceCamera->Background(mClearColor);
  mLightFaceCamera->Target(mLightFaceTexture);

  mShadowCamera = FindOrMakeCamera(mShadowCamera, "[Shadow_Camera]", clearOld);
  SetUp(*mShadowCamera, mShadowOrthoSize, LayerDef::Player, 0);
  mShadowCamera->Enabled(mLightEffectEnable);
  mShadowCamera->Clear(host::ClearMode::Nothing);
  mShadowCamera->Target(mLightFaceTexture);
}

void Const::SunShadowInit() {
  mShadowShader = ShaderFind::Find("Engine/Other/FakeShadow");
  mShadowCameraDir = {0, -1, 0};
  if (!_sun) _sun = host::FindNode("sun");  // later it may be off
  if (!_sun) return;
  mShadowCameraDir = _sun->Forward();
  const Ref<host::Node> second = host::FindNode("sun01");
  if (!second) return;
  _sun->Active(false);
  if (const Ref<host::Light> light = second->Get<host::Light>()) {
    light->layers = -1;
    light->mode = 0;
  }
}

void Const::Update() {
  if (!mLightEffectEnable) return;
  if (!mLightFaceCamera || !mShadowCamera) return Init();  // they went with their level
  mLightFaceCameraDir = Normalized(mLightFaceCameraDir);
  Follow(*mLightFaceCamera, mLookAtPosition, mLightFaceCameraDir);
  mLightFaceCamera->HalfHeight(static_cast<float>(mOrthographicSize));
  Follow(*mShadowCamera, mLookAtPosition, mShadowCameraDir);
  mShadowCamera->HalfHeight(static_cast<float>(mShadowOrthoSize));
  if (mMainLightFace) mMainLightFace->Self().Position(mLookAtPosition);
}

void Const::PreRender() {
  if (!mLightEffectEnable) return;
  if (!mLightFaceCamera || !mShadowCamera) return Init();
  host::ShaderGlobals().Set("_texViewProj", ViewProjection(*mLightFaceCamera));
  host::ShaderGlobals().Set("_shadowViewProj", ViewProjection(*mShadowCamera));
  RenderLightFace();
  host::ShaderGlobals().Set("_LightFace", Ref<host::Texture>(mLightFaceTexture));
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
  mShadowCamera->Clear(host::ClearMode::Colour);
  mShadowCamera->Background(mClearColor);
  mShadowCamera->Layers(1 << LayerDef::Player);
  mShadowCamera->Replace(mShadowShader, "");
  mLightFaceCamera->Clear(host::ClearMode::Nothing);
  mLightFaceCamera->Layers(1 << LayerDef::LIGHT_FACE);
}

}  // namespace velmora
