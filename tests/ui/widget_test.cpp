#include <gmock/gmock.h>

#include <sstream>

#include "app/main.h"
#include "app/types.h"
#include "base/describe.h"
#include "core/hub.h"
#include "core/services/countdown_mod.h"
#include "host/assets/build.h"
#include "host/input/input.h"
#include "host/script/domain.h"
#include "host/ui/controls.h"
#include "support/host_test.h"
#include "support/quiet_main.h"
#include "support/screens.h"
#include "ui/frames/frame.h"
#include "ui/frames/ui_extensions.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/frames/ui_logic_fact.h"
#include "ui/frames/ui_tools.h"
#include "ui/widgets/drag_event_trigger_listener.h"
#include "ui_content/graphics/notch_screen.h"

namespace velmora::Game::UI {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::IsSupersetOf;

/// A screen of 1920 x 1080 units without a camera, so that units are pixels.
class WidgetTest : public HostTest {
 protected:
  WidgetTest() {
    DescribeAll();
    root = host::Build(R"({"name": "UI-Bag", "components": [{"$type": "Canvas"}, {"$type": "Raycaster"}], "children": [
        {"name": "Buy", "components": [{"$type": "UIRect", "SizeDelta": [200, 100]}, {"$type": "Image"}]},
        {"name": "Sell", "components": [{"$type": "UIRect", "SizeDelta": [200, 100], "At": [0, -200]},
         {"$type": "Image"}], "children": [{"name": "Badge"}]}]})");
    logic->Init(root);
    Step();
  }

  EventTriggerListener::VoidDelegate Say(const std::string& what) {
    return EventTriggerListener::VoidDelegate::While(logic.get(), [this, what](const auto&) { heard.push_back(what); });
  }
  std::vector<std::string> Heard() { return std::exchange(heard, {}); }
  void Press(Vec2 pixel = buy) {
    host::Input().Press(pixel);
    Step();
  }
  void Release() {
    host::Input().Release();
    Step();
  }

  static constexpr Vec2 buy{960, 540}, sell{960, 340};
  const Screens screens;
  Ref<host::Node> root;
  const std::shared_ptr<UILogicBase> logic = std::make_shared<UILogicBase>();
  std::vector<std::string> heard;
};

TEST_F(WidgetTest, ClicksReachTheirCallbacks) {
  const auto widget = logic->Make<GameUIComponent>("Buy");
  int clicks = 0;
  Events::UI::OnOneUIComponentClicked += [&] { ++clicks; };
  const auto first = Say("first"), second = Say("second");
  widget->AddClickCallBack(first);
  widget->AddClickCallBack(second);
  widget->AddClickCallBack(first);
  Tap(buy);
  EXPECT_THAT(Heard(), ElementsAre("second", "first")) << "held once, and last";
  EXPECT_EQ(UIExtensions::ToGameUIComponent(widget->gameObject), widget);
  widget->RemoveClickCallBack(first);
  widget->RemoveClickCallBack(second);
  Tap(buy);
  EXPECT_THAT(Heard(), IsEmpty());
  EXPECT_EQ(clicks, 2);
}

TEST_F(WidgetTest, ASingleClickWaitsForASecondOne) {
  const auto widget = logic->Make<GameUIComponent>("Buy");
  widget->AddClickCallBack(Say("click"));
  widget->AddDoubleClickCallBack(Say("double"));
  Tap(buy);
  EXPECT_THAT(Heard(), IsEmpty());
  Tap(buy);
  EXPECT_THAT(Heard(), ElementsAre("double"));
  Step(20);
  EXPECT_THAT(Heard(), IsEmpty());
  Tap(buy);
  Step(8);
  EXPECT_THAT(Heard(), IsEmpty());
  Step(3);
  EXPECT_THAT(Heard(), ElementsAre("click"));

  Tap(buy);
  root->Active(false);
  root->Active(true);
  Step(20);
  EXPECT_THAT(Heard(), IsEmpty()) << "it does not come when the screen opens again";
}

