/*
 * Checks the texture helpers on small pictures whose pixels encode their own coordinates, so a
 * value taken from the wrong place shows up as a wrong number. Grid puts x into red and y into
 * green, and Red and Green turn them back into whole numbers after each operation. ScalePoint and
 * ScaleBilinear change the picture they are given, while the size-changing copies and the filters
 * return another one and must leave their source as it was.
 */
#include "platform/texture_utility.h"

#include <gtest/gtest.h>

#include <cmath>

#include "host/device/device.h"
#include "host/device/files.h"
#include "host/tree/node.h"
#include "support/host_test.h"

namespace velmora {
namespace {

using Picture = TextureUtility::Picture;
constexpr Rgba nothing{0, 0, 0, 0};

class TextureUtilityTest : public HostTest {
 protected:
  /// Every pixel tells its place.
  static Picture Grid(int width, int height) {
    const Picture picture = host::Picture::Create(width, height);
    for (int y = 0; y < height; ++y) {
      for (int x = 0; x < width; ++x) {
        // Alpha is neither 0 nor 1, so a filter that forces it to 1 can be told from one that
        // keeps it.
        picture->Set(x, y, {static_cast<float>(x) / 255, static_cast<float>(y) / 255, 0, 0.2f});
      }
    }
    return picture;
  }
  static int Red(const Picture& picture, int x, int y) {
    // Rounds, because a float such as 3 / 255 times 255 may land just below 3 and a plain cast
    // would then give 2.
    return static_cast<int>(std::lround(picture->At(x, y).r * 255));
  }
  static int Green(const Picture& picture, int x, int y) {
    return static_cast<int>(std::lround(picture->At(x, y).g * 255));
  }
};

TEST_F(TextureUtilityTest, ScalesOnAnyNumberOfProcessors) {
  // 64 processors are more than the 50 rows of the result, so there can be more workers than rows.
  for (const int processors : {1, 4, 64}) {
    host::Device().processors = processors;
    const Picture half = Grid(200, 100);
    TextureUtility::ScalePoint(half, 100, 50);
    EXPECT_EQ(half->Width(), 100);
    EXPECT_EQ(half->Height(), 50);
    for (int y = 0; y < 50; ++y) {
      EXPECT_EQ(Red(half, 99, y), 198);
      EXPECT_EQ(Green(half, 3, y), 2 * y);
    }
  }
  const Picture same = Grid(7, 5);
  TextureUtility::ScalePoint(same, 7, 5);
  EXPECT_EQ(same->Pixels(), Grid(7, 5)->Pixels());

  const Picture pair = host::Picture::Create(2, 2);
  pair->Set(1, 0, {0.8f, 0, 0, 1});
  pair->Set(1, 1, {0.8f, 0, 0, 1});
  TextureUtility::ScaleBilinear(pair, 4, 4);
  // Red 0.8 is 204 of 255. Going from 2 to 4 columns moves the source by a quarter, which gives 0,
  // 51, 102 and 153; the last column doesn't reach 204.
  for (int x = 0; x < 4; ++x) EXPECT_EQ(Red(pair, x, 3), 51 * x) << "a quarter for each";

  // A single pixel has no neighbour to blend with.
  const Picture dot = Grid(1, 1);
  TextureUtility::ScaleBilinear(dot, 3, 2);
  EXPECT_EQ(dot->At(2, 1), Grid(1, 1)->At(0, 0));
}

TEST_F(TextureUtilityTest, MakesPicturesOfOtherSizes) {
  const Picture from = Grid(40, 20);
  for (const Picture& other :
       {TextureUtility::ScaleTexture(from, 20, 10), TextureUtility::ReSetTextureSize(from, 20, 10)}) {
    EXPECT_EQ(other->Width(), 20);
    EXPECT_NEAR(Red(other, 10, 5), 20, 1);
    EXPECT_NEAR(Green(other, 10, 5), 10, 1);
  }
  EXPECT_EQ(from->Width(), 40);
  EXPECT_EQ(TextureUtility::Copy(from)->Format(), from->Format());
}

TEST_F(TextureUtilityTest, SavesAndLoads) {
  class Photographer : public host::Component {};
  const Ref<Photographer> photographer = host::Node::Create("Photographer")->Add<Photographer>();
  host::RenderTarget::OfScreen().Clear({0, 1, 0, 1});
  photographer->Run(TextureUtility::SaveScreenShot(folder / "all.jpg", {10, 10, 64, 32}));
  // The width of 16.9 is cut to 16, not rounded to 17.
  photographer->Run(TextureUtility::SaveScreenShot(folder / "small.jpg", {10, 10, 64, 32}, {16.9f, 8}));
  Step(2);
  EXPECT_EQ(TextureUtility::LoadTexture(folder / "all.jpg")->Width(), 64);
  const Picture small = TextureUtility::LoadTexture(folder / "small.jpg");
  EXPECT_EQ(small->Width(), 16);
  EXPECT_NEAR(Green(small, 3, 3), 255, 2);

  EXPECT_FALSE(TextureUtility::LoadTexture(folder / "none.jpg"));
  host::WriteFile(folder / "text.jpg", AsBytes("no picture"));
  // A file that exists but holds no picture still gives a texture, 2 wide; only the missing file
  // gives none.
  EXPECT_EQ(TextureUtility::LoadTexture(folder / "text.jpg")->Width(), 2);
}

TEST_F(TextureUtilityTest, FiltersLeaveThePictureAlone) {
  const Picture from = Grid(8, 6);
  const Rgba p = from->At(3, 2);

  const Picture negative = TextureUtility::SetNegative(from);
  EXPECT_EQ(Red(negative, 3, 2), 252);
  EXPECT_EQ(negative->At(3, 2).a, 1);
  EXPECT_EQ(TextureUtility::SetGrayscale(from)->At(3, 2).a, 1);
  EXPECT_EQ(TextureUtility::SetSepia(from)->At(3, 2).a, p.a);
  for (const int size : {1, 0, -5}) EXPECT_EQ(TextureUtility::SetPixelate(from, size)->Pixels(), from->Pixels());
  const Picture blocks = TextureUtility::SetPixelate(from, 4);
  // Pixel (5, 5) lies in the block that starts at (4, 4). Columns 4 to 7 average 5.5, rounded to
  // 6; only rows 4 and 5 exist, so green averages 4.5, rounded to 5.
  EXPECT_EQ(Red(blocks, 5, 5), 6);
  EXPECT_EQ(Green(blocks, 5, 5), 5) << "the block is cut at the edge";

  for (const Picture& moved : {TextureUtility::SetSoft(from), TextureUtility::SetSharp(from)}) {
    // The result sits one pixel nearer the origin: (2, 1) holds the values of source (3, 2).
    // Columns 6 and 7 and rows 4 and 5 therefore stay empty.
    EXPECT_EQ(Red(moved, 2, 1), 3);
    EXPECT_EQ(Green(moved, 2, 1), 2);
    EXPECT_EQ(moved->At(6, 0), nothing);
    EXPECT_EQ(moved->At(0, 4), nothing);
  }
  const Picture relief = TextureUtility::SetRelief(from);
  // Red grows by 1/255 per column, so the relief lies one such step below middle grey. The margin
  // is smaller than that step.
  EXPECT_NEAR(relief->At(6, 4).r, 0.5f - 1 / 255.f, 0.003f);
  EXPECT_EQ(relief->At(7, 0), nothing);
  const Picture fog = TextureUtility::SetFoggy(from);
  EXPECT_EQ(fog->At(0, 0), nothing);
  EXPECT_GE(Red(fog, 1, 1), 1);
  EXPECT_EQ(from->At(3, 2), p);
}

}  // namespace
}  // namespace velmora
