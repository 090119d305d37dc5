#include <gmock/gmock.h>

#include <numeric>

#include "app/types.h"
#include "base/text/format.h"
#include "core/hub.h"
#include "host/assets/build.h"
#include "host/input/input.h"
#include "host/ui/canvas.h"
#include "host/ui/text.h"
#include "support/host_test.h"
#include "support/screens.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/lists/game_scroll_view.h"
#include "ui/lists/game_tile_loop.h"
#include "ui/lists/layout_content_size_fitter.h"

namespace velmora::Game::UI {
namespace {

using testing::IsEmpty;

class Item : public GameUIComponent {};

class ListTest : public HostTest {
 protected:
  ListTest() { DescribeAll(); }

  /// Widgets on the controls of a screen without a camera: its units are pixels.
  template <class T>
  std::shared_ptr<T> Open(std::string_view children, const std::string& id = "List") {
    root = host::Build(R"({"name": "UI", "components": [{"$type": "Canvas"}, {"$type": "Raycaster"}], "children": [)" +
                       std::string(children) + "]}");
    logic->Init(root);
    return logic->Make<T>(id);
  }
  static std::string Names(GameUIContainer& list) {
    std::string names;
    for (int i = 0; i < list.ChildCount(); ++i) names += list.GetChildByIndex(i)->Name() + " ";
    return names;
  }

  const Screens screens;
  const std::shared_ptr<UILogicBase> logic = std::make_shared<UILogicBase>();
  Ref<host::Node> root;
};

constexpr const char* plainList = R"({"name": "List", "components": [{"$type": "UIRect"}], "children": [
    {"name": "Template", "components": [{"$type": "UIRect"}], "scale": [2, 2, 2]},
    {"name": "placed", "components": [{"$type": "UIRect", "At": [5, 6]}]}]})";

TEST_F(ListTest, ChildrenComeFromTheLayoutThePoolAndTheTemplate) {
  const auto list = Open<GameUIContainer>(plainList);
  EXPECT_EQ(list->ChildCount(), 0) << "what the layout has waits until it is wanted";
  const auto placed = list->AddChild<Item>(), copied = list->AddChild<Item>();
  EXPECT_EQ(Names(*list), "placed Template copy ");
  EXPECT_EQ(host::UIRect::Of(*placed->gameObject).At(), Vec2(5, 6));
  EXPECT_EQ(placed->gameObject->Scale(), Vec3(2));
  EXPECT_TRUE(copied->gameObject->ActiveInTree());

  EXPECT_EQ(list->RemoveChild<Item>(0), placed);
  EXPECT_FALSE(placed->gameObject->ActiveInTree());
  EXPECT_EQ(list->RemoveChildByIndex(0), copied);
  EXPECT_EQ(list->RemoveChildByIndex(0), nullptr);
  EXPECT_EQ(list->GetChildByIndex(-1), nullptr);
  EXPECT_EQ(list->AddChild<Item>(), placed) << "the first one first";
  EXPECT_TRUE(placed->FromPool);
  EXPECT_EQ(logic->getCompByObject(placed->gameObject), placed);

  host::Destroy(copied->gameObject);
  EXPECT_NE(list->AddChild<Item>(), copied) << "somebody else has destroyed it";
  list->RemoveChildByIndex(1);
  list->UseChildPool(false);
  const auto children = list->Children().size();
  list->Clear();
  Step();
  EXPECT_EQ(list->Children().size(), children - 1) << "what is destroyed is forgotten";
  EXPECT_FALSE(placed->gameObject);
}

TEST_F(ListTest, ThePoolHoldsTwoHundred) {
  const auto list = Open<GameUIContainer>(plainList);
  list->EnsureSize<Item>(201);
  const auto last = list->GetChild<Item>(200);
  list->Clear();
  EXPECT_FALSE(last->gameObject);
}