TEST_F(WidgetTest, ALongPressRepeatsFasterAndFaster) {
  const auto widget = logic->Make<GameUIComponent>("Buy");
  widget->AddLongPressCallBack(Say("more"));
  Press();
  EXPECT_EQ(Heard().size(), 1u);
  Step(14);
  EXPECT_EQ(Heard().size(), 0u);
  Step(2);
  EXPECT_EQ(Heard().size(), 1u) << "after half a second";
  Step(32);
  EXPECT_EQ(Heard().size(), 16u) << "then every second frame";
  Release();
  Heard();
  Step(32);
  EXPECT_THAT(Heard(), IsEmpty());

  // What is pressed goes away: nobody will ever lift the finger from it.
  Press();
  root->Active(false);
  Heard();
  Step(32);
  EXPECT_THAT(Heard(), IsEmpty());
  EXPECT_THAT(CountdownMod::Instance()->Functions(), IsEmpty());

  root->Active(true);
  Release();
  widget->gameObject->Add<host::Button>()->Interactable(false);
  Press();
  EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(WidgetTest, APressIsTimed) {
  const auto widget = logic->Make<GameUIComponent>("Buy");
  widget->AddLongPressTimeCallBack([&](const auto&, bool held) { heard.push_back(held ? "held" : "let go"); });
  for (const auto& [frames, answer] : {std::pair(25, "let go"), {40, "held"}}) {
    Press();
    Step(frames);
    Release();
    EXPECT_THAT(Heard(), ElementsAre(answer));
  }
  Press();
  Step(10);
  host::Input().Move({10, 10});
  Step();
  Release();
  EXPECT_THAT(Heard(), IsEmpty()) << "it has left the object";
}

TEST_F(WidgetTest, ItemsAreDraggedToBeDropped) {
  const auto from = logic->Make<GameUIComponent>("Buy"), to = logic->Make<GameUIComponent>("Sell");
  const Ref<host::Node> icon = host::Build(R"({"name": "Icon", "components": [{"$type": "UIRect"}]})", root);
  from->AddDragToDropClickCallBack([&](const Value& item, const auto&) { heard.push_back("take " + ToText(item)); },
                                   [&](const Value& item, const auto&, bool dropped) {
                                     heard.push_back((dropped ? "gone " : "back ") + ToText(item));
                                   },
                                   icon);
  DragEventTriggerListener::Get(from->gameObject).parameter = "sword";
  const auto say = [&](const char* what) {
    return [this, what](const Value& item) { heard.push_back(what + ToText(item)); };
  };
  to->AddDropEnterExitClickCallBack(say("drop "), say("over "), say("off "));
  from->AddPressDownCallBack(Say("down"));

  const auto drag = [&](int hold, Vec2 goal) {
    Press();
    Step(hold);
    host::Input().Move(goal);
    Step();
    const Vec2 place = host::UIRect::Of(*icon).At();
    Release();
    return place;
  };
  EXPECT_EQ(drag(50, sell), Vec2(0, -200)) << "it follows the finger";
  EXPECT_THAT(Heard(), ElementsAre("take sword", "over sword", "drop sword", "gone sword"));
  drag(50, {100, 100});
  EXPECT_THAT(Heard(), ElementsAre("take sword", "back sword"));
  drag(10, sell);
  EXPECT_THAT(Heard(), IsEmpty()) << "held too shortly";

  host::Build(R"({"name": "More", "components": [{"$type": "UIRect", "SizeDelta": [20, 20], "At": [50, 0]},
      {"$type": "Image"}, {"$type": "Button"}]})",
              from->gameObject);
  host::Build(R"({"name": "Story", "components": [{"$type": "UIRect", "SizeDelta": [20, 20], "At": [-60, 0]},
      {"$type": "Image"}, {"$type": "ScrollView"}]})",
              from->gameObject);
  // On its object, just beside, over a button on it, and after scrolling something on it.
  for (const auto& [x, goal] : {std::pair(1058.f, 1058.f), {1058, 1062}, {996, 1004}, {900, 920}}) {
    Press({x, 540});
    Step(50);
    host::Input().Move({goal, 540});
    Release();
    EXPECT_THAT(Heard(), ElementsAre("take sword", "back sword")) << "let go near where it was taken: " << goal;
    EXPECT_TRUE(DragEventTriggerListener::PointDragObject.IsNone());
  }

  Press();
  Step(50);
  DragEventTriggerListener::GetDragToDrop(from->gameObject, icon, true, false);  // its row is filled anew
  Release();
  EXPECT_TRUE(DragEventTriggerListener::PointDragObject.IsNone());
}

