#pragma once

#include <vector>

#include "host/math.h"

namespace velmora::host {

Rgba8 ToRgba8(Rgba colour);
Rgba ToRgba(Rgba8 colour);

/// Pixels in rows, the bottom row first.
struct PixelGrid {
  int width = 0, height = 0;
  std::vector<Rgba8> all;

  bool Empty() const { return all.empty(); }
  /// Places beyond an edge read the edge.
  Rgba8 At(int x, int y) const;
  /// Between the centres of the pixels around (u, v); the picture reaches from 0 to 1.
  Rgba Sample(float u, float v) const;
  /// The same picture in another size.
  PixelGrid Stretched(int newWidth, int newHeight) const;
};

}  // namespace velmora::host
