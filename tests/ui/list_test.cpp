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
#include "ui/widgets/game_image.h"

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

TEST_F(ListTest, WhatOthersHaveTakenOutStaysWithThem) {
  const auto list = Open<GameUIContainer>(plainList);
  const auto item = list->AddChild<Item>();
  EXPECT_EQ(list->ChildCount(), 1);
  item->gameObject->Parent(root);
  list->Clear();
  EXPECT_EQ(list->ChildCount(), 0);
  EXPECT_EQ(item->gameObject->Parent(), root);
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

  std::string heard;
  Functions::Common::GameButtonPlaySound +=
      [&](const std::string& name, const std::string&, const std::string&) { heard += "sound of " + name; };
  object->Add<host::Image>();
  other->Make<GameImage>(1)->AddClickCallBack([&](const auto&) {
    other->UnSpawn();
    other->EnsureSize<Item>(2);
  });
  EventTriggerListener::Get(object).onClick(object);
  EXPECT_EQ(heard, "sound of " + object->Name()) << "it has filled its own list anew";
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

  // Whoever fills an item finds out that there are more, or none.
  for (const int wanted : {4, 0}) {
    list->onUpdateItem = [&](const Ref<host::Node>&, int index) {
      list->onUpdateItem = {};
      EXPECT_EQ(index, 0);
      wanted > 0 ? list->EnsureSize<Item>(wanted) : list->Clear();
    };
    list->EnsureSize<Item>(2);
    Step(6);
    EXPECT_EQ(list->ChildCount(), wanted);
  }

  const auto fading = Open<GameTilePerUpdate>(R"({"name": "List", "components": [{"$type": "UIRect"},
      {"$type": "TweenAlpha", "style": 4, "duration": 0.25}], "children": [{"name": "Template"}]})");
  fading->onAddItem += [&](int) { fading->AddChild<Item>(); };
  fading->EnsureSize<Item>(12);
  Step(20);
  EXPECT_TRUE(fading->Visible()) << "it hides only for the change";
  EXPECT_EQ(fading->ChildCount(), 12);
}

/// A list of 3 columns in a view of 600 x 500. A step is 100 units.
class LoopTest : public ListTest {
 protected:
  void OpenLoop() {
    list = Open<GameTileLoop>(R"({"name": "View", "components": [{"$type": "UIRect", "SizeDelta": [600, 500]},
        {"$type": "Image"}, {"$type": "ScrollView", "content": {"$node": "View/List"}, "horizontal": false}],
        "children": [{"name": "List", "components": [{"$type": "UIRect", "AnchorMin": [0, 1], "AnchorMax": [0, 1],
        "Pivot": [0, 1], "SizeDelta": [600, 600]}, {"$type": "GridGroup", "cell": [190, 90], "spacing": [10, 10]},
        {"$type": "SizeFitter", "vertical": 2}], "children": [{"name": "Template", "components": [
        {"$type": "UIRect"}]}]}]})",
                              "View/List");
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
  OpenLoop();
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
  OpenLoop();
  list->EnsureSize<Item>(7);
  EXPECT_EQ(list->ChildCount(), 7);
  Step();
  EXPECT_EQ(Filled(), Range(0, 7));
  view->content->At({0, 100});
  Step();
  EXPECT_THAT(Filled(), IsEmpty());
}

