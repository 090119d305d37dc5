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

CameraX::CameraX() : camera_(DefaultCamera()), kept_(&camera_->Self()) {
  host::Scenes().Replaced += Bind<&CameraX::SwitchOffKept>(this);
}

void CameraX::SwitchOffKept() {
  if (kept_) kept_->Active(false);
}

void CameraX::EnterScene() {
  if (camera_) camera_->Self().Active(false);
  camera_ = host::Camera::Main();
  if (!camera_) camera_ = DefaultCamera();
  host::Node& object = camera_->Self();
  camera_->Layers(~NotForTheLevel());
  cullMask_ = camera_->Layers();
  if (!object.Parent()) host::Keep(&object);
  host::Safely(onMainCameraReset_, camera_);

  cameraControlX_ = object.Get<CameraControlX>();
  cameraControl_ = object.Get<CameraControl>();
  if (!cameraControlX_ && !cameraControl_) {
    host::LogWarning("ERROR: Camera control is null");
  }
  lightFaceEffect_ = object.Get<LightFaceEffect>();
  if (lightFaceEffect_) {
    lightFaceEffect_->Restart();
    camera_->Layers(camera_->Layers() & ~HelperSurfaces());  // again: it may have started before the level is entered
  }
  RemoveAllPostEffect();
  for (CameraComponent* component : GetComponents<CameraComponent>()) component->EnterScene();

  // Whoever had something on the camera before has heard of this one by now.
  if (kept_ != &object) host::Destroy(kept_);
  kept_ = object.Parent() ? nullptr : &object;

  const GameScene* scene = Root::SceneImp();
  if (scene && scene->Hero && scene->Hero->ResStatus() == ResStatus::OK) LookAt(scene->Hero);
}

void CameraX::LeaveScene() {
  host::DestroyNow(camera_ ? &camera_->Self() : nullptr);
  camera_ = DefaultCamera();
  host::Destroy(std::exchange(kept_, &camera_->Self()));
}

void CameraX::Update() {
  ComponentObject::Update();
  const Ref<host::Node> model = watched_ ? watched_->GameObject() : nullptr;
  const bool isSentAway = watchedModel_ && cameraControl_ && cameraControl_->LookAt() != watchedModel_;
  if (model && model != watchedModel_ && !isSentAway) Watch(watched_, watchedSpeed_);
  if (!lightFaceEffect_) return;
  for (size_t i = postEffects_.size(); i-- > 0;) {
    if (i >= postEffects_.size()) continue;  // the one before has removed others
    const std::shared_ptr<IPostEffect> effect = postEffects_[i];
    if (!effect->Enabled()) {
      RemovePostEffect(static_cast<int>(i));
      continue;
    }
    if (!effect->EffectMaterial()) effect->Initialize(lightFaceEffect_);
    effect->Update(lightFaceEffect_);
  }
}

void CameraX::SetCamera(const Ref<host::Camera>& camera) {
  if (!camera || camera == camera_) return;
  if (camera_) camera_->Self().Active(false);
  camera_ = camera;
}

// --- The camera itself

Vec3 CameraX::Position() const {
  return camera_ ? camera_->Self().Position() : Vec3();
}

void CameraX::Position(Vec3 value) {
  if (camera_) camera_->Self().Position(value);
}

Quat CameraX::Rotation() const {
  return camera_ ? camera_->Self().Rotation() : Quat(1, 0, 0, 0);
}

void CameraX::Rotation(Quat value) {
  if (camera_) camera_->Self().Rotation(value);
}

void CameraX::LookAt(Vec3 pos, Vec3 up) {
  if (camera_) camera_->Self().LookAt(pos, up);
}

float CameraX::Near() const {
  return cameraControl_ && camera_ ? camera_->Near() : 0;
}

void CameraX::Near(float value) {
  if (cameraControl_ && camera_) camera_->Near(value);
}

float CameraX::Far() const {
  return cameraControl_ && camera_ ? camera_->Far() : 0;
}

void CameraX::Far(float value) {
  if (cameraControl_ && camera_) camera_->Far(value);
}

