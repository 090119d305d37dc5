#pragma once

#include "host/draw/camera.h"

namespace velmora {

/// What a camera sees, for those who leave out some layers for a while.
struct CameraLayers {
  using Owner = host::Camera;
  using Value = int;
  static int Get(const host::Camera& camera) { return camera.Layers(); }
  static void Set(host::Camera& camera, int layers) { camera.Layers(layers); }
  static int Over(int below, int leftOut) { return below & ~leftOut; }
  /// Others have switched single layers; what is left out stays as it was. When none was seen, they have chosen all.
  static int Since(int ground, int shown, int now) { return shown == 0 ? now : now | (ground & ~shown); }
};

}  // namespace velmora
