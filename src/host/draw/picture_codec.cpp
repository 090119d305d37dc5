#include "host/draw/picture_codec.h"

#include <png.h>

#include <algorithm>
#include <csetjmp>
#include <cstdio>  // jpeglib.h needs it
#include <cstdlib>
#include <memory>
#include <new>

#include <jerror.h>
#include <jpeglib.h>

namespace velmora::host {

namespace {

constexpr uint64_t mostPixels = uint64_t{1} << 26;  // in memory: a phone ends the app that takes much more

/// Refuses sizes that no file of this length can hold, so that a few bytes cannot make us allocate much: deflate packs
/// a row at most 1032 times, and a pixel takes at least one bit of it.
bool Plausible(uint64_t width, uint64_t height, size_t fileSize) {
  const uint64_t pixels = width * height;
  return pixels > 0 && pixels / 8 / 1032 <= fileSize;
}

std::optional<PictureFile> ReadPng(std::span<const uint8_t> file, bool whole) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  const std::unique_ptr<png_image, void (*)(png_image*)> freed(&image, png_image_free);
  if (!png_image_begin_read_from_memory(&image, file.data(), file.size())) return std::nullopt;
  if (!Plausible(image.width, image.height, file.size())) return std::nullopt;
  if (uint64_t{image.width} * image.height > mostPixels) return std::nullopt;

  PictureFile result{{static_cast<int>(image.width), static_cast<int>(image.height), {}},
                     (image.format & PNG_FORMAT_FLAG_ALPHA) != 0};
  if (!whole) return result;
  result.pixels.all.resize(static_cast<size_t>(image.width) * image.height);
  image.format = PNG_FORMAT_RGBA;
  const int upwards = -result.pixels.width * 4;  // a negative step stores the top row last
  if (!png_image_finish_read(&image, nullptr, result.pixels.all.data(), upwards, nullptr)) return std::nullopt;
  return result;
}

/// The library reports errors by a function that must not return.
struct JpegErrors : jpeg_error_mgr {
  JpegErrors() {
    jpeg_std_error(this);
    error_exit = [](j_common_ptr codec) { std::longjmp(static_cast<JpegErrors*>(codec->err)->escape, 1); };
    // Missing pixels are a mere warning there. Cameras leave stray bytes between the segments: they are none here.
    emit_message = [](j_common_ptr codec, int level) {
      if (level < 0 && codec->err->msg_code != JWRN_EXTRANEOUS_DATA) codec->err->error_exit(codec);
    };
  }
  std::jmp_buf escape;
};

/// A file can go over its picture again and again, and take minutes for it; honest ones do it about ten times.
void LimitScans(j_common_ptr codec) {
  if (reinterpret_cast<j_decompress_ptr>(codec)->input_scan_number > 100) codec->err->error_exit(codec);
}

// Nothing in the two functions below that needs a destructor may be made after `setjmp`.

bool DecodeJpeg(jpeg_decompress_struct& codec, JpegErrors& errors, std::span<const uint8_t> file, bool whole,
                PixelGrid& pixels) {
  if (setjmp(errors.escape)) return false;
  jpeg_create_decompress(&codec);
  jpeg_progress_mgr progress{.progress_monitor = LimitScans};
  codec.progress = &progress;
  jpeg_mem_src(&codec, file.data(), file.size());
  jpeg_read_header(&codec, TRUE);
  if (!Plausible(codec.image_width, codec.image_height, file.size())) return false;
  codec.mem->max_memory_to_use = mostPixels * 4;  // a progressive file is held whole while it is decoded
  codec.out_color_space = JCS_EXT_RGBA;
  jpeg_calc_output_dimensions(&codec);
  while (uint64_t{codec.output_width} * codec.output_height > mostPixels) {  // an eighth always fits
    codec.scale_denom *= 2;
    jpeg_calc_output_dimensions(&codec);
  }
  pixels.width = static_cast<int>(codec.output_width);
  pixels.height = static_cast<int>(codec.output_height);
  if (!whole) return true;
  jpeg_start_decompress(&codec);
  pixels.all.resize(static_cast<size_t>(codec.output_width) * codec.output_height);
  while (codec.output_scanline < codec.output_height) {
    const size_t row = codec.output_height - 1 - codec.output_scanline;
    auto* into = reinterpret_cast<JSAMPROW>(pixels.all.data() + row * codec.output_width);
    jpeg_read_scanlines(&codec, &into, 1);
  }
  jpeg_finish_decompress(&codec);
  return true;
}

std::optional<PictureFile> ReadJpeg(std::span<const uint8_t> file, bool whole) {
  JpegErrors errors;
  jpeg_decompress_struct codec{};
  codec.err = &errors;
  PictureFile result;
  const bool good = DecodeJpeg(codec, errors, file, whole, result.pixels);
  jpeg_destroy_decompress(&codec);
  if (!good) return std::nullopt;
  return result;
}

void EncodeJpeg(jpeg_compress_struct& codec, JpegErrors& errors, const PixelGrid& pixels, int quality,
                unsigned char*& file, unsigned long& size) {
  if (setjmp(errors.escape)) return;
  jpeg_create_compress(&codec);
  jpeg_mem_dest(&codec, &file, &size);
  codec.image_width = pixels.width;
  codec.image_height = pixels.height;
  codec.input_components = 4;
  codec.in_color_space = JCS_EXT_RGBX;
  jpeg_set_defaults(&codec);
  jpeg_set_quality(&codec, quality, TRUE);
  jpeg_start_compress(&codec, TRUE);
  while (codec.next_scanline < codec.image_height) {
    const size_t row = codec.image_height - 1 - codec.next_scanline;
    auto* from = reinterpret_cast<JSAMPROW>(const_cast<Rgba8*>(pixels.all.data() + row * codec.image_width));
    jpeg_write_scanlines(&codec, &from, 1);
  }
  jpeg_finish_compress(&codec);
}

std::optional<PictureFile> Read(std::span<const uint8_t> file, bool whole) {
  if (file.size() < 8) return std::nullopt;
  return png_sig_cmp(file.data(), 0, 8) == 0 ? ReadPng(file, whole) : ReadJpeg(file, whole);
}

}  // namespace