TEST_F(WidgetTest, UnboundOnesSaySo) {
  const auto widget = logic->Make<GameUIComponent>("Nowhere");
  EXPECT_FALSE(widget->gameObject);
  widget->Visible(true);
  widget->AddClickCallBack(Say("click"));
  EXPECT_EQ(widget->X(), 0);
  EXPECT_THAT(TakeLog(host::LogKind::Error),
              IsSupersetOf({"Game.UI.GameUIComponent.AddClickCallBack GameObject is null or Destroyed Nowhere",
                            "Game.UI.GameUIComponentGetX gameObject is null or Destroyed Nowhere"}));
}

/// Writes down what it hears.
class Panel : public GameUIComponent {
 public:
  void OnInit() override { needUpdateComponent = true; }
  void OnShow(const Value& param) override {
    heard += "show" + ToText(param) + " ";
    if (closes) Visible(false);
  }
  void OnHide() override {
    GameUIComponent::OnHide();
    heard += "hide ";
  }
  void OnUpdate() override { heard += "update "; }
  void Dispose() override { heard += "dispose "; }
  using GameUIComponent::Dispose;
  std::string Heard() { return std::exchange(heard, {}); }
  std::string heard;
  bool closes = false;
};

TEST_F(WidgetTest, ShowAndHide) {
  const auto panel = logic->Make<Panel>("Sell");
  panel->Parameter = 7;
  panel->Visible(true);
  EXPECT_EQ(panel->Heard(), "") << "it is visible";
  panel->Visible(false);
  panel->Visible(false);
  panel->Visible(true);
  EXPECT_EQ(panel->Heard(), "hide show7 ");
  logic->Update();
  panel->SetActive(false);
  EXPECT_TRUE(panel->CachedVisible());
  panel->SetActive(true);
  EXPECT_EQ(panel->Heard(), "update ");

  panel->Visible(false);
  panel->closes = true;
  panel->Visible(true);
  EXPECT_FALSE(panel->Visible()) << "its own wish counts";
  panel->closes = false;

  panel->X(30);
  panel->MoveVisible(false);
  EXPECT_EQ(panel->X(), 100000);
  panel->MoveVisible(true);
  EXPECT_EQ(panel->X(), 30);
  EXPECT_TRUE(panel->MoveVisible());

  panel->SetCloseBtnID("Badge");
  panel->Heard();
  EventTriggerListener::Get(panel->gameObject->Child(0)).onClick(nullptr);
  EXPECT_FALSE(panel->Visible());
}

TEST_F(WidgetTest, TheLogicHandsOnWhatHappensToTheScreen) {
  const auto panel = logic->Make<Panel>("Sell");
  const auto badge = panel->Make<Panel>("Badge");
  logic->OnShow(1);
  EXPECT_EQ(panel->Heard() + badge->Heard(), "show1 show1 ");
  panel->gameObject->Active(false);
  logic->OnShow(2);
  EXPECT_EQ(panel->Heard() + badge->Heard(), "") << "they are not to be seen";
  panel->gameObject->Active(true);
  logic->OnHide();
  EXPECT_EQ(panel->Heard() + badge->Heard(), "hide hide ");

  panel->Dispose(true);
  EXPECT_EQ(logic->GetCopiedComonents()->size(), 2u);
  panel->Dispose(false);
  EXPECT_EQ(badge->Heard(), "dispose dispose ");
  EXPECT_THAT(*logic->GetCopiedComonents(), IsEmpty());
}

