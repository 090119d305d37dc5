#include <gmock/gmock.h>

#include "app/types.h"
#include "host/assets/build.h"
#include "support/host_test.h"
#include "ui/effects/graphic_helpers.h"
#include "ui/tween/simple_bezier.h"
#include "ui/tween/tween_looks.h"
#include "ui/tween/tween_places.h"

namespace velmora {
namespace {

class TweensTest : public HostTest {
 protected:
  TweensTest() {
    DescribeAll();
    node = host::Build(R"({"name": "bar", "components": [{"$type": "UIRect", "SizeDelta": [40, 30]},
      {"$type": "Slider"}, {"$type": "Image"}, {"$type": "CanvasGroup"}, {"$type": "AudioSource"}]})");
  }
  Ref<host::Node> node;
};

TEST_F(TweensTest, MoveTheirPropertyToItsEnd) {
  const auto place = TweenPosition::Begin(node, 1, {8, 4, 0});
  const auto width = TweenWidth::Begin(node, 1, 61);
  const auto scale = TweenScale::Begin(node, 1, Vec3(3));
  const auto volume = TweenVolume::Begin(node, 1, 0);
  const auto turn = TweenRotation::Begin(node, 1, Euler({0, 0, 90}));
  Step(15);  // the first frame has two: with the start
  const auto rect = node->Get<host::UIRect>();
  EXPECT_EQ(rect->At(), Vec2(4, 2));
  EXPECT_EQ(rect->SizeDelta(), Vec2(50, 30)) << "half to even, and the height stays";
  EXPECT_EQ(node->Scale(), Vec3(2));
  EXPECT_NEAR(node->LocalAngles().z, 45, 0.01f);
  Step(20);
  EXPECT_EQ(rect->At(), Vec2(8, 4));
  EXPECT_EQ(rect->SizeDelta().x, 61);
  EXPECT_FALSE(place->Enabled());
  EXPECT_FALSE(node->Get<host::AudioSource>()->Enabled()) << "silent";
  EXPECT_EQ(TweenPosition::Begin(node, 0, {1, 1, 0}), place);
  EXPECT_EQ(rect->At(), Vec2(1, 1)) << "at once";
}

TEST_F(TweensTest, TextsCount) {
  const auto label = host::Node::Create("score")->Add<host::Text>();
  const auto count = TweenText::Begin(label, 1, 0, 9000000, 12345678);
  count->Sample(0.5f, false);
  EXPECT_EQ(label->text(), "10672839");
  count->Sample(1, true);
  EXPECT_EQ(label->text(), "12345678");
  count->from = 0;
  count->to = 10.25f;
  count->digits = 1;
  count->Sample(1, true);
  EXPECT_EQ(label->text(), "10.2") << "halves go to the even side";
}

TEST_F(TweensTest, ColoursGoToWhatShows) {
  const auto alpha = node->Add<TweenAlpha>();
  alpha->from = 0;
  alpha->to = 1;
  alpha->UpdateFrame = 2;
  alpha->Sample(0.25f, false);
  EXPECT_EQ(node->Get<host::CanvasGroup>()->alpha, 1);
  alpha->Sample(0.5f, false);
  EXPECT_EQ(node->Get<host::CanvasGroup>()->alpha, 0.5f);
  alpha->Sample(1, true);
  EXPECT_EQ(node->Get<host::CanvasGroup>()->alpha, 1) << "the end is never left out";
  const auto colour = node->Add<TweenColor>();
  colour->to = {0, 0, 0, 1};
  colour->Sample(0.5f, false);
  EXPECT_EQ(node->Get<host::Image>()->Colour(), (Rgba{0.5f, 0.5f, 0.5f, 1}));
}

TEST_F(TweensTest, ExperienceCarriesOverIntoTheNextRound) {
  const auto bar = TweenExpSlider::Begin(node->Get<host::Slider>(), 0, 0, 0, 0.25f);
  EXPECT_EQ(node->Get<host::Slider>()->Value(), 0.25f);
  EXPECT_NE(TweenSlider::Begin(node->Get<host::Slider>(), 0, 0, 0, 0.25f).As<UITweener>(), bar.As<UITweener>());
  std::vector<float> shown;
  bar->setAction([&](float value) { shown.push_back(value); });
  bar->value(0.75f);
  bar->BeginTo(0.5f);
  Step(8);
  EXPECT_THAT(shown, testing::Contains(1));
  Step(10);
  EXPECT_EQ(node->Get<host::Slider>()->Value(), 0.5f);
  shown.clear();
  bar->BeginTo(0.5f);
  EXPECT_TRUE(shown.empty());
  bar->sliderValue(1.25f);
  EXPECT_EQ(node->Get<host::Slider>()->Value(), 0.25f);
}

TEST_F(TweensTest, NumbersPopOutHangAndFloat) {
  const auto hp = node->Add<TweenHp>();
  hp->randomToMin = {40, 40, 0};
  hp->randomToMax = {60, 80, 0};
  for (const int quadrant : {1, 3}) {
    const float side = quadrant == 1 ? 1 : -1;
    hp->ResetToBeginning();
    hp->PlayWithQuadrant(quadrant);
    hp->Sample(0.6f, false);
    const Vec3 out = hp->value() * side;
    EXPECT_TRUE(out.x >= 40 && out.x <= 60 && out.y >= 40 && out.y <= 80) << quadrant;
    hp->Sample(0.8f, false);
    EXPECT_EQ(hp->value() * side, out);
    hp->Sample(1, true);
    EXPECT_NEAR(hp->value().y * side, out.y + 100, 0.01f);
  }
  const auto curve = node->Add<TweenCurve>();
  curve->mid = {10, 10, 0};
  curve->to = {20, 0, 0};
  curve->PlayWithQuadrant(2);
  curve->Sample(0.5f, false);
  EXPECT_EQ(curve->value(), Vec3(-10, 5, 0));
}

TEST_F(TweensTest, HelpersOfLayouts) {
  const std::vector<Vec3> points(7, Vec3(1));
  EXPECT_EQ(SimpleBezier::CalcPath(points, 10).size(), 21u);
  EXPECT_EQ(SimpleBezier::CalcPath(std::span(points).first(6), 10).size(), 11u);
  EXPECT_TRUE(SimpleBezier::CalcPath(std::span(points).first(3), 10).empty());

  const auto colours = node->Add<UISliderColors>();
  Step();
  node->Get<host::Slider>()->Value(1);
  EXPECT_EQ(node->Get<host::Image>()->Colour(), (Rgba{0, 1, 0, 1}));

  node->Add<Gradient>();
  Step();
  const std::vector<host::UIVertex> picture = node->Get<host::Image>()->Element().mesh.Triangles();
  EXPECT_EQ(picture.size(), 6u);
  for (const host::UIVertex& corner : picture) EXPECT_EQ(corner.colour.g, corner.position.y > 0 ? 255 : 0);
}

}  // namespace
}  // namespace velmora
