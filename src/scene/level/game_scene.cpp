#include "scene/level/game_scene.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <utility>

#include "action/camera/camera_transition_area.h"
#include "action/camera/camera_x.h"
#include "engine/audio/audio_clip_loader.h"
#include "engine/audio/audio_mgr.h"
#include "engine/root/engine_delegate_core.h"
#include "engine/root/root_core.h"
#include "host/app/log.h"
#include "host/assets/bundle.h"
#include "host/draw/material.h"
#include "render/light/environment_area.h"
#include "render/light/light_face_effect.h"
#include "render/terrain/dynamic_linked_area.h"
#include "render/terrain/terrain_behaviour.h"
#include "scene/actor/actor_entity.h"
#include "scene/area/scene_random_tile.h"
#include "scene/level/scene_camera_transition_area_mgr.h"
#include "scene/level/scene_config.h"
#include "scene/level/scene_entity_container.h"
#include "scene/navigation/detour_mgr.h"

namespace velmora {

GameScene::GameScene() = default;

void GameScene::Update() {
  // A piece that has ended is no longer the current one: its source may play another sound next.
  if (!backgroundMusic_ || !backgroundMusic_->Enabled()) {
    backgroundMusic_ = nullptr;
    musicName_.clear();
  }
  Scene::Update();
}

void GameScene::OnEnter() {
  Scene::OnEnter();
  if (Terrain() && Hero && Hero->GameObject()) TellLevel(Hero->GameObject());  // he has come along from the last one
}

void GameScene::OnLeave() {
  if (clearsPoolOnLeave_) {
    while (materialPool_.Count() > 0) host::Destroy(materialPool_.Alloc());
  }
  dynamicObstacles_.clear();
  Scene::OnLeave();
  if (!backgroundMusic_ || backgroundMusic_->clip) return;
  for (const Ref<AudioClipLoader>& loader : backgroundMusic_->Self().GetAll<AudioClipLoader>()) {
    if (loader->AudioSource() == backgroundMusic_) loader->LoadSound();  // its request went with the level
  }
}

void GameScene::OnGroundChanged() {
  for (const SceneDynamicObstacleData& obstacle : dynamicObstacles_) {
    DetourMgr().AddObstacle(obstacle.ObstacleCenterPosition, obstacle.ObstacleWidth, obstacle.ObstacleLength);
  }
}

void GameScene::ClearTileData() {
  RandomTile().Clear();
}

void GameScene::AddTileData(const TileData& tile) {
  RandomTile().AddTile(tile);
}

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
  ++effectCount_;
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
  if (Hero) Hero->OnResLoaded += Bind<&GameScene::SetHeroFunc>(this);
}

void GameScene::RemoveHeroLoadListener() {
  if (Hero) Hero->OnResLoaded -= Bind<&GameScene::SetHeroFunc>(this);
}

void GameScene::SetHeroFunc() {
  const Ref<host::Node> object = Hero ? Hero->GameObject() : nullptr;
  if (!object) return;
  host::Safely(setHeroGameObj_, object);
  if (!Hero || Hero->GameObject() != object) return;  // a handler has taken him away
  if (const Ref<LightFaceEffect>& light = LightFaceEffect::SingletonInst()) light->LookAtTarget(object);
  EnvironmentArea::ChangeTarget(std::exchange(heroObject_, object), object);
  const Ref<ActorEntity> actor = Hero.As<ActorEntity>();
  const bool isCarried = actor && actor->ActorParent();
  Camera().LookAt(isCarried ? Ref<IEntity>(actor->ActorParent()) : Ref<IEntity>(Hero));
  TellLevel(object);
  CameraTransitionArea::ResetCameraParam(Hero->Position());
}

void GameScene::TellLevel(const Ref<host::Node>& hero) {
  CameraAreas().SetHero(hero);
  const Ref<TerrainBehaviour> ground =
      EngineDelegateCore::NeedDynamicLinkedArea ? host::FindOne<TerrainBehaviour>() : nullptr;
  if (!ground) return;
  ground->Hero(hero);
  for (const Ref<DynamicLinkedArea>& area : host::FindAll<DynamicLinkedArea>()) area->Hero = hero;
}

// --- The ground

Vec3 GameScene::GetBornPoint(int /*ind*/) {
  const Ref<SceneConfig> config = Terrain() ? Terrain()->Get<SceneConfig>() : nullptr;
  if (!config) return {};
  CheckPositonByRayCast(config->BornPoint);
  return config->BornPoint;
}

