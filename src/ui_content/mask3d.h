#pragma once

#include "host/ui/mask.h"

namespace velmora {

/// A mask that leaves its shape in the stencil buffer, for what is drawn in front of the canvas later on.
class Mask3D : public host::Mask {
 public:
  static void Describe();

 private:
  bool Clears(int) const override { return false; }
};

/// Inside other masks the same. Outside of them it has no shape of its own: what is below it shows in those that were
/// left in the buffer, and clears them.
class Mask3DStencilClear : public host::Mask {
 public:
  static void Describe();

 private:
  bool Marks(int depth) const override { return depth > 0; }
  bool Clears(int depth) const override { return depth == 0; }
};

}  // namespace velmora
