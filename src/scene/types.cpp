#include "scene/types.h"

#include "scene/entity/engine_components_cache.h"

namespace velmora {

void DescribeScene() {
  EngineComponentsCache::Describe();
}

}  // namespace velmora
