#include "host/ui/canvas.h"

#include <algorithm>
#include <cmath>

#include "base/describe.h"
#include "host/device/device.h"
#include "host/draw/camera.h"
#include "host/tree/node.h"
#include "host/ui/mask.h"
#include "host/ui/stage.h"

namespace velmora::host {

namespace {

constexpr float distanceFromCamera = 100;

/// How high the camera's view is at that distance.
float ViewHeight(const Camera& camera, float distance) {
  return 2 * (camera.Flat() ? camera.HalfHeight() : distance * std::tan(glm::radians(camera.Fov()) / 2));
}

}  // namespace

void Canvas::Mode(CanvasMode m) {
  mode_ = m;
  Fit();
}

void Canvas::Camera(Ref<host::Camera> c) {
  camera_ = std::move(c);
  Fit();
}

void Canvas::OwnOrder(bool on) {
  if (ownOrder_ == on) return;
  ownOrder_ = on;
  MasksChanged(Self());
}

void Canvas::SwitchedOn() {
  TheStage().canvases.push_back(this);
  Fit();
}

void Canvas::SwitchedOff() {
  std::erase_if(TheStage().canvases, [this](const Ref<Canvas>& canvas) { return !canvas || canvas == this; });
}

void Canvas::Fit() {
  if (mode_ == CanvasMode::World || !Running() || &Top() != this) return;
  Node& self = Self();
  const Vec2 screen(Screen().Width(), Screen().Height());
  float scale = ScaleFactor();
  UIRect::Of(self).SizeDelta(screen / scale);

  if (camera_) {
    const float distance = std::clamp(distanceFromCamera, camera_->Near(), camera_->Far());
    const Node& eye = camera_->Self();
    scale *= ViewHeight(*camera_, distance) / screen.y;
    self.Position(eye.Position() + eye.Forward() * distance);
    self.Rotation(eye.Rotation());
  } else {
    self.Position(Vec3(screen / 2.f, 0));
    self.Rotation(Quat(1, 0, 0, 0));
  }
  const Ref<Node> parent = self.Parent();
  const float scaleAbove = parent ? glm::length(Vec3(parent->ToWorld()[1])) : 1;
  self.Scale(Vec3(scaleAbove > 0 ? scale / scaleAbove : scale));
}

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
