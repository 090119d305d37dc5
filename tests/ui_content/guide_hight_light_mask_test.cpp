#include "ui_content/guide_hight_light_mask.h"

#include <gmock/gmock.h>

#include "app/types.h"
#include "core/services/guide_util.h"
#include "host/assets/build.h"
#include "host/device/device.h"
#include "host/draw/picture.h"
#include "host/ui/controls.h"
#include "support/host_test.h"
#include "ui/frames/frame_mgr.h"

namespace velmora {
namespace {

/// Two buttons under a mask that covers the screen. Its hole follows the arrow.
class GuideMaskTest : public HostTest {
 protected:
  GuideMaskTest() {
    DescribeAll();
    host::Screen().Resolution(1000, 600, true);
    root = host::Build(R"({"components": [{"$type": "Canvas"}, {"$type": "Raycaster"}], "children": [
        {"name": "Buy", "components": [{"$type": "UIRect", "At": [200, 100], "SizeDelta": [80, 40]},
         {"$type": "Image"}, {"$type": "Button"}]},
        {"name": "Sell", "components": [{"$type": "UIRect", "At": [-200, 100], "SizeDelta": [80, 40]},
         {"$type": "Image"}, {"$type": "Button"}]},
        {"name": "Mask", "components": [{"$type": "UIRect", "AnchorMin": [0, 0], "AnchorMax": [1, 1],
         "SizeDelta": [0, 0]}, {"$type": "GuideHightLightMask", "Colour": [0, 0, 0, 0.6]}]}]})");
    mask = root->Find("Mask")->Get<GuideHightLightMask>();
    Step();
  }
  /// Lower left and upper right corner of each quad.
  std::vector<std::pair<Vec2, Vec2>> Quads() const {
    const std::vector<host::UIVertex> vertices = mask->Element().mesh.Triangles();
    std::vector<std::pair<Vec2, Vec2>> quads;
    for (size_t i = 0; i < vertices.size(); i += 6) quads.emplace_back(vertices[i].position, vertices[i + 2].position);
    return quads;
  }

  Ref<host::Node> root;
  Ref<GuideHightLightMask> mask;
};

TEST_F(GuideMaskTest, FourBandsLeaveAHole) {
  using Quad = std::pair<Vec2, Vec2>;
  EXPECT_THAT(Quads(), testing::ElementsAre(Quad({-500, -300}, {-50, 300}), Quad({-50, 50}, {50, 300}),
                                            Quad({50, -300}, {500, 300}), Quad({-50, -300}, {50, -50}),
                                            Quad({-50, -50}, {50, 50})));
  const std::vector<host::UIVertex> vertices = mask->Element().mesh.Triangles();
  ASSERT_EQ(vertices.size(), 30u);
  for (size_t i = 0; i < 24; ++i) EXPECT_EQ(vertices[i].uv[0], Vec2(0.05f));
  EXPECT_EQ(vertices[24].uv[0], Vec2(0, 0));
  EXPECT_EQ(vertices[25].uv[0], Vec2(1, 0));
  EXPECT_EQ(vertices[25].position, Vec3(50, -50, 0));
  EXPECT_EQ(vertices[26].uv[0], Vec2(1, 1));
  EXPECT_EQ(vertices[0].colour, (Rgba8{0, 0, 0, 153}));

  const Ref<host::UIRect> target = root->Find("Buy")->Get<host::UIRect>();
  mask->arrow = target;
  Step();
  EXPECT_EQ(Quads().back(), Quad({160, 80}, {240, 120})) << "in the same frame";
  Step();
  mask->DoUpdate();
  EXPECT_TRUE(host::WaitingGraphics().empty()) << "it rests with its arrow";
  target->SizeDelta({800, 40});
  Step();
  EXPECT_EQ(Quads()[2], Quad({600, -300}, {500, 300})) << "nothing cuts a hole that reaches beyond the screen";
}

TEST_F(GuideMaskTest, PicturesAreOpenInTheirMiddleOnly) {
  for (const int kind : {0, 1}) {
    mask->SetTexture(kind);
    const Ref<host::Picture> picture = mask->mainTexture().As<host::Picture>();
    ASSERT_TRUE(picture) << kind;
    EXPECT_EQ(picture->Sample(0.05f, 0.05f).a, 1) << kind;
    EXPECT_EQ(picture->Sample(0.5f, 0.5f).a, 0) << kind;
    EXPECT_EQ(picture->Sample(0.12f, 0.12f).a, kind == 0 ? 1 : 0) << kind;
    mask->SetTexture(2);
    EXPECT_EQ(mask->mainTexture(), picture);
  }
}

TEST_F(GuideMaskTest, OnlyWhatIsLitCanBeClicked) {
  std::string clicked;
  for (const char* name : {"Buy", "Sell"}) {
    root->Find(name)->Get<host::Button>()->Clicked += [&clicked, name] { clicked += name; };
  }
  const auto tapAll = [&] {
    clicked.clear();
    Tap({700, 400});
    Tap({300, 400});
    return clicked;
  };
  mask->RayCastTarget(true);
  EXPECT_EQ(tapAll(), "") << "it takes all pointers";
  mask->RayCastTarget(false);
  EXPECT_EQ(tapAll(), "BuySell");

  Game::UI::FrameMgr::ResetUIRootForScreen(root);
  const Ref<host::Node> target = root->Find("Buy");
  mask->arrow = target->Get<host::UIRect>();
  const int guide = GuideUtil::InvalidRaycastTarget(target);
  EXPECT_EQ(tapAll(), "Buy");
  GuideUtil::ValidateCollider(guide);
  EXPECT_EQ(tapAll(), "BuySell");
}

}  // namespace
}  // namespace velmora
