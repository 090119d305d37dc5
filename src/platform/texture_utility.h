#pragma once

#include <string>

#include "host/draw/picture.h"
#include "host/routine.h"

namespace velmora {

/// Scales, saves and changes pictures. Main thread only; widths and heights are 1 or more.
class TextureUtility {
 public:
  using Picture = Ref<host::Picture>;

  // In place, on all processors.
  static void ScalePoint(const Picture& tex, int newWidth, int newHeight) {
    ThreadedScale(tex, newWidth, newHeight, false);
  }
  static void ScaleBilinear(const Picture& tex, int newWidth, int newHeight) {
    ThreadedScale(tex, newWidth, newHeight, true);
  }
  static void ThreadedScale(const Picture& tex, int newWidth, int newHeight, bool useBilinear);

  // New pictures of another size; the second one is drawn.
  static Picture ScaleTexture(const Picture& source, int targetWidth, int targetHeight);
  static Picture ReSetTextureSize(const Picture& tex, int width, int height);
  /// An empty one of the same size and format.
  static Picture Copy(const Picture& tex);
  /// None when there is no such file; a tiny empty picture when it is none.
  static Picture LoadTexture(const std::string& filePath);

  /// Writes what the screen shows in `rect` as a JPEG file, scaled to `size` unless that is 0.
  static Routine SaveScreenShot(std::string path, Rect rect, Vec2 size = {});
  /// The same: the phone shares the file.
  static Routine SaveScreenShotAndShare(std::string path, Rect rect, Vec2 size = {});
  // Without a rectangle, or without waiting, nothing is saved.
  static Routine SaveScreenShot(std::string /*path*/, Vec2 /*size*/) { co_await NextFrame{}; }
  static void SaveScreenShotAsync(const std::string& /*path*/, Vec2 /*size*/) {}
  static void SaveScreenShotAsync(const std::string& /*path*/, Rect /*rect*/, Vec2 /*size*/) {}

  // Each gives a new picture. Pixels that it leaves out are transparent black.
  static Picture SetSepia(const Picture& tex);
  static Picture SetGrayscale(const Picture& tex);
  static Picture SetNegative(const Picture& tex);
  /// `size`: of a block; below 1 it counts as 1.
  static Picture SetPixelate(const Picture& tex, int size);
  /// Scatters the pixels, differently each time.
  static Picture SetFoggy(const Picture& tex);
  // These move the picture by one pixel towards its first one.
  static Picture SetSoft(const Picture& tex);
  static Picture SetSharp(const Picture& tex);
  static Picture SetRelief(const Picture& tex);
};

}  // namespace velmora
