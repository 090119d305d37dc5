#include <gmock/gmock.h>

#include "app/types.h"
#include "host/assets/build.h"
#include "host/device/device.h"
#include "host/draw/material.h"
#include "host/draw/mesh.h"
#include "host/draw/sprite.h"
#include "host/ui/canvas.h"
#include "host/ui/text.h"
#include "support/host_test.h"
#include "ui/frames/frame_mgr.h"
#include "ui_content/graphics/polygon_ui.h"
#include "ui_content/graphics/text_effects.h"
#include "ui_content/graphics/vertex_graphic.h"
#include "ui_content/mask3d.h"
#include "ui_content/polygon_click.h"
#include "ui_content/ui_canvas_helper.h"

namespace velmora {
namespace {

using host::UIVertex;
using testing::ElementsAre;

class UIGraphicsTest : public HostTest {
 protected:
  UIGraphicsTest() {
    DescribeAll();
    host::Screen().Resolution(1280, 720, true);
    root = host::Build(R"({"components": [{"$type": "Canvas"}, {"$type": "Raycaster"}]})");
  }
  template <class T>
  Ref<T> Put(std::string_view tree) {
    const Ref<T> component = host::Build(tree, root)->Get<T>();
    Step();
    return component;
  }
  static std::vector<UIVertex> Drawn(host::Graphic& graphic) { return graphic.Element().mesh.Triangles(); }
  static std::vector<Vec2> PlacesOf(const std::vector<UIVertex>& vertices) {
    std::vector<Vec2> places;
    for (const UIVertex& vertex : vertices) places.emplace_back(vertex.position);
    return places;
  }

  Ref<host::Node> root;
};

TEST_F(UIGraphicsTest, PolygonsAreFansRoundTheirOrigin) {
  const Ref<PolygonUI> polygon = Put<PolygonUI>(R"({"components": [{"$type": "PolygonUI", "Colour": [0, 1, 0, 1],
      "Positions": [[0, 50, 0], [50, -50, 0], [-50, -50, 0]]}]})");
  EXPECT_TRUE(Drawn(*polygon).empty()) << "without a sprite";
  polygon->Sprite(host::Sprite::Create(host::Picture::Create(8, 8), {2, 2, 4, 4}));
  Step();
  const std::vector<UIVertex> fan = Drawn(*polygon);
  const Vec2 centre(0), top(0, 50), right(50, -50), left(-50, -50);
  EXPECT_THAT(PlacesOf(fan), ElementsAre(centre, top, right, centre, right, left, centre, left, top));
  EXPECT_EQ(fan[0].uv[0], Vec2(0.25f));
  EXPECT_EQ(fan[1].uv[0], Vec2(0.75f, 0.25f));
  EXPECT_EQ(fan[2].uv[0], fan[1].uv[0]);
  EXPECT_EQ(fan[8].colour, (Rgba8{0, 255, 0, 255}));
  EXPECT_EQ(fan[8].normal, Vec3(0, 0, 1));
  EXPECT_EQ(fan[8].tangent, Vec4(0));

  polygon->Positions({{0, 50, 0}, {50, -50, 0}, {-50, -50, 0}});
  EXPECT_TRUE(host::WaitingGraphics().empty()) << "nothing new";
  polygon->Positions({{0, 50, 0}, {50, -50, 0}});
  Step();
  EXPECT_EQ(Drawn(*polygon).size(), 6u);
}

TEST_F(UIGraphicsTest, QuadsOfPointsAreRed) {
  const Ref<VertexGraphic> graphic = Put<VertexGraphic>(R"({"components": [{"$type": "VertexGraphic",
      "Colour": [0, 0, 1, 1], "vertPos": [[0, 0], [0, 10], [20, 0], [20, 10]]}]})");
  const Vec2 a(0, 0), b(0, 10), c(20, 0), d(20, 10);
  EXPECT_THAT(PlacesOf(Drawn(*graphic)), ElementsAre(a, b, d, a, c, d));
  EXPECT_EQ(Drawn(*graphic)[0].colour, (Rgba8{255, 0, 0, 255}));
  for (const auto& [points, vertices] : {std::pair(8, 12), {6, 0}, {0, 0}}) {
    graphic->SetVertexList(std::vector<Vec2>(static_cast<size_t>(points)));
    Step();
    EXPECT_EQ(Drawn(*graphic).size(), static_cast<size_t>(vertices)) << points;
  }
  graphic->vertPos.resize(4);
  graphic->SetVertexList(graphic->vertPos);
  Step();
  EXPECT_EQ(Drawn(*graphic).size(), 6u);
}

