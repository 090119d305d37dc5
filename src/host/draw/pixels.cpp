#include "host/draw/pixels.h"

#include <algorithm>
#include <cmath>

namespace velmora::host {

namespace {

uint8_t ToByte(float part) {
  return static_cast<uint8_t>(std::lround(std::clamp(part, 0.f, 1.f) * 255));
}

}  // namespace

Rgba8 ToRgba8(Rgba colour) {
  return {ToByte(colour.r), ToByte(colour.g), ToByte(colour.b), ToByte(colour.a)};
}

Rgba ToRgba(Rgba8 colour) {
  return {colour.r / 255.f, colour.g / 255.f, colour.b / 255.f, colour.a / 255.f};
}

Rgba8 PixelGrid::At(int x, int y) const {
  if (all.empty()) return {0, 0, 0, 0};
  x = std::clamp(x, 0, width - 1);
  y = std::clamp(y, 0, height - 1);
  return all[static_cast<size_t>(y) * width + x];
}

Rgba PixelGrid::Sample(float u, float v) const {
  const float x = u * width - 0.5f, y = v * height - 0.5f;
  const float left = std::floor(x), bottom = std::floor(y);
  const int column = static_cast<int>(std::clamp(left, -1.f, static_cast<float>(width)));
  const int row = static_cast<int>(std::clamp(bottom, -1.f, static_cast<float>(height)));
  const auto along = [&](int y) { return Lerp(ToRgba(At(column, y)), ToRgba(At(column + 1, y)), x - left); };
  return Lerp(along(row), along(row + 1), y - bottom);
}

PixelGrid PixelGrid::Stretched(int newWidth, int newHeight) const {
  if (newWidth == width && newHeight == height) return *this;
  PixelGrid result{newWidth, newHeight, {}};
  if (Empty()) return result;
  result.all.reserve(static_cast<size_t>(newWidth) * newHeight);
  for (int y = 0; y < newHeight; ++y) {
    for (int x = 0; x < newWidth; ++x) {
      result.all.push_back(ToRgba8(Sample((x + 0.5f) / newWidth, (y + 0.5f) / newHeight)));
    }
  }
  return result;
}

}  // namespace velmora::host
