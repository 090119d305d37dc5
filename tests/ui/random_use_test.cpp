#include <gmock/gmock.h>

#include <functional>
#include <map>
#include <random>
#include <set>

#include "app/types.h"
#include "base/describe.h"
#include "host/assets/build.h"
#include "host/ui/canvas.h"
#include "host/ui/rect.h"
#include "support/host_test.h"
#include "support/screens.h"
#include "ui/frames/frame_mgr.h"
#include "ui/frames/lazy_load_reference.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/frames/ui_logic_fact.h"
#include "ui/lists/game_tile_loop.h"
#include "ui/tween/ui_tweener.h"

// Screens and lists are used at random, over and over, and must come to rest as they should.
namespace velmora::Game::UI {
namespace {

class RandomUseTest : public HostTest {
 protected:
  RandomUseTest() { DescribeAll(); }

  static int Below(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
  static inline std::mt19937 random;

  const Screens screens;
};

constexpr int screenCount = 6;
std::string ScreenName(int i) {
  return std::string("UI-") + static_cast<char>('A' + i) + ".prefab";
}

/// A logic that opens and closes screens whatever it is told.
class Meddler : public UILogicBase {
 public:
  Meddler() { NeedUpdateByFrame = true; }
  void OnInit() override { Meddle(); }
  void OnShow(const Value&) override { Meddle(); }
  void OnShowRefresh(const Value&) override { Meddle(); }
  void OnFrameOpen() override { Meddle(); }
  void OnHide() override { Meddle(); }
  void Update() override { Meddle(); }

  static inline Delegate<void()> act;

 private:
  static void Meddle() {
    if (depth_ > 3) return;
    ++depth_;
    act();
    --depth_;
  }
  static inline int depth_ = 0;
};

TEST_F(RandomUseTest, ScreensComeToRest) {
  Describe<Meddler> logic("Test.Meddler");
  logic.Base<UILogicBase>();
  constexpr const char* kinds[screenCount] = {
      "",
      R"(, {"$type": "TweenAlpha", "style": 4, "duration": 0.2})",
      R"(, {"$type": "TweenAlpha", "style": 3, "duration": 0.2})",
      R"(, {"$type": "Game.UI.LazyLoadReference", "EffectLoadOver": false})",
      R"(, {"$type": "TweenAlpha", "style": 4}, {"$type": "Game.UI.LazyLoadReference", "EffectLoadOver": false})",
      ""};
  const auto add = [](const std::string& name, int order, const std::string& more) {
    Screens::AddLayout(name, R"({"components": [{"$type": "Canvas", "Order": )" + std::to_string(order) +
                                 R"(}, {"$type": "UIRect"})" + more + "]}");
  };
  for (int i = 0; i < screenCount; ++i) {
    logic.Note(UILogicHandler{ScreenName(i)});
    add(ScreenName(i), i == screenCount - 1 ? 1 : i, kinds[i]);  // two have the same order
  }
  add(FrameMgr::BLACK_BACKGROUND, 50, "");
  UILogicFact::VettoInitialize();

  FrameMgr& frames = *FrameMgr::Instance();
  const auto use = [&] {
    const std::string name = ScreenName(Below(screenCount)), other = ScreenName(Below(screenCount));
    const int what = Below(12);
    if (what < 5) frames.ShowFrame(name, 1, Below(3) == 0, Below(3) == 0 ? Value(other) : Value());
    if (what >= 5 && what < 9) frames.HideFrame(name, 2, Below(3) == 0, Below(2) == 0, Below(2) == 0 ? 0 : 0.3f);
    if (what == 9) frames.HideFramesExcept({name}, Below(2) == 0);
    if (what == 10) frames.HideAllFrames(Below(2) == 0, {name});
    if (what == 11) frames.DestroyAllHiddenFrames();
  };
  for (unsigned seed = 0; seed < 300; ++seed) {
    random.seed(seed);
    Meddler::act = [&] {
      if (Below(5) == 0) use();
    };
    for (int i = 0; i < 60; ++i) {
      use();
      Step(Below(4));
    }
    Meddler::act = {};
    Step(50);

    bool wanted = false;
    std::map<int, std::string> byOrder;
    for (const std::string& name : *frames.GetVisibleFrames()) {
      const std::shared_ptr<Frame> frame = frames.GetFrame(name);
      ASSERT_TRUE(frame && frame->Visible() && !frame->IsClosing) << seed << " " << name;
      ASSERT_TRUE(byOrder.emplace(frame->UIPanel()->Order(), name).second) << seed << " " << name;
      wanted |= frame->HasBlackBg;
    }
    ASSERT_EQ(frames.IsVisible(FrameMgr::BLACK_BACKGROUND), wanted) << seed;
    for (int i = 0; i < screenCount; ++i) {
      const std::shared_ptr<Frame> frame = frames.GetFrame(ScreenName(i));
      ASSERT_TRUE(!frame || frame->Visible() == frames.IsVisible(frame->ResName)) << seed << " " << frame->ResName;
    }
  }
}

TEST_F(RandomUseTest, ListsShowWhatStandsInTheirView) {
  constexpr float step = 100, height = 500;
  for (unsigned seed = 0; seed < 300; ++seed) {
    random.seed(seed);
    const Ref<host::Node> root = host::Build(R"({"components": [{"$type": "Canvas"}], "children": [{"name": "View",
        "components": [{"$type": "UIRect", "SizeDelta": [600, 500]}, {"$type": "ScrollView", "horizontal": false,
        "content": {"$node": "View/List"}}], "children": [{"name": "List", "components": [{"$type": "UIRect",
        "AnchorMin": [0, 1], "AnchorMax": [0, 1], "Pivot": [0, 1], "SizeDelta": [600, 600]}, {"$type": "GridGroup",
        "cell": [190, 90], "spacing": [10, 10]}, {"$type": "SizeFitter", "vertical": 2}], "children": [
        {"name": "Template", "components": [{"$type": "UIRect"}]}]}]}]})");
    const auto logic = std::make_shared<UILogicBase>();
    logic->Init(root);
    const auto list = logic->Make<GameTileLoop>("View/List");
    const Ref<host::UIRect> content = root->GetBelow<host::ScrollView>()->content;

