#include <gmock/gmock.h>

#include "app/types.h"
#include "base/describe.h"
#include "core/hub.h"
#include "host/assets/build.h"
#include "host/ui/rect.h"
#include "support/host_test.h"
#include "support/screens.h"
#include "ui/frames/frame_mgr.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/frames/ui_tools.h"
#include "ui/tween/tween_looks.h"

namespace velmora::Game::UI {
namespace {

using testing::ElementsAre;
using Style = UITweener::Style;

/// Moves its rectangle from x = 0 to 100.
class Slide : public UITweener {
 public:
  void OnUpdate(float factor, bool isFinished) override {
    host::UIRect::Of(Self()).At({100 * factor, 0});
    if (isFinished) ++ends;
    ++samples;
  }
  int samples = 0, ends = 0;
};

class TweenTest : public HostTest {
 protected:
  TweenTest() {
    DescribeAll();
    Describe<Slide>("Slide").Base<UITweener>();
  }
  static float At(const Ref<host::Node>& node) { return host::UIRect::Of(*node).At().x; }

  const Screens screens;
};

TEST_F(TweenTest, EasingsFollowTheirFormulas) {
  constexpr float places[] = {0.1f, 0.25f, 0.5f, 0.8f};
  constexpr float values[][4] = {
      {0.01f, 0.0625f, 0.25f, 0.64f},
      {0.19f, 0.4375f, 0.75f, 0.96f},
      {0.02f, 0.125f, 0.5f, 0.92f},
      {0.001f, 0.01562f, 0.125f, 0.512f},
      {0.271f, 0.57812f, 0.875f, 0.992f},
      {0.004f, 0.0625f, 0.5f, 0.968f},
      {0.0001f, 0.00391f, 0.0625f, 0.4096f},
      {0.3439f, 0.68359f, 0.9375f, 0.9984f},
      {0.0008f, 0.03125f, 0.5f, 0.9872f},
      {0.00001f, 0.00098f, 0.03125f, 0.32768f},
      {0.40951f, 0.7627f, 0.96875f, 0.99968f},
      {0.00016f, 0.01562f, 0.5f, 0.99488f},
      {0.01231f, 0.07612f, 0.29289f, 0.69098f},
      {0.15643f, 0.38268f, 0.70711f, 0.95106f},
      {0.02447f, 0.14645f, 0.5f, 0.90451f},
      {0.00195f, 0.00552f, 0.03125f, 0.25f},
      {0.5f, 0.82322f, 0.96875f, 0.99609f},
      {0.00195f, 0.01562f, 0.5f, 0.99219f},
      {0.00501f, 0.03175f, 0.13397f, 0.4f},
      {0.43589f, 0.66144f, 0.86603f, 0.9798f},
      {0.0101f, 0.06699f, 0.5f, 0.95826f},
      {0.1f, 0.25f, 0.5f, 0.8f},
      {0.31288f, 0.66334f, 1.05102f, 0.97236f},
      {0.01188f, 0.02734f, 0.23438f, 0.6975f},
      {0.07563f, 0.47266f, 0.76562f, 0.94f},
      {0.03f, 0.11719f, 0.5f, 0.88625f},
      {-0.01431f, -0.06414f, -0.0877f, 0.2942f},
      {0.40883f, 0.81741f, 1.0877f, 1.04645f},
      {-0.03752f, -0.09968f, 0.5f, 1.09256f},
      {0.00195f, -0.00552f, -0.01563f, -0.125f},
      {1.25f, 0.91161f, 1.01562f, 1.00195f},
      {-0.00098f, -0.00781f, 0.5f, 0.99219f},
      {0.1f, 0.25f, 0.5f, 0.8f},
  };
  for (int type = 0; type < 33; ++type) {
    for (int i = 0; i < 4; ++i) {
      const float value = EaseManager::EasingFromType(10, 20, places[i], static_cast<EaseType>(type));
      EXPECT_NEAR(value, 10 + 10 * values[type][i], 1e-4f) << type << " at " << places[i];
    }
    EXPECT_NEAR(EaseManager::EasingFromType(10, 20, 1, static_cast<EaseType>(type)), 20, 0.01f) << type;
  }

  const Ref<host::Node> node = host::Node::Create("Panel");
  const Ref<Slide> slide = UITweener::Begin<Slide>(node, 1);
  slide->easeType = EaseType::easeOutBack;
  slide->Sample(0.5f, false);
  EXPECT_NEAR(At(node), 108.77f, 0.01f) << "it swings beyond its end";
  slide->animationCurve = Curve::Ease({0, 0.25f}, {1, 0.5f});
  slide->Sample(0, false);
  EXPECT_EQ(At(node), 25);
  slide->Sample(1, false);
  EXPECT_EQ(At(node), 50) << "where its own curve ends";
}

TEST_F(TweenTest, RunsToItsEndAndBack) {
  const Ref<host::Node> node = host::Node::Create("Panel");
  const Ref<Slide> slide = UITweener::Begin<Slide>(node, 0.5f);
  slide->delay = 0.25f;
  slide->ResetToBeginning();
  std::vector<std::string> heard;
  slide->AddOnFinished([&] { heard.push_back("every"); });
  slide->AddOnFinished({[&] { heard.push_back("once"); }, true});
  slide->PlayForward();
  Step(8);
  EXPECT_FLOAT_EQ(At(node), 6.25f) << "it has begun";
  Step(15);
  EXPECT_TRUE(heard.empty());
  Step(2);
  EXPECT_EQ(At(node), 100);
  EXPECT_FALSE(slide->Enabled());
  EXPECT_THAT(heard, ElementsAre("every", "once"));
  EXPECT_EQ(slide->ends, 1);
  slide->PlayReverse();
  Step(30);
  EXPECT_EQ(At(node), 0);
  EXPECT_THAT(heard, ElementsAre("every", "once", "every"));

  EXPECT_EQ(UITweener::Begin<Slide>(node, 0), slide);
  EXPECT_EQ(At(node), 100) << "at once";
  slide->tweenGroup = 3;
  const Ref<Slide> other = UITweener::Begin<Slide>(node, 1);
  EXPECT_NE(other, slide);
  auto groups = UITools::GetTweenGroup(node);
  EXPECT_THAT(groups[3].Tweens(), ElementsAre(slide.As<UITweener>()));
  groups[0].Stop();
  EXPECT_FALSE(other->Enabled());
}

TEST_F(TweenTest, SomeGoOnForEver) {
  for (const auto& [style, factor] :
       {std::pair(Style::Loop, 0.25f), {Style::PingPong, 0.75f}, {Style::OnShow, 1.25f}}) {
    const Ref<host::Node> node = host::Node::Create("Panel");
    const Ref<Slide> slide = UITweener::Begin<Slide>(node, 1);
    slide->style = style;
    Step(39);
    EXPECT_TRUE(slide->Enabled());
    EXPECT_FLOAT_EQ(slide->tweenFactor(), factor);
    EXPECT_FLOAT_EQ(At(node), 100 * std::min(1.f, factor));
    host::DestroyNow(node);
  }
}

TEST_F(TweenTest, FollowsItsWayFrameForFrame) {
  struct Case {
    Style style;
    bool forward;
    std::vector<float> places;
  };
  for (const Case& c : {Case{Style::Once, true, {25, 50, 75, 100, 100, 100}},
                        {Style::Once, false, {0, 0, 0, 0, 0, 0}},
                        {Style::Loop, true, {25, 50, 75, 100, 25, 50}},
                        {Style::Loop, false, {75, 50, 25, 0, 75, 50}},
                        {Style::PingPong, true, {25, 50, 75, 100, 75, 50}},
                        {Style::PingPong, false, {25, 50, 75, 100, 75, 50}},
                        {Style::OnShow, true, {25, 50, 75, 100, 100, 100}}}) {
    const Ref<host::Node> node = host::Node::Create("Panel");
    const Ref<Slide> slide = node->Add<Slide>();
    slide->Enabled(false);
    Step();
    slide->Enabled(true);
    Step();  // it has started
    slide->style = c.style;
    slide->duration = 0.125f;
    slide->ResetToBeginning();
    std::vector<float> places;
    slide->Play(c.forward);
    for (int i = 0; i < 6; ++i) {
      places.push_back(At(node));
      Step();
    }
    EXPECT_EQ(places, c.places) << static_cast<int>(c.style) << c.forward;
    EXPECT_EQ(slide->Enabled(), c.style != Style::Once);
    host::DestroyNow(node);
  }
}

TEST_F(TweenTest, WhatItsEndCallsMayDoAnythingWithIt) {
  const Ref<host::Node> node = host::Node::Create("Panel");
  const Ref<Slide> slide = UITweener::Begin<Slide>(node, 0.125f);
  std::string heard;
  slide->AddOnFinished([&] {
    heard += "again ";
    if (slide->ends == 3) return host::Destroy(node);
    slide->ResetToBeginning();
    slide->PlayForward();
  });
  slide->AddOnFinished([] { throw std::runtime_error("a mistake"); });
  slide->AddOnFinished([&] { heard += "end "; });
  Step(30);
  EXPECT_EQ(heard, "again end again end again end ");
  EXPECT_FALSE(slide);
  EXPECT_EQ(TakeLog(host::LogKind::Exception).size(), 3u);

  // Played to its end inside, where another one ends too.
  const Ref<Slide> one = UITweener::Begin<Slide>(host::Node::Create("One"), 0.125f);
  const Ref<Slide> other = UITweener::Begin<Slide>(host::Node::Create("Other"), 0.125f);
  heard.clear();
  other->SetOnFinished([&] { heard += "other "; });
  one->SetOnFinished([&] {
    other->duration = one->duration = 0;
    other->PlayForward();
    one->PlayForward();
    EXPECT_EQ(UITweener::current, one.As<UITweener>());
  });
  one->AddOnFinished([&] { heard += "one "; });
  one->tweenFactor(1);
  one->PlayForward();
  EXPECT_EQ(heard, "other one ");
  one->PlayForward();
  EXPECT_EQ(heard, "other one other one ") << "all are still there";
}

constexpr const char* panelLayout = R"({"name": "Panel", "components": [{"$type": "UIRect"},
    {"$type": "Slide", "style": 3, "duration": 0.25}, {"$type": "Slide", "style": 4, "duration": 0.25, "delay": 0.125}]})";