TEST_F(LoopTest, ScrollsToAnEntry) {
  OpenLoop();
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
  OpenLoop();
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

/// A long list of some shape under a thumb. All lengths stand as (across, along) its direction.
struct Shape {
  enum Kind { Grid, Line, SizedLine };  // the last one gives items the sizes that they ask for

  bool vertical, fromStart;
  Kind kind;
  Vec2 item, view;
  int gap, edge;
  float margin;  // by which the list is narrower than its view

  std::string Two(Vec2 v) const {
    return "[" + ToText(vertical ? v.x : v.y) + ", " + ToText(vertical ? v.y : v.x) + "]";
  }
  std::string Layout() const {
    const std::string corner = vertical ? (fromStart ? "[0, 1]" : "[0, 0]") : (fromStart ? "[0, 1]" : "[1, 1]");
    const std::string spacing = ToText(gap), padding = ToText(edge), axis = vertical ? "vertical" : "horizontal";
    const std::string group =
        kind == Grid ? R"("GridGroup", "byColumns": )" + std::string(vertical ? "false" : "true") + R"(, "cell": )" +
                           Two(item) + R"(, "spacing": [)" + spacing + ", " + spacing + "]"
                     : std::string(vertical ? R"("ColumnGroup")" : R"("RowGroup")") + R"(, "spacing": )" + spacing +
                           R"(, "sizesItems": )" + (kind == SizedLine ? "true" : "false");
    return R"({"name": "View", "components": [{"$type": "UIRect", "SizeDelta": )" + Two(view) +
           R"(}, {"$type": "Image"}, {"$type": "ScrollView", "content": {"$node": "View/List"}, "horizontal": )" +
           (vertical ? "false" : "true") + R"(, "vertical": )" + (vertical ? "true" : "false") +
           R"(}], "children": [{"name": "List", "components": [{"$type": "UIRect", "AnchorMin": )" + corner +
           R"(, "AnchorMax": )" + corner + R"(, "Pivot": )" + corner + R"(, "SizeDelta": )" +
           Two(view - Vec2(margin, 0)) + R"(}, {"$type": )" + group + R"(, "Padding": {"left": )" + padding +
           R"(, "right": )" + padding + R"(, "top": )" + padding + R"(, "bottom": )" + padding +
           R"(}}, {"$type": "SizeFitter", ")" + axis + R"(": 2}], "children": [{"name": "Template", "components": [
           {"$type": "UIRect", "SizeDelta": )" +
           (kind == SizedLine ? "[70, 70]" : Two(item)) + R"(}, {"$type": "LayoutElement", "Preferred": )" +
           Two(kind == Line ? Vec2(-1, item.y) : item) +
           R"(}]}]}]}, {"name": "Fill", "components": [{"$type": "UIRect", "At": [-900, 0]}, {"$type": "Image"}]})";
  }
};

/// Where each entry has to be, worked out from the shape alone.
class LongList {
 public:
  LongList(const Shape& shape, int entries) : shape_(shape), entries_(entries) {
    const float room = shape.view.x - shape.margin - static_cast<float>(2 * shape.edge);
    while (shape.kind == Shape::Grid && static_cast<float>(perLine_ + 1) * Step().x - Gap() <= room) ++perLine_;
  }
  /// How far it can be scrolled.
  float Length() const {
    const int lines = (entries_ + perLine_ - 1) / perLine_;
    return static_cast<float>(lines) * Step().y - Gap() + static_cast<float>(2 * shape_.edge) - shape_.view.y;
  }
  /// From the start of the view to that of the entry.
  Vec2 PlaceOf(int entry, float scrolled) const {
    const auto edge = static_cast<float>(shape_.edge);
    return Vec2(static_cast<float>(entry % perLine_), static_cast<float>(entry / perLine_)) * Step() +
           Vec2(edge, edge - scrolled);
  }
  bool IsSeen(int entry, float scrolled) const {
    const float at = PlaceOf(entry, scrolled).y;
    return entry < entries_ && at < shape_.view.y && at + shape_.item.y > 0;
  }

 private:
  float Gap() const { return static_cast<float>(shape_.gap); }
  Vec2 Step() const { return shape_.item + Gap(); }

  const Shape shape_;
  const int entries_;
  int perLine_ = 1;
};

TEST_F(LoopTest, EveryListFollowsTheFinger) {
  constexpr int entries = 41;
  constexpr Vec2 middle(960, 540);
  std::vector<Shape> shapes;
  for (const bool vertical : {true, false}) {
    for (const bool fromStart : {true, false}) {
      for (const Shape::Kind kind : {Shape::Grid, Shape::Line, Shape::SizedLine}) {
        shapes.push_back({vertical, fromStart, kind, {190, 90}, {600, 500}, 10, 0, 0});
        shapes.push_back({vertical, fromStart, kind, {190, 90}, {720, 530}, 0, 35, 0});
        shapes.push_back({vertical, fromStart, kind, {75, 140}, {600, 450}, 25, 5, 40});
      }
    }
  }
  for (const Shape& shape : shapes) {
    const LongList wanted(shape, entries);
    const std::string name = (shape.vertical ? "vertical " : "horizontal ") + ToText(shape.fromStart) + " kind " +
                             ToText(int{shape.kind}) + " view " + ToText(shape.view.x);
    list = Open<GameTileLoop>(shape.Layout(), "View/List");
    list->IsUpToDownOrLeftToRight = shape.fromStart;
    list->onUpdateItem += [](const Ref<host::Node>& item, int index) { item->Name(std::to_string(index)); };
    logic->Make<GameUIComponent>("Fill")->AddClickCallBack([this](const auto&) { list->EnsureSize<Item>(entries); });
    view = root->GetBelow<host::ScrollView>();
    Step();
    Tap(middle - Vec2(900, 0));
    Step(2);

    float scrolled = 0;
    const auto check = [&] {
      std::vector<int> shown;
      for (int i = 0; i < list->ChildCount(); ++i) {
        const Ref<host::Node> item = list->GetChildByIndex(i);
        if (!item->Active()) continue;
        const int entry = std::stoi(item->Name());
        shown.push_back(entry);
        const host::UIRect& rect = host::UIRect::Of(*item);
        const Vec2 size = shape.vertical ? rect.Size() : Vec2(rect.Size().y, rect.Size().x);
        const Vec2 centre(view->Self().PointToLocal(item->Position()));  // its pivot, seen from that of the view
        const Vec2 from = shape.vertical ? Vec2(centre.x, -centre.y) : Vec2(-centre.y, centre.x);
        const Vec2 place = shape.view / 2.f + Vec2(from.x, shape.fromStart ? from.y : -from.y) - size / 2.f;
        const Vec2 right = wanted.PlaceOf(entry, scrolled);
        if (glm::distance(place, right) > 0.1f) {
          ADD_FAILURE() << name << ": " << entry << " at " << place.x << ", " << place.y << " instead of " << right.x
                        << ", " << right.y << ", scrolled by " << scrolled;
          return false;
        }
      }
      EXPECT_TRUE(std::is_sorted(shown.begin(), shown.end())) << name;
      for (int entry = 0; entry < entries; ++entry) {
        if (!wanted.IsSeen(entry, scrolled)) continue;
        if (std::count(shown.begin(), shown.end(), entry) == 1) continue;
        ADD_FAILURE() << name << ": " << entry << " is missing, scrolled by " << scrolled;
        return false;
      }
      return true;
    };
    /// Moves on by so much in each frame, as far as a hand reaches.
    const auto drag = [&](float speed) {
      const float sign = shape.vertical == shape.fromStart ? 1.f : -1.f;
      const Vec2 along = (shape.vertical ? Vec2(0, sign) : Vec2(sign, 0));
      Vec2 finger = middle - along * std::copysign(200.f, speed);
      host::Input().Press(finger);
      Step();
      host::Input().Move(finger += along * std::copysign(11.f, speed));  // from here on it holds the list
      Step();
      for (float way = 0; way < 400; way += std::abs(speed)) {
        host::Input().Move(finger += along * speed);
        scrolled += speed;
        Step();
        if (!check()) return false;
      }
      host::Input().Release();
      scrolled = std::clamp(scrolled, 0.f, wanted.Length());
      Step(2);
      return check();
    };
    bool isRight = check();
    for (int pass = 0; isRight && pass < 2; ++pass) {
      const float speed = pass == 0 ? 85.f : 390.f;
      while (isRight && scrolled < wanted.Length()) isRight = drag(speed);
      EXPECT_TRUE(wanted.IsSeen(entries - 1, scrolled));
      while (isRight && scrolled > 0) isRight = drag(-speed);
    }
    logic->Dispose();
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
  list->IsOpenAutoHide = true;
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

  list->RequestDataAction(ask);
  list->GetComponent<host::ScrollView>()->content->SizeDelta({0, 200});
  Drag({960, 400}, {960, 600}, 20);
  EXPECT_EQ(asked, 3) << "the end of a short list is always near";
}

TEST_F(ListTest, WhoScrollsByARowDoesNotHoldItDown) {
  const auto row = Open<GameUIComponent>(R"({"name": "View", "components": [{"$type": "UIRect",
      "SizeDelta": [200, 400]}, {"$type": "ScrollView", "content": {"$node": "View/List"}}], "children": [
      {"name": "List", "components": [{"$type": "UIRect", "SizeDelta": [200, 2000]}, {"$type": "Image"}]}]})",
                                         "View/List");
  std::string heard;
  row->AddPressUpCallBack([&](const auto&) { heard += "up "; });
  row->AddLongPressCallBack([&](const auto&) { heard += "press "; });
  row->AddLongPressTimeCallBack([&](const auto&, bool held) { heard += held ? "held " : "let go "; });
  row->AddClickCallBack([&](const auto&) { heard += "click "; });
  Drag({960, 400}, {960, 500}, 64);
  EXPECT_EQ(heard, "press up let go ");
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
