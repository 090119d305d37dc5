#include "host/ui/mask.h"

#include <gmock/gmock.h>

#include "host/assets/build.h"
#include "host/device/device.h"
#include "host/draw/material.h"
#include "host/ui/canvas.h"
#include "host/ui/graphic.h"
#include "host/ui/pointers.h"
#include "support/host_test.h"

namespace velmora::host {
namespace {

using testing::ElementsAre;

std::vector<int> StencilOf(const Ref<Material>& material) {
  std::vector<int> values;
  for (const char* name :
       {"_Stencil", "_StencilOp", "_StencilComp", "_StencilReadMask", "_StencilWriteMask", "_ColorMask"}) {
    values.push_back(static_cast<int>(material->Float(name)));
  }
  return values;
}

class MaskTest : public HostTest {
 protected:
  MaskTest() {
    Screen().Resolution(1000, 600, true);
    root = Build(R"({"name": "UI", "components": [{"$type": "Canvas"}, {"$type": "Raycaster"}], "children": [
        {"name": "Outer", "components": [{"$type": "UIRect", "SizeDelta": [200, 200]}, {"$type": "Image"},
         {"$type": "Mask"}], "children": [
          {"name": "Inner", "components": [{"$type": "Image"}, {"$type": "Mask", "ShowsGraphic": false}], "children": [
            {"name": "A", "components": [{"$type": "UIRect", "SizeDelta": [600, 50]}, {"$type": "Image"}]},
            {"name": "B", "components": [{"$type": "Image", "Catches": false}]}]}]}]})");
    outer = root->Child(0);
    inner = outer->Child(0);
    a = inner->Child(0);
    b = inner->Child(1);
    Step();
  }
  static CanvasElement& ElementOf(const Ref<Node>& node) { return node->Get<Graphic>()->Element(); }
  static Ref<Material> Drawn(const Ref<Node>& node) { return ElementOf(node).materials.at(0); }

  Ref<Node> root, outer, inner, a, b;
};

TEST_F(MaskTest, EachOneHasItsBit) {
  EXPECT_THAT(StencilOf(Drawn(outer)), ElementsAre(1, 2, 8, 255, 255, 15));
  EXPECT_THAT(StencilOf(ElementOf(outer).after.at(0)), ElementsAre(1, 1, 8, 255, 255, 0));
  EXPECT_THAT(StencilOf(Drawn(inner)), ElementsAre(3, 2, 3, 1, 3, 0));
  EXPECT_THAT(StencilOf(ElementOf(inner).after.at(0)), ElementsAre(1, 2, 3, 1, 3, 0));
  EXPECT_THAT(StencilOf(Drawn(a)), ElementsAre(3, 0, 3, 3, 0, 15));
  EXPECT_EQ(Drawn(a), Drawn(b)) << "one material for both";

  inner->Get<Mask>()->ShowsGraphic(true);
  a->Get<Image>()->Maskable(false);
  Step();
  EXPECT_EQ(StencilOf(Drawn(inner)).back(), 15);
  EXPECT_EQ(Drawn(a), Graphic::DefaultMaterial());
}

TEST_F(MaskTest, MaterialsGoWithTheirLastUser) {
  const Ref<Material> shared = Drawn(a), marking = Drawn(inner);
  a->Active(false);
  EXPECT_TRUE(shared);
  inner->Get<Mask>()->Enabled(false);
  EXPECT_FALSE(marking);
  Step();
  EXPECT_FALSE(shared);
  EXPECT_EQ(StencilOf(Drawn(b)).front(), 1) << "only the outer one is left";
  EXPECT_TRUE(ElementOf(inner).after.empty());

  const Ref<Material> last = Drawn(b);
  b->Add<Canvas>()->OwnOrder(true);
  Step();
  EXPECT_EQ(Drawn(b), Graphic::DefaultMaterial()) << "a canvas of its own order stands above all masks";
  Destroy(outer);
  Step();
  EXPECT_FALSE(last);
}

TEST_F(MaskTest, TheNinthInsideOthersDoesNotCut) {
  Ref<Node> deepest = inner;
  for (int i = 2; i < 10; ++i) {
    deepest = Node::Create(std::to_string(i), deepest);
    deepest->Add<Image>();
    deepest->Add<Mask>();
  }
  Step();
  EXPECT_THAT(StencilOf(Drawn(deepest->Parent()->Parent())), ElementsAre(255, 2, 3, 127, 255, 15));
  EXPECT_EQ(Drawn(deepest), Graphic::DefaultMaterial());
  EXPECT_EQ(TakeLog(LogKind::Error).size(), 2u);
  const Ref<Node> content = Node::Create("content", deepest);
  content->Add<Image>();
  Step();
  EXPECT_EQ(StencilOf(Drawn(content)).front(), 255);
}

TEST_F(MaskTest, PointersPassWhereAMaskCuts) {
  EXPECT_EQ(NodeUnder({500, 300}), a);
  EXPECT_FALSE(NodeUnder({700, 300})) << "there is more of it, but nobody sees it";
  a->Add<Canvas>()->OwnOrder(true);
  a->Add<Raycaster>();
  EXPECT_EQ(NodeUnder({700, 300}), a);
  a->Get<Canvas>()->OwnOrder(false);
  outer->Get<Mask>()->Enabled(false);
  inner->Get<Mask>()->Enabled(false);
  EXPECT_EQ(NodeUnder({700, 300}), a);
}

}  // namespace
}  // namespace velmora::host
