#pragma once

#include "host/tree/object.h"

namespace velmora::host {

/// Tells how much room letters take. Its widths are made up, but fixed: wide characters fill a square.
class Font final : public Object {
 public:
  float Advance(char16_t c, float size) const { return c >= 0x2E80 ? size : size / 2; }
  float Line(float size) const { return 1.2f * size; }
  static void Describe();
};

}  // namespace velmora::host