TEST_F(TweenTest, ScreensCloseWhenTheirTweensHaveHadTheirTime) {
  Screens::AddLayout("UI-A.prefab",
                     std::string(R"({"components": [{"$type": "Canvas"}], "children": [)") + panelLayout + "]}");
  FrameMgr& frames = *FrameMgr::Instance();
  frames.ShowFrame("UI-A.prefab");
  Step();
  const std::shared_ptr<Frame> frame = frames.GetFrame("UI-A.prefab");
  const Ref<host::Node> node = frame->GetCtrl("Panel");
  const std::vector<Ref<Slide>> slides = node->GetAll<Slide>();
  EXPECT_LT(At(node), 20);
  Step(9);
  EXPECT_EQ(At(node), 100);
  const int samples = slides[0]->samples;
  Step(10);
  EXPECT_EQ(slides[0]->samples, samples) << "at rest it costs nothing";

  std::string closed;
  Events::UI::OnFrameClose += [&](const std::string& name) { closed += name; };
  frames.HideFrame("UI-A.prefab");
  EXPECT_TRUE(frame->Visible());
  EXPECT_TRUE(frame->IsClosing);
  Step(11);
  EXPECT_TRUE(frame->Visible());
  Step(2);
  EXPECT_FALSE(frame->Visible());
  EXPECT_EQ(closed, "UI-A.prefab");

  // Wanted again on its way out.
  frames.ShowFrame("UI-A.prefab");
  frames.HideFrame("UI-A.prefab");
  Step(6);
  frames.ShowFrame("UI-A.prefab");
  EXPECT_FALSE(slides[1]->Enabled());
  Step(20);
  EXPECT_TRUE(frame->Visible());
  EXPECT_EQ(At(node), 100);
  EXPECT_EQ(closed, "UI-A.prefab");

  frames.HideFrame("UI-A.prefab", {}, true, false, 1);
  Step(31);
  EXPECT_TRUE(frames.GetFrame("UI-A.prefab"));
  Step(2);
  EXPECT_FALSE(frames.GetFrame("UI-A.prefab"));
}

