#pragma once

#include <vector>

#include "host/tree/node.h"

namespace velmora {

class CameraControl;

/// How the camera looks at a target that stands at `point`.
struct CameraMixData {
  Ref<host::Node> point;
  float Radius = 0, Y = 0;
  float Angle = 0;  // radians

  static void Describe();
};

/// Lets the behaviour control, in its normal mode, look as the places around its target say: the nearer one is, the
/// more it counts.
class CameraMix : public host::Component {
 public:
  static inline bool MixEnable = true;  // all of them

  std::vector<CameraMixData> cmds;

  void Start() override;
  static void Describe();

 private:
  void Update() override;

  Ref<CameraControl> control_;
  std::vector<float> rates_;
};

}  // namespace velmora
