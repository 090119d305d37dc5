/*
 * Builds small node trees in a simulated host and checks helpers around the widgets: the
 * conversion of screen and world positions to canvas units, the culling of listed elements as a
 * group, and a store of parameters under keys of mixed types. The canvas tests reach their helper
 * through its static Instance, which they use after a Step and which is empty once the node is
 * destroyed.
 */
#include "app/types.h"
#include "core/hub.h"
#include "host/assets/build.h"
#include "host/device/device.h"
#include "host/draw/camera.h"
#include "host/ui/canvas.h"
#include "host/ui/graphic.h"
#include "support/host_test.h"
#include "ui_content/cached_components.h"
#include "ui_content/controller_ext.h"
#include "ui_content/ui_canvas_helper.h"

namespace velmora {
namespace {

class UIComponentsTest : public HostTest {
 protected:
  UIComponentsTest() { DescribeAll(); }
};

TEST_F(UIComponentsTest, LayoutsFitTheShapeOfTheScreen) {
  // The expected corners blend two fits of a 1280 x 720 layout. At 1500 x 1000 fitting the width
  // makes the canvas 1280 wide, fitting the height 720 * 1.5 = 1080; a match of 0.5 gives 1180,
  // and half of that is 590.
  for (const auto& [width, height, match, right, top] : {std::tuple(1920, 1080, 1.f, 640.f, 360.f),
                                                         {1500, 1000, 0.5f, 590.f, 393.33334f},
                                                         {1440, 1000, 0.5f, 579.2f, 402.22223f},
                                                         {1024, 768, 0.f, 640.f, 480.f}}) {
    host::Screen().Resolution(width, height, true);
    const Ref<host::Node> root = host::Build(R"({"components": [{"$type": "CanvasScaler"},
        {"$type": "UICanvasHelper", "UICanvasScaler": {"$node": ""}}]})");
    Step();
    ASSERT_EQ(UICanvasHelper::Instance, root->Get<UICanvasHelper>());
    EXPECT_EQ(root->Get<host::CanvasScaler>()->match, match) << width;
    Vec2 corner(width, height);
    // The point is changed in place, from pixels to units from the middle of the canvas, so the
    // corner becomes half the canvas size.
    UICanvasHelper::Instance->ScreenToUIPoint(corner);
    EXPECT_FLOAT_EQ(corner.x, right) << width;
    EXPECT_FLOAT_EQ(corner.y, top) << width;
    // Twice the pixels in the same proportions must give the same units. No Step follows, so the
    // event or the conversion itself has to take up the new size.
    host::Screen().Resolution(width * 2, height * 2, false);
    Game::Events::UI::OnScreenRatioChanged.SafeInvoke(0);
    corner = 2.f * Vec2(width, height);
    UICanvasHelper::Instance->ScreenToUIPoint(corner);
    EXPECT_FLOAT_EQ(corner.x, right) << width << ", in a larger window";
    // The next row builds its own helper, so this one must give up Instance at once.
    host::Destroy(root);
    EXPECT_FALSE(UICanvasHelper::Instance);
  }
}

TEST_F(UIComponentsTest, PlacesInTheWorldHaveTheirPointOnTheCanvas) {
  const Ref<host::Node> root = host::Build(R"({"components": [{"$type": "CanvasScaler"},
      {"$type": "UICanvasHelper", "UICanvasScaler": {"$node": ""}}]})");
  const auto flat = [](float halfHeight) {
    const Ref<host::Camera> camera = host::Node::Create("Eye")->Add<host::Camera>();
    camera->Flat(true);
    camera->HalfHeight(halfHeight);
    return camera;
  };
  // A half height of 36 corresponds to 360 canvas units, ten for one of the world, so 10 and -5
  // become 100 and -50; with 72 it is five for one. The depth of 20 has no effect on the result.
  const Ref<host::Camera> main = flat(36), other = flat(72);
  main->Self().Tag("MainCamera");
  Step();
  const auto near = [](Vec2 a, Vec2 b) { return glm::distance(a, b) < 0.01f; };
  EXPECT_TRUE(near(UICanvasHelper::Instance->WorldToScreenPoint({10, -5, 20}), {100, -50}));
  EXPECT_TRUE(near(UICanvasHelper::Instance->WorldToScreenPoint({10, -5, 20}, other), {50, -25}));
}

TEST_F(UIComponentsTest, AListedWidgetIsSwitchedOffAsAWhole) {
  const Ref<host::Node> root = host::Build(R"({"components": [{"$type": "CachedComponents",
      "canvasRenders": [{"$node": "A"}, {"$node": "B"}]}], "children": [
      {"name": "A", "components": [{"$type": "CanvasElement"}, {"$type": "Image"}]},
      {"name": "B", "components": [{"$type": "CanvasElement"}]}]})");
  const Ref<CachedComponents> widget = root->Get<CachedComponents>();
  const Ref<host::Image> image = root->GetBelow<host::Image>();
  // The list was built with B in it, so switching has to cope with an entry whose node is gone.
  host::DestroyNow(root->Child(1));
  widget->SetEnable_CanvasRenders(false);
  EXPECT_TRUE(image->Element().culled);
  widget->SetEnable_CanvasRenders(true);
  EXPECT_FALSE(image->Element().culled);
}

TEST_F(UIComponentsTest, ParametersStandUnderAnyKey) {
  const Ref<ControllerExt> store = host::Node::Create("Controller")->Add<ControllerExt>();
  const Ref<host::Node> owner = host::Node::Create("Owner");
  // Keys keep their type, so 7 and "7" differ, and the second value under "speed" replaces the
  // first.
  store->addParam("speed", 2.5f);
  store->addParam(7, "seven");
  store->addParam(Value(owner.Get()), 1);
  store->addParam("speed", 3.f);
  EXPECT_EQ(store->getParam("speed"), Value(3.f));
  EXPECT_EQ(store->getParam(7), Value("seven"));
  EXPECT_EQ(store->getParam(Value(owner.Get())), Value(1));
  EXPECT_TRUE(store->getParam("7").IsNone());
  host::Destroy(owner);
  // Reading with an empty key gives nothing, while storing under one throws.
  EXPECT_TRUE(store->getParam({}).IsNone()) << "not what belonged to the owner";
  EXPECT_THROW(store->addParam({}, 1), BadValue);
}

}  // namespace
}  // namespace velmora
