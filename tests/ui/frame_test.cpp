#include "ui/frames/frame.h"

#include <gmock/gmock.h>

#include "app/types.h"
#include "base/describe.h"
#include "base/text/format.h"
#include "core/hub.h"
#include "engine/root/root_core.h"
#include "host/assets/bundle.h"
#include "host/device/device.h"
#include "host/input/input.h"
#include "host/ui/canvas.h"
#include "host/ui/rect.h"
#include "support/host_test.h"
#include "support/screens.h"
#include "ui/frames/frame_mgr.h"
#include "ui/frames/lazy_load_image.h"
#include "ui/frames/lazy_load_reference.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/frames/ui_logic_fact.h"

namespace velmora::Game::UI {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> trace;
std::vector<std::string> Taken() {
  return std::exchange(trace, {});
}

/// Writes down what happens to its screen, which is named after a letter.
class Screen : public UILogicBase {
 public:
  Screen() { NeedUpdateByFrame = true; }
  ~Screen() override { Note("gone"); }
  void OnInit() override {
    Note("init");
    if (onInit) onInit();
  }
  void OnShow(const Value& param) override {
    Note("show" + (param.IsNone() ? "" : " " + ToText(param)));
    if (onShow) onShow();
  }
  void OnShowRefresh(const Value& param) override { Note("refresh " + ToText(param)); }
  void OnHide() override {
    Note("hide");
    CloseFrame();  // closing what is closing does nothing
  }
  void Update() override { ++updates; }
  void Dispose() override { Note("dispose"); }

  static inline Delegate<void()> onInit, onShow;
  static inline int updates = 0;
  static inline bool fails = false;  // whatever it does ends with an exception

 private:
  void Note(const std::string& what) {
    if (Frame) name_ = Frame->ResName;
    trace.push_back(name_.substr(3, 1) + " " + what);
    if (fails && what != "gone") throw std::runtime_error(what);
  }
  std::string name_ = "UI-?";
};

class FrameTest : public HostTest {
 protected:
  FrameTest() {
    DescribeAll();
    Describe<Screen> logic("Test.Screen");
    logic.Base<UILogicBase>();
    for (const char* name : {"A", "B", "C", "D"}) logic.Note(UILogicHandler{Name(name)});
    UILogicFact::VettoInitialize();
    int order = 0;
    for (const char* name : {"A", "B", "C", "D", "Backblack"}) AddScreen(name, ++order);
    Events::UI::OnFrameOpen += [](const std::string& frame) { trace.push_back(frame.substr(3, 1) + " open"); };
    Events::UI::OnFrameClose += [](const std::string& frame) { trace.push_back(frame.substr(3, 1) + " close"); };
  }

  static std::string Name(const std::string& letter) { return "UI-" + letter + ".prefab"; }
  static void AddScreen(const std::string& letter, int order) {
    Screens::AddLayout(Name(letter), R"({"components": [{"$type": "Canvas", "Order": )" + std::to_string(order) +
                                         R"(}, {"$type": "UIRect"}]})");
  }
  std::shared_ptr<UILogicBase> Show(const std::string& letter, const Value& param = {}, bool withBack = false,
                                    const Value& openByParam = {}) {
    return frames.ShowFrame(Name(letter), param, withBack, openByParam);
  }
  /// Loads the screens, and closes them again.
  void Warm(const std::string& letters) {
    for (const char letter : letters) Show({letter});
    Step(static_cast<int>(letters.size()) + 1);
    for (const char letter : letters) Hide({letter});
    trace.clear();
  }
  void Hide(const std::string& letter, const Value& returnValue = {}) { frames.HideFrame(Name(letter), returnValue); }
  std::string Visible() {
    std::string all;
    for (const std::string& name : *frames.GetVisibleFrames())
      all += name == Name("Backblack") ? "#" : name.substr(3, 1);
    return all;
  }
  bool IsShown(const std::string& letter) {
    const auto frame = frames.GetFrame(Name(letter));
    return frame && frame->Visible();
  }

