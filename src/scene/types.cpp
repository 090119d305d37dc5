#include "scene/types.h"

#include "base/describe.h"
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
}

}  // namespace velmora
