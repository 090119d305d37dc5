#pragma once

#include <memory>

#include "base/delegate.h"
#include "host/math.h"
#include "host/script/instance.h"

namespace velmora {

namespace host {
class Camera;
class Material;
class Node;
}  // namespace host
class CameraControl;
class CameraControlX;
class IEntity;
class LightFaceEffect;

/// Coordinates of its place that the orbit camera keeps.
enum class FrozenAxes { NONE = 0, X = 1, Y = 2, Z = 3, XY = 4, XZ = 5, YZ = 6, XYZ = 7 };

namespace Engine {

/// How the orbit camera comes to a new value: at once, smoothed, or evenly over a fixed time.
enum class ETransitionType { ESoon = 0, ESmooth = 1, ELerp = 2 };

/// A full-screen effect of the scripts. The camera owns it and drops it soon after it was switched off.
class IPostEffect {
 public:
  virtual ~IPostEffect() = default;

  virtual bool Enabled() const = 0;
  virtual void Enabled(bool value) = 0;
  /// What draws it; none until it is initialised.
  virtual Ref<host::Material> EffectMaterial() const = 0;
  virtual void Initialize(const Ref<LightFaceEffect>& lfe) = 0;
  /// Right before each drawing.
  virtual void UpdateMaterialParameter() = 0;
  /// Every frame.
  virtual void Update(const Ref<LightFaceEffect>& lfe) = 0;
  virtual void Dispose() = 0;
};

/// The camera of the game scene. Its work is done by what the level puts on the main camera: the behaviour control,
/// which looks at somebody from `Radius`, `Y` and `Angle`, or the plain orbit camera; and the lighting. What is missing
/// there reads as 0, false or none and takes no orders.
class ICamera {
 public:
  virtual ~ICamera() = default;

  // The camera itself.

  virtual Ref<host::Camera> Camera() const = 0;
  /// The present one is switched off.
  virtual void Camera(const Ref<host::Camera>& value) = 0;
  /// Told of the level's camera on each entry.
  virtual const Delegate<void(Ref<host::Camera>)>& OnMainCameraReseted() const = 0;
  virtual void OnMainCameraReseted(Delegate<void(Ref<host::Camera>)> value) = 0;
  virtual Vec3 Position() const = 0;
  virtual void Position(Vec3 value) = 0;
  virtual Quat Rotation() const = 0;
  virtual void Rotation(Quat value) = 0;
  virtual void LookAt(Vec3 pos, Vec3 up) = 0;
  // These need the behaviour control.
  virtual float Near() const = 0;
  virtual void Near(float value) = 0;
  virtual float Far() const = 0;
  virtual void Far(float value) = 0;
  /// In degrees; it gets there step by step.
  virtual float Fov() const = 0;
  virtual void Fov(float value) = 0;

  // Whom it looks at.

  virtual Ref<IEntity> LookAtTarget() const = 0;
  /// At once.
  virtual void LookAt(const Ref<IEntity>& entity) = 0;
  /// Glides over in about `speed` seconds.
  virtual void ChangeLookAt(const Ref<IEntity>& entity, float speed = 0.5f) = 0;

  // The behaviour control.

  virtual Ref<CameraControl> GetCameraControl() const = 0;
  // The control rests while others move the camera, and goes on.
  virtual void DisableMoveCameras() = 0;
  virtual void ResetToDefault() = 0;
  virtual float Radius() const = 0;
  virtual void Radius(float value) = 0;
  virtual float Y() const = 0;
  virtual void Y(float value) = 0;
  /// Radians.
  virtual float Angle() const = 0;
  virtual void Angle(float value) = 0;
  /// All three.
  virtual void SetShift(float radius, float y, float angle) = 0;
  /// What the camera returns to when the hero leaves a transition area.
  virtual void CacheValue(float radius, float y, float angle) = 0;
  // Evenly, from `begin` seconds on, within `time` seconds. Angles are degrees here; the second turns the long way.
  virtual void SmoothRadius(float value, float begin, float time) = 0;
  virtual void SmoothY(float value, float begin, float time) = 0;
  virtual void SmoothAngle(float value, float begin, float time) = 0;
  virtual void SmoothAngle2(float value, float begin, float time) = 0;
  /// Half the height that a flat camera sees. Call one of the above as well: they start the transition.
  virtual void SmoothOrSize(float value, float begin, float time) = 0;
  virtual float OrthographicSize() const = 0;
  virtual void OrthographicSize(float value) = 0;
  /// The camera trails behind whom it looks at.
  virtual bool IsSmooth() const = 0;
  virtual void IsSmooth(bool value) = 0;
  /// In the coming frame it keeps up with whom it looks at.
  virtual void InterruptSmooth() = 0;
  /// Ends whatever the control is doing: its default behaviour follows.
  virtual void StopCameraControlMove() = 0;
  /// Plays the control's own clip around whom the camera looks at.
  virtual void PlayIntroAnimation() = 0;
  /// How far ahead of its target it looks.
  virtual float LookAtOffset() const = 0;
  virtual void LookAtOffset(float value) = 0;
  // Shift the camera with the point that it looks at; the second moves the camera alone. Both can glide to a value.
  virtual Vec3 Offset() const = 0;
  virtual void Offset(Vec3 value) = 0;
  virtual void OffsetSmoothTime(float seconds) = 0;
  virtual void OffsetSmooth(Vec3 value) = 0;
  virtual Vec3 OffSetAdjust() const = 0;
  virtual void OffSetAdjust(Vec3 value) = 0;
  virtual void OffSetAdjustSmoothTime(float seconds) = 0;
  virtual void OffSetAdjustSmoothTo(Vec3 value) = 0;
  // For shakes: shifts of the point that it looks at.
  virtual void YOffset(float value) = 0;
  virtual void ZOffset(float value) = 0;
  virtual void XOffset(float value) = 0;
  // A roll, in degrees.
  virtual void RotateOffset(float value) = 0;
  // Shifts of its own place.
  virtual void SYOffset(float value) = 0;
  virtual void SZOffset(float value) = 0;
  virtual void SXOffset(float value) = 0;

