#include "host/draw/sprite.h"

#include "base/describe.h"

namespace velmora::host {

Ref<Sprite> Sprite::Create(Ref<Picture> picture, Rect area, Vec2 pivot) {
  auto sprite = std::make_shared<Sprite>();
  if (picture) sprite->Name(picture->Name());
  sprite->image_ = std::move(picture);
  sprite->area_ = area;
  sprite->pivot_ = pivot;
  return Held(sprite);
}

Ref<Sprite> Sprite::Create(Ref<Picture> picture) {
  Rect whole;
  if (picture) whole = {0, 0, static_cast<float>(picture->Width()), static_cast<float>(picture->Height())};
  return Create(std::move(picture), whole);
}

std::array<Vec2, 4> Sprite::Uv() const {
  const Vec2 size = image_ ? Vec2(image_->Width(), image_->Height()) : Vec2(1, 1);
  const Vec2 low = Vec2(area_.x, area_.y) / size, high = Vec2(area_.x + area_.width, area_.y + area_.height) / size;
  return {{low, {low.x, high.y}, high, {high.x, low.y}}};
}

void Sprite::Describe() {
  velmora::Describe<Sprite>("Sprite")
      .Field("Image", &Sprite::image_)
      .Field("Area", &Sprite::area_)
      .Field("Pivot", &Sprite::pivot_);
}

}  // namespace velmora::host
