#include "scene/level/game_scene.h"

#include <algorithm>
#include <utility>

#include "engine/audio/audio_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/root_core.h"
#include "host/app/log.h"
#include "host/assets/bundle.h"
#include "host/draw/material.h"
#include "render/light/light_face_effect.h"
#include "render/terrain/dynamic_linked_area.h"
#include "render/terrain/terrain_behaviour.h"
#include "scene/actor/actor_entity.h"
#include "scene/level/scene_config.h"
#include "scene/level/scene_entity_container.h"

namespace velmora {

GameScene::GameScene() = default;

void GameScene::OnLeave() {
  if (needClearWhenLeaveScene) {
    while (_materialPool.Count() > 0) host::Destroy(_materialPool.Alloc());
  }
  m_dynamicObstacleDict.clear();
  Scene::OnLeave();
}

void GameScene::ClearTileData() {}
void GameScene::AddTileData(const TileData&) {}

// --- Who is in it

void GameScene::AddEntity(std::shared_ptr<Entity> obj) {
  obj->Scene(this);
  EntityContainer().AddEntity(std::move(obj));
}

Ref<IActorEntity> GameScene::AddActor(const std::string& name) {
  const auto actor = std::make_shared<ActorEntity>(name);
  AddEntity(actor);
  return actor.get();
}

Ref<IEntity> GameScene::AddEntity(const std::string& name) {
  const auto entity = std::make_shared<Entity>(name);
  AddEntity(entity);
  return entity.get();
}

Ref<IEntity> GameScene::AddEffect(const std::string& name, Vec3 pos, Quat rot, float, float time) {
  const Ref<Entity> effect = AddEntity(name).As<Entity>();
  effect->IsEffect(true);
  ++effectCount;
  effect->Position(pos);
  effect->Rotation(rot);
  if (time > 0) effect->AutoDestory(time);
  return effect;
}

void GameScene::DelEntity(const Ref<IEntity>& obj) {
  EntityContainer().DelEntity(obj.As<Entity>());
}

void GameScene::DelEntity(const std::string& id) {
  EntityContainer().DelEntity(id);
}

Ref<IEntity> GameScene::GetEntityByID(const std::string& id) const {
  return EntityContainer().GetEntityByID(id);
}

void GameScene::Pause() {
  EntityContainer().Pause();
}

void GameScene::Restart() {
  EntityContainer().Restart();
}

// --- The hero

void GameScene::SetHero(const Ref<IEntity>& obj) {
  const Ref<Entity> entity = obj.As<Entity>();
  if (entity == Hero) return;
  RemoveHeroLoadListener();
  Hero = entity;
  if (!Hero) return;
  AddHeroLoadListener();
  if (Hero->ResStatus() == ResStatus::OK) SetHeroFunc();
}

void GameScene::AddHeroLoadListener() {
  RemoveHeroLoadListener();
  if (Hero) Hero->OnResLoaded += Delegate<void()>::Bind<&GameScene::SetHeroFunc>(this);
}

void GameScene::RemoveHeroLoadListener() {
  if (Hero) Hero->OnResLoaded -= Delegate<void()>::Bind<&GameScene::SetHeroFunc>(this);
}

void GameScene::SetHeroFunc() {
  const Ref<host::Node> object = Hero ? Hero->GameObject() : nullptr;
  if (!object) return;
  _setHeroGameObj(object);
  if (const Ref<LightFaceEffect>& light = LightFaceEffect::SingletonInst()) light->LookAtTarget(object);
  const Ref<TerrainBehaviour> ground =
      EngineDelegateCore::NeedDynamicLinkedArea ? host::FindOne<TerrainBehaviour>() : nullptr;
  if (ground) {
    ground->Hero(object);
    for (const Ref<DynamicLinkedArea>& area : host::FindAll<DynamicLinkedArea>()) area->Hero = object;
  }
}

// --- The ground

Vec3 GameScene::GetBornPoint() {
  const Ref<SceneConfig> config = Terrain() ? Terrain()->Get<SceneConfig>() : nullptr;
  if (!config) return {};
  CheckPositonByRayCast(config->BornPoint);
  return config->BornPoint;
}

float GameScene::GetHeight(float x, float z, float refY) const {
  Vec3 ground, normal;
  const Ray down{{x, refY + 100, z}, {0, -1, 0}};
  return getIntersectTerrainPos(down, ground, normal) ? ground.y : refY;
}

bool GameScene::CheckPositonByRayCast(Vec3& pos) const {
  Vec3 normal;
  return CheckPositonByRayCast(pos, normal);
}

bool GameScene::CheckPositonByRayCast(Vec3& pos, Vec3& normal) const {
  return getIntersectTerrainPos({pos + Vec3(0, 2000, 0), {0, -1, 0}}, pos, normal);
}

bool GameScene::CheckPositonByRayCastCustom(Vec3& pos, Vec3& normal) const {
  return getIntersectTerrainPos({pos, {0, -1, 0}}, pos, normal);
}

bool GameScene::GetIntersectTerrainPos(Vec2, Vec3&) const {
  return false;
}

float GameScene::GetHeightByNavmesh(const IDetourSender*, Vec3) const {
  return 0;
}

bool GameScene::IsPositionWalkable(const IDetourSender*, Vec3) const {
  return false;
}

int GameScene::GetRaycast(const IDetourSender*, Vec3, Vec3, Vec3&) const {
  return 0;
}

std::vector<Vec3> GameScene::GetPath(Vec3, Vec3, const IDetourSender*, float) const {
  return {};
}

void GameScene::AddObstacle(Vec3, float, float) {}

// --- Music

void GameScene::AddBackgroundMusic(const std::string& name) {
  if (name == _sourceName) return;
  host::Log().Write(host::LogKind::Error, "AddBackgroundMusic:" + name);
  AddBackgroundMusic(name, true, false);
}

void GameScene::AddBackgroundMusic(const std::string& name, bool loop, bool notFade) {
  if (name == _sourceName) return;
  RemoveBackgroundMusic(true);
  _backMusic =
      RootCore::AudioMgr()->AddSound(name, RootCore::Context(), loop, true, AudioType::AUDIO_TYPE_BGM, notFade);
  _sourceName = name;
}

void GameScene::RemoveBackgroundMusic(bool needFade) {
  if (_backMusic) RootCore::AudioMgr()->RemoveSound(std::exchange(_backMusic, {}), needFade);
  _sourceName.clear();
}

bool GameScene::IsPlayingBackgroundMusic() const {
  return _backMusic && _backMusic->Playing();
}

void GameScene::SetLight(float light) {
  if (const Ref<LightFaceEffect>& effect = LightFaceEffect::SingletonInst()) effect->curLight = light;
}

// --- Materials

Ref<host::Material> GameScene::GetMaterialFromPool(const host::Material& m) {
  const Ref<host::Material> pooled = _useMaterialPool ? _materialPool.Alloc() : nullptr;
  if (!pooled) return m.Copy();
  pooled->CopyFrom(m);
  return pooled;
}

Ref<host::Material> GameScene::GetMaterialFromPool(const Ref<host::Shader>& shader) {
  const Ref<host::Material> pooled = _useMaterialPool ? _materialPool.Alloc() : nullptr;
  if (!pooled) return host::Material::Create(shader);
  pooled->Shader(shader);
  return pooled;
}

void GameScene::FreeMaterial(const Ref<host::Material>& m) {
  if (!m) return;
  m->CopyFrom(host::Material());  // the next one starts from nothing
  if (!_useMaterialPool || !_materialPool.Free(m)) host::Destroy(m);
}

}  // namespace velmora
