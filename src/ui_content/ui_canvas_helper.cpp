#include "ui_content/ui_canvas_helper.h"

#include "app/main.h"
#include "base/describe.h"
#include "core/hub.h"
#include "host/device/device.h"
#include "host/draw/camera.h"
#include "host/ui/canvas.h"

namespace velmora {

namespace {

Vec2 ScreenSize() {
  return {host::Screen().Width(), host::Screen().Height()};
}

}  // namespace

void UICanvasHelper::Start() {
  Instance = this;
  _SetUIMatch();
  _SetSizeScale();
  Game::Events::UI::OnScreenRatioChanged += While(this, [this](float) { _SetSizeScale(); });
}

void UICanvasHelper::_SetUIMatch() {
  const float shape = ScreenSize().x / ScreenSize().y;
  matchValue_ = shape > 1.5f ? 1.f : shape < 1.4f ? 0.f : 0.5f;
  UICanvasScaler->match = matchValue_;
}

void UICanvasHelper::_SetSizeScale() {
  const Vec2 scale = UICanvasScaler->reference / ScreenSize();
  widthScale_ = scale.x;
  heightScale_ = scale.y;
}

void UICanvasHelper::_SetPositionScale(Vec2& pPosition) const {
  const float scale = (1 - matchValue_) * widthScale_ + matchValue_ * heightScale_;
  pPosition = (pPosition - ScreenSize() * 0.5f) * scale;
}

Vec2 UICanvasHelper::WorldToScreenPoint(Vec3 pWorldPosition, Ref<host::Camera> pCamera) const {
  const Ref<host::Camera> camera = pCamera ? pCamera : host::Camera::Main();
  Vec2 point(camera->ToScreen(pWorldPosition));
  if (camera == host::Camera::Main()) point /= Main::CurrentRTRatio();  // its picture may be smaller than the screen
  _SetPositionScale(point);
  return point;
}

void UICanvasHelper::Describe() {
  velmora::Describe<UICanvasHelper>("UICanvasHelper")
      .Base<host::Component>()
      .Field("UICanvasScaler", &UICanvasHelper::UICanvasScaler)
      .Field("UICamera", &UICanvasHelper::UICamera);
}

}  // namespace velmora
