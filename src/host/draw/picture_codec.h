#pragma once

#include <optional>
#include <span>

#include "base/bytes.h"
#include "host/draw/pixels.h"

// Picture files. From any thread.
namespace velmora::host {

struct PictureFile {
  PixelGrid pixels;
  bool hasAlpha = false;
};
/// A PNG or JPEG file; none when it is damaged, something else, or too large: sizes are checked before anything is
/// allocated. Photos of the largest cameras come in half their size, or less.
std::optional<PictureFile> ReadPicture(std::span<const uint8_t> file);
/// The same without its pixels: what its head tells.
std::optional<PictureFile> ReadPictureHead(std::span<const uint8_t> file);

Bytes WritePng(const PixelGrid& pixels, bool withAlpha);
/// `quality` from 1 to 100.
Bytes WriteJpeg(const PixelGrid& pixels, int quality);

}  // namespace velmora::host