  /// `iShakeType` is a `CameraShake::CameraShakeType`. A running shake ends.
  virtual void Shake(float force, float spring, float attenuation, float existTime, int iShakeType = 0) = 0;

  // The orbit camera. Its angles are degrees.

  virtual Ref<CameraControlX> GetGOECameraControl() const = 0;
  /// Adds one when the camera has none.
  virtual void CheckCameraControlX() = 0;
  virtual void SetTarget(const Ref<host::Node>& target, bool smooth = false) = 0;
  virtual float FOV() const = 0;
  virtual float HoriAngle() const = 0;
  virtual float VertAngle() const = 0;
  virtual float Distance() const = 0;
  virtual void SetHoriAngle(float value, float time = 0, ETransitionType type = ETransitionType::ESoon) = 0;
  virtual void SetVertAngle(float value, float time = 0, ETransitionType type = ETransitionType::ESoon) = 0;
  virtual void SetDistance(float value, float time = 0, ETransitionType type = ETransitionType::ESoon) = 0;
  virtual void SetFOV(float value, float time = 0, ETransitionType type = ETransitionType::ESoon) = 0;
  virtual Vec3 TargetOffset() const = 0;
  virtual void TargetOffset(Vec3 value) = 0;
  virtual Vec3 ShakeOffset() const = 0;
  virtual void ShakeOffset(Vec3 value) = 0;
  virtual float FollowTime() const = 0;
  virtual void FollowTime(float seconds) = 0;
  virtual void FrozenCamera(FrozenAxes axe) = 0;

  // What it shows, and in which light.

  virtual Ref<LightFaceEffect> GetLightFaceEffect() const = 0;
  /// The level's objects with its effects, or the effects alone.
  virtual bool HideScene() const = 0;
  virtual void HideScene(bool value) = 0;
  virtual bool HideSceneEffect() const = 0;
  virtual void HideSceneEffect(bool value) = 0;
  // Light and fog are those of this place, or of wherever the object is.
  virtual void TargetPos(Vec3 value) = 0;
  virtual void FogTarget(const Ref<host::Node>& value) = 0;
  /// -9999 leaves a distance as it is.
  virtual void SetFog(float intensity, float start = -9999, float end = -9999) = 0;
  virtual float FogIntensity() const = 0;
  virtual void FogIntensity(float value) = 0;
  virtual float FogStart() const = 0;
  virtual void FogStart(float value) = 0;
  virtual float FogEnd() const = 0;
  virtual void FogEnd(float value) = 0;
  virtual float RoleLightAdjust() const = 0;
  virtual void RoleLightAdjust(float value) = 0;

  /// The effect of that class, a script's or a native one. A new one, still off, when there is none yet.
  virtual std::shared_ptr<IPostEffect> GetPostEffect(const Type& type) = 0;
  template <class T>
  std::shared_ptr<T> GetPostEffect() {
    return host::ToScript(GetPostEffect(*Types::Of(typeid(T)))).template Shared<T>();
  }
  virtual void RemovePostEffect(const Type& type) = 0;
  template <class T>
  void RemovePostEffect() {
    RemovePostEffect(*Types::Of(typeid(T)));
  }
};

}  // namespace Engine
}  // namespace velmora
