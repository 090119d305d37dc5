#include "ui_content/camera_bg_control.h"

#include "app/types.h"
#include "core/hub.h"
#include "host/assets/build.h"
#include "host/device/device.h"
#include "host/draw/camera.h"
#include "host/draw/drawing.h"
#include "host/draw/picture.h"
#include "host/ui/graphic.h"
#include "render/layer_def.h"
#include "render/light/light_face_effect.h"
#include "support/host_test.h"

namespace velmora {
namespace {

const int everyday = 0b1111 << LayerDef::SceneObj;  // what the main camera sees

class SceneStillTest : public HostTest {
 protected:
  SceneStillTest() {
    DescribeAll();
    host::Screen().Resolution(320, 200, true);
    camera = host::Node::Create("Eye")->Add<host::Camera>();
    camera->Self().Tag("MainCamera");
    camera->Layers(everyday);
    camera->Background({1, 0, 0, 1});
    const Ref<host::Node> node = host::Build(R"({"name": "UI-CameraBackground", "components": [
        {"$type": "CameraBGControl"}], "children": [{"name": "BG", "components": [{"$type": "RawImage"}]}]})");
    background = node->Get<CameraBGControl>();
    image = node->GetBelow<host::RawImage>();
    Game::Functions::Common::EnableMainRT += [this](bool on) { mainPicture = on; };
    Step();
  }
  ~SceneStillTest() override { Game::Functions::Common::EnableMainRT.Dispose(); }

  bool Shown() const { return image->Self().Scale() == Vec3(1); }

  Ref<host::Camera> camera;
  Ref<CameraBGControl> background;
  Ref<host::RawImage> image;
  std::optional<bool> mainPicture;
};

TEST_F(SceneStillTest, ItStandsForTheSceneUntilItIsHidden) {
  int layersInPicture = 0;
  host::Drawing().Drawn += [&](host::Camera& c) {
    if (c.Target()) layersInPicture = c.Layers();
  };
  background->OnShowBG(true, true);
  EXPECT_EQ(layersInPicture, 1 << LayerDef::SceneObj);
  Step();
  EXPECT_TRUE(Shown());
  EXPECT_EQ(mainPicture, false);
  EXPECT_EQ(camera->Layers(), 0);
  EXPECT_FALSE(camera->Target());
  EXPECT_FALSE(host::RenderTarget::Active());
  const Ref<host::Picture> still = image->Texture().As<host::Picture>();
  ASSERT_TRUE(still);
  EXPECT_EQ(Vec2(still->Width(), still->Height()), Vec2(320, 200));
  EXPECT_EQ(still->Format(), host::PixelFormat::Rgb24);
  EXPECT_EQ(still->At(100, 100), (Rgba{1, 0, 0, 1}));

  background->OnShowBG(false, false);
  EXPECT_FALSE(Shown());
  EXPECT_EQ(mainPicture, true);
  EXPECT_EQ(camera->Layers(), everyday);

  background->OnShowBG(true, false);
  EXPECT_TRUE(Shown());
  EXPECT_EQ(camera->Layers(), 0);
  EXPECT_EQ(image->Texture(), still) << "the old one serves again";

  background->OnShowBG(true, true);
  Step();
  EXPECT_FALSE(still);
  background->OnShowBG(false, false);
  EXPECT_EQ(camera->Layers(), everyday) << "also after a still of a blank camera";

  const Ref<host::Texture> last = image->Texture();
  ASSERT_TRUE(last);
  host::Destroy(&background->Self());
  Step();
  EXPECT_FALSE(last);
}

TEST_F(SceneStillTest, TheSceneMayBeHiddenAndShownMeanwhile) {
  const Ref<LightFaceEffect> lighting = camera->Self().Add<LightFaceEffect>();
  Step();
  const int all = camera->Layers();
  for (const bool isHiddenBefore : {false, true}) {
    lighting->CullingSceneObj(isHiddenBefore);
    background->OnShowBG(true, true);
    Step();
    lighting->CullingSceneObj(!isHiddenBefore);
    EXPECT_EQ(camera->Layers(), 0);
    background->OnShowBG(false, false);
    EXPECT_EQ(lighting->CullingSceneObj(), !isHiddenBefore);
    lighting->CullingSceneObj(false);
    EXPECT_EQ(camera->Layers(), all);
  }
  lighting->CullingSceneObj(true);
  background->OnShowBG(true, true);
  lighting->CullingSceneObj(false);
  Step();
  background->OnShowBG(false, false);
  EXPECT_EQ(camera->Layers(), all) << "shown while the still was taken";
}

TEST_F(SceneStillTest, WhoHidesItAtOnceHasTheSceneBack) {
  background->OnShowBG(true, true);
  background->OnShowBG(true, true);
  background->OnShowBG(false, false);
  Step(2);
  EXPECT_FALSE(Shown());
  EXPECT_EQ(camera->Layers(), everyday);
  EXPECT_FALSE(camera->Target());

  background->OnShowBG(true, true);
  background->Self().Active(false);
  EXPECT_EQ(camera->Layers(), everyday) << "nobody is left to finish it";
}

TEST_F(SceneStillTest, TwoFramesThatOpenTogetherShareTheStill) {
  background->OnShowBG(true, true);
  background->OnShowBG(true, false);
  Step();
  EXPECT_TRUE(Shown() && image->Texture());
  EXPECT_EQ(camera->Layers(), 0);
  background->OnShowBG(false, false);
  EXPECT_EQ(camera->Layers(), everyday);
}

TEST_F(SceneStillTest, TheSceneGoesOnInItsOwnPicture) {
  const Ref<host::RenderTarget> main = host::RenderTarget::Create(160, 100, 24);
  camera->Target(main);
  background->OnShowBG(true, true);
  EXPECT_EQ(camera->Target(), main);
  background->OnShowBG(false, false);
  Game::Functions::Common::EnableMainRT += [&](bool on) { camera->Target(on ? main : nullptr); };
  for (const int frames : {0, 2}) {
    background->OnShowBG(true, true);
    Step(frames);
    background->OnShowBG(false, false);
    EXPECT_EQ(camera->Target(), main) << frames;
  }
}

TEST_F(SceneStillTest, ItNeedsNoCamera) {
  host::Destroy(&camera->Self());
  for (const bool fresh : {true, false}) {
    background->OnShowBG(true, fresh);
    Step();
    EXPECT_TRUE(Shown());
    background->OnShowBG(false, false);
  }
}

}  // namespace
}  // namespace velmora
