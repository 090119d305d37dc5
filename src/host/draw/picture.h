#pragma once

#include <memory>
#include <span>
#include <vector>

#include "base/bytes.h"
#include "host/draw/texture.h"

namespace velmora::host {

enum class PixelFormat { Alpha8, Argb4444, Rgb24, Rgba32, Argb32 };

/// A texture whose pixels can be read and written; the bottom row comes first. A channel that its format lacks reads
/// as 1.
class Picture final : public Texture {
 public:
  /// Transparent black. Sizes below 1 count as 1.
  static Ref<Picture> Create(int width, int height, PixelFormat format = PixelFormat::Rgba32);

  PixelFormat Format() const { return format_; }
  std::vector<Rgba> Pixels() const;
  /// Row by row; pixels that are missing stay as they are, those that are too many are ignored.
  void Pixels(const std::vector<Rgba>& all);
  /// Places outside read the nearest pixel, and are not written.
  Rgba At(int x, int y) const { return ToRgba(Content().At(x, y)); }
  void Set(int x, int y, Rgba colour);
  /// Bilinear; the picture reaches from 0 to 1.
  Rgba Sample(float u, float v) const { return Content().Sample(u, v); }
  /// The pixels are transparent black afterwards.
  void Resize(int width, int height);

  /// Takes over a PNG or JPEG picture with its size. False, and nothing changes, when `file` is none.
  bool Load(std::span<const uint8_t> file);
  /// The same, but its pixels are read only when somebody looks at them, for the first time on the main thread. If they
  /// are damaged, they are transparent black.
  bool LoadHead(std::shared_ptr<const Bytes> file);
  Bytes Png() const;
  Bytes Jpeg(int quality = 75) const;

  /// Copies `from`, in pixels of the active target, else of the screen, to (x, y).
  void ReadScreen(Rect from, int x = 0, int y = 0);
  /// Ends a series of changes; nobody here waits for it.
  void Apply() {}
  const PixelGrid& Content() const override;

 private:
  Rgba8 Kept(Rgba8 colour) const;
  /// To be changed.
  std::vector<Rgba8>& Own();

  PixelFormat format_ = PixelFormat::Rgba32;
  mutable std::shared_ptr<const Bytes> file_;  // until somebody has looked at its pixels
};

}  // namespace velmora::host
