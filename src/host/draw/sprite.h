#pragma once

#include <array>

#include "host/draw/picture.h"

namespace velmora::host {

/// A rectangle cut out of a picture.
class Sprite final : public Object {
 public:
  /// `area` in pixels; `pivot` as parts of it.
  static Ref<Sprite> Create(Ref<Picture> picture, Rect area, Vec2 pivot = {0.5f, 0.5f});
  /// The whole picture.
  static Ref<Sprite> Create(Ref<Picture> picture);

  Ref<Picture> Image() const { return image_; }
  Rect Area() const { return area_; }
  Vec2 Pivot() const { return pivot_; }
  /// Its corners in the picture, which reaches from 0 to 1: lower left, upper left, upper right, lower right.
  std::array<Vec2, 4> Uv() const;

  static void Describe();

 private:
  Ref<Picture> image_;
  Rect area_;
  Vec2 pivot_{0.5f, 0.5f};
};

}  // namespace velmora::host
