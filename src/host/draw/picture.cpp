#include "host/draw/picture.h"

#include <algorithm>
#include <utility>

#include "host/app/log.h"
#include "host/draw/picture_codec.h"

namespace velmora::host {

Ref<Picture> Picture::Create(int width, int height, PixelFormat format) {
  auto picture = std::make_shared<Picture>();
  picture->format_ = format;
  picture->Resize(width, height);
  return Held(picture);
}

/// What is left of a colour in this format.
Rgba8 Picture::Kept(Rgba8 colour) const {
  const auto coarse = [](uint8_t channel) { return static_cast<uint8_t>((channel + 8) / 17 * 17); };  // 16 steps
  switch (format_) {
    case PixelFormat::Alpha8:
      return {255, 255, 255, colour.a};
    case PixelFormat::Rgb24:
      return {colour.r, colour.g, colour.b, 255};
    case PixelFormat::Argb4444:
      return {coarse(colour.r), coarse(colour.g), coarse(colour.b), coarse(colour.a)};
    default:
      return colour;
  }
}

std::vector<Rgba> Picture::Pixels() const {
  const std::vector<Rgba8>& all = Content().all;
  std::vector<Rgba> result(all.size());
  std::transform(all.begin(), all.end(), result.begin(), ToRgba);
  return result;
}

std::vector<Rgba8>& Picture::Own() {
  Content();
  return pixels_.all;
}

void Picture::Pixels(const std::vector<Rgba>& all) {
  std::vector<Rgba8>& own = Own();
  const size_t count = std::min(all.size(), own.size());
  for (size_t i = 0; i < count; ++i) own[i] = Kept(ToRgba8(all[i]));
}

void Picture::Set(int x, int y, Rgba colour) {
  if (x < 0 || y < 0 || x >= Width() || y >= Height()) return;
  Own()[static_cast<size_t>(y) * Width() + x] = Kept(ToRgba8(colour));
}

void Picture::Resize(int width, int height) {
  pixels_.width = std::max(width, 1);
  pixels_.height = std::max(height, 1);
  pixels_.all.assign(static_cast<size_t>(pixels_.width) * pixels_.height, Kept({0, 0, 0, 0}));
  file_ = nullptr;
}

bool Picture::Load(std::span<const uint8_t> file) {
  std::optional<PictureFile> read = ReadPicture(file);
  if (!read) return false;
  pixels_ = std::move(read->pixels);
  format_ = read->hasAlpha ? PixelFormat::Argb32 : PixelFormat::Rgb24;
  file_ = nullptr;
  return true;
}

bool Picture::LoadHead(std::shared_ptr<const Bytes> file) {
  std::optional<PictureFile> read = ReadPictureHead(*file);
  if (!read) return false;
  pixels_ = std::move(read->pixels);
  format_ = read->hasAlpha ? PixelFormat::Argb32 : PixelFormat::Rgb24;
  file_ = std::move(file);
  return true;
}

const PixelGrid& Picture::Content() const {
  if (!pixels_.Empty()) return pixels_;
  if (std::optional<PictureFile> read = ReadPicture(*file_)) {
    pixels_ = std::move(read->pixels);
  } else {
    LogError("The picture " + Name() + " is damaged");
    pixels_.all.assign(static_cast<size_t>(Width()) * Height(), {0, 0, 0, 0});
  }
  file_ = nullptr;
  return pixels_;
}

Bytes Picture::Png() const {
  return WritePng(Content(), format_ != PixelFormat::Rgb24);
}

Bytes Picture::Jpeg(int quality) const {
  return WriteJpeg(Content(), quality);
}

void Picture::ReadScreen(Rect from, int x, int y) {
  const Ref<RenderTarget> active = RenderTarget::Active();
  const PixelGrid& source = (active ? *active : RenderTarget::OfScreen()).Content();
  std::vector<Rgba8>& own = Own();
  const int left = static_cast<int>(from.x), bottom = static_cast<int>(from.y);
  for (int row = 0; row < static_cast<int>(from.height); ++row) {
    for (int column = 0; column < static_cast<int>(from.width); ++column) {
      const int fromX = left + column, fromY = bottom + row, toX = x + column, toY = y + row;
      const bool inside = fromX >= 0 && fromY >= 0 && fromX < source.width && fromY < source.height;
      if (!inside || toX < 0 || toY < 0 || toX >= Width() || toY >= Height()) continue;
      own[static_cast<size_t>(toY) * Width() + toX] = Kept(source.At(fromX, fromY));
    }
  }
}

}  // namespace velmora::host
