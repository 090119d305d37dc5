#pragma once

#include "host/draw/drawing.h"

namespace velmora {

/// Lets bright parts of the picture glow.
class XBloom : public host::ScreenPass {
 public:
  float mIntensity = 0.3f, mThreshhold = -1;

  void Draw(host::RenderTarget& source, host::RenderTarget& destination) override { Bloom(source, destination); }
  void Bloom(host::RenderTarget& source, host::RenderTarget& destination);
  /// The device can do it.
  bool Supported();
  void CreateBloomMaterial();
  /// Copies the picture unchanged where it cannot glow.
  bool EarlyOutIfNotSupported(host::RenderTarget& source, host::RenderTarget& destination);

  void Start() override;
  static void Describe();

 private:
  Ref<host::Material> material_;
  bool supported_ = false;
};

}  // namespace velmora
