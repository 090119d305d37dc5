#include "action/camera/camera_x.h"

#include <algorithm>
#include <utility>

#include "action/camera/camera_component.h"
#include "action/camera/camera_control.h"
#include "action/camera/camera_control_x.h"
#include "core/math_util.h"
#include "host/app/log.h"
#include "host/device/device.h"
#include "host/draw/drawing.h"
#include "host/draw/material.h"
#include "host/scene/levels.h"
#include "host/script/domain.h"
#include "render/layer_def.h"
#include "render/light/environment_area.h"
#include "render/light/light_face_effect.h"
#include "scene/entity/entity.h"
#include "scene/level/game_scene.h"

namespace velmora {

using Engine::IPostEffect;

namespace {

int NotForTheLevel() {
  return 1 << LayerDef::UI | 1 << LayerDef::_3DUI | 1 << LayerDef::UIMODEL | 1 << LayerDef::LIGHT_FACE |
         1 << LayerDef::Walk_Surface;
}
/// The lighting takes them out as well.
int HelperSurfaces() {
  return 1 << LayerDef::Shadow_Light_Face | 1 << LayerDef::Only_Depth;
}

/// Sees nothing.
Ref<host::Camera> DefaultCamera() {
  const Ref<host::Node> object = host::Node::Create("default_camera");
  object->Tag("MainCamera");
  const Ref<host::Camera> camera = object->Add<host::Camera>();
  camera->Layers(0);
  host::Keep(object);
  return camera;
}

}  // namespace

// --- From level to level

CameraX::CameraX() : _camera(DefaultCamera()), kept(&_camera->Self()) {
  host::Scenes().Replaced += Bind<&CameraX::SwitchOffKept>(this);
}

void CameraX::SwitchOffKept() {
  if (kept) kept->Active(false);
}

void CameraX::EnterScene() {
  if (_camera) _camera->Self().Active(false);
  _camera = host::Camera::Main();
  if (!_camera) _camera = DefaultCamera();
  host::Node& object = _camera->Self();
  _camera->Layers(~NotForTheLevel());
  cullMask = _camera->Layers();
  if (!object.Parent()) host::Keep(&object);
  host::Safely(_onMainCameraReseted, _camera);

  _cameraControlX = object.Get<CameraControlX>();
  _cameraControl = object.Get<CameraControl>();
  if (!_cameraControlX && !_cameraControl) {
    host::LogWarning("ERROR: Camera control is null");
  }
  _lightFaceEffect = object.Get<LightFaceEffect>();
  if (_lightFaceEffect) {
    _lightFaceEffect->Restart();
    _camera->Layers(_camera->Layers() & ~HelperSurfaces());  // again: it may have started before the level is entered
  }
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
  const Ref<host::Node> model = watched ? watched->GameObject() : nullptr;
  const bool isSentAway = watchedModel && _cameraControl && _cameraControl->LookAt() != watchedModel;
  if (model && model != watchedModel && !isSentAway) Watch(watched, watchedSpeed);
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
  watched = entity;
  watchedModel = object;
  watchedSpeed = speed;
  // Whoever still loads is looked at once he is there; until then the camera stays with the one before.
  if (entity && !object) return;
  if (_cameraControl) {
    speed ? _cameraControl->ChangeTarget(object, *speed) : _cameraControl->SetTarget(object);
  } else if (_cameraControlX) {
    _cameraControlX->SetTarget(object, speed.has_value());
  }
  if (_lightFaceEffect) _lightFaceEffect->LookAtTarget(object);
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
  auto effect = std::dynamic_pointer_cast<IPostEffect>(host::Domain::Running()->Create(type));
  if (!effect) throw BadValue(type.name + " is no full-screen effect");
  postEffects.push_back(effect);
  if (_lightFaceEffect) {
    _lightFaceEffect->AddImageEffect(Bind<&CameraX::OnRenderPostEffect>(this));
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
  _lightFaceEffect->RemoveImageEffect(Bind<&CameraX::OnRenderPostEffect>(this));
}

void CameraX::OnRenderPostEffect(host::RenderTarget& sourceTexture, host::RenderTarget& destTexture) {
  host::DrawBoard& board = host::Drawing();
  bool drawn = false;
  // Effects may remove themselves and others, or ask for further ones, while they are asked.
  for (size_t i = 0; i < postEffects.size();) {
    const std::shared_ptr<IPostEffect> effect = postEffects[i];
    const bool isReady = _lightFaceEffect && effect->Enabled() && effect->EffectMaterial();
    if (isReady) {
      effect->UpdateMaterialParameter();
    } else if (_lightFaceEffect && effect->Enabled()) {
      effect->Initialize(_lightFaceEffect);
    }
    const bool isStillThere = i < postEffects.size() && postEffects[i] == effect;
    if (!isStillThere) continue;
    ++i;
    if (!isReady) continue;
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
