#include "action/camera/camera_x.h"

#include <algorithm>
#include <utility>

#include "action/camera/camera_component.h"
#include "action/camera/camera_control.h"
#include "action/camera/camera_control_x.h"
#include "action/camera/camera_shake.h"
#include "app/main.h"
#include "core/math_util.h"
#include "host/app/log.h"
#include "host/device/device.h"
#include "host/draw/drawing.h"
#include "host/draw/material.h"
#include "host/script/domain.h"
#include "render/layer_def.h"
#include "render/light/environment_area.h"
#include "render/light/light_face_effect.h"
#include "scene/entity/entity.h"
#include "scene/level/game_scene.h"

namespace velmora {

using Engine::ETransitionType;
using Engine::IPostEffect;

namespace {

constexpr int notForTheLevel = 1 << LayerDef::UI | 1 << LayerDef::_3DUI | 1 << LayerDef::UIMODEL |
                               1 << LayerDef::LIGHT_FACE | 1 << LayerDef::Walk_Surface;

/// Sees nothing.
Ref<host::Camera> DefaultCamera() {
  const Ref<host::Node> object = host::Node::Create("default_camera");
  object->Tag("MainCamera");
  const Ref<host::Camera> camera = object->Add<host::Camera>();
  camera->Layers(0);
  host::Keep(object);
  return camera;
}

// What is missing reads as 0 and takes no orders.
template <class T, class V>
V Read(const Ref<T>& from, V T::*field) {
  return from ? from.Get()->*field : V();
}
template <class T, class V>
void Write(const Ref<T>& to, V T::*field, const V& value) {
  if (to) to.Get()->*field = value;
}

}  // namespace

// --- From level to level

CameraX::CameraX() : _camera(DefaultCamera()), kept(&_camera->Self()) {}

void CameraX::EnterScene() {
  if (_camera) _camera->Self().Active(false);
  _camera = host::Camera::Main();
  if (!_camera) _camera = DefaultCamera();
  host::Node& object = _camera->Self();
  _camera->Layers(~notForTheLevel);
  cullMask = _camera->Layers();
  if (!object.Parent()) host::Keep(&object);
  _onMainCameraReseted(_camera);

  _cameraControlX = object.Get<CameraControlX>();
  _cameraControl = object.Get<CameraControl>();
  if (!_cameraControlX && !_cameraControl) {
    host::Log().Write(host::LogKind::Warning, "ERROR: Camera control is null");
  }
  _lightFaceEffect = object.Get<LightFaceEffect>();
  if (_lightFaceEffect) _lightFaceEffect->Restart();
  RemoveAllPostEffect();
  for (CameraComponent* component : GetComponents<CameraComponent>()) component->EnterScene();

  // Whoever had something on the camera before has heard of this one by now.
  if (kept != &object) host::Destroy(kept);
  kept = object.Parent() ? nullptr : &object;

  const GameScene* scene = Root::SceneImp();
  if (scene && scene->Hero && scene->Hero->ResStatus() == ResStatus::OK) LookAt(scene->Hero);
}

void CameraX::LeaveScene() {
  host::DestroyNow(_camera ? &_camera->Self() : nullptr);
  _camera = DefaultCamera();
  host::Destroy(std::exchange(kept, &_camera->Self()));
}

void CameraX::Update() {
  ComponentObject::Update();
  if (!_lightFaceEffect) return;
  for (size_t i = postEffects.size(); i-- > 0;) {
    if (i >= postEffects.size()) continue;  // the one before has removed others
    const std::shared_ptr<IPostEffect> effect = postEffects[i];
    if (!effect->Enabled()) {
      RemovePostEffect(static_cast<int>(i));
      continue;
    }
    if (!effect->EffectMaterial()) effect->Initialize(_lightFaceEffect);
    effect->Update(_lightFaceEffect);
  }
}

void CameraX::SetCamera(const Ref<host::Camera>& camera) {
  if (!camera || camera == _camera) return;
  if (_camera) _camera->Self().Active(false);
  _camera = camera;
}

// --- The camera itself

Vec3 CameraX::Position() const {
  return _camera ? _camera->Self().Position() : Vec3();
}

void CameraX::Position(Vec3 value) {
  if (_camera) _camera->Self().Position(value);
}

Quat CameraX::Rotation() const {
  return _camera ? _camera->Self().Rotation() : Quat(1, 0, 0, 0);
}

void CameraX::Rotation(Quat value) {
  if (_camera) _camera->Self().Rotation(value);
}

void CameraX::LookAt(Vec3 pos, Vec3 up) {
  if (_camera) _camera->Self().LookAt(pos, up);
}

float CameraX::Near() const {
  return _cameraControl && _camera ? _camera->Near() : 0;
}

void CameraX::Near(float value) {
  if (_cameraControl && _camera) _camera->Near(value);
}

float CameraX::Far() const {
  return _cameraControl && _camera ? _camera->Far() : 0;
}

void CameraX::Far(float value) {
  if (_cameraControl && _camera) _camera->Far(value);
}

float CameraX::Fov() const {
  return _cameraControl ? _cameraControl->Fov() : 0;
}

void CameraX::Fov(float value) {
  if (_cameraControl) _cameraControl->Fov(value);
}

// --- Whom it looks at

void CameraX::LookAt(const Ref<IEntity>& entity) {
  Watch(entity, {});
}

void CameraX::ChangeLookAt(const Ref<IEntity>& entity, float speed) {
  Watch(entity, speed);
}

void CameraX::Watch(const Ref<IEntity>& entity, std::optional<float> speed) {
  const Ref<host::Node> object = entity ? entity->GameObject() : nullptr;
  if (_cameraControl || _cameraControlX) mLookAt = entity;
  if (_cameraControl) {
    speed ? _cameraControl->ChangeTarget(object, *speed) : _cameraControl->SetTarget(object);
  } else if (_cameraControlX) {
    _cameraControlX->SetTarget(object, speed.has_value());
  }
  if (_lightFaceEffect) _lightFaceEffect->LookAtTarget(object);
}

// --- The behaviour control

void CameraX::DisableMoveCameras() {
  if (_cameraControl) _cameraControl->Enabled(false);
}

void CameraX::ResetToDefault() {
  if (_cameraControl) _cameraControl->Enabled(true);
}

float CameraX::Radius() const {
  return Read(_cameraControl, &CameraControl::radius);
}

void CameraX::Radius(float value) {
  Write(_cameraControl, &CameraControl::radius, value);
}

float CameraX::Y() const {
  return Read(_cameraControl, &CameraControl::Y);
}

void CameraX::Y(float value) {
  Write(_cameraControl, &CameraControl::Y, value);
}

float CameraX::Angle() const {
  return Read(_cameraControl, &CameraControl::angle);
}

void CameraX::Angle(float value) {
  Write(_cameraControl, &CameraControl::angle, value);
}

void CameraX::SetShift(float radius, float y, float angle) {
  Radius(radius);
  Y(y);
  Angle(angle);
}

void CameraX::CacheValue(float radius, float y, float angle) {
  if (_cameraControl) _cameraControl->CacheValue(radius, y, angle);
}

void CameraX::SmoothRadius(float value, float begin, float time) {
  if (_cameraControl) _cameraControl->SmoothRadius(value, begin, time);
}

void CameraX::SmoothY(float value, float begin, float time) {
  if (_cameraControl) _cameraControl->SmoothY(value, begin, time);
}

void CameraX::SmoothAngle(float value, float begin, float time) {
  if (_cameraControl) _cameraControl->SmoothAngle(value, begin, time);
}

void CameraX::SmoothAngle2(float value, float begin, float time) {
  if (_cameraControl) _cameraControl->SmoothAngle2(value, begin, time);
}

void CameraX::SmoothOrSize(float value, float begin, float time) {
  if (_cameraControl) _cameraControl->SmoothOrSize(value, begin, time);
}

float CameraX::OrthographicSize() const {
  return Read(_cameraControl, &CameraControl::OrthographicSize);
}

void CameraX::OrthographicSize(float value) {
  Write(_cameraControl, &CameraControl::OrthographicSize, value);
}

bool CameraX::IsSmooth() const {
  return Read(_cameraControl, &CameraControl::isSmooth);
}

void CameraX::IsSmooth(bool value) {
  Write(_cameraControl, &CameraControl::isSmooth, value);
}

void CameraX::InterruptSmooth() {
  if (_cameraControl) _cameraControl->InterruptSmooth(true);
}

void CameraX::StopCameraControlMove() {
  if (_cameraControl) _cameraControl->CurCameraBehaviourType(_cameraControl->defaultCameraBehaviourType);
}

void CameraX::PlayIntroAnimation() {
  if (_cameraControl) _cameraControl->PlayAnimation();
}

float CameraX::LookAtOffset() const {
  return Read(_cameraControl, &CameraControl::lookatOffset);
}

void CameraX::LookAtOffset(float value) {
  Write(_cameraControl, &CameraControl::lookatOffset, value);
}

Vec3 CameraX::Offset() const {
  return Read(_cameraControl, &CameraControl::offSet);
}

void CameraX::Offset(Vec3 value) {
  Write(_cameraControl, &CameraControl::offSet, value);
}

void CameraX::OffsetSmoothTime(float seconds) {
  if (_cameraControl) _cameraControl->OffsetSmoothTime(seconds);
}

void CameraX::OffsetSmooth(Vec3 value) {
  if (_cameraControl) _cameraControl->OffsetSmoothTo(value);
}

Vec3 CameraX::OffSetAdjust() const {
  return Read(_cameraControl, &CameraControl::offSetAdjust);
}

void CameraX::OffSetAdjust(Vec3 value) {
  Write(_cameraControl, &CameraControl::offSetAdjust, value);
}

void CameraX::OffSetAdjustSmoothTime(float seconds) {
  if (_cameraControl) _cameraControl->OffSetAdjustSmoothTime(seconds);
}

void CameraX::OffSetAdjustSmoothTo(Vec3 value) {
  if (_cameraControl) _cameraControl->OffSetAdjustSmoothTo(value);
}

void CameraX::YOffset(float value) {
  if (_cameraControl) _cameraControl->YOffset(value);
}

void CameraX::ZOffset(float value) {
  if (_cameraControl) _cameraControl->ZOffset(value);
}

void CameraX::XOffset(float value) {
  if (_cameraControl) _cameraControl->XOffset(value);
}

void CameraX::RotateOffset(float value) {
  if (_cameraControl) _cameraControl->RotateOffset(value);
}

void CameraX::ZoomOffset(float value) {
  if (_cameraControl) _cameraControl->ZoomOffset(value);
}

void CameraX::SYOffset(float value) {
  if (_cameraControl) _cameraControl->SYOffset(value);
}

void CameraX::SZOffset(float value) {
  if (_cameraControl) _cameraControl->SZOffset(value);
}

void CameraX::SXOffset(float value) {
  if (_cameraControl) _cameraControl->SXOffset(value);
}

void CameraX::Shake(float force, float spring, float attenuation, float existTime, int iShakeType) {
  CameraShake::Begin(force, spring, attenuation, existTime, static_cast<CameraShake::CameraShakeType>(iShakeType));
}

// --- The orbit camera

void CameraX::CheckCameraControlX() {
  if (!_cameraControlX && _camera) _cameraControlX = _camera->Self().Add<CameraControlX>();
}

void CameraX::SetTarget(const Ref<host::Node>& target, bool smooth) {
  if (_cameraControlX) _cameraControlX->SetTarget(target, smooth);
}

float CameraX::FOV() const {
  return Read(_cameraControlX, &CameraControlX::mFov);
}

float CameraX::HoriAngle() const {
  return Read(_cameraControlX, &CameraControlX::mHoriAngle);
}

float CameraX::VertAngle() const {
  return Read(_cameraControlX, &CameraControlX::mVertAngle);
}

float CameraX::Distance() const {
  return Read(_cameraControlX, &CameraControlX::mDistance);
}

void CameraX::SetHoriAngle(float value, float time, ETransitionType type) {
  if (_cameraControlX) _cameraControlX->SetHoriAngle(value, time, type);
}

void CameraX::SetVertAngle(float value, float time, ETransitionType type) {
  if (_cameraControlX) _cameraControlX->SetVertAngle(value, time, type);
}

void CameraX::SetDistance(float value, float time, ETransitionType type) {
  if (_cameraControlX) _cameraControlX->SetDistance(value, time, type);
}

void CameraX::SetFOV(float value, float time, ETransitionType type) {
  if (_cameraControlX) _cameraControlX->SetFov(value, time, type);
}

Vec3 CameraX::TargetOffset() const {
  return Read(_cameraControlX, &CameraControlX::mTargetOffset);
}

void CameraX::TargetOffset(Vec3 value) {
  Write(_cameraControlX, &CameraControlX::mTargetOffset, value);
}

Vec3 CameraX::ShakeOffset() const {
  return Read(_cameraControlX, &CameraControlX::mShakeOffset);
}

void CameraX::ShakeOffset(Vec3 value) {
  Write(_cameraControlX, &CameraControlX::mShakeOffset, value);
}

float CameraX::FollowTime() const {
  return Read(_cameraControlX, &CameraControlX::mFollowTime);
}

void CameraX::FollowTime(float seconds) {
  Write(_cameraControlX, &CameraControlX::mFollowTime, seconds);
}

void CameraX::FrozenCamera(FrozenAxes axe) {
  if (_cameraControlX) _cameraControlX->FrozenCamera(axe);
}

// --- What it shows, and in which light

bool CameraX::HideScene() const {
  return _lightFaceEffect && _lightFaceEffect->CullingSceneObj();
}

void CameraX::HideScene(bool value) {
  if (_lightFaceEffect) _lightFaceEffect->CullingSceneObj(value);
}

bool CameraX::HideSceneEffect() const {
  return _lightFaceEffect && _lightFaceEffect->CullingSceneEffect();
}

void CameraX::HideSceneEffect(bool value) {
  if (_lightFaceEffect) _lightFaceEffect->CullingSceneEffect(value);
}

void CameraX::TargetPos(Vec3 value) {
  EnvironmentArea::SetTargetPos(value);
}

void CameraX::FogTarget(const Ref<host::Node>& value) {
  EnvironmentArea::SetTarget(value);
}

void CameraX::SetFog(float intensity, float start, float end) {
  FogIntensity(intensity);
  if (start != -9999) FogStart(start);
  if (end != -9999) FogEnd(end);
}

float CameraX::FogIntensity() const {
  return Read(_lightFaceEffect, &LightFaceEffect::fogIntensity);
}

void CameraX::FogIntensity(float value) {
  Write(_lightFaceEffect, &LightFaceEffect::fogIntensity, value);
}

float CameraX::FogStart() const {
  return Read(_lightFaceEffect, &LightFaceEffect::fogStart);
}

void CameraX::FogStart(float value) {
  Write(_lightFaceEffect, &LightFaceEffect::fogStart, value);
}

float CameraX::FogEnd() const {
  return Read(_lightFaceEffect, &LightFaceEffect::fogEnd);
}

void CameraX::FogEnd(float value) {
  Write(_lightFaceEffect, &LightFaceEffect::fogEnd, value);
}

float CameraX::RoleLightAdjust() const {
  return Read(_lightFaceEffect, &LightFaceEffect::roleLightAdjust);
}

void CameraX::RoleLightAdjust(float value) {
  Write(_lightFaceEffect, &LightFaceEffect::roleLightAdjust, value);
}

// --- Full-screen effects

namespace {

/// Of script effects the script class.
bool IsA(const std::shared_ptr<IPostEffect>& effect, const Type& type) {
  const Type* own = Types::Of(*host::ToScript(effect).As<Tracked>());
  return own && own->Is(type);
}

}  // namespace

std::shared_ptr<IPostEffect> CameraX::GetPostEffect(const Type& type) {
  for (const std::shared_ptr<IPostEffect>& effect : postEffects) {
    if (IsA(effect, type)) return effect;
  }
  auto effect = std::dynamic_pointer_cast<IPostEffect>(Main::Inst->AppDomain()->Create(type));
  if (!effect) throw BadValue(type.name + " is no full-screen effect");
  postEffects.push_back(effect);
  if (_lightFaceEffect) {
    _lightFaceEffect->AddImageEffect(LightFaceEffect::ImageEffect::Bind<&CameraX::OnRenderPostEffect>(this));
  }
  return effect;
}

void CameraX::RemovePostEffect(const Type& type) {
  const auto found = std::find_if(postEffects.begin(), postEffects.end(),
                                  [&type](const std::shared_ptr<IPostEffect>& effect) { return IsA(effect, type); });
  if (found != postEffects.end()) RemovePostEffect(static_cast<int>(found - postEffects.begin()));
}

void CameraX::RemovePostEffect(int effectIndex) {
  const std::shared_ptr<IPostEffect> effect = postEffects.at(static_cast<size_t>(effectIndex));
  postEffects.erase(postEffects.begin() + effectIndex);
  if (postEffects.empty()) RemoveRenderHook();
  effect->Dispose();
}

void CameraX::RemoveAllPostEffect() {
  if (postEffects.empty()) return;
  const std::vector<std::shared_ptr<IPostEffect>> effects = std::exchange(postEffects, {});
  RemoveRenderHook();
  for (const std::shared_ptr<IPostEffect>& effect : effects) effect->Dispose();
}

void CameraX::RemoveRenderHook() {
  if (!_lightFaceEffect) return;
  _lightFaceEffect->RemoveImageEffect(LightFaceEffect::ImageEffect::Bind<&CameraX::OnRenderPostEffect>(this));
}

void CameraX::OnRenderPostEffect(host::RenderTarget& sourceTexture, host::RenderTarget& destTexture) {
  host::DrawBoard& board = host::Drawing();
  bool drawn = false;
  for (const std::shared_ptr<IPostEffect>& effect : postEffects) {
    if (!_lightFaceEffect || !effect->Enabled()) continue;
    if (!effect->EffectMaterial()) {
      effect->Initialize(_lightFaceEffect);
      continue;
    }
    effect->UpdateMaterialParameter();
    const Ref<host::RenderTarget> picture = host::RenderTarget::Borrow(host::Screen().Width(), host::Screen().Height());
    board.Copy(&sourceTexture, picture, effect->EffectMaterial());
    board.Copy(picture, &destTexture);
    picture->GiveBack();
    drawn = true;
  }
  if (!drawn) board.Copy(&sourceTexture, &destTexture);
}

// --- What is in sight

Vec3 CameraX::WorldToViewportPoint(Vec3 point) const {
  return _camera ? _camera->ToView(point) : Vec3();
}

bool CameraX::IsPosZVisible(Vec3 pos) const {
  const float y = WorldToViewportPoint(pos).y;
  return y > 0 && y < 1;
}

int CameraX::ClipWorldPos(Vec3 pos) const {
  const Vec3 v = WorldToViewportPoint(pos);
  int clip = CLIP_NONE;
  if (v.x < 0) clip |= CLIP_LEFT;
  if (v.x > 1) clip |= CLIP_RIGHT;
  if (v.y < 0) clip |= CLIP_BOTTOM;
  if (v.y > 1) clip |= CLIP_TOP;
  if (v.z < Near()) {
    clip |= CLIP_NEAR;
  } else if (v.z > Far()) {
    clip |= CLIP_FAR;
  }
  return clip;
}

bool CameraX::IsAABBVisible(const Box& aabb) const {
  if (MathUtil::IsBoundsInvalide(aabb)) return false;
  int shared = ~CLIP_NONE;
  for (const Vec3& corner : MathUtil::Corners(aabb)) shared &= ClipWorldPos(corner);
  return shared == CLIP_NONE;
}

}  // namespace velmora
