#include "host/ui/canvas.h"

#include <cmath>

#include "base/describe.h"
#include "host/device/device.h"
#include "host/draw/camera.h"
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

void Canvas::Describe() {
  velmora::Describe<Canvas>("Canvas")
      .Base<Component>()
      .Field("Mode", &Canvas::mode_)
      .Field("Camera", &Canvas::camera_)
      .Field("Order", &Canvas::order_)
      .Field("OwnOrder", &Canvas::ownOrder_);
}

void CanvasScaler::Describe() {
  velmora::Describe<CanvasScaler>("CanvasScaler")
      .Base<Component>()
      .Field("reference", &CanvasScaler::reference)
      .Field("match", &CanvasScaler::match)
      .Field("mode", &CanvasScaler::mode);
}

void CanvasGroup::Describe() {
  velmora::Describe<CanvasGroup>("CanvasGroup").Base<Component>().Field("alpha", &CanvasGroup::alpha);
}

void Raycaster::Describe() {
  velmora::Describe<Raycaster>("Raycaster").Base<Component>();
}

}  // namespace velmora::host