std::optional<PictureFile> ReadPicture(std::span<const uint8_t> file) {
  return Read(file, true);
}
std::optional<PictureFile> ReadPictureHead(std::span<const uint8_t> file) {
  return Read(file, false);
}

Bytes WritePng(const PixelGrid& pixels, bool withAlpha) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = pixels.width;
  image.height = pixels.height;
  image.format = PNG_FORMAT_RGBA;

  // The library writes what the pixels have: to leave alpha out, it has to be cut out of them.
  const void* rows = pixels.all.data();
  int step = -pixels.width * 4;
  Bytes opaque;
  if (!withAlpha) {
    opaque.reserve(pixels.all.size() * 3);
    for (const Rgba8 pixel : pixels.all) opaque.insert(opaque.end(), {pixel.r, pixel.g, pixel.b});
    rows = opaque.data();
    step = -pixels.width * 3;
    image.format = PNG_FORMAT_RGB;
  }

  png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
  Bytes file(size);
  if (!png_image_write_to_memory(&image, file.data(), &size, 0, rows, step, nullptr)) {
    throw std::runtime_error(std::string("A picture cannot be written: ") + image.message);
  }
  file.resize(size);
  return file;
}

Bytes WriteJpeg(const PixelGrid& pixels, int quality) {
  JpegErrors errors;
  jpeg_compress_struct codec{};
  codec.err = &errors;
  unsigned char* file = nullptr;
  unsigned long size = 0;
  EncodeJpeg(codec, errors, pixels, std::clamp(quality, 1, 100), file, size);
  jpeg_destroy_compress(&codec);
  const std::unique_ptr<unsigned char, void (*)(void*)> freed(file, std::free);
  if (size == 0) throw std::runtime_error("A picture is too large for a JPEG file");
  return Bytes(file, file + size);
}

}  // namespace velmora::host