  const Screens screens;
  FrameMgr& frames = *FrameMgr::Instance();
};

TEST_F(FrameTest, OpensWithItsLogicAndIsKept) {
  EXPECT_FALSE(Show("A", 1)) << "it is loading";
  EXPECT_FALSE(Show("A", 2));
  EXPECT_EQ(Visible(), "A");
  Step();
  EXPECT_THAT(Taken(), ElementsAre("A init", "A show 1", "A open"));
  const std::shared_ptr<UILogicBase> logic = Show("A", 3);
  ASSERT_TRUE(logic);
  EXPECT_EQ(logic->RootObj()->Name(), "UI-A");
  EXPECT_EQ(logic->RootObj()->Parent(), screens.root);
  EXPECT_EQ(logic->RootObj()->Layer(), 15);
  EXPECT_EQ(logic->Canvas()->Camera(), FrameMgr::UICamera());
  Hide("A");
  EXPECT_FALSE(IsShown("A"));
  EXPECT_EQ(Show("A", 4), logic);
  EXPECT_THAT(Taken(), ElementsAre("A refresh 3", "A open", "A hide", "A close", "A show 4", "A open"));
}

TEST_F(FrameTest, ClosedWhileItLoadsItStaysAway) {
  frames.ShowFrame(Name("A"), {}, true);
  EXPECT_EQ(Visible(), "A#");
  Hide("A");
  EXPECT_EQ(Visible(), "") << "the backdrop goes with it";
  Step(3);
  EXPECT_THAT(Taken(), ElementsAre("A init"));
  EXPECT_FALSE(IsShown("A"));
  Show("A", 1);
  EXPECT_TRUE(IsShown("A"));
  trace.clear();

  // Closed and opened again before it is there: the last word counts.
  Show("B", 1);
  Hide("B");
  Show("B", 2);
  Step(2);
  EXPECT_THAT(Taken(), ElementsAre("B init", "B show 2", "B open"));

  // Destroyed before it is there: nothing is left of it.
  const size_t before = host::FindAll<host::Canvas>().size();
  Show("C");
  frames.HideFrame(Name("C"), {}, true, false, 0);
  EXPECT_FALSE(frames.GetFrame(Name("C")));
  Step(3);
  EXPECT_THAT(trace, IsEmpty());
  EXPECT_EQ(host::FindAll<host::Canvas>().size(), before);
}

TEST_F(FrameTest, AScreenWithoutALayoutIsNotOpened) {
  Warm("A");
  frames.ShowFrame("UI-No.prefab", {}, true);
  EXPECT_EQ(Visible(), "");
  EXPECT_FALSE(frames.GetFrame("UI-No.prefab"));

  // Its bundle has another content than the map says: an empty screen with its logic.
  Screens::Package(Name("B"), host::AssetKind::Text, {});
  RootCore::ResMgr()->RemoveAsset(Name("B"));
  Show("B");
  ASSERT_TRUE(StepUntil([&] { return IsShown("B"); }));
  EXPECT_THAT(Taken(), ElementsAre("B init", "B show", "B open"));
  Hide("B");
  EXPECT_FALSE(IsShown("B"));
}

TEST_F(FrameTest, ALevelThatLoadsTakesNoScreenAway) {
  Show("A");
  RootCore::ResMgr()->OnLeaveScene();
  frames.DestroyAllHiddenFrames();
  Step(5);
  EXPECT_FALSE(IsShown("A"));
  host::AddLevel("next", [] {});
  host::Scenes().Load("next", host::LoadMode::Single);
  AddScreen("A", 1);
  Step(5);
  EXPECT_TRUE(IsShown("A"));
  EXPECT_THAT(Taken(), ElementsAre("A init", "A show", "A open"));
}

TEST_F(FrameTest, OneOfAnOrderIsOpen) {
  Warm("ABC");
  frames.GetFrame(Name("C"))->UIPanel()->Order(1);
  Show("A");
  Show("B");
  Show("C");
  EXPECT_EQ(Visible(), "BC");
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::Contains(testing::HasSubstr("层级相同 UI-A.prefab被强制关闭了")));
  Events::UI::OnFrameClose += [this](const std::string& name) {
    if (name == Name("C")) Hide("A");
  };
  Show("A");
  EXPECT_FALSE(IsShown("A")) << "the one that had to go takes it along";
  EXPECT_EQ(Visible(), "B");
}