TEST_F(TweenTest, WhatRestsIsAtItsEnd) {
  const auto logic = std::make_shared<UILogicBase>();
  logic->Init(host::Build(R"({"name": "UI-A", "children": [{"name": "Panel", "components": [{"$type": "UIRect"},
      {"$type": "CanvasGroup"}, {"$type": "TweenAlpha", "style": 3, "from": 0, "duration": 0.5, "UpdateFrame": 7}]}]})"));
  const auto widget = logic->Make<GameUIComponent>("Panel");
  widget->Visible(true);
  Step(8);
  const auto tween = widget->GetComponent<TweenAlpha>();
  EXPECT_LT(tween->value(), 0.5f);
  Step(20);
  EXPECT_EQ(tween->value(), 1);
  EXPECT_FALSE(tween->Enabled());
}

TEST_F(TweenTest, WidgetsHideWhenTheirTweensHaveHadTheirTime) {
  const auto logic = std::make_shared<UILogicBase>();
  logic->Init(host::Build(std::string(R"({"name": "UI-A", "children": [)") + panelLayout + "]}"));
  const auto widget = logic->Make<GameUIComponent>("Panel");
  widget->Visible(false);
  EXPECT_TRUE(widget->Visible());
  Step(6);
  widget->Visible(true);
  Step(20);
  EXPECT_TRUE(widget->Visible()) << "it was wanted again";
  logic->OnHide();
  EXPECT_TRUE(widget->Visible()) << "it is not hiding any more";
  widget->Visible(false);
  logic->OnHide();
  EXPECT_FALSE(widget->Visible()) << "with its screen it goes at once";
  widget->Visible(true);
  widget->Visible(false);
  Step(13);
  EXPECT_FALSE(widget->Visible());

  widget->Visible(true);
  for (Ref<Slide>& slide : widget->GetComponents<Slide>()) slide->style = Style::Once;
  int ends = 0;
  for (int i = 0; i < 2; ++i) {
    widget->Visible(true);
    widget->PlayTweenAndHide([&] { ++ends; });
    Step(20);
    EXPECT_FALSE(widget->Visible());
    EXPECT_EQ(ends, (i + 1) * (i + 2) / 2);
  }
}

}  // namespace
}  // namespace velmora::Game::UI
