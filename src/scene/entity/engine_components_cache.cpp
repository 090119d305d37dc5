#include "scene/entity/engine_components_cache.h"

#include "base/describe.h"
#include "host/draw/renderers.h"
#include "host/motion/animation.h"
#include "host/tree/node.h"

namespace velmora {

void EngineComponentsCache::SetRendererAddSortingOrder(int sortingOrder) {
  if (renderers.empty() || std::exchange(bIsSeting, true)) return;
  for (const Ref<host::Renderer>& renderer : renderers) {
    if (renderer) renderer->Order(renderer->Order() + sortingOrder);
  }
}

void EngineComponentsCache::Describe() {
  velmora::Describe<EngineComponentsCache>("EngineComponentsCache")
      .Base<host::Component>()
      .Field("renderers", &EngineComponentsCache::renderers)
      .Field("animations", &EngineComponentsCache::animations)
      .Field("bindPoints", &EngineComponentsCache::bindPoints);
}

}  // namespace velmora