TEST_F(FrameTest, TheBackdropStandsBehindWhoeverWantsIt) {
  Warm("AB");
  Show("A", {}, true);
  Show("B", {}, true);
  EXPECT_EQ(Visible(), "A#B");
  Hide("B");
  EXPECT_EQ(Visible(), "A#");
  Show("A", {}, false);
  EXPECT_EQ(Visible(), "A") << "it wants it no more";
  Show("B", {}, true);
  frames.HideFramesExcept({Name("B")});
  EXPECT_EQ(Visible(), "B#");
}

TEST_F(FrameTest, TheOpenerComesBackWithTheAnswer) {
  Warm("ABCD");
  Show("B", {}, false, Name("A"));
  Hide("B", 5);
  EXPECT_THAT(Taken(), ElementsAre("B show", "B open", "B hide", "B close", "A show 5", "A open"));
  EXPECT_EQ(Visible(), "A");

  const ValueList chain{Name("C"), 1, Name("D"), 2, Name("A")};
  Show("B", {}, false, std::make_shared<ValueArray>(ValueArray{chain}));
  Taken();
  Hide("B");
  EXPECT_THAT(Taken(), ElementsAre("B hide", "B close", "C show 1", "C open", "D show 2", "D open"));
  Show("B", {}, false, Name("A"));
  frames.HideFrame(Name("B"), {}, false, true);
  Show("B", {}, false, 7);
  Hide("B");
  EXPECT_EQ(Visible(), "ACD");
  EXPECT_THAT(TakeLog(host::LogKind::Error),
              testing::Contains("UI-B.prefab ShowFrame OpenByParams type must be List<object> or Array openByParam"));

  Show("A")->ShowFrameByPanel(Name("B"), {}, false);
  Taken();
  frames.GetFrame(Name("B"))->LogicHandler->CloseFrame("yes");
  EXPECT_THAT(Taken(), ElementsAre("B hide", "B close", "A refresh yes", "A open"));
}

TEST_F(FrameTest, IsDestroyedAfterItsDelay) {
  Warm("AB");
  Show("A");
  frames.HideFrame(Name("A"), {}, true);
  Step(29, 1);
  Show("A");
  Step(5, 1);
  EXPECT_TRUE(IsShown("A")) << "it was wanted again";
  frames.UIDestroyLongDelay()[Name("A")] = 60;
  frames.HideFrame(Name("A"), {}, true);
  Step(59, 1);
  EXPECT_TRUE(frames.GetFrame(Name("A")));
  Taken();
  Step(2, 1);
  EXPECT_FALSE(frames.GetFrame(Name("A")));
  EXPECT_THAT(Taken(), ElementsAre("A dispose", "A gone"));
  EXPECT_FALSE(host::FindNode("UIRoot/UI-A"));
  Show("A");
  Step(2);
  EXPECT_THAT(Taken(), ElementsAre("A init", "A show", "A open")) << "a new one";

  frames.DestroyAllHiddenFrames();
  EXPECT_TRUE(frames.GetFrame(Name("A")));
  EXPECT_FALSE(frames.GetFrame(Name("B")));
}

TEST_F(FrameTest, ManyAreHiddenAtOnce) {
  Warm("ABCD");
  for (const char* name : {"A", "B", "C"}) Show(name);
  frames.HideFramesExcept({Name("B")});
  EXPECT_EQ(Visible(), "B");
  frames.HideAllFrames(false, {Name("A")});
  EXPECT_EQ(Visible(), "");
}

