#include "platform/texture_utility.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <thread>
#include <vector>

#include "host/app/dice.h"
#include "host/device/device.h"
#include "host/device/files.h"
#include "host/draw/drawing.h"
#include "host/draw/material.h"
#include "host/threads.h"

namespace velmora {

namespace {

using host::PixelFormat, host::PixelGrid;
using Picture = TextureUtility::Picture;

// Each works out the rows from `start` to before `end` of a picture that is `width` wide.
struct Rows {
  const PixelGrid& from;
  const int width;
  const float ratioX, ratioY;
  std::vector<Rgba>& to;

  void PointScale(int start, int end) const {
    for (int y = start; y < end; ++y) {
      const int row = static_cast<int>(static_cast<float>(y) * ratioY);
      for (int x = 0; x < width; ++x) Set(x, y, At(static_cast<int>(static_cast<float>(x) * ratioX), row));
    }
  }
  void BilinearScale(int start, int end) const {
    for (int y = start; y < end; ++y) {
      const float atY = static_cast<float>(y) * ratioY;
      const int row = static_cast<int>(atY);
      for (int x = 0; x < width; ++x) {
        const float atX = static_cast<float>(x) * ratioX;
        const int column = static_cast<int>(atX);
        const float right = atX - static_cast<float>(column);
        Set(x, y,
            Lerp(Lerp(At(column, row), At(column + 1, row), right),
                 Lerp(At(column, row + 1), At(column + 1, row + 1), right), atY - static_cast<float>(row)));
      }
    }
  }

 private:
  Rgba At(int x, int y) const { return host::ToRgba(from.At(x, y)); }
  void Set(int x, int y, Rgba colour) const {
    to[static_cast<size_t>(y) * static_cast<size_t>(width) + static_cast<size_t>(x)] = colour;
  }
};

/// A new picture of the same size with what `pixel` makes of each place from (0, 0) to before (width, height).
template <class F>
Picture Filter(const Picture& tex, int width, int height, F pixel) {
  const Picture result = TextureUtility::Copy(tex);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) result->Set(x, y, pixel(x, y));
  }
  return result;
}

/// The same for what depends on the pixel's colour alone.
template <class F>
Picture Recolour(const Picture& tex, F colour) {
  return Filter(tex, tex->Width(), tex->Height(), [&](int x, int y) { return colour(tex->At(x, y)); });
}

Rgba Clamped(float r, float g, float b) {
  return {std::clamp(r, 0.f, 1.f), std::clamp(g, 0.f, 1.f), std::clamp(b, 0.f, 1.f), 1};
}

/// Weighs the nine pixels around each place; the result stands one place nearer to the first pixel.
Picture Weigh(const Picture& tex, const std::array<float, 9>& weights) {
  return Filter(tex, tex->Width() - 2, tex->Height() - 2, [&](int x, int y) {
    float r = 0, g = 0, b = 0;
    for (int i = 0; i < 9; ++i) {
      const Rgba p = tex->At(x + i % 3, y + i / 3);
      const float weight = weights[static_cast<size_t>(i)];
      r += p.r * weight;
      g += p.g * weight;
      b += p.b * weight;
    }
    return Clamped(r, g, b);
  });
}

}  // namespace

// --- Sizes

void TextureUtility::ThreadedScale(const Picture& tex, int newWidth, int newHeight, bool useBilinear) {
  std::vector<Rgba> scaled(static_cast<size_t>(newWidth) * static_cast<size_t>(newHeight));
  const int edge = useBilinear ? 1 : 0;  // the last column and row are neighbours only
  const Rows rows{tex->Content(), newWidth, static_cast<float>(tex->Width() - edge) / static_cast<float>(newWidth),
                  static_cast<float>(tex->Height() - edge) / static_cast<float>(newHeight), scaled};
  const auto scale = [&](int start, int end) {
    useBilinear ? rows.BilinearScale(start, end) : rows.PointScale(start, end);
  };
  {
    const int cores = std::max(std::min(host::Device().processors, newHeight), 1), slice = newHeight / cores;
    std::vector<std::jthread> workers;
    workers.reserve(static_cast<size_t>(cores));
    for (int i = 0; i < cores - 1; ++i) {
      workers.push_back(host::Thread("scale", [&scale, slice, i](auto) { scale(slice * i, slice * (i + 1)); }));
    }
    scale(slice * (cores - 1), newHeight);
  }
  tex->Resize(newWidth, newHeight);
  tex->Pixels(scaled);
}