    int count = 20;
    const auto use = [&](int what) {
      if (what == 0) list->EnsureSize<GameUIComponent>(count = Below(90));
      if (what == 1) {
        ++count;
        list->AddOneData<GameUIComponent>();
      }
      if (what == 2) {
        count = std::max(0, count - 1);
        list->RemoveOneData();
      }
      if (what == 3) list->ScrollTo(Below(90));
    };
    bool meddles = false;  // whoever fills an item uses the list, too
    list->onUpdateItem += [&](const Ref<host::Node>& item, int index) {
      item->Name(std::to_string(index));
      if (meddles && Below(9) == 0) use(Below(4));
    };
    list->EnsureSize<GameUIComponent>(count);
    for (int i = 0; i < 20; ++i) {
      const int what = Below(6);
      meddles = Below(2) == 0;
      use(what);
      if (what > 3) {
        Step(2);
        content->At(content->At() + Vec2(0, Below(1000) - 500));
      }
      if (Below(3) == 0) continue;
      Step();
      meddles = false;
      Step(3);

      std::map<int, Ref<host::Node>> shown;
      for (int item = 0; item < list->ChildCount(); ++item) {
        const Ref<host::Node> object = list->GetChildByIndex(item);
        if (!object->Active()) continue;
        ASSERT_TRUE(shown.emplace(std::stoi(object->Name()), object).second) << seed;
      }
      for (int entry = 0; entry < count; ++entry) {
        const float top = static_cast<float>(entry / 3) * step - content->At().y;
        if (top + step <= 11 || top >= height - 1) continue;  // out of sight
        ASSERT_TRUE(shown.contains(entry)) << seed << ": " << entry << " of " << count;
        const Vec3 centre = root->Find("View")->PointToLocal(shown[entry]->Position());
        ASSERT_NEAR(height / 2 - centre.y, top + 45, 1) << seed << ": " << entry << " of " << count;
      }
    }
    host::DestroyNow(root);
  }
}

/// An item that uses its list whatever happens to it.
class BusyItem : public GameUIComponent {
 public:
  void OnInit() override { Use(); }
  void Dispose() override {
    Use();
    if (fails) throw std::runtime_error("mine");
  }
  void OnShow(const Value&) override { Use(); }
  using GameUIComponent::Dispose;

  static inline Delegate<void()> act;
  static inline bool fails = false;

 private:
  static void Use() {
    if (depth_ > 3) return;
    ++depth_;
    act();
    --depth_;
  }
  static inline int depth_ = 0;
};

TEST_F(RandomUseTest, ItemsOfAListStandThereOnce) {
  for (unsigned seed = 0; seed < 500; ++seed) {
    random.seed(seed);
    const Ref<host::Node> root = host::Build(R"({"children": [{"name": "List", "components": [{"$type": "UIRect"}],
        "children": [{"name": "Template", "components": [{"$type": "UIRect"}]}]}]})");
    const auto logic = std::make_shared<UILogicBase>();
    logic->Init(root);
    const std::shared_ptr<GameTile> list =
        Below(2) == 0 ? logic->Make<GameTile>("List") : logic->Make<GameTilePerUpdate>("List");
    const auto use = [&] {
      switch (Below(8)) {
        case 0:
          return list->Clear();
        case 1:
          return list->Visible(!list->Visible());
        case 2:
          return list->UseChildPool(!list->UseChildPool());
        case 3:
          list->RemoveChildByIndex(Below(4));
          return;
        case 4:
          list->AddChild<BusyItem>();
          return;
        default:
          return list->EnsureSize<BusyItem>(Below(8));
      }
    };
    BusyItem::act = [&] {
      if (Below(3) == 0) use();
    };
    BusyItem::fails = Below(2) == 0;
    for (int i = 0; i < 20; ++i) {
      use();
      Step(Below(2));
    }
    BusyItem::act = {};
    list->Clear();
    for (int count = 1; count < 8; ++count) {
      list->AddChild<BusyItem>();
      std::set<std::shared_ptr<BusyItem>> items;
      for (int i = 0; i < list->ChildCount(); ++i) items.insert(list->GetChild<BusyItem>(i));
      ASSERT_EQ(list->ChildCount(), count) << seed;
      ASSERT_EQ(items.size(), static_cast<size_t>(count)) << seed;
    }
    logic->Dispose();
    host::DestroyNow(root);
    EXPECT_THAT(TakeLog(host::LogKind::Exception), testing::Each(testing::HasSubstr("mine")));
  }
}

