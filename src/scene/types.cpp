#include "scene/types.h"

#include "base/describe.h"
#include "scene/entity/engine_components_cache.h"
#include "scene/entity/entity_controller.h"

namespace velmora {

void DescribeScene() {
  Describe<Engine::EntityController>("Engine.EntityController");
  EngineComponentsCache::Describe();
}

}  // namespace velmora
