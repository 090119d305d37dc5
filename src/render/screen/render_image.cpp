/*
 * Keeps a chain of image effects and runs it on a borrowed copy of the screen, which then goes to
 * the destination.
 */
#include "render/screen/render_image.h"

#include "base/describe.h"
#include "host/app/log.h"
#include "host/device/device.h"
#include "host/draw/texture.h"

namespace velmora {

void RenderImage::AddImageEffect(const ImageEffect& effect) {
  effects_ -= effect;
  effects_ += effect;
  Enabled(true);
}

void RenderImage::RemoveImageEffect(const ImageEffect& effect) {
  effects_ -= effect;
  if (!effects_) Enabled(false);
}

bool RenderImage::Supported() {
  // A yes is remembered, while a no is asked again at the next call.
  supported_ = supported_ || (host::Device().imageEffects && host::Device().renderTargets);
  return supported_;
}

void RenderImage::ThirdEffect(host::RenderTarget& source, host::RenderTarget& destination) {
  host::DrawBoard& board = host::Drawing();
  if (!Supported()) board.Copy(&source, &destination);
  if (!effects_) return;
  // Has the size of the screen, whatever the size of `source`. No path after this line may return
  // before `GiveBack`.
  const Ref<host::RenderTarget> picture = host::RenderTarget::Borrow(host::Screen().Width(), host::Screen().Height());
  board.Copy(&source, picture);
  host::Safely(effects_, *picture, *picture);  // one that fails must not cost the picture
  board.Copy(picture, &destination);
  picture->GiveBack();
}

void RenderImage::Describe() {
  velmora::Describe<RenderImage>("RenderImage").Base<host::Component>();
}

}  // namespace velmora
