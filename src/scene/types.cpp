#include "scene/types.h"

#include "base/describe.h"
#include "scene/area/scene_big_terrain_x.h"
#include "scene/area/scene_culling_group.h"
#include "scene/area/trigger_area.h"
#include "scene/body/head_look_controller.h"
#include "scene/body/my_ragdoll.h"
#include "scene/body/ragdoll_builder.h"
#include "scene/body/spring_bone.h"
#include "scene/entity/engine_components_cache.h"
#include "scene/entity/entity_controller.h"
#include "scene/level/scene_config.h"

namespace velmora {

void DescribeScene() {
  Describe<Engine::EntityController>("Engine.EntityController");
  EngineComponentsCache::Describe();
  SceneConfig::Describe();
  PrefabConfig::Describe();
  ScriptConfig::Describe();
  TriggerArea::Describe();
  CullingUnit::Describe();
  SceneCullingGroup::Describe();
  BigTerrainXSetting::Describe();
  SpringCollider::Describe();
  SpringBone::Describe();
  SpringManager::Describe();
  RandomWind::Describe();
  HeadLookController::Describe();
  RagdollBuilder::Describe();
  MyRagdoll::Describe();
}

}  // namespace velmora
