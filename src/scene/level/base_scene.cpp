#include "scene/level/base_scene.h"

#include "action/camera/camera_x.h"
#include "scene/area/scene_big_terrain_x.h"
#include "scene/area/scene_random_tile.h"
#include "scene/level/scene_camera_transition_area_mgr.h"
#include "scene/level/scene_component.h"
#include "scene/level/scene_entity_container.h"

namespace velmora {

// The order of the components is the order in which they are updated, and in which they enter and leave levels.
BaseScene::BaseScene() : camera_(std::make_shared<CameraX>()) {
  entities_ = &AddComponent<SceneEntityContainer>();
  bigTerrain_ = &AddComponent<SceneBigTerrainX>();
  randomTile_ = &AddComponent<SceneRandomTile>();
  cameraAreas_ = &AddComponent<SceneCameraTransitionAreaMgr>();
}

void BaseScene::OnEnter() {
  for (SceneComponent* component : GetComponents<SceneComponent>()) component->OnEnter();
}

void BaseScene::OnLeave() {
  for (SceneComponent* component : GetComponents<SceneComponent>()) component->OnLeave();
}

}  // namespace velmora