Picture TextureUtility::ScaleTexture(const Picture& source, int targetWidth, int targetHeight) {
  const Picture result = host::Picture::Create(targetWidth, targetHeight, source->Format());
  for (int y = 0; y < targetHeight; ++y) {
    for (int x = 0; x < targetWidth; ++x) {
      result->Set(x, y,
                  source->Sample(static_cast<float>(x) / static_cast<float>(targetWidth),
                                 static_cast<float>(y) / static_cast<float>(targetHeight)));
    }
  }
  return result;
}

Picture TextureUtility::ReSetTextureSize(const Picture& tex, int width, int height) {
  const Ref<host::RenderTarget> target = host::RenderTarget::Create(width, height, 24);
  const Ref<host::Material> material = host::Material::Create(host::Shader::Find("Unlit/Transparent"));
  host::Drawing().Copy(tex, target, material);

  const Ref<host::RenderTarget> before = host::RenderTarget::Active();
  host::RenderTarget::Active(target);
  const Picture result = host::Picture::Create(width, height, PixelFormat::Argb32);
  result->ReadScreen({0, 0, static_cast<float>(width), static_cast<float>(height)});
  host::RenderTarget::Active(before);
  host::Destroy(material);
  host::Destroy(target);
  return result;
}

Picture TextureUtility::Copy(const Picture& tex) {
  return host::Picture::Create(tex->Width(), tex->Height(), tex->Format());
}

// --- Files

Picture TextureUtility::LoadTexture(const std::string& filePath) {
  const std::optional<Bytes> file = host::ReadFile(filePath);
  if (!file) return {};
  const Picture result = host::Picture::Create(2, 2, PixelFormat::Argb32);
  result->Load(*file);
  return result;
}

Routine TextureUtility::SaveScreenShot(std::string path, Rect rect, Vec2 size) {
  co_await EndOfFrame{};
  const Picture shot =
      host::Picture::Create(static_cast<int>(rect.width), static_cast<int>(rect.height), PixelFormat::Rgb24);
  shot->ReadScreen(rect);
  if (size != Vec2()) ScaleBilinear(shot, static_cast<int>(size.x), static_cast<int>(size.y));
  const Bytes file = shot->Jpeg(100);
  host::Destroy(shot);
  host::WriteFile(path, file);
}

Routine TextureUtility::SaveScreenShotAndShare(std::string path, Rect rect, Vec2 size) {
  return SaveScreenShot(std::move(path), rect, size);
}

// --- Filters

Picture TextureUtility::SetSepia(const Picture& tex) {
  return Recolour(tex, [](Rgba p) {
    const float gray = 0.299f * p.r + 0.587f * p.g + 0.114f * p.b;
    return Rgba{gray, 0.95f * gray, 0.82f * gray, p.a};
  });
}

Picture TextureUtility::SetGrayscale(const Picture& tex) {
  return Recolour(tex, [](Rgba p) {
    const float gray = (p.r + p.g + p.b) / 3;
    return Rgba{gray, gray, gray, 1};
  });
}

Picture TextureUtility::SetNegative(const Picture& tex) {
  return Recolour(tex, [](Rgba p) { return Rgba{1 - p.r, 1 - p.g, 1 - p.b, 1}; });
}

Picture TextureUtility::SetPixelate(const Picture& tex, int size) {
  size = std::max(size, 1);
  return Filter(tex, tex->Width(), tex->Height(),
                [&](int x, int y) { return tex->At(x / size * size + size / 2, y / size * size + size / 2); });
}

Picture TextureUtility::SetFoggy(const Picture& tex) {
  const Picture result = Copy(tex);
  for (int y = 1; y < tex->Height() - 1; ++y) {
    for (int x = 1; x < tex->Width() - 1; ++x) {
      const int away = host::Random().Below(0, 19);
      result->Set(x, y, tex->At(x + away, y + away));
    }
  }
  return result;
}

Picture TextureUtility::SetSoft(const Picture& tex) {
  constexpr float all = 16;
  return Weigh(tex, {1 / all, 2 / all, 1 / all, 2 / all, 4 / all, 2 / all, 1 / all, 2 / all, 1 / all});
}

Picture TextureUtility::SetSharp(const Picture& tex) {
  return Weigh(tex, {-1, -1, -1, -1, 9, -1, -1, -1, -1});
}

Picture TextureUtility::SetRelief(const Picture& tex) {
  return Filter(tex, tex->Width() - 1, tex->Height() - 1, [&](int x, int y) {
    const Rgba p = tex->At(x, y), q = tex->At(x + 1, y + 1);
    return Clamped(std::abs(p.r - q.r + 0.5f), std::abs(p.g - q.g + 0.5f), std::abs(p.b - q.b + 0.5f));
  });
}

}  // namespace velmora