float CameraX::Fov() const {
  return cameraControl_ ? cameraControl_->Fov() : 0;
}

void CameraX::Fov(float value) {
  if (cameraControl_) cameraControl_->Fov(value);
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
  if (cameraControl_ || cameraControlX_) lookAt_ = entity;
  watched_ = entity;
  watchedModel_ = object;
  watchedSpeed_ = speed;
  // Whoever still loads is looked at once he is there; until then the camera stays with the one before.
  if (entity && !object) return;
  if (cameraControl_) {
    speed ? cameraControl_->ChangeTarget(object, *speed) : cameraControl_->SetTarget(object);
  } else if (cameraControlX_) {
    cameraControlX_->SetTarget(object, speed.has_value());
  }
  if (lightFaceEffect_) lightFaceEffect_->LookAtTarget(object);
}

// --- What it shows, and in which light

bool CameraX::HideScene() const {
  return lightFaceEffect_ && lightFaceEffect_->CullingSceneObj();
}

void CameraX::HideScene(bool value) {
  if (lightFaceEffect_) lightFaceEffect_->CullingSceneObj(value);
}

bool CameraX::HideSceneEffect() const {
  return lightFaceEffect_ && lightFaceEffect_->CullingSceneEffect();
}

void CameraX::HideSceneEffect(bool value) {
  if (lightFaceEffect_) lightFaceEffect_->CullingSceneEffect(value);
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
  for (const std::shared_ptr<IPostEffect>& effect : postEffects_) {
    if (IsA(effect, type)) return effect;
  }
  auto effect = std::dynamic_pointer_cast<IPostEffect>(host::Domain::Running()->Create(type));
  if (!effect) throw BadValue(type.name + " is no full-screen effect");
  postEffects_.push_back(effect);
  if (lightFaceEffect_) {
    lightFaceEffect_->AddImageEffect(Bind<&CameraX::OnRenderPostEffect>(this));
  }
  return effect;
}

void CameraX::RemovePostEffect(const Type& type) {
  const auto found = std::find_if(postEffects_.begin(), postEffects_.end(),
                                  [&type](const std::shared_ptr<IPostEffect>& effect) { return IsA(effect, type); });
  if (found != postEffects_.end()) RemovePostEffect(static_cast<int>(found - postEffects_.begin()));
}

void CameraX::RemovePostEffect(int effectIndex) {
  const std::shared_ptr<IPostEffect> effect = postEffects_.at(static_cast<size_t>(effectIndex));
  postEffects_.erase(postEffects_.begin() + effectIndex);
  if (postEffects_.empty()) RemoveRenderHook();
  effect->Dispose();
}

void CameraX::RemoveAllPostEffect() {
  if (postEffects_.empty()) return;
  const std::vector<std::shared_ptr<IPostEffect>> effects = std::exchange(postEffects_, {});
  RemoveRenderHook();
  for (const std::shared_ptr<IPostEffect>& effect : effects) effect->Dispose();
}

void CameraX::RemoveRenderHook() {
  if (!lightFaceEffect_) return;
  lightFaceEffect_->RemoveImageEffect(Bind<&CameraX::OnRenderPostEffect>(this));
}

void CameraX::OnRenderPostEffect(host::RenderTarget& sourceTexture, host::RenderTarget& destTexture) {
  host::DrawBoard& board = host::Drawing();
  bool drawn = false;
  // Effects may remove themselves and others, or ask for further ones, while they are asked.
  for (size_t i = 0; i < postEffects_.size();) {
    const std::shared_ptr<IPostEffect> effect = postEffects_[i];
    const bool isReady = lightFaceEffect_ && effect->Enabled() && effect->EffectMaterial();
    if (isReady) {
      effect->UpdateMaterialParameter();
    } else if (lightFaceEffect_ && effect->Enabled()) {
      effect->Initialize(lightFaceEffect_);
    }
    const bool isStillThere = i < postEffects_.size() && postEffects_[i] == effect;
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
  return camera_ ? camera_->ToView(point) : Vec3();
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
