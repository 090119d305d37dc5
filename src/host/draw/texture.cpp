#include "host/draw/texture.h"

#include <algorithm>

#include "host/device/device.h"

namespace velmora::host {

namespace {

Ref<RenderTarget>& ActiveTarget() {
  static Ref<RenderTarget> target;
  return target;
}

/// They were lent and given back.
std::vector<Ref<RenderTarget>>& SpareTargets() {
  static std::vector<Ref<RenderTarget>> targets;
  return targets;
}

}  // namespace

Ref<RenderTarget> RenderTarget::Create(int width, int height, int depthBits, std::string name) {
  auto target = std::make_shared<RenderTarget>();
  target->Name(std::move(name));
  target->Resize(width, height);
  target->depthBits_ = depthBits;
  return Held(target);
}

Ref<RenderTarget> RenderTarget::Borrow(int width, int height) {
  std::vector<Ref<RenderTarget>>& spare = SpareTargets();
  while (!spare.empty()) {
    const Ref<RenderTarget> target = std::move(spare.back());
    spare.pop_back();
    if (!target) continue;  // of an earlier App
    target->Resize(width, height);
    target->Clear({0, 0, 0, 0});
    return target;
  }
  return Create(width, height, 0, "borrowed");
}

void RenderTarget::GiveBack() {
  pixels_.all = {};
  SpareTargets().push_back(this);
}

Ref<RenderTarget> RenderTarget::Active() {
  return ActiveTarget();
}

void RenderTarget::Active(Ref<RenderTarget> target) {
  ActiveTarget() = std::move(target);
}

RenderTarget& RenderTarget::OfScreen() {
  static RenderTarget screen;
  if (screen.Width() != Screen().Width() || screen.Height() != Screen().Height()) {
    screen.Resize(Screen().Width(), Screen().Height());
    screen.Name("screen");
  }
  return screen;
}

void RenderTarget::Resize(int width, int height) {
  pixels_ = {std::max(width, 1), std::max(height, 1), {}};
}

void RenderTarget::Clear(Rgba colour) {
  pixels_.all = {};
  cleared_ = ToRgba8(colour);
}

void RenderTarget::Fill(const Texture& from) {
  const auto* plain = dynamic_cast<const RenderTarget*>(&from);
  if (plain && plain->pixels_.Empty()) {
    Clear(ToRgba(plain->cleared_));
  } else if (!from.Content().Empty()) {
    pixels_ = from.Content().Stretched(Width(), Height());
  }
}

const PixelGrid& RenderTarget::Content() const {
  if (pixels_.Empty()) pixels_.all.assign(static_cast<size_t>(Width()) * Height(), cleared_);
  return pixels_;
}

}  // namespace velmora::host