/// Changes something whenever its rectangle does.
class Fidget : public host::Component {
 public:
  void SwitchedOn() override { act(); }
  void SwitchedOff() override { act(); }
  void RectChanged() override { act(); }
  void ParentChanged(bool) override { act(); }

  static inline Delegate<void()> act;
};

TEST_F(RandomUseTest, PartsOfScreensGoAtAnyMoment) {
  constexpr const char* kinds[] = {"Image",         "RawImage",   "RowGroup",      "ColumnGroup", "GridGroup",
                                   "SizeFitter",    "Mask",       "Shadow",        "Canvas",      "CanvasGroup",
                                   "LayoutElement", "Toggle",     "Slider",        "ScrollView",  "ToggleGroup",
                                   "TweenAlpha",    "TweenScale", "TweenPosition", "Raycaster",   "Button",
                                   "Text",          "InputField"};
  Describe<Fidget>("Test.Fidget");
  Ref<host::Node> root;
  int depth = 0;
  std::function<void()> use;
  const Delegate<void()> finished = [&] { use(); };
  const auto one = [&root] {
    const auto all = root->GetAllBelow<host::UIRect>();
    return &all[static_cast<size_t>(Below(static_cast<int>(all.size())))]->Self();
  };
  use = [&] {
    if (!root || depth > 3 || Below(3) == 0) return;
    ++depth;
    const Ref<host::Node> node = one(), other = one();
    const Ref<host::UIRect> rect = node->Get<host::UIRect>();
    switch (Below(12)) {
      case 0:
        if (node != root) Below(2) == 0 ? host::Destroy(node) : host::DestroyNow(node);
        break;
      case 1:
        node->Active(!node->Active());
        break;
      case 2:
        if (node != root) node->Parent(other, Below(2) == 0);
        break;
      case 3:
        rect->SizeDelta(Vec2(Below(300), Below(300)));
        break;
      case 4:
        rect->AnchorMax(Vec2(Below(3), Below(3)) / 2.f);
        break;
      case 5:
        node->Sibling(Below(4));
        break;
      case 6:
        if (root->GetAllBelow<host::UIRect>().size() < 40) node->Copy(other);
        break;
      case 7:
        if (const auto parts = node->GetAll<host::Component>(); !parts.empty()) {
          const Ref<host::Component> part = parts[static_cast<size_t>(Below(static_cast<int>(parts.size())))];
          if (!part.As<host::UIRect>()) Below(3) > 0 ? part->Enabled(!part->Enabled()) : host::DestroyNow(part);
        }
        break;
      case 8:
        for (const Ref<UITweener>& tween : node->GetAll<UITweener>()) {
          if (!tween) continue;
          tween->duration = Below(2) == 0 ? 0 : 0.1f;
          tween->AddOnFinished(finished);
          tween->ResetToBeginning();
          if (tween) tween->PlayForward();
        }
        break;
      default: {
        const Ref<host::Node> fresh = host::Node::Create("part", other);
        fresh->Add<host::UIRect>();
        for (int i = Below(4); i > 0; --i) fresh->Add(*Types::Named(kinds[Below(std::size(kinds))]));
        if (const auto view = fresh->Get<host::ScrollView>()) {
          view->content = rect;
          view->Changed += [&use](Vec2) { use(); };
        }
        if (const auto toggle = fresh->Get<host::Toggle>()) {
          toggle->Group(host::FindOne<host::ToggleGroup>());
          toggle->Changed += [&use](bool) { use(); };
        }
        if (const auto button = fresh->Get<host::Button>()) button->Clicked += finished;
        if (Below(2) == 0) fresh->Add<Fidget>();
      }
    }
    --depth;
  };
  for (unsigned seed = 0; seed < 1000; ++seed) {
    random.seed(seed);
    root = host::Build(R"({"components": [{"$type": "Canvas"}, {"$type": "UIRect"}, {"$type": "Raycaster"}]})");
    Fidget::act = [&] { use(); };
    for (int i = 0; i < 40; ++i) {
      use();
      if (Below(8) == 0) Tap(Vec2(Below(1920), Below(1080)));
      Step(Below(3));
    }
    Fidget::act = {};
    Step(20);
    ASSERT_TRUE(TakeLog(host::LogKind::Exception).empty()) << seed;
    host::DestroyNow(root);
  }
}

}  // namespace
}  // namespace velmora::Game::UI
