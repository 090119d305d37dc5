#include "host/ui/canvas.h"

#include <cmath>

#include "host/device/device.h"
#include "host/tree/node.h"

namespace velmora::host {

Canvas& Canvas::Top() {
  Canvas* top = this;
  for (Ref<Node> node = Self().Parent(); node; node = node->Parent()) {
    if (const Ref<Canvas> above = node->Get<Canvas>()) top = above.Get();
  }
  return *top;
}

float Canvas::ScaleFactor() const {
  const Ref<CanvasScaler> scaler = const_cast<Canvas*>(this)->Top().Self().Get<CanvasScaler>();
  if (!scaler) return 1;
  const float width = std::log2(static_cast<float>(Screen().Width()) / scaler->reference.x);
  const float height = std::log2(static_cast<float>(Screen().Height()) / scaler->reference.y);
  return std::exp2(Lerp(width, height, scaler->match));
}

}  // namespace velmora::host