TEST_F(ListTest, ChildrenMayBeShared) {
  const auto list = Open<GameTile>(plainList);
  list->resTemplate = "row";
  list->EnsureSize<Item>(3);
  int clicks = 0;
  const auto item = list->GetChild<Item>(2);
  item->AddClickCallBack([&](const auto&) { ++clicks; });
  const Ref<host::Node> object = item->gameObject;
  logic->Dispose();
  EXPECT_EQ(list->ChildCount(), 0);
  EXPECT_FALSE(item->gameObject);

  list->Clear();
  logic->Init(root);
  const auto other = logic->Make<GameTile>("List");
  other->resTemplate = "row";
  other->EnsureSize<Item>(2);
  EXPECT_EQ(other->GetChildByIndex(1), object) << "the first one has become the template";
  EXPECT_NE(other->GetChild<Item>(1), item);
  EventTriggerListener::Get(object).onClick(object);
  EXPECT_EQ(clicks, 0);
}

TEST_F(ListTest, SurplusGoesFromTheFront) {
  const auto list = Open<GameTile>(plainList);
  list->EnsureSize<Item>(5);
  for (int i = 0; i < 5; ++i) list->GetChildByIndex(i)->Name(std::to_string(i));
  list->EnsureSize<Item>(2);
  EXPECT_EQ(Names(*list), "3 4 ");
  EXPECT_TRUE(list->Visible());
  EXPECT_EQ(list->GetChild<GameTile>(0), nullptr);

  list->ClearChildWhenShow = true;
  list->EnsureSize<Item>(3);
  EXPECT_EQ(list->ChildCount(), 3);
  logic->OnShow({});
  EXPECT_EQ(list->ChildCount(), 0);
}

TEST_F(ListTest, LongListsMayGrowFrameByFrame) {
  const auto list = Open<GameTilePerUpdate>(plainList);
  std::string heard;
  list->onUpdateItem += [&](const auto&, int index) { heard += "u" + std::to_string(index) + " "; };
  list->onAddItem += [&](int index) {
    list->AddChild<Item>();
    heard += "a" + std::to_string(index) + " ";
  };
  list->OnAddEnd += [&] { heard += "end "; };
  list->EnsureSize<Item>(3);
  EXPECT_EQ(heard, "u0 ");
  Step();
  EXPECT_EQ(heard, "u0 a1 ");
  Step(5);
  EXPECT_EQ(heard, "u0 a1 a2 end ");
  heard.clear();
  list->EnsureSize<Item>(6);
  list->Visible(false);
  Step(5);
  EXPECT_EQ(heard, "u0 u1 u2 u3 ") << "hidden, it stops";
  heard.clear();
  list->EnsureSize<Item>(1);
  EXPECT_EQ(heard, "u0 end ");
}

/// A list of 3 columns in a view of 600 x 500, or of 3 rows in one of 500 x 600. A step is 100 units.
class LoopTest : public ListTest {
 protected:
  void OpenLoop(bool vertical, bool fromStart = true) {
    const std::string pivot = vertical ? (fromStart ? "[0, 1]" : "[0, 0]") : (fromStart ? "[0, 1]" : "[1, 1]");
    list =
        Open<GameTileLoop>(std::string(R"({"name": "View", "components": [{"$type": "UIRect", "SizeDelta": )") +
                               (vertical ? "[600, 500]" : "[500, 600]") + R"(}, {"$type": "Image"}, {"$type":
        "ScrollView", "content": {"$node": "View/List"}, "horizontal": )" +
                               (vertical ? "false" : "true") + R"(, "vertical": )" + (vertical ? "true" : "false") +
                               R"(}], "children": [{"name": "List", "components": [{"$type": "UIRect", "AnchorMin": )" +
                               pivot + R"(, "AnchorMax": )" + pivot + R"(, "Pivot": )" + pivot +
                               R"(, "SizeDelta": [600, 600]}, {"$type": "GridGroup", "byColumns": )" +
                               (vertical ? "false" : "true") + R"(, "cell": )" +
                               (vertical ? "[190, 90]" : "[90, 190]") + R"(, "spacing": [10, 10]}, {"$type":
        "SizeFitter", ")" + (vertical ? "vertical" : "horizontal") +
                               R"(": 2}], "children": [{"name": "Template", "components": [{"$type": "UIRect"}]}]}]})",
                           "View/List");
    list->IsUpToDownOrLeftToRight = fromStart;
    list->onUpdateItem += [this](const Ref<host::Node>& item, int index) {
      item->Name(std::to_string(index));
      filled.push_back(index);
    };
    view = root->GetBelow<host::ScrollView>();
  }
  std::vector<int> Filled() { return std::exchange(filled, {}); }
  /// The data indices in view order, hidden items left out, with the place of the first.
  std::vector<int> Shown() {
    std::vector<int> shown;
    for (int i = 0; i < list->ChildCount(); ++i) {
      const Ref<host::Node> item = list->GetChildByIndex(i);
      if (item->Active()) shown.push_back(std::stoi(item->Name()));
    }
    return shown;
  }
  Vec2 PlaceOf(int index) {
    const Ref<host::Node> item = view->content->Self().Find(std::to_string(index));
    const Vec3 corner = view->Self().PointToLocal(item->Position());
    return Vec2(corner);
  }
  static std::vector<int> Range(int from, int to) {
    std::vector<int> all(static_cast<size_t>(to - from));
    std::iota(all.begin(), all.end(), from);
    return all;
  }

  std::shared_ptr<GameTileLoop> list;
  Ref<host::ScrollView> view;
  std::vector<int> filled;
};

