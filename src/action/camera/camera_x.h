#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "action/camera/i_camera.h"
#include "engine/root/component_object.h"
#include "host/draw/camera.h"

namespace velmora {

namespace host {
class RenderTarget;
}  // namespace host

/// The scene's camera. On each entry into a level it takes over the main camera with what sits there; until then it
/// has one of its own, which sees nothing. What works on the camera for a while, a shake or a flight, is a component
/// of this object.
class CameraX : public Engine::Implement::ComponentObject, public Engine::ICamera {
 public:
  CameraX();

  /// A level is there: after its objects are, before they start.
  void EnterScene();
  /// Once per frame, after the scene.
  void Update() override;
  /// Destroys the camera and goes back to one of its own.
  void LeaveScene();

  Ref<host::Camera> Camera() const override { return camera_; }
  void Camera(const Ref<host::Camera>& value) override { SetCamera(value); }
  const Delegate<void(Ref<host::Camera>)>& OnMainCameraReseted() const override { return onMainCameraReset_; }
  void OnMainCameraReseted(Delegate<void(Ref<host::Camera>)> value) override { onMainCameraReset_ = value; }
  Vec3 Position() const override;
  void Position(Vec3 value) override;
  Quat Rotation() const override;
  void Rotation(Quat value) override;
  void LookAt(Vec3 pos, Vec3 up) override;
  float Near() const override;
  void Near(float value) override;
  float Far() const override;
  void Far(float value) override;
  float Fov() const override;
  void Fov(float value) override;

  Ref<IEntity> LookAtTarget() const override { return lookAt_; }
  void LookAt(const Ref<IEntity>& entity) override;
  void ChangeLookAt(const Ref<IEntity>& entity, float speed = 0.5f) override;

  Ref<CameraControl> GetCameraControl() const override { return cameraControl_; }
  void DisableMoveCameras() override;
  void ResetToDefault() override;
  float Radius() const override;
  void Radius(float value) override;
  float Y() const override;
  void Y(float value) override;
  float Angle() const override;
  void Angle(float value) override;
  void SetShift(float radius, float y, float angle) override;
  void CacheValue(float radius, float y, float angle) override;
  void SmoothRadius(float value, float begin, float time) override;
  void SmoothY(float value, float begin, float time) override;
  void SmoothAngle(float value, float begin, float time) override;
  void SmoothAngle2(float value, float begin, float time) override;
  void SmoothOrSize(float value, float begin, float time) override;
  float OrthographicSize() const override;
  void OrthographicSize(float value) override;
  bool IsSmooth() const override;
  void IsSmooth(bool value) override;
  void InterruptSmooth() override;
  void StopCameraControlMove() override;
  void PlayIntroAnimation() override;
  float LookAtOffset() const override;
  void LookAtOffset(float value) override;
  Vec3 Offset() const override;
  void Offset(Vec3 value) override;
  void OffsetSmoothTime(float seconds) override;
  void OffsetSmooth(Vec3 value) override;
  Vec3 OffSetAdjust() const override;
  void OffSetAdjust(Vec3 value) override;
  void OffSetAdjustSmoothTime(float seconds) override;
  void OffSetAdjustSmoothTo(Vec3 value) override;
  void YOffset(float value) override;
  void ZOffset(float value) override;
  void XOffset(float value) override;
  void RotateOffset(float value) override;
  void SYOffset(float value) override;
  void SZOffset(float value) override;
  void SXOffset(float value) override;
  /// Part by which the camera stands farther out.
  void ZoomOffset(float value);

  void Shake(float force, float spring, float attenuation, float existTime, int iShakeType = 0) override;