/// A red text of one letter, with an effect.
class TextEffectTest : public UIGraphicsTest {
 protected:
  template <class Effect>
  Ref<Effect> Letter(const std::string& effect) {
    const Ref<Effect> added = Put<Effect>(R"({"components": [{"$type": "Text", "text": "a", "FontSize": 20,
        "Colour": [1, 0, 0, 0.8]}, {"$type": )" +
                                          effect + "}]}");
    text = added->Self().template Get<host::Text>();
    text->Font(host::Held(std::make_shared<host::Font>()));
    added->Enabled(false);
    Step();
    plain = Drawn(*text);
    added->Enabled(true);
    Step();
    return added;
  }
  /// Layer by layer, from behind: how far the letter is moved, and its colour.
  std::vector<std::pair<Vec2, Rgba8>> Layers(const std::vector<UIVertex>& all) const {
    std::vector<std::pair<Vec2, Rgba8>> layers;
    for (size_t i = 0; i < all.size(); ++i) {
      const UIVertex& original = plain[i % plain.size()];
      const Vec2 shift(all[i].position - original.position);
      if (i % plain.size() == 0) layers.emplace_back(shift, all[i].colour);
      EXPECT_LT(glm::distance(shift, layers.back().first), 0.001f);
      EXPECT_EQ(all[i].uv[0], original.uv[0]);
    }
    for (auto& [shift, colour] : layers) shift = glm::round(shift);
    return layers;
  }

  using Layer = std::pair<Vec2, Rgba8>;
  Ref<host::Text> text;
  std::vector<UIVertex> plain;
};

TEST_F(TextEffectTest, BoldOutlinesStandAboveAndBelow) {
  Letter<OutlineBold>(R"("OutlineBold", "Colour": [0, 0, 1, 1], "Distance": [5, 2], "shadowColor": [0, 1, 0, 1])");
  ASSERT_EQ(plain.size(), 6u);
  EXPECT_THAT(Layers(Drawn(*text)), ElementsAre(Layer({0, -2}, {0, 0, 255, 204}), Layer({0, 4}, {0, 255, 0, 204}),
                                                Layer({0, 0}, {255, 0, 0, 204}), Layer({0, 2}, {0, 0, 255, 204})));
}

TEST_F(TextEffectTest, FastOutlinesGoAroundWholeMeshes) {
  const Ref<FastOutline> outline =
      Letter<FastOutline>(R"("FastOutline", "Colour": [0, 0, 0, 1], "Distance": [1, 2], "useGraphicAlpha": false)");
  const Rgba8 black{0, 0, 0, 255}, red{255, 0, 0, 204};
  EXPECT_THAT(Layers(Drawn(*text)), ElementsAre(Layer({1, 2}, black), Layer({0, 0}, red)));

  const Ref<host::Mesh> mesh = host::Mesh::Create();
  const auto outlined = [&](const std::vector<UIVertex>& letter) {
    host::MeshBuilder builder;
    builder.Triangles(letter);
    builder.Fill(*mesh);
    outline->ModifyMesh(*mesh);
    return host::MeshBuilder(*mesh).Triangles();
  };
  EXPECT_THAT(Layers(outlined(plain)), ElementsAre(Layer({1, 2}, black), Layer({1, -2}, black), Layer({-1, 2}, black),
                                                   Layer({-1, -2}, black), Layer({0, 0}, red)));
  plain.back().position.x += 7;
  EXPECT_EQ(outlined(plain).back().position, plain.back().position) << "another letter that begins in the same way";
  EXPECT_TRUE(outlined({}).empty());
  outline->Enabled(false);
  EXPECT_EQ(outlined(plain).size(), plain.size());
}

TEST_F(TextEffectTest, BoldTextsLieOverThemselves) {
  const Ref<BoldTextEffect> bold = Letter<BoldTextEffect>(R"("BoldTextEffect", "Alpha": 0.5, "Strength": 2)");
  // 204 * 204 / 255 = 163, of which a half; then again.
  EXPECT_THAT(Layers(Drawn(*text)), ElementsAre(Layer({0, 0}, {255, 0, 0, 32}), Layer({0, 0}, {255, 0, 0, 81}),
                                                Layer({0, 0}, {255, 0, 0, 81}), Layer({0, 0}, {255, 0, 0, 204})));
  for (const auto& [strength, layers] : {std::pair(0, 1), {1, 2}, {1'000'000, 8192}}) {
    bold->Strength = strength;
    text->MarkVertices();
    Step();
    EXPECT_EQ(Drawn(*text).size(), plain.size() * static_cast<size_t>(layers)) << strength;
  }
}

TEST_F(UIGraphicsTest, PolygonsShareTheirEdges) {
  const std::vector<Vec2> square = {{0, 0}, {10, 0}, {10, 10}, {0, 10}};
  const std::vector<Vec2> arrow = {{0, 0}, {5, 5}, {10, 0}, {5, 20}};
  for (const auto& [polygon, point, inside] : {std::tuple(square, Vec2(5, 5), true),
                                               {square, Vec2(0, 0), true},
                                               {square, Vec2(10, 5), false},
                                               {square, Vec2(5, 10), false},
                                               {square, Vec2(-1, 0), false},
                                               {arrow, Vec2(5, 6), true},
                                               {arrow, Vec2(5, 4), false},
                                               {arrow, Vec2(1, 5), false},
                                               {{}, Vec2(0, 0), false},
                                               {{{0, 0}}, Vec2(0, 0), false}}) {
    EXPECT_EQ(PolygonClick::_Contains(polygon, point), inside) << point.x << " " << point.y;
  }
}