/// Fails whenever its screen wants something of it.
class BrokenPanel : public GameUIComponent {
 public:
  void OnInit() override {
    needUpdateComponent = true;
    throw std::runtime_error("on purpose");
  }
  void OnShow(const Value&) override { throw std::runtime_error("on purpose"); }
  void OnHide() override { throw std::runtime_error("on purpose"); }
  void OnUpdate() override { throw std::runtime_error("on purpose"); }
};

TEST_F(WidgetTest, AMistakeInOneKeepsNothingFromTheOthers) {
  EXPECT_TRUE(UIExtensions::_LM(logic->LazyMake<BrokenPanel>("Buy")));
  const auto panel = logic->Make<Panel>("Sell");
  logic->OnShow(1);
  logic->Update();
  logic->OnHide();
  EXPECT_EQ(panel->Heard(), "show1 update hide ");
  EXPECT_EQ(TakeLog(host::LogKind::Exception).size(), 5u);

  for (int i = 0; i < 300; ++i) logic->Update();
  EXPECT_LE(TakeLog(host::LogKind::Exception).size(), 100u) << "it doesn't fill the log";
}

TEST_F(WidgetTest, LazyOnesAreBoundAtTheirFirstUse) {
  const auto panel = logic->LazyMake<Panel>("Sell");
  EXPECT_FALSE(UIExtensions::_LM_OK(panel));
  EXPECT_THROW(logic->LazyMake("Sell", panel), BadValue);
  EXPECT_EQ(UIExtensions::_LM(panel), panel);
  EXPECT_EQ(UIExtensions::_LM(panel), panel);
  EXPECT_EQ(panel->Heard(), "show ");
  EXPECT_FALSE(UIExtensions::_LM(logic->LazyMake<Panel>("Nowhere")));
  EXPECT_FALSE(UIExtensions::_LM(std::make_shared<Panel>()));
}

/// Its widgets are bound by their descriptions.
class ShopLogic : public UILogicBase {
 public:
  void OnBuy(Ref<host::Node> go) { clicked = go->Name(); }
  std::shared_ptr<Panel> buy, sell, missing;
  std::string clicked;
};
class ScriptShop : public host::Instance {
 public:
  std::shared_ptr<Panel> buy;
  void OnBuy(Ref<host::Node>) {}
};

TEST_F(WidgetTest, MembersAreBoundByTheirNotes) {
  Describe<ShopLogic>("Test.ShopLogic")
      .Base<UILogicBase>()
      .Note(UILogicHandler{"UI-Shop.prefab"})
      .Field("buy", &ShopLogic::buy, UIController{"Buy", "OnBuy"})
      .Field("sell", &ShopLogic::sell, UIController{"Sell", "OnNothing"})
      .Field("missing", &ShopLogic::missing, UIController{"Nowhere"})
      .Method("OnBuy", &ShopLogic::OnBuy);
  const auto shop = std::make_shared<ShopLogic>();
  shop->Init(root);
  Tap(buy);
  EXPECT_EQ(shop->clicked, "Buy");
  EXPECT_EQ(shop->getCompByObject(root->Find("Sell")), shop->sell);
  EXPECT_TRUE(shop->missing);
  EXPECT_THAT(TakeLog(host::LogKind::Error),
              IsSupersetOf({"can't find handler OnNothing", "can't assign Nowhere to missing"}));

  // A script class drives the same layout: it goes first. Its clicks are not bound by name.
  Describe<ScriptShop>("Script.Shop")
      .Script()
      .Extends<UILogicBase>()
      .Note(UILogicHandler{"UI-Shop.prefab"})
      .Field("buy", &ScriptShop::buy, UIController{"Buy", "OnBuy"})
      .Method("OnBuy", &ScriptShop::OnBuy);
  std::istringstream assembly("script-assembly 1\nScript.Shop");
  host::Domain domain(host::Jit::None);
  domain.Load(assembly);
  Main::VettoInitScriptRuntime(domain);
  UILogicFact::VettoInitialize();
  UILogicFact::VettoInitializeScriptRuntime(domain);
  Frame frame;
  frame.ResName = "UI-Shop.prefab";
  frame.GameObject(root);
  UILogicFact::MakeUILogic(frame);
  const auto* script = host::ToScript(frame.LogicHandler).As<ScriptShop>();
  ASSERT_TRUE(script);
  EXPECT_EQ(script->buy->gameObject, root->Find("Buy"));
  EXPECT_THAT(TakeLog(host::LogKind::Error),
              IsSupersetOf({"Autobinding IL method is not supported! Method: Script.Shop.OnBuy"}));
  frame.GameObject({});
}

