#pragma once

#include <string>

#include "host/draw/pixels.h"
#include "host/tree/object.h"

namespace velmora::host {

/// Something that materials and pictures on the screen are made of.
class Texture : public Object {
 public:
  int Width() const { return pixels_.width; }
  int Height() const { return pixels_.height; }
  /// What it shows; textures that only the device could read have no pixels.
  virtual const PixelGrid& Content() const { return pixels_; }

 protected:
  mutable PixelGrid pixels_;  // some make them only when somebody looks
};

/// Six square faces around a point. Materials may have one; nothing here makes any.
class CubeMap final : public Texture {};

/// A texture that cameras and copies draw into.
class RenderTarget final : public Texture {
 public:
  static Ref<RenderTarget> Create(int width, int height, int depthBits, std::string name = {});
  /// A temporary one, for the time until `GiveBack`.
  static Ref<RenderTarget> Borrow(int width, int height);
  void GiveBack();

  /// Where drawing goes and `Picture::ReadScreen` reads. None: the screen.
  static Ref<RenderTarget> Active();
  static void Active(Ref<RenderTarget> target);
  /// What the screen shows; as large as the screen is.
  static RenderTarget& OfScreen();

  int DepthBits() const { return depthBits_; }
  void Clear(Rgba colour);
  /// Replaces its content by that of `from`, stretched to its size.
  void Fill(const Texture& from);
  const PixelGrid& Content() const override;

 private:
  void Resize(int width, int height);

  int depthBits_ = 0;
  Rgba8 cleared_{0, 0, 0, 0};  // all its pixels, until somebody wants to see them one by one
};

}  // namespace velmora::host
