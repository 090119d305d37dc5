#include "scene/entity/entity_controller.h"

#include "scene/level/i_game_scene.h"
#include "scene/root.h"

namespace velmora::Engine {

void EntityController::CreateEntity() {
  if (IGameScene* scene = Root::Scene()) Owner(scene->AddEntity());
}

}  // namespace velmora::Engine