TEST_F(LoopTest, AFewItemsShowALongList) {
  OpenLoop(true);
  list->EnsureSize<Item>(100);
  EXPECT_EQ(list->ChildCount(), 18) << "six rows of three";
  Step();
  EXPECT_EQ(Filled(), Range(0, 18));
  EXPECT_EQ(view->content->Size().y, 34 * 100 - 10);
  const Vec2 first = PlaceOf(0);

  view->content->At({0, 250});
  Step();
  EXPECT_EQ(Filled(), Range(18, 24)) << "two rows have left, and come in below";
  EXPECT_EQ(Shown(), Range(6, 24));
  EXPECT_EQ(PlaceOf(6), first + Vec2(0, 50));
  EXPECT_EQ(view->content->Size().y, 34 * 100 - 10);
  view->content->At({0, 40});
  Step();
  EXPECT_EQ(Filled(), Range(0, 6));
  EXPECT_EQ(Shown(), Range(0, 18));
  EXPECT_EQ(PlaceOf(0), first + Vec2(0, 40));

  view->content->At({0, 2000});
  Step();
  EXPECT_EQ(Filled(), Range(60, 78));
  view->content->At({0, 9999});
  Step(2);
  EXPECT_EQ(Shown(), Range(84, 100)) << "the last row is not full";
  EXPECT_EQ(view->Place(), Vec2(0, 0));
}

TEST_F(LoopTest, ShortListsStandStill) {
  OpenLoop(true);
  list->EnsureSize<Item>(7);
  EXPECT_EQ(list->ChildCount(), 7);
  Step();
  EXPECT_EQ(Filled(), Range(0, 7));
  view->content->At({0, 100});
  Step();
  EXPECT_THAT(Filled(), IsEmpty());
}

TEST_F(LoopTest, ScrollsToAnEntry) {
  OpenLoop(true);
  list->EnsureSize<Item>(100);
  list->ScrollTo(30);
  Step();
  const Vec2 first = PlaceOf(30);
  EXPECT_EQ(view->content->At().y, 1000) << "as soon as the items have their places";
  list->ScrollTo(99);
  Step();
  EXPECT_EQ(view->Place().y, 0);
  list->ScrollTo(4);
  Step();
  EXPECT_EQ(view->Place().y, 1);
  EXPECT_EQ(PlaceOf(0), first);

  // There and back in one frame.
  list->ScrollTo(99);
  Step();
  list->ScrollTo(0);
  list->AddOneData<Item>();
  list->RemoveOneData();
  list->ScrollTo(99);
  Step();
  EXPECT_EQ(Shown(), Range(84, 100));
}

TEST_F(LoopTest, EntriesComeAndGo) {
  OpenLoop(true);
  list->EnsureSize<Item>(17);
  Step();
  list->AddOneData<Item>();
  EXPECT_EQ(list->ChildCount(), 18);
  Step();
  Filled();
  list->AddOneData<Item>();
  EXPECT_EQ(list->ChildCount(), 18);
  EXPECT_EQ(Filled(), Range(0, 18));
  list->ScrollTo(18);
  Step(2);
  EXPECT_EQ(Shown(), Range(3, 19));
  list->RemoveOneData();
  list->RemoveOneData();
  Step(2);
  EXPECT_EQ(list->ChildCount(), 17);
  EXPECT_EQ(Shown(), Range(0, 17));
  list->Clear();
  list->RemoveOneData();
  Step();
  EXPECT_EQ(list->ChildCount(), 0);

  for (const int none : {0, -5}) {
    list->EnsureSize<Item>(100);
    list->ScrollTo(50);
    Step(2);
    EXPECT_GT(view->content->Size().y, 3000);
    list->EnsureSize<Item>(none);
    Step(2);
    EXPECT_LT(view->content->Size().y, 100) << "an empty list does not scroll";
  }
  list->AddOneData<Item>();
  Filled();
  Step();
  EXPECT_EQ(Filled(), Range(0, 1));
}

