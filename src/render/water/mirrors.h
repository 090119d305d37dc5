#pragma once

#include "host/draw/camera.h"
#include "host/draw/renderers.h"
#include "host/draw/texture.h"
#include "host/tree/node.h"

namespace velmora {

/// The surface of its object reflects what the drawing camera would see in a plane mirror.
class PlaneMirrorReflection : public host::Component {
 public:
  int textureSize = 512;
  float clipPlaneOffset = 0.07f;  // how far below the surface things still show
  int reflectLayers = 0;

  /// Mirrors points at the plane (x, y, z, w).
  static Mat4 CalculateReflectionMatrix(Vec4 plane);
  /// The camera's projection with the plane, as the camera sees it, in place of the near plane.
  static Mat4 GetObliqueMatrix(const host::Camera& camera, Vec4 viewSpaceClipPlane);

  void Created() override { WatchView(); }
  void SwitchedOff() override;
  void Removed() override;
  void BeforeDraw(host::Camera& camera) override;
  static void Describe();

 private:
  Ref<host::RenderTarget> reflectionTexture_;
  Ref<host::Camera> reflectionCamera_;
};

/// The surface of its object shows what a camera sees from one fixed place to another.
class SpecialMirror : public host::Component {
 public:
  int m_TextureSize = 256;
  int m_ReflectLayers = 17;
  host::ClearMode m_ClearFlag = host::ClearMode::Depth;
  bool m_IsCamOrthographic = true;
  float m_OrthographicSize = 5;
  Rgba m_CamClearColor;
  Ref<host::Node> m_CamStartTrans, m_CamTargetTrans;  // without both it shows nothing
  int m_SortingOrder = 0;                             // of the surface

  /// Makes what is missing, and answers the camera that looks from the fixed place.
  void CreateMirrorObjects(const host::Camera& currentCamera, Ref<host::Camera>& mirrorCamera);
  /// What a camera at `eye` sees that looks along `zaxis`.
  static Mat4 MatrixLookAtLH(Vec3 eye, Vec3 xaxis, Vec3 yaxis, Vec3 zaxis);

  void Created() override { WatchView(); }
  void SwitchedOff() override;
  void BeforeDraw(host::Camera& camera) override;
  static void Describe();

 private:
  Ref<host::RenderTarget> mirrorTexture_;
  Ref<host::Camera> mirrorCamera_;
};

}  // namespace velmora
