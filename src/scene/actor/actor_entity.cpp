#include "scene/actor/actor_entity.h"

#include <algorithm>

#include "engine/audio/audio_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/root_core.h"
#include "host/assets/bundle.h"
#include "render/layer_def.h"
#include "scene/entity/game_object_util.h"
#include "scene/level/game_scene.h"
#include "scene/movement/entity_move_to.h"

namespace velmora {

ActorEntity::ActorEntity(std::string name)
    : Entity(std::move(name)),
      moveTo_(std::make_shared<EntityMoveTo>(*this)),
      moveSpeed_(EngineDelegateCore::DefaultMoveSpeed),
      defaultMoveSpeed_(EngineDelegateCore::DefaultMoveSpeed) {
  IsPhysicsDisabled(true);
  AddComponent(moveTo_);
}

void ActorEntity::Update() {
  Entity::Update();
  onUpdate_();
}

// --- Its life

void ActorEntity::OnLoadRes(const std::string& name) {
  InterruptRotation(Rotation());
  Entity::OnLoadRes(name);
}

void ActorEntity::onLoadPost() {
  shadowType_ = EShadowType::E_None;
  playingStates_.clear();
  animation_ = Animation();
  if (autoPlaySubAnimation_) AttachAnimatedParts();
  const host::Animation::State* stand = animation_ ? animation_->Named(GetAniName(standAnimation_)) : nullptr;
  if (stand && !stand->enabled) CrossFade(standAnimation_);
  moveTo_->PlayAgain();
  Entity::onLoadPost();
}

void ActorEntity::AttachAnimatedParts() {
  for (const Ref<host::Animation>& part : mGameObject->GetAllBelow<host::Animation>(false)) {
    host::Node& object = part->Self();
    if (&object == mGameObject.Get() || part->ClipCount() <= 1) continue;
    const Ref<ActorEntity> actor = AddActorAttach(object.Name(), object.Parent()).As<ActorEntity>();
    actor->IsVirtual(true);
    actor->Rotation(object.LocalRotation());
    actor->GameObject(&object);
  }
}

void ActorEntity::Destroy() {
  if (LifeOver()) return;
  StopAct();
  DelFakeShadow();
  Entity::Destroy();
}

void ActorEntity::DestoryObject() {
  IsVirtual() ? GiveBackLook() : Entity::DestoryObject();
  for (const Ref<Entity>& attach : std::exchange(mAttaches, {})) {
    if (attach) attach->Destroy();
  }
  animation_ = nullptr;
  playingStates_.clear();
  blendRoots_.clear();
  awaitedClip_.clear();
  fetchedClips_.clear();
  DelFakeShadow();
}

void ActorEntity::Pause() {
  Entity::Pause();
  PauseAnimation();
  PauseAct();
  PauseMove();
}

void ActorEntity::Restart() {
  Entity::Restart();
  RestartAnimation();
  RestartAct();
  RestartMove();
}

// --- What hangs on it

std::vector<Ref<ActorEntity>> ActorEntity::Followers() const {
  std::vector<Ref<ActorEntity>> followers;
  for (const Ref<Entity>& attach : mAttaches) {
    if (!attach || !(attach->IsVirtual() || attach->IsAttachActor())) continue;
    if (const Ref<ActorEntity> actor = attach.As<ActorEntity>()) followers.push_back(actor);
  }
  return followers;
}

Ref<IActorEntity> ActorEntity::AddActorAttach(const std::string& name, const std::string& bindPoint) {
  return AddActorAttach(name, GetBindPoint(bindPoint));
}

Ref<IActorEntity> ActorEntity::AddActorAttach(const std::string& name, const Ref<host::Node>& parent) {
  const Ref<ActorEntity> actor = mScene->AddActor(name).As<ActorEntity>();
  actor->Parent(parent);
  Attach(*actor);
  return actor;
}

void ActorEntity::AddActorAttach(const Ref<IActorEntity>& actor, const std::string& bindPoint) {
  const Ref<ActorEntity> known = actor.As<ActorEntity>();
  if (!known) return;
  known->Parent(GetBindPoint(bindPoint));
  Attach(*known);
  known->ActorParent(this);
}

void ActorEntity::DeAttach(const Ref<IActorEntity>& actor) {
  const Ref<ActorEntity> known = actor.As<ActorEntity>();
  if (!known) return;
  known->Parent(nullptr);
  if (std::erase(mAttaches, known) == 0) return;
  known->ActorParent(nullptr);
  // Whoever has changed both for a while puts back only what hangs here then.
  if (animationSpeed_ != 1) known->AnimationSpeed(1);
  if (known->IsAttachActor() && !IsOriginalShader()) known->OriginalShader();
}

void ActorEntity::ActorParent(Ref<ActorEntity> value) {
  actorParent_ = std::move(value);
  moveTo_->PlayAgain();
}

Ref<IEntity> ActorEntity::AddEffect(const std::string& name, const std::string& bindPoint, float time) {
  const Ref<Entity> effect = AddAttach(name, bindPoint).As<Entity>();
  mScene->EffectCount(mScene->EffectCount() + 1);
  effect->IsEffect(true);
  effect->IsPhysicsDisabled(true);
  if (time > 0) effect->AutoDestory(time);
  return effect;
}

void ActorEntity::DelEffect(const std::string& name) {
  RemoveAttach(GetAttchByName(name));
}

void ActorEntity::PlayAudio(const std::string& name, bool loop) {
  const Ref<host::AudioSource> source =
      RootCore::AudioMgr()->AddSound(name, mGameObject, false, !loop, AudioType::AUDIO_TYPE_EFFECT, false);
  if (source) source->loop = loop;
}

void ActorEntity::StopAudio(const std::string& name) {
  if (!mGameObject) return;
  const auto sources = mGameObject->GetAll<host::AudioSource>();
  const auto found = std::find_if(sources.begin(), sources.end(), [&](const Ref<host::AudioSource>& source) {
    return source->clip && (source->clip->Name() == name || source->clip->Name() + ".ogg" == name);
  });
  if (found != sources.end()) (*found)->Stop();
}

// --- Looks

void ActorEntity::ReplaceShader(const MaterialEffectInfo& info) {
  Entity::ReplaceShader(info);
  for (const Ref<ActorEntity>& follower : Followers()) follower->ReplaceShader(info);
}

void ActorEntity::OriginalShader() {
  Entity::OriginalShader();
  for (const Ref<ActorEntity>& follower : Followers()) follower->OriginalShader();
}

void ActorEntity::StopShader(const std::string& name, bool destory) {
  Entity::StopShader(name, destory);
  for (const Ref<ActorEntity>& follower : Followers()) follower->StopShader(name, destory);
}

void ActorEntity::ShadowType(EShadowType value) {
  if (value == shadowType_) return;
  Layer(0);
  if (shadowType_ == EShadowType::E_FakeShadow) DelFakeShadow();
  if (value == EShadowType::E_RealShadow) Layer(LayerDef::Player);
  if (value == EShadowType::E_FakeShadow) AddFakeShadow();
  shadowType_ = value;
}

void ActorEntity::AddFakeShadow() {
  const Ref<host::Node> shadow = host::BuiltIn("FakeShadow/FakeShadow").As<host::Node>();
  if (!shadow || Renderers().empty()) return;
  fakeShadow_ = shadow->Copy(mGameObject);
  GameObjectUtil::SetLayer(fakeShadow_, LayerDef::FakeShadow);
  fakeShadow_->LocalPosition({0, 0.1f, 0});
  fakeShadow_->Scale({2, 2, 2});
}

void ActorEntity::DelFakeShadow() {
  host::Destroy(std::exchange(fakeShadow_, {}));
}

void ActorEntity::HeightAboveGround(float value) {
  if (value == heightAboveGround_) return;
  if (shadowType_ == EShadowType::E_FakeShadow && fakeShadow_) {
    fakeShadow_->LocalPosition({0, 0.2f - value, 0});
  }
  heightAboveGround_ = value;
}

}  // namespace velmora
