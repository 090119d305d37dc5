/*
 * Exercises nested canvases built from JSON: how they scale with the screen and how a graphic
 * finds its canvas and material.
 */
#include "host/ui/canvas.h"

#include "host/assets/build.h"
#include "host/device/device.h"
#include "host/draw/material.h"
#include "host/ui/graphic.h"
#include "support/host_test.h"

namespace velmora::host {
namespace {

using CanvasTest = HostTest;

TEST_F(CanvasTest, TheTopmostOneFollowsTheScreen) {
  const Ref<Node> root = Build(R"({"name": "UI", "components": [{"$type": "Canvas", "Order": 3},
      {"$type": "CanvasScaler", "reference": [1280, 720], "match": 0.5}], "children": [{"name": "Panel", "components":
      [{"$type": "Canvas"}, {"$type": "RawImage", "Colour": [1, 0, 0, 0.5]}]}]})");
  const Ref<Canvas> panel = root->Find("Panel")->Get<Canvas>();
  EXPECT_EQ(&panel->Top(), root->Get<Canvas>().Get());
  EXPECT_EQ(panel->Top().Order(), 3);
  // The inner canvas takes its scale from the topmost one: 1920 / 1280 and 1080 / 720 are both
  // 1.5.
  EXPECT_FLOAT_EQ(panel->ScaleFactor(), 1.5f);
  Screen().Resolution(2560, 720, true);
  // The width ratio is now 2 and the height ratio 1. A match of 0.5 weighs them as powers: 2^0.5 *
  // 1^0.5.
  EXPECT_FLOAT_EQ(panel->ScaleFactor(), std::sqrt(2.f)) << "twice as wide, not higher";

  const Ref<Graphic> image = root->GetBelow<Graphic>();
  EXPECT_EQ(image->Colour(), (Rgba{1, 0, 0, 0.5f}));
  EXPECT_EQ(image->Canvas(), panel);
  EXPECT_EQ(&image->Element(), &image->Element());
  // Used as long as the graphic has no material of its own.
  EXPECT_EQ(image->Material()->Name(), "UI/Default");
  image->Material(Material::Create({}));
  EXPECT_EQ(image->Material()->Name(), "");
}

}  // namespace
}  // namespace velmora::host
