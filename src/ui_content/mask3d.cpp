#include "ui_content/mask3d.h"

#include "base/describe.h"

namespace velmora {

void Mask3D::Describe() {
  velmora::Describe<Mask3D>("Mask3D").Base<host::Mask>();
}

void Mask3DStencilClear::Describe() {
  velmora::Describe<Mask3DStencilClear>("Mask3DStencilClear").Base<host::Mask>();
}

}  // namespace velmora