  Ref<CameraControlX> GetGOECameraControl() const override { return cameraControlX_; }
  void CheckCameraControlX() override;
  void SetTarget(const Ref<host::Node>& target, bool smooth = false) override;
  float FOV() const override;
  float HoriAngle() const override;
  float VertAngle() const override;
  float Distance() const override;
  void SetHoriAngle(float value, float time = 0,
                    Engine::ETransitionType type = Engine::ETransitionType::ESoon) override;
  void SetVertAngle(float value, float time = 0,
                    Engine::ETransitionType type = Engine::ETransitionType::ESoon) override;
  void SetDistance(float value, float time = 0, Engine::ETransitionType type = Engine::ETransitionType::ESoon) override;
  void SetFOV(float value, float time = 0, Engine::ETransitionType type = Engine::ETransitionType::ESoon) override;
  Vec3 TargetOffset() const override;
  void TargetOffset(Vec3 value) override;
  Vec3 ShakeOffset() const override;
  void ShakeOffset(Vec3 value) override;
  float FollowTime() const override;
  void FollowTime(float seconds) override;
  void FrozenCamera(FrozenAxes axe) override;

  Ref<LightFaceEffect> GetLightFaceEffect() const override { return lightFaceEffect_; }
  bool HideScene() const override;
  void HideScene(bool value) override;
  bool HideSceneEffect() const override;
  void HideSceneEffect(bool value) override;
  void TargetPos(Vec3 value) override;
  void FogTarget(const Ref<host::Node>& value) override;
  void SetFog(float intensity, float start = -9999, float end = -9999) override;
  float FogIntensity() const override;
  void FogIntensity(float value) override;
  float FogStart() const override;
  void FogStart(float value) override;
  float FogEnd() const override;
  void FogEnd(float value) override;
  float RoleLightAdjust() const override;
  void RoleLightAdjust(float value) override;

  using ICamera::GetPostEffect;
  std::shared_ptr<Engine::IPostEffect> GetPostEffect(const Type& type) override;
  using ICamera::RemovePostEffect;
  void RemovePostEffect(const Type& type) override;
  void RemovePostEffect(int effectIndex);
  void RemoveAllPostEffect();

  /// What the level's camera sees.
  float CullMask() const { return static_cast<float>(cullMask_); }
  /// As parts of the picture, from its lower left corner; z is the distance in front of the camera.
  Vec3 WorldToViewportPoint(Vec3 point) const;
  bool IsPosVisible(Vec3 pos) const { return ClipWorldPos(pos) == CLIP_NONE; }
  /// Neither above nor below the picture.
  bool IsPosZVisible(Vec3 pos) const;
  /// Not beyond one side of the view with all its corners. Flat boxes are never visible.
  bool IsAABBVisible(const Box& aabb) const;

  static constexpr int CLIP_NONE = 0, CLIP_LEFT = 1, CLIP_RIGHT = 2, CLIP_TOP = 4, CLIP_BOTTOM = 8, CLIP_FAR = 16,
                       CLIP_NEAR = 32;

 private:
  void SwitchOffKept();
  void SetCamera(const Ref<host::Camera>& camera);
  /// `speed`: it glides over.
  void Watch(const Ref<IEntity>& entity, std::optional<float> speed);
  void RemoveRenderHook();
  void OnRenderPostEffect(host::RenderTarget& sourceTexture, host::RenderTarget& destTexture);
  /// A sum of the flags above.
  int ClipWorldPos(Vec3 pos) const;

  std::vector<std::shared_ptr<Engine::IPostEffect>> postEffects_;
  Ref<host::Camera> camera_;
  Ref<host::Node> kept_;  // the camera that belongs to no level: it ends when another one is taken over
  Ref<CameraControlX> cameraControlX_;
  Ref<CameraControl> cameraControl_;
  Ref<LightFaceEffect> lightFaceEffect_;
  Ref<IEntity> lookAt_;
  Ref<IEntity> watched_;  // the same; also when nothing here looks at anybody
  Ref<host::Node> watchedModel_;
  std::optional<float> watchedSpeed_;
  int cullMask_ = 0;
  Delegate<void(Ref<host::Camera>)> onMainCameraReset_;
};

}  // namespace velmora
