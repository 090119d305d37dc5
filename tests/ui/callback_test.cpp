#include <gtest/gtest.h>

#include <functional>
#include <utility>

#include "app/types.h"
#include "base/describe.h"
#include "core/hub.h"
#include "host/ui/canvas.h"
#include "support/host_test.h"
#include "support/screens.h"
#include "ui/frames/frame.h"
#include "ui/frames/frame_mgr.h"
#include "ui/frames/ui_logic_base.h"
#include "ui/frames/ui_logic_fact.h"
#include "ui/lists/game_scroll_view.h"
#include "ui/lists/game_tile_loop.h"
#include "ui/widgets/game_image.h"
#include "ui/widgets/game_progress_bar.h"

// Whatever a widget calls back may close its screen for good, or destroy the widget.
namespace velmora::Game::UI {
namespace {

constexpr const char* screenName = "UI-A.prefab";

class Screen : public UILogicBase {};

class CallbackTest : public HostTest {
 protected:
  /// Makes one widget, which nobody but the screen holds, and has it call back.
  using Use = std::function<void(UILogicBase& logic, Ref<GameUIComponent>& widget)>;
  template <class W>
  static Use On(const char* id, std::function<void(W&)> use) {
    return [id, use](UILogicBase& logic, Ref<GameUIComponent>& widget) {
      W* made = logic.Make<W>(id).get();
      widget = made;
      use(*made);
    };
  }

  /// What a callback does, the first time that it comes.
  static inline Delegate<void()> act;
  static void Act() { std::exchange(act, {})(); }

  /// An item that calls back at one moment of its life.
  template <int Moment>
  struct Item : GameUIComponent {
    void OnInit() override { At(0); }
    void Dispose() override { At(1); }
    void OnShow(const Value&) override { At(2); }
    void OnHide() override { At(3); }
    using GameUIComponent::Dispose;
    static void At(int moment) {
      if (moment == Moment) Act();
    }
  };

