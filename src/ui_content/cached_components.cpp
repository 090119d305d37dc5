#include "ui_content/cached_components.h"

#include "base/describe.h"
#include "host/ui/graphic.h"

namespace velmora {

void CachedComponents::SetEnable_CanvasRenders(bool enable) {
  for (const Ref<host::CanvasElement>& element : canvasRenders) {
    if (element) element->culled = !enable;
  }
}

void CachedComponents::Describe() {
  velmora::Describe<CachedComponents>("CachedComponents")
      .Base<host::Component>()
      .Field("canvasRenders", &CachedComponents::canvasRenders);
}

}  // namespace velmora
