#include "render/water/mirrors.h"

#include <glm/gtc/matrix_access.hpp>
#include <string>
#include <utility>

#include "base/describe.h"
#include "host/draw/drawing.h"
#include "render/light/const.h"

namespace velmora {

namespace {

void Fit(Ref<host::RenderTarget>& texture, int size, const char* kind, const host::Component& mirror) {
  if (texture && texture->Width() == size) return;
  host::Destroy(texture);
  texture = host::RenderTarget::Create(size, size, 16, kind + std::to_string(mirror.Id()));
}

Ref<host::Camera> MakeCamera(const std::string& kind, const host::Component& mirror, const host::Camera& current) {
  return host::Node::Create(kind + std::to_string(mirror.Id()) + " for " + std::to_string(current.Id()))
      ->Add<host::Camera>();
}

float Sign(float value) {
  return value < 0 ? -1.f : 1.f;
}

}  // namespace

// --- Plane mirror

void PlaneMirrorReflection::BeforeDraw(host::Camera& camera) {
  static bool drawing = false;  // mirrors that see each other would never end
  const Ref<host::Material> material = Self().Get<host::Renderer>()->SharedMaterial();
  if (!material || std::exchange(drawing, true)) return;

  Fit(reflectionTexture_, textureSize, "_PlaneReflection", *this);
  if (!reflectionCamera_) {
    constexpr int hiddenAndNotSaved = 61;
    reflectionCamera_ = MakeCamera("reflection camera id", *this, camera);
    reflectionCamera_->Enabled(false);
    reflectionCamera_->Self().Marks(hiddenAndNotSaved);
  }
  host::Camera& mirrored = *reflectionCamera_;
  mirrored.CopyFrom(camera);
  const Vec3 normal = Self().Up();
  const Vec4 plane(normal, -glm::dot(normal, Self().Position()) - clipPlaneOffset);
  mirrored.ToCamera(camera.ToCamera() * CalculateReflectionMatrix(plane));
  mirrored.Projection(GetObliqueMatrix(mirrored, glm::transpose(glm::inverse(mirrored.ToCamera())) * plane));
  mirrored.Layers(reflectLayers);
  mirrored.Target(reflectionTexture_);

  host::Drawing().invertedCulling = true;
  mirrored.Draw();
  host::Drawing().invertedCulling = false;
  material->Set("_ReflectionTex", Ref<host::Texture>(reflectionTexture_));
  drawing = false;
}

void PlaneMirrorReflection::SwitchedOff() {
  host::Destroy(reflectionTexture_);
}

void PlaneMirrorReflection::Removed() {
  if (reflectionCamera_) host::Destroy(&reflectionCamera_->Self());
}

Mat4 PlaneMirrorReflection::CalculateReflectionMatrix(Vec4 plane) {
  const Vec3 normal(plane);
  Mat4 matrix(1);
  for (int column = 0; column < 4; ++column) matrix[column] -= 2 * plane[column] * Vec4(normal, 0);
  return matrix;
}

Mat4 PlaneMirrorReflection::GetObliqueMatrix(const host::Camera& camera, Vec4 viewSpaceClipPlane) {
  Mat4 projection = camera.Projection();
  const Mat4 back = glm::inverse(projection);
  const Vec4 clip = glm::transpose(back) * viewSpaceClipPlane;
  const Vec4 corner = back * Vec4(Sign(clip.x), Sign(clip.y), 1, 1);
  const Vec4 last = glm::row(projection, 3);
  const float scale = 2 * glm::dot(last, corner) / glm::dot(viewSpaceClipPlane, corner);
  return glm::row(projection, 2, viewSpaceClipPlane * scale - last);
}

void PlaneMirrorReflection::Describe() {
  velmora::Describe<PlaneMirrorReflection>("PlaneMirrorReflection")
      .Base<host::Component>()
      .Field("textureSize", &PlaneMirrorReflection::textureSize)
      .Field("clipPlaneOffset", &PlaneMirrorReflection::clipPlaneOffset)
      .Field("reflectLayers", &PlaneMirrorReflection::reflectLayers);
}

// --- Fixed view

void SpecialMirror::BeforeDraw(host::Camera& camera) {
  const Ref<host::Material> material = Self().Get<host::Renderer>()->SharedMaterial();
  if (!material || !m_CamStartTrans || !m_CamTargetTrans) return;
  Ref<host::Camera> mirrored;
  CreateMirrorObjects(camera, mirrored);
  const host::Node& eye = mirrored->Self();
  mirrored->Self().Position(m_CamStartTrans->Position());
  mirrored->Self().LookAt(m_CamTargetTrans->Position());
  mirrored->Layers(m_ReflectLayers);
  mirrored->Target(mirrorTexture_);
  mirrored->Flat(m_IsCamOrthographic);
  mirrored->HalfHeight(m_OrthographicSize);
  mirrored->Clear(m_ClearFlag);
  mirrored->Background(m_CamClearColor);
  mirrored->Depth(0);

  Self().Get<host::Renderer>()->Order(m_SortingOrder);
  if (material->Has("_MirrorTex")) material->Set("_MirrorTex", Ref<host::Texture>(mirrorTexture_));
  const Mat4 view = MatrixLookAtLH(eye.Position(), eye.Right(), eye.Up(), eye.Forward());
  host::ShaderGlobals().Set("_MirrorViewProj", mirrored->Projection() * view);
}

void SpecialMirror::CreateMirrorObjects(const host::Camera& currentCamera, Ref<host::Camera>& mirrorCamera) {
  Fit(mirrorTexture_, m_TextureSize, "__MirrorReflection", *this);
  if (!mirrorCamera_) {
    mirrorCamera_ = MakeCamera("Mirror Refl Camera id", *this, currentCamera);  // from now on it draws by itself
    mirrorCamera_->Self().Add<host::FlareLayer>();
    mirrorCamera_->Near(0.1f);
    mirrorCamera_->Far(100);
  }
  mirrorCamera = mirrorCamera_;
}

Mat4 SpecialMirror::MatrixLookAtLH(Vec3 eye, Vec3 xaxis, Vec3 yaxis, Vec3 zaxis) {
  return Const::MatrixLookAtLH(eye, xaxis, yaxis, zaxis);
}

void SpecialMirror::SwitchedOff() {
  host::Destroy(mirrorTexture_);
  if (mirrorCamera_) host::Destroy(&mirrorCamera_->Self());
}

void SpecialMirror::Describe() {
  velmora::Describe<SpecialMirror>("SpecialMirror")
      .Base<host::Component>()
      .Field("m_TextureSize", &SpecialMirror::m_TextureSize)
      .Field("m_ReflectLayers", &SpecialMirror::m_ReflectLayers)
      .Field("m_ClearFlag", &SpecialMirror::m_ClearFlag)
      .Field("m_IsCamOrthographic", &SpecialMirror::m_IsCamOrthographic)
      .Field("m_OrthographicSize", &SpecialMirror::m_OrthographicSize)
      .Field("m_CamClearColor", &SpecialMirror::m_CamClearColor)
      .Field("m_CamStartTrans", &SpecialMirror::m_CamStartTrans)
      .Field("m_CamTargetTrans", &SpecialMirror::m_CamTargetTrans)
      .Field("m_SortingOrder", &SpecialMirror::m_SortingOrder);
}

}  // namespace velmora