TEST_F(LoopTest, GoesInEveryDirection) {
  for (const auto& [vertical, fromStart, move] :
       {std::tuple(true, false, Vec2(0, -250)), {false, true, Vec2(-250, 0)}, {false, false, Vec2(250, 0)}}) {
    OpenLoop(vertical, fromStart);
    list->EnsureSize<Item>(100);
    Step();
    EXPECT_EQ(Filled(), Range(0, 18));
    view->content->At(move);
    Step();
    EXPECT_EQ(Filled(), Range(18, 24));
    EXPECT_EQ(Shown(), Range(6, 24));
    host::DestroyNow(root);
  }
}

TEST_F(ListTest, ScrollViewsAskForMore) {
  const auto list =
      Open<GameScrollView>(R"({"name": "List", "components": [{"$type": "UIRect", "SizeDelta": [200, 400]},
      {"$type": "Image"}, {"$type": "ScrollView", "content": {"$node": "List/Content"}, "horizontal": false}],
      "children": [{"name": "Content", "components": [{"$type": "UIRect", "AnchorMin": [0, 1], "AnchorMax": [1, 1],
      "Pivot": [0.5, 1], "SizeDelta": [0, 1400]}]}, {"name": "Up"}, {"name": "Down"}]})");
  const auto up = list->Make<GameUIComponent>("Up"), down = list->Make<GameUIComponent>("Down");
  int asked = 0;
  const Delegate<void()> ask([&] { ++asked; });
  list->RequestDataAction(ask);
  list->RequestDataActionOpposite(ask);
  list->RequestDataActionOpposite({});
  list->AddVerticalAutoHide(up, down, false);
  list->VerticalValue(0.2f);
  Step();
  EXPECT_TRUE(up->Visible() && down->Visible());
  Drag({960, 400}, {960, 570}, 17);
  EXPECT_EQ(asked, 0) << "near the end, but not pulled on";
  EXPECT_NEAR(list->VerticalValue(), 0.05f, 0.001f);
  Drag({960, 400}, {960, 600}, 20);
  EXPECT_EQ(asked, 1) << "once in a drag";
  EXPECT_FALSE(down->Visible());
  Drag({960, 400}, {960, 600}, 20);
  EXPECT_EQ(asked, 2);
  list->RequestDataAction({});
  Drag({960, 400}, {960, 600}, 20);
  EXPECT_EQ(asked, 2);

  list->ScrollTo(0, 1);
  EXPECT_EQ(list->VerticalValue(), 0);
  Step();
  EXPECT_EQ(list->VerticalValue(), 1);
  EXPECT_FALSE(up->Visible());
}

TEST_F(ListTest, AFitterSpeaksForAnother) {
  Open<GameUIComponent>(R"({"name": "List", "components": [{"$type": "UIRect"}, {"$type": "SizeFitter",
      "horizontal": 2, "vertical": 2}, {"$type": "Game.UI.LayoutContentSizeFitter", "HorizontalFit": 2,
      "RectTransform": {"$node": "Label"}}]}, {"name": "Label", "components": [{"$type": "UIRect"},
      {"$type": "Text", "FontSize": 20}]})");
  const Ref<host::Text> label = root->Find("Label")->Get<host::Text>();
  label->Font(host::Held(std::make_shared<host::Font>()));
  label->text("abcd");
  const host::UIRect& rect = host::UIRect::Of(*root->Find("List"));
  root->Find("List")->Get<LayoutContentSizeFitter>()->VerticalFit(host::Fit::Preferred);
  Step();
  EXPECT_EQ(rect.Size(), Vec2(40, 24));
}

}  // namespace
}  // namespace velmora::Game::UI
