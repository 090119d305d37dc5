#include <gmock/gmock.h>

#include "host/device/device.h"
#include "host/draw/drawing.h"
#include "host/draw/picture.h"
#include "render/terrain/grass_interaction.h"
#include "support/host_test.h"

namespace velmora {
namespace {

class GrassTest : public HostTest {
 protected:
  static Ref<host::Picture> Trodden() {
    return host::ShaderGlobals().Image("_GrassShader_ObstacleTex").As<host::Picture>();
  }
  void Frame(float seconds) {
    app.Step(seconds);
    grass.DoUpdate();
  }
  static int Cells() {
    const std::vector<Rgba> all = Trodden()->Pixels();
    return static_cast<int>(std::count_if(all.begin(), all.end(), [](Rgba c) { return c.a > 0; }));
  }

  GrassInteraction& grass = GrassInteraction::Instance();
};

TEST_F(GrassTest, TroddenCellsRiseAndSpringBack) {
  host::Device().formats = {host::PixelFormat::Rgba32, host::PixelFormat::Argb4444};
  grass.DoStart({100, 9, 50}, 2, 512, TerrainQualityLevel::High);
  EXPECT_EQ(host::ShaderGlobals().Vector("_TerrainOffsetSize"), Vec4(100, 0, 50, 512));
  EXPECT_EQ(Trodden()->Format(), host::PixelFormat::Argb4444);
  EXPECT_EQ(Trodden()->Width(), 256);

  GrassInteraction::UpdatePos({100 + 20, 3, 50 + 40, 0});
  Frame(0.0625f);
  EXPECT_EQ(host::ShaderGlobals().Vector("_GrassShader_ObstaclePos"), Vec4(20, 3, 40, 0));
  EXPECT_NEAR(Trodden()->At(10, 20).a, 0.625f, 0.07f);
  EXPECT_EQ(Cells(), 1);
  Frame(0.0625f);
  EXPECT_GT(Trodden()->At(10, 20).a, 0.9f);
  Frame(1);
  EXPECT_NEAR(Trodden()->At(10, 20).a, 0.5f, 0.07f);
  Frame(1);
  EXPECT_EQ(Cells(), 0);
}

TEST_F(GrassTest, LargeObstaclesTreadDiamonds) {
  const auto tread = [this](float x, float z, float radius) {
    grass.SwitchQuality(TerrainQualityLevel::Mid);
    grass.DoStart({}, 8, 256, TerrainQualityLevel::High);
    GrassInteraction::UpdateCircle({x, 0, z}, radius);
    Frame(1);
    return Cells();
  };
  EXPECT_EQ(tread(100, 100, 2), 13);
  EXPECT_EQ(tread(100, 100, 50), 221) << "no wider than ten cells";
  EXPECT_EQ(tread(-10, 100, 3), 0);
  for (const float far : {1e8f, -1e30f, NAN}) EXPECT_EQ(tread(far, 100, 3) + tread(100, far, 3), 0) << far;
  EXPECT_EQ(tread(100, 100, 1e30f), 221);
  EXPECT_EQ(tread(100, 256, 0), 1);
  EXPECT_GT(Trodden()->At(101, 0).a, 0) << "beyond the edge lies the next column";
  grass.DoStart({}, 8, 0, TerrainQualityLevel::High);
  GrassInteraction::UpdateCircle({10, 0, 10}, 1);
  Frame(1);
  EXPECT_EQ(Cells(), 1) << "without a length nothing is trodden";
}

TEST_F(GrassTest, AtLowerQualityThereIsOnePlace) {
  grass.DoStart({100, 0, 0}, 8, 512, TerrainQualityLevel::High);
  const Ref<host::Picture> picture = Trodden();
  grass.SwitchQuality(TerrainQualityLevel::High);
  EXPECT_TRUE(picture);
  grass.SwitchQuality(TerrainQualityLevel::Mid);
  EXPECT_FALSE(picture);
  for (int i = 0; i < 1000; ++i) grass.AddPos({i, 1, 2, 1});
  Frame(1);
  EXPECT_EQ(host::ShaderGlobals().Vector("_GrassShader_ObstaclePos"), Vec4(744, 1, 2, 0)) << "the oldest that is kept";
  grass.AddPos({3, 0, 0, 1});
  grass.ClearPlayer();
  Frame(1);
  EXPECT_EQ(host::ShaderGlobals().Vector("_GrassShader_ObstaclePos"), Vec4(744, 1, 2, 0));

  grass.SwitchQuality(TerrainQualityLevel::High);
  grass.DoEnd();
  EXPECT_FALSE(Trodden());
  Frame(1);
  EXPECT_TRUE(Trodden()) << "for the next terrain";
}

}  // namespace
}  // namespace velmora
