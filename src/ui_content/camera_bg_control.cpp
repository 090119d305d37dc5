#include "ui_content/camera_bg_control.h"

#include <algorithm>
#include <utility>

#include "base/describe.h"
#include "core/hub.h"
#include "host/app/log.h"
#include "host/device/device.h"
#include "host/draw/camera.h"
#include "host/draw/picture.h"
#include "host/tree/node.h"
#include "host/ui/graphic.h"
#include "render/layer_def.h"

namespace velmora {

namespace {

/// The scene's objects, and nothing else, as the main camera sees them.
class Sitting {
 public:
  explicit Sitting(const Ref<host::Camera>& camera)
      : picture_(host::RenderTarget::Create(host::Screen().Width(), host::Screen().Height(), 8, "background")) {
    if (!camera) return;
    const int layers = camera->Layers();
    const Ref<host::RenderTarget> target = camera->Target();
    if (layers != 0) camera->Layers(1 << LayerDef::SceneObj);
    camera->Target(picture_);
    camera->Draw();
    // At once, since others may change both before the frame ends.
    camera->Layers(layers);
    camera->Target(target);
  }
  ~Sitting() { host::DestroyNow(picture_); }
  Sitting(const Sitting&) = delete;
  Sitting& operator=(const Sitting&) = delete;

  Ref<host::Picture> Develop() const {
    const int width = picture_->Width(), height = picture_->Height();
    const Ref<host::Picture> still = host::Picture::Create(width, height, host::PixelFormat::Rgb24);
    host::RenderTarget::Active(picture_);
    still->ReadScreen({0, 0, static_cast<float>(width), static_cast<float>(height)});
    still->Apply();
    host::RenderTarget::Active({});
    return still;
  }

 private:
  const Ref<host::RenderTarget> picture_;
};

}  // namespace

void CameraBGControl::Start() {
  host::Keep(&Self().Root());
  background_ = Self().Find("BG");
  rawImage_ = background_->Get<host::RawImage>();
  SetSize(2);
}

void CameraBGControl::OnShowBG(bool isActive, bool _isResetTexture) {
  if (!isActive || _isResetTexture) Stop(taking_);
  host::Safely(Game::Functions::Common::EnableMainRT, !isActive);
  if (isActive && _isResetTexture) {
    taking_ = Run(TakeStill());
  } else if (isActive) {
    ShowStill();
  } else {
    background_->Scale(Vec3(0));
    blank_.End();
  }
}

Routine CameraBGControl::TakeStill() {
  {
    const Sitting sitting(host::Camera::Main());
    co_await EndOfFrame{};
    host::Destroy(std::exchange(still_, sitting.Develop()));
  }
  rawImage_->Texture(still_);
  ShowStill();
}

void CameraBGControl::ShowStill() {
  background_->Scale(Vec3(1));
  if (const Ref<host::Camera> camera = host::Camera::Main()) blank_.Set(*camera, ~0);
}

void CameraBGControl::SetSize(int _scale) {
  sizeDivisor_ = std::max(_scale, 1);
  const int width = host::Screen().Width() / sizeDivisor_, height = host::Screen().Height() / sizeDivisor_;
  sizeRect = {0, 0, static_cast<float>(width), static_cast<float>(height)};
}

void CameraBGControl::OnDestroyTexture() {
  host::Destroy(tex);
}

void CameraBGControl::Removed() {
  host::Destroy(still_);
}

void CameraBGControl::Describe() {
  velmora::Describe<CameraBGControl>("CameraBGControl").Base<host::Component>();
}

}  // namespace velmora
