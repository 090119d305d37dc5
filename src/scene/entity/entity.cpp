#include "scene/entity/entity.h"

#include <algorithm>

#include "action/effects/entity_effect_move.h"
#include "engine/audio/audio_clip_loader.h"
#include "engine/audio/audio_mgr.h"
#include "engine/cache/res_config.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/root_core.h"
#include "host/draw/renderers.h"
#include "host/motion/animation.h"
#include "host/physics/physics.h"
#include "scene/body/ragdoll_builder.h"
#include "scene/entity/engine_components_cache.h"
#include "scene/entity/entity_component.h"
#include "scene/entity/game_object_util.h"
#include "scene/level/game_scene.h"

namespace velmora {

namespace {

std::string NextId() {
  static int count = 0;
  return "Entity_" + std::to_string(++count);
}

/// Its bounds upright and at scale 1, whatever it was used for before.
Box Measure(host::Node& model) {
  const Quat rotation = model.LocalRotation();
  const Vec3 scale = model.Scale();
  model.Rotation(Quat());
  model.Scale({1, 1, 1});
  const Box bounds = GameObjectUtil::GetGameObjectBounds(&model);
  model.LocalRotation(rotation);
  model.Scale(scale);
  return bounds;
}

/// A box at scale 1 as it is at another one. It stays above the place where it was.
Box Scaled(const Box& box, float scale) {
  return {{box.centre.x, box.centre.y * scale, box.centre.z}, box.size * scale};
}

}  // namespace

Entity::Entity(std::string name) : GameObjectRes(std::move(name)), id_(NextId()) {}

std::shared_ptr<Entity> Entity::CreateEmptyEntity() {
  auto entity = std::make_shared<Entity>();
  entity->mObject = entity->mGameObject = host::Node::Create("");
  entity->mResStatus = ResStatus::OK;
  host::Keep(entity->mGameObject);
  return entity;
}

// --- Its life

void Entity::OnLoadRes(const std::string& name) {
  GameObjectRes::OnLoadRes(name);
  const Ref<host::Node> loaded = mGameObject;
  if (!loaded) return;
  ApplyState();
  for (size_t i = 0; i < mListComponent.size(); ++i) {
    const auto component = std::dynamic_pointer_cast<EntityComponent>(mListComponent[i]);
    if (component) component->OnLoadGameObject();
  }
  if (!mGameObject || mGameObject != loaded) return;  // one of them wanted another model, or none
  ArmDestruction();
  SetSpeed(speed_);
  onLoadPost();
  CastShadows(castShadows_);
  SetAniCullingType(aniCullingType_);
}

void Entity::ApplyState() {
  componentsCache_ = mGameObject->Get<EngineComponentsCache>();
  cachedBindPoints_.clear();
  if (!hasCustomBounds_) originalBounds_ = Measure(*mGameObject);
  Parent(parent_);
  ScaleBounds();
  mGameObject->Active(visible_);
  SwitchColliders();
  Layer(layer_);
}

void Entity::onLoadPost() {
  if (!isEffect_ && !isNoRenderer_) {
    UpdateRenderers();
    SwitchRenderers(true);
  }
  if (IsHidden()) SwitchParts();
  onLoadResource_();
}

void Entity::DestoryObject() {
  // The model may become another one's.
  for (const Ref<Entity>& attach : mAttaches) {
    if (!attach || attach->isVirtual_) continue;
    attach->Parent(nullptr);
    attach->Visible(false);
  }
  GiveBackLook();
  EndSounds();
  host::Destroy(lifeConfig_);
  GameObjectRes::DestoryObject();
}

void Entity::EndSounds() {
  IAudioMgr* sounds = RootCore::AudioMgr();
  if (!mGameObject || !sounds) return;
  for (const Ref<AudioClipLoader>& sound : mGameObject->GetAll<AudioClipLoader>()) {
    sounds->RemoveSound(sound->AudioSource(), false);
  }
}

void Entity::Destroy() {
  if (std::exchange(lifeOver_, true)) return;
  Parent(nullptr);
  for (const Ref<Entity>& attach : std::exchange(mAttaches, {})) {
    if (attach) attach->Destroy();
  }
  if (isEffect_ && mScene) mScene->EffectCount(mScene->EffectCount() - 1);
  GameObjectRes::Destroy();
}

void Entity::Update() {
  isLost_ ? Destroy() : GameObjectRes::Update();
}

void Entity::AutoDestory(float time) {
  lifeTime_ = time;
  ArmDestruction();
}

void Entity::ArmDestruction() {
  if (lifeTime_ <= 0 || !mGameObject) return;
  if (!lifeConfig_) lifeConfig_ = mGameObject->Add<ResConfig>();
  lifeConfig_->AutoDestory = true;
  lifeConfig_->Paused = isPaused_;
  lifeConfig_->LifeTime = lifeTime_;
  lifeConfig_->Enabled(true);
  lifeConfig_->OnDestroyHandler = Bind<&Entity::Destroy>(this);
}

// --- Its place

Ref<host::Node> Entity::Parent() const {
  return mGameObject ? mGameObject->Parent() : parent_;
}

void Entity::Parent(const Ref<host::Node>& value) {
  if ((!value || value != parent_) && std::exchange(carrierVanished_, false)) SwitchParts();
  parent_ = value;
  if (isVirtual_ || !mGameObject) return;
  mGameObject->Parent(parent_);
  if (!parent_) host::Keep(mGameObject);  // it may have hung in a level
  mGameObject->LocalRotation(rotation_);
  mGameObject->LocalPosition(position_);
  mGameObject->Scale(scale_);
}

Vec3 Entity::Position() const {
  const host::Node* object = mGameObject.Get();
  return object ? object->Position() : position_;
}

void Entity::Position(Vec3 value) {
  if (!IsFinite(value)) return;  // a server may send it nowhere
  position_ = value;
  if (mGameObject) mGameObject->Position(value);
}

Vec3 Entity::LocalPosition() const {
  return mGameObject ? mGameObject->LocalPosition() : localPosition_;
}

void Entity::LocalPosition(Vec3 value) {
  localPosition_ = value;
  if (mGameObject) mGameObject->LocalPosition(value);
}

Quat Entity::Rotation() const {
  return mGameObject ? mGameObject->Rotation() : rotation_;
}

void Entity::Rotation(Quat value) {
  rotation_ = value;
  if (mGameObject) mGameObject->Rotation(value);
}

Quat Entity::LocalRotation() const {
  return mGameObject ? mGameObject->LocalRotation() : localRotation_;
}

void Entity::LocalRotation(Quat value) {
  localRotation_ = value;
  if (mGameObject) mGameObject->LocalRotation(value);
}

Vec3 Entity::Orientation() const {
  return mGameObject ? mGameObject->Forward() : orientation_;
}

void Entity::Orientation(Vec3 value) {
  orientation_ = value;
  Rotation(LookRotation(value));
}

Vec3 Entity::Scale() const {
  return mGameObject ? mGameObject->Scale() : scale_;
}

void Entity::Scale(Vec3 value) {
  scale_ = value;
  if (mGameObject) mGameObject->Scale(value);
  ScaleBounds();
}

float Entity::SqrtDistanceTo(Vec3 point) const {
  const Vec3 way = Position() - point;
  return way.x * way.x + way.z * way.z;
}

void Entity::Bound(const Box& value) {
  originalBounds_ = value;
  hasCustomBounds_ = true;
  ScaleBounds();
}

void Entity::ScaleBounds() {
  bounds_ = Scaled(originalBounds_, Scale().x);
}

// --- What hangs on it

void Entity::Attach(Entity& entity) {
  std::erase_if(mAttaches, [&](const Ref<Entity>& other) { return !other || other == &entity; });
  mAttaches.push_back(&entity);
}

Ref<IEntity> Entity::AddAttach(const std::string& name, const std::string& bindPoint) {
  return AddAttach(name, GetBindPoint(bindPoint));
}

Ref<IEntity> Entity::AddAttach(const std::string& name, const Ref<host::Node>& parent) {
  const Ref<Entity> entity = mScene->AddEntity(name).As<Entity>();
  entity->Parent(parent);
  Attach(*entity);
  return entity;
}

void Entity::AddAttach(const Ref<IEntity>& entity, const std::string& bindPoint) {
  AddAttach(entity, GetBindPoint(bindPoint));
}

void Entity::AddAttach(const Ref<IEntity>& entity, const Ref<host::Node>& parent) {
  const Ref<Entity> known = entity.As<Entity>();
  if (!known) return;
  known->Parent(parent);
  known->Visible(true);
  Attach(*known);
}

void Entity::RemoveAttach(const Ref<IEntity>& entity, bool noDelete) {
  const Ref<Entity> known = entity.As<Entity>();
  if (!known) return;
  std::erase(mAttaches, known);
  if (noDelete) {
    known->Parent(nullptr);
    known->Visible(false);
  } else if (mScene) {
    mScene->DelEntity(known);
  }
}

Ref<IEntity> Entity::GetAttchById(const std::string& attachId) const {
  const auto found = std::find_if(mAttaches.begin(), mAttaches.end(),
                                  [&](const Ref<Entity>& attach) { return attach && attach->id_ == attachId; });
  return found != mAttaches.end() ? *found : nullptr;
}

Ref<IEntity> Entity::GetAttchByName(const std::string& text) const {
  const auto found = std::find_if(mAttaches.begin(), mAttaches.end(), [&](const Ref<Entity>& attach) {
    return attach && attach->Name().find(text) != std::string::npos;
  });
  return found != mAttaches.end() ? *found : nullptr;
}

Ref<host::Node> Entity::GetBindPoint(const std::string& name) {
  if (!Loaded()) return {};
  if (const auto cached = cachedBindPoints_.find(name); cached != cachedBindPoints_.end() && cached->second) {
    return cached->second;
  }
  Ref<host::Node> found;
  if (componentsCache_) {
    const auto& points = componentsCache_->bindPoints;
    const auto listed = std::find_if(points.begin(), points.end(),
                                     [&](const Ref<host::Node>& point) { return point && point->Name() == name; });
    if (listed != points.end()) found = *listed;
  }
  if (!found) found = GameObjectUtil::GetBindPoint(mGameObject, name);
  if (found) cachedBindPoints_[name] = found;
  return found;
}

// --- In the way of others

void Entity::EnableCollid(bool value) {
  if (value == collides_) return;
  collides_ = value;
  SwitchColliders();
}

void Entity::SwitchColliders() {
  if (isPhysicsDisabled_ || !mGameObject) return;
  for (const Ref<host::Collider>& collider : mGameObject->GetAllBelow<host::Collider>()) {
    collider->Enabled(collides_);
  }
}

void Entity::DeletePhysics() {
  if (!mGameObject) return;
  const auto remove = [](const auto& components) {
    std::for_each(components.begin(), components.end(), host::Destroy);
  };
  remove(mGameObject->GetAllBelow<host::Collider>());
  remove(mGameObject->GetAllBelow<host::Joint>());
  remove(mGameObject->GetAllBelow<host::Body>());
}

// --- Its time

void Entity::Pause() {
  if (!std::exchange(isPaused_, true)) PauseParts();
}

void Entity::Restart() {
  if (std::exchange(isPaused_, false)) PauseParts();
}

void Entity::PauseParts() {
  for (EntityEffectMove* flight : GetComponents<EntityEffectMove>()) isPaused_ ? flight->Pause() : flight->Restart();
  if (lifeConfig_) lifeConfig_->Paused = isPaused_;
  if (!mGameObject) return;
  if (EngineDelegateCore::HandleParticlePause) {
    for (const Ref<host::ParticleSystem>& particles : mGameObject->GetAllBelow<host::ParticleSystem>(false)) {
      isPaused_ ? particles->Pause(false) : particles->Play(false);
    }
  }
}

void Entity::SetSpeed(float speed) {
  speed_ = speed;
  if (!mGameObject) return;
  for (EntityEffectMove* flight : GetComponents<EntityEffectMove>()) flight->SetSpeed(speed);
}

void Entity::ApplyForce(float forceMagtitude, Vec3 localForceDir, float mass) {
  if (isPhysicsDisabled_ || !mGameObject) return;
  Ref<RagdollBuilder> builder = mGameObject->Get<RagdollBuilder>();
  if (!builder) builder = mGameObject->Add<RagdollBuilder>();
  builder->totalMass = mass;
  if (!builder->RagdollBuild()) return;
  if (const Ref<host::Animation> animation = Animation()) animation->Enabled(false);
  const Vec3 force = Normalized(mGameObject->TurnToWorld(localForceDir)) * forceMagtitude;
  for (const Ref<host::Node>& part : builder->parts) {
    if (const Ref<host::Body> body = part->Get<host::Body>()) body->Push(force, true);
  }
}

bool Entity::IsAnimationPlaying() const {
  const Ref<host::Animation> animation = Animation();
  return animation && animation->Playing();
}

Ref<host::Animation> Entity::Animation() const {
  return mGameObject ? mGameObject->Get<host::Animation>() : nullptr;
}

}  // namespace velmora