float GameScene::GetHeight(float x, float z, float refY) const {
  Vec3 ground, normal;
  const Ray down{{x, refY + 100, z}, {0, -1, 0}};
  return getIntersectTerrainPos(down, ground, normal) && ground != Vec3() ? ground.y : refY;  // the origin means none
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

bool GameScene::GetIntersectTerrainPos(Vec2 screenPos, Vec3& terrainPos) const {
  const Ref<host::Camera> camera = Camera().Camera();
  Vec3 normal;
  return camera && getIntersectTerrainPos(camera->ScreenRay(screenPos), terrainPos, normal);
}

// --- The ways over it

float GameScene::GetHeightByNavmesh(const IDetourSender* sender, Vec3 pos) const {
  return DetourMgr().GetHeight(sender, pos);
}

bool GameScene::IsPositionWalkable(const IDetourSender* sender, Vec3 point) const {
  return DetourMgr().IsPositionWalkable(sender, point);
}

int GameScene::GetRaycast(const IDetourSender* sender, Vec3 start, Vec3 end, Vec3& cast) const {
  return DetourMgr().Raycast(sender, start, end, cast);
}

Vec3 GameScene::FixStartPoint(Vec3 startPoint) const {
  return DetourMgr().FixStartPoint(startPoint);
}

bool GameScene::IsDetourAStar() const {
  return DetourMgr().IsDetourAStar();
}

int GameScene::GetPath(const IDetourSender* sender, Vec3 start, Vec3 end, std::vector<Vec3>& path) const {
  return DetourMgr().FindStraightPath(sender, start, end, path);
}

Vec3 GameScene::getNearestPoint(Vec3 end, const IDetourSender* sender) const {
  constexpr int probes = 24;
  constexpr float away = 5, nearEnough = 2;
  Vec3 nearest;
  float distance = std::numeric_limits<float>::infinity();
  for (int i = 0; i < probes && distance > nearEnough; ++i) {
    const float angle = static_cast<float>(i) * std::numbers::pi_v<float> / 12;
    Vec3 cast;
    GetRaycast(sender, end - away * Vec3(std::cos(angle), 0, std::sin(angle)), end, cast);
    if (glm::distance(cast, end) >= distance) continue;
    nearest = cast;
    distance = glm::distance(cast, end);
  }
  return nearest;
}

std::vector<Vec3> GameScene::GetPath(Vec3 start, Vec3 end, const IDetourSender* sender, float dis) const {
  Vec3 target = end;
  if (!CheckPositonByRayCast(target)) target = getNearestPoint({end.x, start.y, end.z}, sender);
  std::vector<Vec3> path;
  if (GetPath(sender, start, target, path) != 0 || path.empty()) return {};

  float excess = dis - glm::distance(target, path.back());
  Vec3 removed = start;
  while (excess > 0 && path.size() > 1) {
    const Vec3 back = path[path.size() - 2] - path.back();
    const float length = glm::length(back);
    if (length > excess) {
      path.back() += back * (excess / length);
      return path;
    }
    removed = path.back();
    path.pop_back();
    excess -= length;
  }
  if (excess <= 0) return path;
  path.clear();
  // The way itself is too short, but it may have begun away from `start`.
  const Vec3 back = start - removed;
  if (glm::length(back) > excess) path.push_back(removed + Normalized(back) * excess);
  return path;
}

void GameScene::AddObstacle(Vec3 obstaclePosition, float obstacleWidth, float obstacleLenght) {
  RemoveObstacle(obstaclePosition);
  dynamicObstacles_.push_back({obstaclePosition, obstacleWidth, obstacleLenght});
  DetourMgr().AddObstacle(obstaclePosition, obstacleWidth, obstacleLenght);
}

void GameScene::AddObstacle(Vec3 obstaclePosition, float obstacleRadius) {
  AddObstacle(obstaclePosition, 2 * obstacleRadius, 2 * obstacleRadius);
}

void GameScene::RemoveObstacle(Vec3 obstaclePosition) {
  const auto found = std::find_if(dynamicObstacles_.begin(), dynamicObstacles_.end(),
                                  [&](const auto& other) { return other.ObstacleCenterPosition == obstaclePosition; });
  if (found == dynamicObstacles_.end()) return;
  DetourMgr().RemoveObstacle(obstaclePosition, found->ObstacleWidth, found->ObstacleLength);
  dynamicObstacles_.erase(found);
}

// --- Music

void GameScene::AddBackgroundMusic(const std::string& name) {
  if (name == musicName_) return;
  host::LogError("AddBackgroundMusic:" + name);
  AddBackgroundMusic(name, true, false);
}

void GameScene::AddBackgroundMusic(const std::string& name, bool loop, bool notFade) {
  if (name == musicName_) return;
  RemoveBackgroundMusic(true);
  backgroundMusic_ =
      RootCore::AudioMgr()->AddSound(name, RootCore::Context(), loop, true, AudioType::AUDIO_TYPE_BGM, notFade);
  musicName_ = name;
}

void GameScene::RemoveBackgroundMusic(bool needFade) {
  if (backgroundMusic_) RootCore::AudioMgr()->RemoveSound(std::exchange(backgroundMusic_, {}), needFade);
  musicName_.clear();
}

bool GameScene::IsPlayingBackgroundMusic() const {
  return backgroundMusic_ && backgroundMusic_->Playing();
}

void GameScene::SetLight(float light) {
  if (const Ref<LightFaceEffect>& effect = LightFaceEffect::SingletonInst()) effect->curLight = light;
}

// --- Materials

Ref<host::Material> GameScene::GetMaterialFromPool(const host::Material& m) {
  const Ref<host::Material> pooled = useMaterialPool_ ? materialPool_.Alloc() : nullptr;
  if (!pooled) return m.Copy();
  pooled->CopyFrom(m);
  return pooled;
}

Ref<host::Material> GameScene::GetMaterialFromPool(const Ref<host::Shader>& shader) {
  const Ref<host::Material> pooled = useMaterialPool_ ? materialPool_.Alloc() : nullptr;
  if (!pooled) return host::Material::Create(shader);
  pooled->Shader(shader);
  return pooled;
}

void GameScene::FreeMaterial(const Ref<host::Material>& m) {
  if (!m) return;
  m->CopyFrom(host::Material());  // the next one starts from nothing
  if (!useMaterialPool_ || !materialPool_.Free(m)) host::Destroy(m);
}

}  // namespace velmora