  CallbackTest() {
    DescribeAll();
    Describe<Screen> logic("Test.Screen");
    logic.Base<UILogicBase>();
    logic.Note(UILogicHandler{screenName});
    UILogicFact::VettoInitialize();
    const std::string list = R"("components": [{"$type": "UIRect", "AnchorMin": [0, 1], "AnchorMax": [0, 1],
        "Pivot": [0, 1], "SizeDelta": [400, 400]}, {"$type": "ColumnGroup"}, {"$type": "SizeFitter", "vertical": 2}],
        "children": [{"name": "Template", "components": [{"$type": "UIRect"}]}])";
    Screens::AddLayout(screenName, R"({"components": [{"$type": "Canvas"}, {"$type": "UIRect"}, {"$type": "Raycaster"}],
        "children": [{"name": "Tile", )" +
                                       list + R"(},
          {"name": "Bar", "components": [{"$type": "UIRect"}, {"$type": "Slider"}, {"$type": "TweenScale"}],
           "children": [{"name": "Background", "children": [{"name": "Effect"}]},
           {"name": "Handle Slide Area", "children": [{"name": "Handle", "children": [{"name": "Effect"}]}]}]},
          {"name": "View", "components": [{"$type": "UIRect", "SizeDelta": [400, 400]}, {"$type": "Image"},
           {"$type": "ScrollView", "horizontal": false, "content": {"$node": "View/List"}}],
           "children": [{"name": "List", )" +
                                       list + "}]}]}");
  }

  std::shared_ptr<UILogicBase> Open() {
    FrameMgr& frames = *FrameMgr::Instance();
    frames.ShowFrame(screenName);
    EXPECT_TRUE(StepUntil([&] { return frames.GetFrame(screenName)->LogicHandler != nullptr; }));
    Step(2);
    return frames.GetFrame(screenName)->LogicHandler;
  }

  const Screens screens;
};

TEST_F(CallbackTest, MayCloseTheScreenOrDestroyTheWidget) {
  const Delegate<void()> call = Delegate<void()>::To<&CallbackTest::Act>();
  const Delegate<void(float)> callWithValue = [](float) { Act(); };
  const auto fill = [](GameTileLoop& list) {
    list.onUpdateItem = [](const auto&, int) {};
    list.EnsureSize<GameUIComponent>(30);
  };
  const auto pull = [this] { Drag({960, 500}, {960, 650}, 10); };

  const std::pair<const char*, Use> rows[] = {
      {"bar: value", On<GameProgressBar>("Bar",
                                         [&](GameProgressBar& bar) {
                                           bar.OnValueChanged = callWithValue;
                                           bar.SetValue(1, true);
                                         })},
      {"bar: range", On<GameProgressBar>("Bar",
                                         [&](GameProgressBar& bar) {
                                           bar.OnValueChanged = callWithValue;
                                           bar.SetMinValue(0.5f, true);
                                         })},
      {"moving bar: value", On<GameTweenProgressBar>("Bar",
                                                     [&](GameTweenProgressBar& bar) {
                                                       bar.OnValueChanged = callWithValue;
                                                       bar.Value(1);
                                                     })},
      {"moving bar: on its way", On<GameTweenProgressBar>("Bar",
                                                          [&](GameTweenProgressBar& bar) {
                                                            bar.Value(0.5f);
                                                            bar.OnValueChanged = callWithValue;
                                                            bar.TweenValue(0.25f);
                                                          })},
      {"moving bar: full", On<GameTweenProgressBar>("Bar",
                                                    [&](GameTweenProgressBar& bar) {
                                                      bar.Value(0.5f);
                                                      bar.OnValueChanged = [](float value) {
                                                        if (value == 1) Act();
                                                      };
                                                      bar.TweenValue(0.25f);
                                                    })},
      {"tween: end", On<GameUIComponent>("Bar", [&](GameUIComponent& bar) { bar.PlayTweenFowrard(call); })},
      {"tween: end, and hide", On<GameUIComponent>("Bar", [&](GameUIComponent& bar) { bar.PlayTweenAndHide(call); })},
      {"tween: without time", On<GameProgressBar>("Bar",
                                                  [&](GameProgressBar& bar) {
                                                    bar.OnValueChanged = callWithValue;
                                                    TweenProgressBarValue::Begin(bar.gameObject, 0, 0, 1, 0);
                                                  })},
      {"tween: shown value", On<GameUIComponent>("Bar",
                                                 [&](GameUIComponent& bar) {
                                                   const auto tween = bar.gameObject->Add<TweenExpSlider>();
                                                   tween->setAction(callWithValue);
                                                   tween->BeginTo(1);
                                                 })},
      {"container: item made", On<GameTile>("Tile", [](GameTile& tile) { tile.EnsureSize<Item<0>>(5); })},
      {"container: item removed", On<GameTile>("Tile",
                                               [](GameTile& tile) {
                                                 tile.EnsureSize<Item<1>>(5);
                                                 tile.EnsureSize<Item<1>>(1);
                                               })},
      {"container: cleared", On<GameTile>("Tile",
                                          [](GameTile& tile) {
                                            tile.UseChildPool(false);
                                            tile.EnsureSize<Item<1>>(5);
                                            tile.Clear();
                                          })},
      {"container: shared items", On<GameTile>("Tile",
                                               [](GameTile& tile) {
                                                 tile.resTemplate = "row";
                                                 tile.EnsureSize<Item<1>>(5);
                                                 tile.UnSpawn();
                                               })},
      {"container: hidden and shown", On<GameTile>("Tile",
                                                   [&](GameTile& tile) {
                                                     Functions::Guide::OnGameUIVisibleChange +=
                                                         [](const std::string&, bool) { Act(); };
                                                     tile.EnsureSize<GameUIComponent>(5);
                                                   })},
      {"growing list: item filled", On<GameTilePerUpdate>("Tile",
                                                          [&](GameTilePerUpdate& tile) {
                                                            tile.onUpdateItem = [](const auto&, int) { Act(); };
                                                            tile.EnsureSize<GameUIComponent>(5);
                                                          })},
      {"growing list: item wanted", On<GameTilePerUpdate>("Tile",
                                                          [&](GameTilePerUpdate& tile) {
                                                            tile.onAddItem = [](int) { Act(); };
                                                            tile.EnsureSize<GameUIComponent>(5);
                                                          })},
      {"growing list: end", On<GameTilePerUpdate>("Tile",
                                                  [&](GameTilePerUpdate& tile) {
                                                    tile.OnAddEnd = call;
                                                    tile.EnsureSize<GameUIComponent>(1);
                                                  })},
      {"long list: item filled", On<GameTileLoop>("View/List",
                                                  [&](GameTileLoop& list) {
                                                    fill(list);
                                                    list.onUpdateItem = [](const auto&, int) { Act(); };
                                                  })},
      {"long list: item made", On<GameTileLoop>("View/List", [](GameTileLoop& list) { list.EnsureSize<Item<0>>(30); })},
      {"long list: scrolled", On<GameTileLoop>("View/List",
                                               [&](GameTileLoop& list) {
                                                 fill(list);
                                                 Step(2);
                                                 list.onUpdateItem = [](const auto&, int) { Act(); };
                                                 list.ScrollTo(20);
                                               })},
      {"long list: one more", On<GameTileLoop>("View/List",
                                               [&](GameTileLoop& list) {
                                                 fill(list);
                                                 Step(2);
                                                 list.onUpdateItem = [](const auto&, int) { Act(); };
                                                 list.AddOneData<GameUIComponent>();
                                               })},
      {"view: wants more", On<GameScrollView>("View",
                                              [&](GameScrollView& view) {
                                                view.RequestDataAction(call);
                                                view.RequestDataActionOpposite(call);
                                                pull();
                                              })},
      {"view: moved", On<GameScrollView>("View",
                                         [&](GameScrollView& view) {
                                           view.ScrollViewValueChange([](Vec2) { Act(); });
                                           pull();
                                         })},
      {"view: arrows", On<GameScrollView>("View",
                                          [&](GameScrollView& view) {
                                            Functions::Guide::OnGameUIVisibleChange +=
                                                [](const std::string&, bool) { Act(); };
                                            view.AddVerticalAutoHide(view.Make<GameUIComponent>("List"),
                                                                     view.Make<GameUIComponent>("List"), false);
                                            pull();
                                          })},
      {"picture: clicked", On<GameImage>("View",
                                         [&](GameImage& image) {
                                           image.AddClickCallBack([](const auto&) { Act(); });
                                           Tap({960, 540});
                                         })},
  };

  Ref<GameUIComponent> widget;
  const std::pair<const char*, Delegate<void()>> ends[] = {
      {"screen", [] { FrameMgr::Instance()->HideFrame(screenName, {}, true, false, 0); }},
      {"object", [&] { host::Destroy(widget->gameObject); }},
      {"widget", [&] { widget->Dispose(false); }},
  };
  for (const auto& [name, use] : rows) {
    for (const auto& [what, end] : ends) {
      SCOPED_TRACE(std::string(name) + ", the end of the " + what);
      act = end;
      use(*Open(), widget);
      Step(40);
      EXPECT_FALSE(act) << "nobody called";
      act = {};
      Functions::Guide::OnGameUIVisibleChange.Dispose();
      FrameMgr::Instance()->HideFrame(screenName, {}, true, false, 0);
      Step();
    }
  }
}

}  // namespace
}  // namespace velmora::Game::UI