TEST_F(FrameTest, ALogicMayCloseItsScreenWhileItOpens) {
  Warm("A");
  Screen::onShow = [this] { frames.HideFrame(Name("A"), {}, true, false, 0); };
  EXPECT_FALSE(Show("A"));
  EXPECT_EQ(Visible(), "");
  Step();
  EXPECT_THAT(Taken(), ElementsAre("A show", "A hide", "A close", "A dispose", "A gone"));
  Show("A");
  Step(2);
  EXPECT_FALSE(frames.GetFrame(Name("A")));
  Screen::onShow = {};

  Screen::onInit = [this] { Hide("B"); };
  Show("B", {}, true);
  Step(2);
  Screen::onInit = {};
  EXPECT_FALSE(IsShown("B"));
  EXPECT_EQ(Visible(), "");
  Show("B");
  EXPECT_TRUE(IsShown("B"));
}

TEST_F(FrameTest, AMistakeInItsLogicKeepsNoScreenFromOpeningOrClosing) {
  Warm("AB");
  Screen::fails = true;
  Show("A", {}, false, Name("B"));
  EXPECT_TRUE(IsShown("A"));
  Show("A", 1, false, Name("B"));
  frames.HideFrame(Name("A"), {}, true, false, 0);
  EXPECT_FALSE(frames.GetFrame(Name("A")));
  EXPECT_TRUE(IsShown("B")) << "it comes back";
  EXPECT_EQ(TakeLog(host::LogKind::Exception).size(), 5u) << "each is logged";
  Screen::fails = false;
}

TEST_F(FrameTest, AScreenWithHalfALogicIsNotOpened) {
  Screen::onInit = [] { throw std::runtime_error("on purpose"); };
  Show("A", {}, true);
  Step(3);
  Screen::onInit = {};
  EXPECT_EQ(Visible(), "");
  EXPECT_FALSE(frames.GetFrame(Name("A")));
  EXPECT_EQ(TakeLog(host::LogKind::Exception).size(), 1u);
  Show("A");
  Step(2);
  EXPECT_TRUE(IsShown("A")) << "it is made anew";
}

/// Whoever sees it come or go closes the screen for good.
class Door : public GameUIComponent {
 public:
  void OnShow(const Value&) override { Close(); }
  void OnHide() override { Close(); }

 private:
  void Close() { FrameMgr::Instance()->HideFrame(LogicHandler->Frame->ResName, {}, true, false, 0); }
};

TEST_F(FrameTest, AWidgetMayCloseItsScreenWhileItIsShownOrHidden) {
  for (const bool show : {true, false}) {
    Warm("A");
    const std::shared_ptr<UILogicBase> logic = Show("A");
    const auto node = host::Node::Create("Door", logic->RootObj());
    node->Active(!show);
    GameUIComponent* door = logic->Make<Door>("Door").get();
    door->Visible(show);
    EXPECT_FALSE(frames.GetFrame(Name("A")));
    Step();
  }
}

TEST_F(FrameTest, TheBackdropNeedsNoneItself) {
  frames.ShowFrame(Name("Backblack"), {}, true);
  Step(2);
  frames.HideFrame(Name("Backblack"));
  EXPECT_EQ(Visible(), "");
}

TEST_F(FrameTest, TheScreenIsOutOfSightUntilItsPicturesAreThere) {
  Screens::AddLayout(Name("A"), R"({"components": [{"$type": "Canvas"}, {"$type": "UIRect"},
      {"$type": "Game.UI.LazyLoadReference", "EffectLoadOver": false, "Refs": [{"$node": "Icon"}]}],
      "children": [{"name": "Icon", "components": [{"$type": "Game.UI.LazyLoadImage", "SpriteName": "bag.png"}]}]})");
  Screens::Package("bag.png", host::AssetKind::Picture, host::Picture::Create(3, 2)->Png());
  Show("A");
  Step();
  EXPECT_THAT(Taken(), ElementsAre("A init", "A show"));
  const std::shared_ptr<Frame> frame = frames.GetFrame(Name("A"));
  const auto isAside = [&] { return frame->UIPanel()->Mode() == host::CanvasMode::World; };
  EXPECT_TRUE(isAside());

  const Ref<LazyLoadImage> icon = frame->GetCtrl("Icon")->Get<LazyLoadImage>();
  ASSERT_TRUE(StepUntil([&] { return icon->IsResOk(); }));
  EXPECT_EQ(icon->Sprite()->Area().width, 3);
  Step(5);
  EXPECT_TRUE(isAside()) << "the effects are still missing";
  frame->LogicHandler->lazyLoadReference()->EffectLoadOver = true;
  Step(2);
  EXPECT_FALSE(isAside());
  EXPECT_THAT(Taken(), ElementsAre("A open"));
  EXPECT_EQ(host::UIRect::Of(*frame->GameObject()).Size(), Vec2(1920, 1080));
}

