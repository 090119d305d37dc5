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

Entity::Entity(std::string name) : GameObjectRes(std::move(name)), id(NextId()) {}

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
  SetSpeed(effSpeed);
  onLoadPost();
  CastShadows(mCastShadows);
  SetAniCullingType(mAniCullingType);
}

void Entity::ApplyState() {
  mCompCache = mGameObject->Get<EngineComponentsCache>();
  cachedBindPoints.clear();
  if (!mCustomBound) mOriBounds = Measure(*mGameObject);
  Parent(mParent);
  ScaleBounds();
  mGameObject->Active(mVisible);
  SwitchColliders();
  Layer(mLayer);
}

void Entity::onLoadPost() {
  if (!isEffect && !isNoRenderer) {
    UpdateRenderers();
    SwitchRenderers(true);
  }
  if (IsHidden()) SwitchParts();
  _onLoadResource();
}

void Entity::DestoryObject() {
  // The model may become another one's.
  for (const Ref<Entity>& attach : mAttaches) {
    if (!attach || attach->isVirtual) continue;
    attach->Parent(nullptr);
    attach->Visible(false);
  }
  GiveBackLook();
  EndSounds();
  host::Destroy(config);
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
  if (std::exchange(mLifeOver, true)) return;
  Parent(nullptr);
  for (const Ref<Entity>& attach : std::exchange(mAttaches, {})) {
    if (attach) attach->Destroy();
  }
  if (isEffect && mScene) mScene->EffectCount(mScene->EffectCount() - 1);
  GameObjectRes::Destroy();
}

void Entity::Update() {
  isLost ? Destroy() : GameObjectRes::Update();
}

void Entity::AutoDestory(float time) {
  _destoryTime = time;
  ArmDestruction();
}

void Entity::ArmDestruction() {
  if (_destoryTime <= 0 || !mGameObject) return;
  if (!config) config = mGameObject->Add<ResConfig>();
  config->AutoDestory = true;
  config->Paused = pause;
  config->LifeTime = _destoryTime;
  config->Enabled(true);
  config->OnDestroyHandler = Bind<&Entity::Destroy>(this);
}

// --- Its place

Ref<host::Node> Entity::Parent() const {
  return mGameObject ? mGameObject->Parent() : mParent;
}

void Entity::Parent(const Ref<host::Node>& value) {
  if ((!value || value != mParent) && std::exchange(carrierVanished, false)) SwitchParts();
  mParent = value;
  if (isVirtual || !mGameObject) return;
  mGameObject->Parent(mParent);
  if (!mParent) host::Keep(mGameObject);  // it may have hung in a level
  mGameObject->LocalRotation(mRotation);
  mGameObject->LocalPosition(mPos);
  mGameObject->Scale(mScale);
}

Vec3 Entity::Position() const {
  const host::Node* object = mGameObject.Get();
  return object ? object->Position() : mPos;
}

void Entity::Position(Vec3 value) {
  if (!IsFinite(value)) return;  // a server may send it nowhere
  mPos = value;
  if (mGameObject) mGameObject->Position(value);
}

Vec3 Entity::LocalPosition() const {
  return mGameObject ? mGameObject->LocalPosition() : mLocalPos;
}

void Entity::LocalPosition(Vec3 value) {
  mLocalPos = value;
  if (mGameObject) mGameObject->LocalPosition(value);
}

Quat Entity::Rotation() const {
  return mGameObject ? mGameObject->Rotation() : mRotation;
}

void Entity::Rotation(Quat value) {
  mRotation = value;
  if (mGameObject) mGameObject->Rotation(value);
}

Quat Entity::LocalRotation() const {
  return mGameObject ? mGameObject->LocalRotation() : mLocalRotation;
}

void Entity::LocalRotation(Quat value) {
  mLocalRotation = value;
  if (mGameObject) mGameObject->LocalRotation(value);
}

Vec3 Entity::Orientation() const {
  return mGameObject ? mGameObject->Forward() : mOri;
}

void Entity::Orientation(Vec3 value) {
  mOri = value;
  Rotation(LookRotation(value));
}

Vec3 Entity::Scale() const {
  return mGameObject ? mGameObject->Scale() : mScale;
}

void Entity::Scale(Vec3 value) {
  mScale = value;
  if (mGameObject) mGameObject->Scale(value);
  ScaleBounds();
}

float Entity::SqrtDistanceTo(Vec3 point) const {
  const Vec3 way = Position() - point;
  return way.x * way.x + way.z * way.z;
}

void Entity::Bound(const Box& value) {
  mOriBounds = value;
  mCustomBound = true;
  ScaleBounds();
}

void Entity::ScaleBounds() {
  mBounds = Scaled(mOriBounds, Scale().x);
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
                                  [&](const Ref<Entity>& attach) { return attach && attach->id == attachId; });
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
  if (const auto cached = cachedBindPoints.find(name); cached != cachedBindPoints.end() && cached->second) {
    return cached->second;
  }
  Ref<host::Node> found;
  if (mCompCache) {
    const auto& points = mCompCache->bindPoints;
    const auto listed = std::find_if(points.begin(), points.end(),
                                     [&](const Ref<host::Node>& point) { return point && point->Name() == name; });
    if (listed != points.end()) found = *listed;
  }
  if (!found) found = GameObjectUtil::GetBindPoint(mGameObject, name);
  if (found) cachedBindPoints[name] = found;
  return found;
}

// --- In the way of others

void Entity::EnableCollid(bool value) {
  if (value == mEnableCollid) return;
  mEnableCollid = value;
  SwitchColliders();
}

void Entity::SwitchColliders() {
  if (isPhysicsDisabled || !mGameObject) return;
  for (const Ref<host::Collider>& collider : mGameObject->GetAllBelow<host::Collider>()) {
    collider->Enabled(mEnableCollid);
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
  if (!std::exchange(pause, true)) PauseParts();
}

void Entity::Restart() {
  if (std::exchange(pause, false)) PauseParts();
}

void Entity::PauseParts() {
  for (EntityEffectMove* flight : GetComponents<EntityEffectMove>()) pause ? flight->Pause() : flight->Restart();
  if (config) config->Paused = pause;
  if (!mGameObject) return;
  if (EngineDelegateCore::HandleParticlePause) {
    for (const Ref<host::ParticleSystem>& particles : mGameObject->GetAllBelow<host::ParticleSystem>(false)) {
      pause ? particles->Pause(false) : particles->Play(false);
    }
  }
}

void Entity::SetSpeed(float speed) {
  effSpeed = speed;
  if (!mGameObject) return;
  for (EntityEffectMove* flight : GetComponents<EntityEffectMove>()) flight->SetSpeed(speed);
}

void Entity::ApplyForce(float forceMagtitude, Vec3 localForceDir, float mass) {
  if (isPhysicsDisabled || !mGameObject) return;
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
