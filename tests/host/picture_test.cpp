#include "host/draw/picture.h"

#include <gmock/gmock.h>
#include <jpeglib.h>
#include <png.h>

#include "host/draw/picture_codec.h"
#include "host/draw/sprite.h"
#include "support/host_test.h"

namespace velmora::host {
namespace {

using testing::ElementsAre;

class PictureTest : public HostTest {};

constexpr Rgba red{1, 0, 0, 1}, clear{0, 0, 0, 0};

TEST_F(PictureTest, KeepsWhatItsFormatHolds) {
  struct {
    PixelFormat format;
    Rgba8 kept;
  } const cases[] = {
      {PixelFormat::Rgba32, {100, 200, 0, 50}},
      {PixelFormat::Rgb24, {100, 200, 0, 255}},
      {PixelFormat::Alpha8, {255, 255, 255, 50}},
      {PixelFormat::Argb4444, {102, 204, 0, 51}},
  };
  for (const auto& [format, kept] : cases) {
    const Ref<Picture> picture = Picture::Create(2, 1, format);
    picture->Set(1, 0, ToRgba({100, 200, 0, 50}));
    picture->Set(2, 0, red);  // outside
    EXPECT_EQ(ToRgba8(picture->At(1, 0)), kept);
  }
}

TEST_F(PictureTest, SamplesBetweenPixelCentresAndHoldsTheEdges) {
  const Ref<Picture> picture = Picture::Create(2, 2);
  picture->Pixels({red, clear, clear, clear});
  EXPECT_EQ(picture->Sample(0.25f, 0.25f), red);
  EXPECT_EQ(picture->Sample(-5, 0), red);
  EXPECT_EQ(picture->Sample(0.5f, 0.25f), (Rgba{0.5f, 0, 0, 0.5f}));
  EXPECT_EQ(picture->Sample(0.5f, 0.5f), (Rgba{0.25f, 0, 0, 0.25f}));
}

TEST_F(PictureTest, ComesBackFromItsFile) {
  const Ref<Picture> picture = Picture::Create(2, 3);
  picture->Set(0, 0, red);
  picture->Set(1, 2, {0, 1, 0, 0.2f});

  const Ref<Picture> png = Picture::Create(1, 1);
  ASSERT_TRUE(png->Load(picture->Png()));
  EXPECT_EQ(png->Pixels(), picture->Pixels());
  EXPECT_EQ(png->Format(), PixelFormat::Argb32);

  const Ref<Picture> jpeg = Picture::Create(64, 32, PixelFormat::Rgb24);
  for (int x = 0; x < 64; ++x) {
    for (int y = 0; y < 16; ++y) jpeg->Set(x, y, red);  // the lower half
  }
  ASSERT_TRUE(png->Load(jpeg->Jpeg(95)));
  EXPECT_EQ(png->Width(), 64);
  EXPECT_EQ(png->Format(), PixelFormat::Rgb24);
  EXPECT_NEAR(png->At(10, 2).r, 1, 0.05f);
  EXPECT_NEAR(png->At(10, 30).r, 0, 0.05f);
  EXPECT_LT(jpeg->Jpeg(10).size(), jpeg->Jpeg(95).size());

  EXPECT_TRUE(png->Load(jpeg->Png()));
  EXPECT_EQ(png->Format(), PixelFormat::Rgb24);
}

TEST_F(PictureTest, MayBeReadWhenSomebodyLooks) {
  const Ref<Picture> original = Picture::Create(20, 30, PixelFormat::Rgb24);
  original->Set(1, 2, red);
  const auto later = [](Bytes bytes) {
    const Ref<Picture> picture = Picture::Create(1, 1);
    EXPECT_TRUE(picture->LoadHead(std::make_shared<const Bytes>(std::move(bytes))));
    EXPECT_EQ(picture->Width(), 20);
    EXPECT_EQ(picture->Height(), 30);
    EXPECT_EQ(picture->Format(), PixelFormat::Rgb24);
    return picture;
  };
  for (const Bytes& file : {original->Png(), original->Jpeg()}) {
    const Ref<Picture> whole = Picture::Create(1, 1);
    whole->Load(file);
    EXPECT_EQ(later(file)->Pixels(), whole->Pixels());
    EXPECT_EQ(later(file)->Png(), whole->Png());
    EXPECT_EQ(later(file)->At(1, 2), whole->At(1, 2));

    const Ref<Picture> changed = later(file);  // the other pixels stay
    changed->Set(0, 0, red);
    whole->Set(0, 0, red);
    EXPECT_EQ(changed->Pixels(), whole->Pixels());
    const Ref<Picture> cleared = later(file);
    cleared->Resize(3, 3);
    EXPECT_EQ(cleared->At(1, 2), (Rgba{0, 0, 0, 1}));

    EXPECT_EQ(later(Bytes(file.begin(), file.end() - 20))->At(1, 2), clear);
    EXPECT_THAT(TakeLog(LogKind::Error), ElementsAre(testing::HasSubstr("is damaged")));
  }
  EXPECT_FALSE(Picture::Create(1, 1)->LoadHead(std::make_shared<const Bytes>(10, 'a')));
}

TEST_F(PictureTest, RefusesDamagedFiles) {
  const Ref<Picture> picture = Picture::Create(40, 40);
  picture->Set(0, 0, red);
  for (const Bytes& file : {picture->Png(), picture->Jpeg()}) {
    constexpr size_t end = 16;  // what follows the last pixel can be done without
    for (size_t length = 0; length < file.size() - end; length += 3) {
      EXPECT_FALSE(picture->Load(std::span(file).first(length))) << length;
    }
    // Whatever a flipped byte does to the colours, it must not do harm.
    for (size_t at = 0; at < file.size(); ++at) {
      Bytes flipped = file;
      flipped[at] ^= 0xff;
      ReadPicture(flipped);
    }
  }
  EXPECT_EQ(picture->Width(), 40);
  EXPECT_EQ(picture->At(0, 0), red);
}

TEST_F(PictureTest, RefusesSizesThatTheFileCannotHold) {
  // A PNG head that promises 8192 x 8192 pixels, with its right check sum.
  Bytes bomb = Picture::Create(1, 1)->Png();
  const uint8_t size[] = {0, 0, 0x20, 0};
  std::copy(size, size + 4, bomb.begin() + 16);
  std::copy(size, size + 4, bomb.begin() + 20);
  const auto checksum = [](std::span<const uint8_t> data) {
    uint32_t sum = ~0u;
    for (const uint8_t byte : data) {
      sum ^= byte;
      for (int bit = 0; bit < 8; ++bit) sum = (sum >> 1) ^ (sum & 1 ? 0xedb88320 : 0);
    }
    return ~sum;
  };
  const uint32_t sum = checksum(std::span(bomb).subspan(12, 17));
  for (int i = 0; i < 4; ++i) bomb[29 + i] = static_cast<uint8_t>(sum >> (24 - 8 * i));
  EXPECT_FALSE(ReadPicture(bomb));
}

// Squares of one colour: large pictures in small files.
Bytes BlankPng(uint32_t side) {
  Bytes file;
  png_structp codec = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
  png_infop info = png_create_info_struct(codec);
  const auto write = [](png_structp from, png_bytep data, size_t size) {
    auto& all = *static_cast<Bytes*>(png_get_io_ptr(from));
    all.insert(all.end(), data, data + size);
  };
  png_set_write_fn(codec, &file, write, nullptr);
  png_set_IHDR(codec, info, side, side, 1, PNG_COLOR_TYPE_GRAY, PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT,
               PNG_FILTER_TYPE_DEFAULT);
  png_write_info(codec, info);
  const Bytes row(side / 8);
  for (uint32_t y = 0; y < side; ++y) png_write_row(codec, row.data());
  png_write_end(codec, nullptr);
  png_destroy_write_struct(&codec, &info);
  return file;
}
Bytes BlankJpeg(uint32_t side) {
  jpeg_compress_struct codec{};
  jpeg_error_mgr errors{};
  codec.err = jpeg_std_error(&errors);
  jpeg_create_compress(&codec);
  unsigned char* data = nullptr;
  unsigned long size = 0;
  jpeg_mem_dest(&codec, &data, &size);
  codec.image_width = codec.image_height = side;
  codec.input_components = 1;
  codec.in_color_space = JCS_GRAYSCALE;
  jpeg_set_defaults(&codec);
  jpeg_start_compress(&codec, TRUE);
  Bytes row(side, 200);
  for (JSAMPROW from = row.data(); codec.next_scanline < side;) jpeg_write_scanlines(&codec, &from, 1);
  jpeg_finish_compress(&codec);
  jpeg_destroy_compress(&codec);
  const Bytes file(data, data + size);
  std::free(data);
  return file;
}

TEST_F(PictureTest, SmallFilesDontFillTheMemory) {
  EXPECT_FALSE(ReadPicture(BlankPng(16384))) << "a gigabyte out of 32 kilobytes";
  const auto photo = ReadPicture(BlankJpeg(9000));
  ASSERT_TRUE(photo) << "of a large camera";
  EXPECT_EQ(photo->pixels.width, 4500);
  EXPECT_EQ(photo->pixels.At(4499, 4499).g, 200);
}

TEST_F(PictureTest, ReadsTheActiveTarget) {
  const Ref<RenderTarget> target = RenderTarget::Create(4, 4, 24);
  target->Clear(red);
  RenderTarget::Active(target);
  const Ref<Picture> picture = Picture::Create(2, 2);
  picture->ReadScreen({3, 0, 2, 2}, 0, 1);  // one column lies outside
  EXPECT_THAT(picture->Pixels(), ElementsAre(clear, clear, red, clear));

  DestroyNow(target);  // the screen comes next
  RenderTarget::OfScreen().Clear({0, 0, 1, 1});
  picture->ReadScreen({1918, 1078, 2, 2});
  EXPECT_EQ(picture->At(1, 1), (Rgba{0, 0, 1, 1}));
}

TEST_F(PictureTest, SpritesAreCutOutOfPictures) {
  const Ref<Sprite> sprite = Sprite::Create(Picture::Create(100, 50), {10, 0, 40, 25});
  EXPECT_THAT(sprite->Uv(), ElementsAre(Vec2(0.1f, 0), Vec2(0.1f, 0.5f), Vec2(0.5f, 0.5f), Vec2(0.5f, 0)));
}

}  // namespace
}  // namespace velmora::host
