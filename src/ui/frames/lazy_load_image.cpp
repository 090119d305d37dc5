#include "ui/frames/lazy_load_image.h"

#include "base/describe.h"
#include "host/tree/node.h"
#include "ui/frames/ui_extensions.h"

namespace velmora::Game::UI {

LazyLoadImage::LazyLoadImage() : sprite_(Bind<&LazyLoadImage::OnArrived>(this)) {}

void LazyLoadImage::SpriteName(const std::string& value) {
  if (value == SpriteName()) return;
  if (Sprite() == sprite_.Sprite()) Sprite(nullptr);
  sprite_.Name(value);
}

void LazyLoadImage::SwitchedOn() {
  Image::SwitchedOn();
  if (std::exchange(isInitialized_, true)) return Appear();
  CheckResources();
  if (!sprite_.IsLoading()) fade_.Resume(*this, this);  // the picture has come while nobody saw it
  LazyReload::Add(*this, While(this, [this] {
    sprite_.Forget();
    CheckResources();
  }));
}

void LazyLoadImage::CheckResources() {
  const Ref<host::Sprite> shown = Sprite();
  if (!shown || !shown->Image() || shown == LazyAsset::EmptySprite()) LoadSprite();
}

void LazyLoadImage::LoadSprite() {
  if (sprite_.IsLoading() || SpriteName().empty()) return;
  Sprite(LazyAsset::EmptySprite());
  if (isAppear) fade_.Begin(*this, this, false);
  sprite_.Load(UIExtensions::LoadPriority(&Self()));
}

void LazyLoadImage::OnArrived() {
  isResOk_ = true;
  if (const Ref<host::Sprite> arrived = sprite_.Sprite()) Sprite(arrived);
  Appear();
  RefreshMask(Self());
  OnLoaded(SpriteName());
}

void LazyLoadImage::Appear() {
  if (isAppear) fade_.Begin(*this, this, !sprite_.IsLoading());
}

void LazyLoadImage::Removed() {
  LazyReload::Remove(*this);
  SpriteName("");
}

void LazyLoadImage::Describe() {
  velmora::Describe<LazyLoadImage>("Game.UI.LazyLoadImage")
      .Base<host::Image>()
      .Property<std::string>("SpriteName", &LazyLoadImage::SpriteName, &LazyLoadImage::SpriteName)
      .Field("isAppear", &LazyLoadImage::isAppear);
}

}  // namespace velmora::Game::UI
