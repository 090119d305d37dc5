#include "scene/level/scene.h"

#include <array>

#include "action/acts/entity_act.h"
#include "engine/assets/project_resource.h"
#include "engine/root/engine_log.h"
#include "engine/root/root_core.h"
#include "host/app/log.h"
#include "host/assets/bundle.h"
#include "host/draw/camera.h"
#include "host/media/sound.h"
#include "host/physics/physics.h"
#include "host/scene/levels.h"
#include "render/layer_def.h"
#include "render/terrain/dynamic_linked_area.h"
#include "scene/area/scene_big_terrain_x.h"
#include "scene/area/scene_random_tile.h"
#include "scene/navigation/detour_mgr.h"
#include "scene/root.h"

namespace velmora::Engine::Implement {

namespace {

// The markers of a level's loading go to the log at error level, so that they reach the day log.
void Mark(const std::string& text) {
  host::LogError(text);
}

}  // namespace

Scene::Scene() : detour_(&AddComponent<velmora::DetourMgr>()) {}

// --- On the way to a level

void Scene::LoadScene(const std::string& name, bool withDetour, bool clearRes) {
  if (clearRes) OnLeave();
  if (withDetour) RequestNavmesh(name);
  RootCore::ResMgr()->GetScene(name, {}, LoadPriority::MostPrior);
}

void Scene::LoadSceneAsync(const std::string& name, bool withDetour, bool clearRes) {
  if (clearRes) OnLeave();
  if (withDetour) {
    Mark("scenelog 01 GoGetAsset :" + name + "  navmesh is:__" + NavmeshOf(name));
    RequestNavmesh(name);
  }
  RootCore::ResMgr()->GetSceneAsync(name, {}, LoadPriority::MostPrior);
}

std::string Scene::NavmeshOf(const std::string& level) {
  return "navmesh_" + level + ".bytes";
}

void Scene::RequestNavmesh(const std::string& name) {
  const std::string mesh = NavmeshOf(name);
  const auto arrived = [this, mesh](const Ref<host::Object>& obj) { OnNavmeshLoaded(mesh, obj); };
  navMesh_.Request(mesh, While(this, arrived));
}

void Scene::OnNavmeshLoaded(const std::string& name, const Ref<host::Object>& obj) {
  const Ref<host::TextAsset> mesh = obj.As<host::TextAsset>();
  if (!mesh) {
    Logger::GetFile(LogFile::Global).LogMsg("asset is null : " + name);
    return Mark("navmesh is null:" + name);
  }
  Mark("scenelog 03 OnNavmeshLoaded");
  detour_->LoadNavMesh(mesh->Bytes());
  navMesh_.GiveBack();
  OnGroundChanged();
}

// --- In the level

void Scene::OnEnter() {
  terrain_ = GetTerrainGroup();
  if (!terrain_) return Logger::GetFile(LogFile::Global).LogWarning("can not find terrain");
  BaseScene::OnEnter();
  ApplyQuality();
  if (const Ref<host::AudioListener> ears = terrain_->GetBelow<host::AudioListener>(false)) ears->Enabled(false);
  partsLeft_ = 0;
  const bool hasTiles = RandomTile().GetTileCount() > 0;
  const bool isPacked = host::Scenes().Active()->Name().find("_pack") != std::string::npos;
  host::Safely(onEnterScene_);
  if (!terrain_) return;  // the handler has left the level again
  const bool hasAreas = WaitForLinkedAreas();
  if (hasAreas || hasTiles || (isPacked && WaitForCells())) {
    return host::LogInfo("enter level but delay enter scene");
  }
  if (!onDynamicLoadedOk_) return;
  host::LogInfo("enter level direct and call OnDynamicLoadedOk");
  TellComplete();
}

void Scene::ApplyQuality() {
  IQualityMgr& quality = Root::QualityMgr();
  switch (quality.CurQualityType()) {
    case QualityType::Height:
      quality.HeightQuality();
      return quality.SetLODQuality(TerrainQualityLevel::High);
    case QualityType::Mid:
      quality.MidQuality();
      return quality.SetLODQuality(TerrainQualityLevel::Mid);
    case QualityType::Low:
      quality.LowQuality();
      return quality.SetLODQuality(TerrainQualityLevel::Low);
  }
}

bool Scene::WaitForLinkedAreas() {
  const size_t areas = terrain_->GetAllBelow<DynamicLinkedArea>(false).size();
  if (areas == 0) return false;
  partsLeft_ += static_cast<int>(areas);
  DynamicLinkedArea::RigisterActions(
      [](const std::string& scene, const Delegate<void()>& done) {
        RootCore::ResMgr()->GetAdditiveScene(scene, done, LoadPriority::MostPrior);
      },
      {}, [](const std::string& scene) { RootCore::ResMgrImp()->UnLoadAdditiveScene(scene); },
      Bind<&Scene::NotifyLoadDynamicFinished>(this));
  return true;
}

bool Scene::WaitForCells() const {
  if (BigTerrain().HasTerrain()) return true;
  Logger::GetFile(LogFile::Global).LogWarning("no cells to wait for in " + host::Scenes().Active()->Name());
  return false;
}

void Scene::NotifyLoadDynamicFinished() {
  if (--partsLeft_ <= 0) TellComplete();
}

void Scene::TellComplete() {
  host::Safely(onDynamicLoadedOk_);
}

void Scene::OnLeave() {
  BaseScene::OnLeave();
  host::Safely(onLeaveScene_);
  RootCore::ResMgr()->OnLeaveScene();
  EntityAct::ClearPool();
  DeInit();
}

void Scene::DeInit() {
  terrain_ = nullptr;
  navMesh_.GiveBack();
  detour_->UnLoad();
}

// --- Its ground

Ref<host::Node> Scene::GetTerrainGroup() {
  return host::FindNode("terrain");
}

bool Scene::GetIntersectTerrainPos(const Ray& ray, Vec3& terrainPos, Vec3& terrainNormal, float rayDistance) {
  std::array<host::RayHit, 1> nearest;
  if (host::CastRay(ray, rayDistance, 1 << LayerDef::Walk_Surface, nearest) == 0) return false;
  terrainPos = nearest[0].point;
  terrainNormal = nearest[0].normal;
  return true;
}

bool Scene::GetIntersectTerrainPos(const host::Camera& camera, Vec2 screenPos, Vec3& terrainPos, Vec3& terrainNormal,
                                   float rayDistance) {
  return GetIntersectTerrainPos(camera.ScreenRay(screenPos), terrainPos, terrainNormal, rayDistance);
}

bool Scene::getIntersectTerrainPos(const Ray& ray, Vec3& terrainPos, Vec3& terrainNormal) const {
  return GetIntersectTerrainPos(ray, terrainPos, terrainNormal, mRayDistance);
}

bool Scene::getIntersectTerrainPos(const IDetourSender* sender, Vec3& terrainPos) const {
  const float height = detour_->GetHeight(sender, terrainPos);
  if (height <= 0.0001f) return false;
  terrainPos.y = height;
  return true;
}

}  // namespace velmora::Engine::Implement
