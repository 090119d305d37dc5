#pragma once

#include "host/tree/node.h"

namespace velmora {

/// The behaviour of the main camera, on its object.
class CameraControl : public host::Component {
 public:
  /// Whom the camera looks at.
  const Ref<host::Node>& LookAt() const { return mLookAt; }

  Ref<host::Node> mLookAt;
  Vec3 offSetAdjust;  // added to the camera's place in each frame
};

}  // namespace velmora