TEST_F(UIGraphicsTest, ClicksCountWhereTheFingerCameDown) {
  const Ref<host::Node> ui = host::Build(R"({"name": "UIRoot", "components": [{"$type": "CanvasScaler"},
      {"$type": "UICanvasHelper", "UICanvasScaler": {"$node": ""}}],
      "children": [{"name": "UICamera", "components": [{"$type": "Camera"}]}]})");
  host::Screen().Resolution(1920, 1080, true);
  Game::UI::FrameMgr::ResetUIRootForScreen(ui);
  root->Get<host::Canvas>()->Camera(Game::UI::FrameMgr::UICamera());
  root->Add<host::CanvasScaler>();
  const Ref<PolygonClick> map = Put<PolygonClick>(R"({"components": [
      {"$type": "UIRect", "SizeDelta": [200, 200], "At": [100, 50]}, {"$type": "Image"},
      {"$type": "PolygonClick", "iconVertexs": [[[-100, -100], [0, -100], [-100, 0]], [[0, 0], [90, 0], [0, 90]]]}]})");
  std::string heard;
  const auto note = [&](const char* what) {
    return [&heard, what](Ref<PolygonClick> polygon) { heard += what + std::to_string(polygon->Parameter) + " "; };
  };
  map->PointerDown += note("down ");
  map->PointerUp += note("up ");
  map->PointerClick += note("click ");
  const auto pixel = [](Vec2 inMap) { return Vec2(960, 540) + (inMap + Vec2(100, 50)) * 1.5f; };
  const auto taken = [&] { return std::exchange(heard, {}); };
  Tap(pixel({20, 20}));
  EXPECT_EQ(taken(), "down 1 up 1 click 1 ");
  Tap(pixel({-90, -90}));
  EXPECT_EQ(taken(), "down 0 up 0 click 0 ");
  Tap(pixel({80, 80}));
  EXPECT_EQ(taken(), "");
  EXPECT_EQ(map->Parameter, -1);
  Drag(pixel({1, 1}), pixel({-3, -3}), 1);
  EXPECT_EQ(taken(), "down 1 up 1 click 1 ") << "released beside it";
  Drag(pixel({-3, -3}), pixel({1, 1}), 1);
  EXPECT_EQ(taken(), "");
}

TEST_F(UIGraphicsTest, MasksForTheWorldLeaveTheirShape) {
  const Ref<host::Node> outer = host::Build(R"({"components": [{"$type": "Image"}, {"$type": "Mask"}], "children": [
      {"components": [{"$type": "Image"}, {"$type": "Mask"}], "children": [
        {"components": [{"$type": "Image"}, {"$type": "Mask3D"}]},
        {"components": [{"$type": "Image"}, {"$type": "Mask3DStencilClear"}]}]}]})",
                                            root);
  const Ref<host::Node> marking = outer->Child(0)->Child(0), clearing = outer->Child(0)->Child(1);
  const auto element = [](const Ref<host::Node>& node) -> auto& {
    return node->Get<host::Image>()->Element();
  };
  const auto stencil = [](const Ref<host::Material>& material) {
    const auto value = [&](const char* name) { return static_cast<int>(material->Float(name)); };
    return std::vector{value("_Stencil"), value("_StencilOp"), value("_StencilReadMask"), value("_StencilWriteMask")};
  };
  Step();
  EXPECT_THAT(stencil(element(marking).materials.at(0)), ElementsAre(7, 2, 3, 7));
  EXPECT_EQ(element(clearing).materials, element(marking).materials);
  EXPECT_TRUE(element(marking).after.empty());
  EXPECT_TRUE(element(clearing).after.empty());

  const Ref<host::Material> inside = element(marking).materials.at(0);
  marking->Parent(root);
  clearing->Get<host::Mask>()->Enabled(false);
  clearing->Parent(root);
  clearing->Get<host::Mask>()->Enabled(true);
  Step();
  EXPECT_FALSE(inside);
  EXPECT_THAT(stencil(element(marking).materials.at(0)), ElementsAre(1, 2, 255, 255));
  EXPECT_TRUE(element(marking).after.empty());
  EXPECT_FALSE(element(clearing).materials.at(0)) << "it only clears";
  EXPECT_THAT(stencil(element(clearing).after.at(0)), ElementsAre(1, 1, 255, 255));
}

}  // namespace
}  // namespace velmora