TEST_F(FrameTest, WhoAsksAgainSeesTheScreenWithoutItsPictures) {
  Screens::AddLayout(Name("A"), R"({"components": [{"$type": "Canvas"}, {"$type": "UIRect"},
      {"$type": "Game.UI.LazyLoadReference", "EffectLoadOver": false}]})");
  Show("A");
  Step();
  EXPECT_EQ(frames.GetFrame(Name("A"))->UIPanel()->Mode(), host::CanvasMode::World);
  Taken();
  Show("A", 1);
  EXPECT_EQ(frames.GetFrame(Name("A"))->UIPanel()->Mode(), host::CanvasMode::Camera);
  EXPECT_THAT(Taken(), ElementsAre("A refresh 1", "A open"));
}

TEST_F(FrameTest, WantedAgainBeforeItHasOpenedItOpensWhole) {
  const std::string waits = R"(, {"$type": "Game.UI.LazyLoadReference", "EffectLoadOver": false})";
  const struct {
    std::string letter, more;
    bool isClosing;
  } cases[] = {{"A", waits + R"(, {"$type": "Canvas"})", false}, {"B", waits, false}, {"C", "", true}};
  for (const auto& [letter, more, isClosing] : cases) {
    Screens::AddLayout(Name(letter), R"({"components": [{"$type": "UIRect"}, {"$type": "CanvasGroup", "alpha": 0},
        {"$type": "TweenAlpha", "style": 3, "from": 0, "to": 1, "duration": 0.25},
        {"$type": "TweenScale", "style": 4})" +
                                         more + "]}");
    Show(letter);
    Step();
    const std::shared_ptr<Frame> frame = frames.GetFrame(Name(letter));
    frame->LogicHandler->OnShowTweenFinished = [] { trace.push_back("whole"); };
    if (isClosing) Hide(letter);
    Taken();
    Show(letter, 1);
    Step(16);
    EXPECT_THAT(Taken(), ElementsAre(letter + " refresh 1", letter + " open", "whole"));
    EXPECT_EQ(frame->GameObject()->Get<host::CanvasGroup>()->alpha, 1) << letter;
  }
}

TEST_F(FrameTest, WhoeverHidesAllGetsNoneBack) {
  Screens::AddLayout(Name("A"), R"({"components": [{"$type": "Canvas"}, {"$type": "UIRect"}]})");
  Screens::AddLayout(Name("B"), R"({"components": [{"$type": "Canvas", "Order": 5}, {"$type": "UIRect"},
      {"$type": "TweenAlpha", "style": 4, "duration": 0.3}]})");
  for (const bool byExcept : {false, true}) {
    frames.ShowFrame(Name("B"), {}, false, Name("A"));
    Step(2);
    frames.HideFrame(Name("B"));
    Step(2);
    byExcept ? frames.HideFramesExcept({}, false) : frames.HideAllFrames(false);
    Step(32);
    EXPECT_EQ(frames.GetVisibleFrames()->Size(), 0U) << byExcept;
  }
}

