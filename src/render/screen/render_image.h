#pragma once

#include "host/draw/drawing.h"

namespace velmora {

/// Runs full-screen effects on the finished picture, one after the other on the same texture: each reads and writes it.
/// It is on while it has any.
class RenderImage : public host::ScreenPass {
 public:
  using ImageEffect = Delegate<void(host::RenderTarget& source, host::RenderTarget& destination)>;
  /// Each is held once; adding it again moves it to the end.
  void AddImageEffect(const ImageEffect& effect);
  void RemoveImageEffect(const ImageEffect& effect);

  void Draw(host::RenderTarget& source, host::RenderTarget& destination) override { ThirdEffect(source, destination); }
  void ThirdEffect(host::RenderTarget& source, host::RenderTarget& destination);
  /// The device can do it.
  bool Supported();

  static void Describe();

 private:
  ImageEffect effects_;
  bool supported_ = false;
};

}  // namespace velmora