TEST_F(WidgetTest, PanelsStandBesideTheirTargets) {
  const Ref<host::UIRect> canvas = &host::UIRect::Of(*root), target = &host::UIRect::Of(*root->Find("Sell"));
  const Ref<host::UIRect> tip = &host::UIRect::Of(*root->Find("Buy"));
  const auto anchor = [&](UISide source, UISide side, Vec2 factors) {
    UITools::AnchorTo(canvas, tip, source, canvas, target, side, factors);
    return tip->At();
  };
  EXPECT_EQ(anchor(UISide::Bottom, UISide::Top, {1, 1}), Vec2(0, -100));
  EXPECT_EQ(anchor(UISide::TopLeft, UISide::BottomRight, {1, 1}), Vec2(200, -300));
  EXPECT_EQ(anchor(UISide::Left, UISide::Right, {2, 1}), Vec2(300, -200));
  target->At({900, 0});
  UITools::AnchorTo_Pro(canvas, tip, UISide::Left, canvas, target, UISide::Right, {1, 1});
  EXPECT_EQ(tip->At(), Vec2(860, 0));
  Functions::Setting::GetNotchScreenOffsetPT += [] { return 40; };
  NotchScreenOffset::Refresh();
  UITools::AnchorTo_Pro(canvas, tip, UISide::Left, canvas, target, UISide::Right, {1, 1});
  EXPECT_EQ(tip->At(), Vec2(820, 0)) << "clear of a notch";

  const Rect area{-300, -300, 300, 300};  // its limits
  EXPECT_TRUE(UITools::SetUIArea(tip, area, canvas));
  EXPECT_EQ(tip->At(), Vec2(200, 0));
  EXPECT_FALSE(UITools::SetUIArea(tip, area, canvas));
  tip->At({-500, 400});
  UITools::SetUIArea(tip, area, canvas);
  EXPECT_EQ(tip->At(), Vec2(-160, 250));
  UITools::EquipTipsAnchorTo(canvas, tip, UISide::Left, canvas, target, UISide::Right, {1, 1}, area);
  EXPECT_EQ(tip->At(), Vec2(200, 0));
  UITools::EquipTipsAnchorTo(canvas, tip, UISide::Left, canvas, target, UISide::Right, {4.01f, 1}, area);
  EXPECT_EQ(tip->At(), Vec2(0, 0));
}

TEST_F(WidgetTest, SmallTools) {
  const Ref<host::Node> badge = root->Find("Sell/Badge");
  EXPECT_TRUE(UIExtensions::checkPathMatch(badge, "Sell:Badge"));
  EXPECT_TRUE(UIExtensions::checkPathMatch(badge, "UI-Bag:Sell:Badge"));
  EXPECT_FALSE(UIExtensions::checkPathMatch(badge, "Top:UI-Bag:Sell:Badge"));
  EXPECT_FALSE(UIExtensions::checkPathMatch(badge, "Buy:Badge"));
  EXPECT_EQ(UIExtensions::LoadPriority(badge), LoadPriority::Prior);
  badge->Tag("UI MostPrior");
  EXPECT_EQ(UIExtensions::LoadPriority(badge), LoadPriority::MostPrior);
  EXPECT_EQ(UITools::GetFuncName({}, "OnInit"), "<null>");
  EXPECT_EQ(UITools::GetFuncName(logic, "OnInit"), "Game.UI.UILogicBase/OnInit");
  EXPECT_EQ(Window::GetCtrl(root, "Sell,Badge"), badge);
  EXPECT_EQ(Window::GetCtrl(root, ""), root);
  EXPECT_FALSE(Window::GetCtrl(root, "Badge,Sell"));
}

}  // namespace
}  // namespace velmora::Game::UI