TEST_F(FrameTest, ClosedAndWantedAgainAScreenWaitsForNoPictures) {
  Screens::AddLayout(Name("A"), R"({"components": [{"$type": "Canvas"}, {"$type": "UIRect"},
      {"$type": "TweenAlpha", "style": 4}, {"$type": "Game.UI.LazyLoadReference", "EffectLoadOver": false}]})");
  Show("A");
  Step();
  const std::shared_ptr<Frame> frame = frames.GetFrame(Name("A"));
  EXPECT_EQ(frame->UIPanel()->Mode(), host::CanvasMode::World);
  Hide("A");
  EXPECT_TRUE(frame->IsClosing);
  Show("A", 1);
  EXPECT_EQ(frame->UIPanel()->Mode(), host::CanvasMode::Camera);
  EXPECT_THAT(Taken(), ElementsAre("A init", "A show", "A hide", "A refresh 1", "A open"));
}

TEST_F(FrameTest, OnlyVisibleScreensAreUpdated) {
  Warm("A");
  Screen::updates = 0;
  Step(32);
  EXPECT_EQ(Screen::updates, 0);
  Show("A");
  Step(32);
  EXPECT_EQ(Screen::updates, 8) << "every tenth of a second, in whole frames";
  FrameMgr::ShowUI(false);
  Step(32);
  EXPECT_EQ(Screen::updates, 8);
  Hide("A");
  FrameMgr::ShowUI(true);
  EXPECT_FALSE(IsShown("A")) << "it was closed in the dark";
}

TEST_F(FrameTest, FollowsTheShapeOfTheScreenAndTheTiltOfTheDevice) {
  std::vector<float> ratios;
  Events::UI::OnScreenRatioChanged += [&](float match) { ratios.push_back(match); };
  host::Screen().Resolution(1024, 768, true);
  Step();
  host::Screen().Resolution(768, 1024, true);
  Step();
  host::Screen().Resolution(2400, 1080, true);
  Step(3);
  EXPECT_THAT(ratios, ElementsAre(0, 1));
  host::Screen().Resolution(1024, 768, true);
  frames.Start();
  EXPECT_FLOAT_EQ(frames.UIEffectScaleFactor(), 0.75f);

  host::Input().Accelerate({0, -0.5f, 0.5f});
  Step(100);
  EXPECT_NEAR(frames.ParallaxShiftX(), 0, 1e-3f);
  host::Input().Accelerate({0.1f, -0.5f, 0.5f});
  Step();
  EXPECT_GT(frames.ParallaxShiftX(), 0.1f);
}

TEST_F(FrameTest, HasAButtonToCloseIt) {
  Screens::AddLayout(Name("A"), R"({"components": [{"$type": "Canvas"}, {"$type": "Raycaster"}], "children": [
      {"name": "Close", "components": [{"$type": "Image"}, {"$type": "Button"}]}]})");
  Warm("A");
  const std::shared_ptr<UILogicBase> logic = Show("A");
  logic->SetCloseBtnID("Close");
  logic->SetCloseBtnID("Nowhere");
  Tap({960, 540});
  EXPECT_FALSE(IsShown("A"));
}

TEST_F(FrameTest, ComesFromABundleAndTakesClicks) {
  const std::string_view shop = R"({"components": [{"$type": "Canvas"},
      {"$type": "Raycaster"}], "children": [{"name": "Buy", "components": [{"$type": "UIRect", "SizeDelta": [200, 80]},
      {"$type": "Image"}]}]})";
  Screens::Package("UI-Shop.prefab", host::AssetKind::Template, Bytes(shop.begin(), shop.end()));
  frames.ShowFrame("UI-Shop.prefab");
  ASSERT_TRUE(StepUntil([&] { return frames.GetFrame("UI-Shop.prefab")->Visible(); }));
  Step();
  int clicks = 0;
  EventTriggerListener::Get(host::FindNode("UI-Shop/Buy")).onClick += [&](const auto&) { ++clicks; };
  Tap({960, 540});
  Tap({960, 700});
  EXPECT_EQ(clicks, 1);
  frames.HideFrame("UI-Shop.prefab");
  Tap({960, 540});
  EXPECT_EQ(clicks, 1);
}

}  // namespace
}  // namespace velmora::Game::UI
