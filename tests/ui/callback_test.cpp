#include "support/callback_test.h"

#include <gtest/gtest.h>

#include "app/types.h"
#include "core/hub.h"
#include "host/device/files.h"
#include "host/draw/picture.h"
#include "host/ui/rect.h"
#include "ui/frames/ui_tools.h"
#include "ui/lists/game_scroll_view.h"
#include "ui/lists/game_tile_loop.h"
#include "ui/widgets/drag_event_trigger_listener.h"
#include "ui/widgets/game_progress_bar.h"
#include "ui/widgets/visibility_widgets.h"

namespace velmora::Game::UI {
namespace {

const std::string list = R"("components": [{"$type": "UIRect", "AnchorMin": [0, 1], "AnchorMax": [0, 1],
    "Pivot": [0, 1], "SizeDelta": [400, 400]}, {"$type": "ColumnGroup"}, {"$type": "SizeFitter", "vertical": 2}],
    "children": [{"name": "Template", "components": [{"$type": "UIRect"}]}])";

// The screen has 1920 x 1080 units, which are pixels.
const std::string controls = R"(
    {"name": "Tile", )" + list +
                             R"(},
    {"name": "Bar", "components": [{"$type": "UIRect"}, {"$type": "Slider"}, {"$type": "TweenScale"},
      {"$type": "TweenAlpha"}],
     "children": [{"name": "Background", "children": [{"name": "Effect"}]},
      {"name": "Handle Slide Area", "children": [{"name": "Handle", "children": [{"name": "Effect"}]}]}]},
    {"name": "View", "components": [{"$type": "UIRect", "SizeDelta": [400, 400]}, {"$type": "Image"},
      {"$type": "ScrollView", "horizontal": false, "content": {"$node": "View/List"}}],
     "children": [{"name": "List", )" +
                             list + R"(}]},
    {"name": "Board", "components": [{"$type": "UIRect", "SizeDelta": [400, 400], "At": [-600, 0]},
      {"$type": "Image"}],
     "children": [{"name": "Item", "components": [{"$type": "UIRect"}, {"$type": "Image"}, {"$type": "Button"}]}]},
    {"name": "Switch", "components": [{"$type": "UIRect", "At": [600, 0]}, {"$type": "Image"},
      {"$type": "Toggle", "check": {"$node": "Switch/Checkmark"}}],
     "children": [{"name": "Background", "components": [{"$type": "UIRect"}]},
      {"name": "Checkmark", "components": [{"$type": "UIRect"}, {"$type": "Image"}]}]},
    {"name": "Rival", "components": [{"$type": "UIRect", "At": [600, 300]}, {"$type": "Image"},
      {"$type": "Toggle"}]},
    {"name": "Input", "components": [{"$type": "UIRect", "At": [0, -400]}, {"$type": "InputField", "label": {"$node": "Input"}},
      {"$type": "Text"}]},
    {"name": "Icon", "components": [{"$type": "UIRect", "At": [300, -400]}, {"$type": "Game.UI.LazyLoadImage"}]},
    {"name": "Photo", "components": [{"$type": "UIRect", "At": [600, -400]}, {"$type": "RawImage"},
      {"$type": "Game.UI.LazyResLoader", "RawImage": {"$node": "Photo"}}]},
    {"name": "Panel", "components": [{"$type": "UIRect", "At": [0, 400]}, {"$type": "Image"}],
     "children": [{"name": "Backblackimage", "components": [{"$type": "UIRect"}, {"$type": "Image"}]}]})";
constexpr Vec2 item{360, 540}, edge{360, 700}, toggle{1560, 540}, rival{1560, 840}, panel{960, 940};

class WidgetCallbackTest : public CallbackTest<HostTest> {
 protected:
  WidgetCallbackTest() {
    DescribeAll();
    Stand(controls);
  }

  void Press(Vec2 pixel, int frames = 1) {
    host::Input().Press(pixel);
    Step(frames);
  }
  void Release() {
    host::Input().Release();
    Step();
  }

  /// A widget that calls back at one moment of its life.
  enum Moment { Made, Disposed, Shown, Hidden, Updated };
  template <Moment moment>
  struct Witness : GameUIComponent {
    void OnInit() override {
      needUpdateComponent = true;
      At(Made);
    }
    void Dispose() override { At(Disposed); }
    void OnShow(const Value&) override { At(Shown); }
    void OnHide() override {
      GameUIComponent::OnHide();
      At(Hidden);
    }
    void OnUpdate() override { At(Updated); }
    using GameUIComponent::Dispose;
    static void At(Moment now) {
      if (now == moment) Act();
    }
  };
};

TEST_F(WidgetCallbackTest, OfBars) {
  using Bar = GameProgressBar;
  Try<Bar>("Bar", "value", [](Bar& bar) {
    bar.OnValueChanged = calls;
    bar.SetValue(1, true);
  });
  Try<Bar>("Bar", "range", [](Bar& bar) {
    bar.OnValueChanged = calls;
    bar.SetMinValue(0.5f, true);
  });
  Try<Bar>("Bar", "tween without time", [](Bar& bar) {
    bar.OnValueChanged = calls;
    TweenProgressBarValue::Begin(bar.gameObject, 0, 0, 1, 0);
  });

  using MovingBar = GameTweenProgressBar;
  Try<MovingBar>("Bar", "value at once", [](MovingBar& bar) {
    bar.OnValueChanged = calls;
    bar.Value(1);
  });
  Try<MovingBar>("Bar", "value on its way", [](MovingBar& bar) {
    bar.Value(0.5f);
    bar.OnValueChanged = calls;
    bar.TweenValue(0.25f);
  });
  Try<MovingBar>("Bar", "full", [](MovingBar& bar) {
    bar.Value(0.5f);
    bar.OnValueChanged = [](float value) {
      if (value == 1) Act();
    };
    bar.TweenValue(0.25f);
  });
}

TEST_F(WidgetCallbackTest, OfTweens) {
  using Widget = GameUIComponent;
  Try<Widget>("Bar", "end", [](Widget& bar) { bar.PlayTweenFowrard(calls); });
  Try<Widget>("Bar", "end, and hide", [](Widget& bar) { bar.PlayTweenAndHide(calls); });
  Try<Widget>("Bar", "end of the first", [](Widget& bar) {
    const Ref<UITweener> first = bar.gameObject->Get<UITweener>();
    first->duration = 0;
    first->SetOnFinished(calls);
    bar.PlayTweenAndHide();
  });
  Try<Widget>("Bar", "end in a group", [](Widget& bar) {
    TweenGroup group = UITools::GetTweenGroup(bar).begin()->second;
    for (const Ref<UITweener>& tween : group.Tweens()) {
      tween->duration = 0;
      tween->SetOnFinished(calls);
    }
    group.ResetAndPlayForward();
  });
  Try<Widget>("Bar", "shown value", [](Widget& bar) {
    const auto tween = bar.gameObject->Add<TweenExpSlider>();
    tween->setAction(calls);
    tween->BeginTo(1);
  });
}

TEST_F(WidgetCallbackTest, OfContainers) {
  Try<GameTile>("Tile", "item made", [](GameTile& tile) { tile.EnsureSize<Witness<Made>>(5); });
  Try<GameTile>("Tile", "item removed", [](GameTile& tile) {
    tile.EnsureSize<Witness<Disposed>>(5);
    tile.EnsureSize<Witness<Disposed>>(1);
  });
  Try<GameTile>("Tile", "cleared", [](GameTile& tile) {
    tile.UseChildPool(false);
    tile.EnsureSize<Witness<Disposed>>(5);
    tile.Clear();
  });
  Try<GameTile>("Tile", "shared items", [](GameTile& tile) {
    tile.resTemplate = "row";
    tile.EnsureSize<Witness<Disposed>>(5);
    tile.UnSpawn();
  });
  Try<GameTile>("Tile", "hidden and shown", [this](GameTile& tile) {
    Hear(Functions::Guide::OnGameUIVisibleChange);
    tile.EnsureSize<GameUIComponent>(5);
  });

  using Growing = GameTilePerUpdate;
  Try<Growing>("Tile", "item filled", [](Growing& tile) {
    tile.onUpdateItem = calls;
    tile.EnsureSize<GameUIComponent>(5);
  });
  Try<Growing>("Tile", "item wanted", [](Growing& tile) {
    tile.onAddItem = calls;
    tile.EnsureSize<GameUIComponent>(5);
  });
  Try<Growing>("Tile", "end", [](Growing& tile) {
    tile.OnAddEnd = calls;
    tile.EnsureSize<GameUIComponent>(1);
  });
}

TEST_F(WidgetCallbackTest, OfLists) {
  using List = GameTileLoop;
  const auto fill = [](List& list) {
    list.onUpdateItem = [](const auto&, int) {};
    list.EnsureSize<GameUIComponent>(30);
  };
  Try<List>("View/List", "item filled", [&](List& list) {
    fill(list);
    list.onUpdateItem = calls;
  });
  Try<List>("View/List", "item made", [](List& list) { list.EnsureSize<Witness<Made>>(30); });
  Try<List>("View/List", "scrolled", [&](List& list) {
    fill(list);
    Step(2);
    list.onUpdateItem = calls;
    list.ScrollTo(20);
  });
  Try<List>("View/List", "one more", [&](List& list) {
    fill(list);
    Step(2);
    list.onUpdateItem = calls;
    list.AddOneData<GameUIComponent>();
  });

  using View = GameScrollView;
  const auto pull = [this] { Drag({960, 500}, {960, 650}, 10); };
  Try<View>("View", "wants more", [&](View& view) {
    view.RequestDataAction(calls);
    view.RequestDataActionOpposite(calls);
    pull();
  });
  Try<View>("View", "moved", [&](View& view) {
    view.ScrollViewValueChange(calls);
    pull();
  });
  Try<View>("View", "arrows", [&](View& view) {
    Hear(Functions::Guide::OnGameUIVisibleChange);
    view.AddVerticalAutoHide(view.Make<GameUIComponent>("List"), view.Make<GameUIComponent>("List"), false);
    pull();
  });
}

TEST_F(WidgetCallbackTest, OfPointers) {
  using Widget = GameUIComponent;
  const char* id = "Board/Item";
  Try<Widget>(id, "click", [&](Widget& widget) {
    widget.AddClickCallBack(calls);
    widget.AddClickCallBack(Widget::VoidDelegate::Bind<&Screen::OnClick>(&Logic()));
    Tap(item);
  });
  Try<Widget>(id, "click heard by the logic", [&](Widget& widget) {
    widget.AddClickCallBack(Widget::VoidDelegate::Bind<&Screen::OnClick>(&Logic()));
    Tap(item);
  });
  Try<Widget>(id, "click heard by all", [&](Widget& widget) {
    Hear(Events::UI::OnOneUIComponentClicked);
    widget.AddClickCallBack([](const auto&) {});
    Tap(item);
  });
  Try<Widget>(id, "double click", [&](Widget& widget) {
    widget.AddDoubleClickCallBack(calls);
    Tap(item);
    Tap(item);
  });
  Try<Widget>(id, "click that waited", [&](Widget& widget) {
    widget.AddDoubleClickCallBack([](const auto&) {});
    widget.AddClickCallBack(calls);
    Tap(item);
  });
  Try<Widget>(id, "over", [&](Widget& widget) {
    widget.AddOverCallBack(calls);
    Tap(item);
  });
  Try<Widget>(id, "exit", [&](Widget& widget) {
    EventTriggerListener::Get(widget.gameObject).onExit = calls;
    widget.AddLongPressTimeCallBack([](const auto&, bool) {});
    Tap(item);
  });
  Try<Widget>(id, "down", [&](Widget& widget) {
    widget.AddPressDownCallBack(calls);
    widget.AddLongPressCallBack([](const auto&) {});
    widget.AddLongPressTimeCallBack([](const auto&, bool) {});
    Tap(item);
  });
  Try<Widget>(id, "up", [&](Widget& widget) {
    widget.AddPressUpCallBack(calls);
    widget.AddLongPressCallBack([](const auto&) {});
    widget.AddLongPressTimeCallBack([](const auto&, bool) {});
    Tap(item);
  });
  Try<Widget>(id, "selected", [&](Widget& widget) {
    EventTriggerListener& listener = EventTriggerListener::Get(widget.gameObject);
    listener.onSelect = listener.onUpdateSelect = calls;
    listener.OnSelect();
    listener.OnUpdateSelected();
  });

  for (const int time : {1, 2, 20, 60}) {  // the call at the press, and some of the others
    Try<Widget>(id, "long press, call " + std::to_string(time), [&](Widget& widget) {
      widget.AddLongPressCallBack([left = time](const auto&) mutable {
        if (--left == 0) Act();
      });
      Press(item, 120);
    });
  }
  Try<Widget>(id, "held for a time", [&](Widget& widget) {
    widget.AddLongPressTimeCallBack(calls);
    Press(item, 40);
  });
  Try<Widget>(id, "not held for a time", [&](Widget& widget) {
    widget.AddLongPressTimeCallBack(calls);
    Press(item, 10);
    Release();
  });
  Try<Widget>(id, "hold called off", [&](Widget& widget) {
    widget.AddLongPressTimeCallBack(calls);
    Press(item, 10);
    widget.CancelLongPress();
  });
}

TEST_F(WidgetCallbackTest, OfDrags) {
  using Widget = GameUIComponent;
  const char* id = "Board/Item";
  Try<Widget>(id, "start", [&](Widget& widget) {
    widget.AddDragStartCallBack(calls);
    Drag(item, edge);
  });
  Try<Widget>(id, "drag", [&](Widget& widget) {
    widget.AddDragCallBack(calls);
    Drag(item, edge);
  });
  Try<Widget>(id, "end", [&](Widget& widget) {
    widget.AddDragEndCallBack(calls);
    Drag(item, edge);
  });

  // An item is held until it follows the finger, and dropped on a target.
  const Widget::ObjectGameObjectDelegate noStart = [](const Value&, const auto&) {};
  const Widget::ObjectGameObjectBoolDelegate noEnd = [](const Value&, const auto&, bool) {};
  const auto drop = [this] {
    Press(item, 50);
    host::Input().Move(rival);
    Step(2);
    host::Input().Move(edge);
    Step(2);
    host::Input().Move(rival);
    Step(2);
    Release();
  };
  const auto takeable = [&](const auto& start, const auto& end) {
    const Ref<host::Node> root = Logic().RootObj();
    const auto source = Logic().template Make<Widget>(id);
    source->AddDragToDropClickCallBack(start, end, root->Find("Tile"));
    DragEventTriggerListener::Get(source->gameObject).parameter = "sword";
  };
  Try<Widget>(id, "taken", [&](Widget&) {
    takeable(calls, noEnd);
    drop();
  });
  Try<Widget>(id, "dropped", [&](Widget&) {
    takeable(noStart, calls);
    drop();
  });
  for (const auto member :
       {&EventTriggerListener::onDropEnter, &EventTriggerListener::onDropExit, &EventTriggerListener::onDrop}) {
    for (const char* called : {id, "Rival"}) {
      Try<Widget>(called, "heard by the target", [&](Widget&) {
        takeable(noStart, noEnd);
        EventTriggerListener::Get(Logic().RootObj()->Find("Rival")).*member = calls;
        drop();
      });
    }
  }
  for (const auto member : {&DragEventTriggerListener::onDragStart, &DragEventTriggerListener::onDrag,
                            &DragEventTriggerListener::onDragEnd}) {
    for (const char* called : {id, "Board"}) {
      Try<Widget>(called, "heard by the one above", [&](Widget&) {
        const Ref<host::Node> board = Logic().RootObj()->Find("Board");
        DragEventTriggerListener::Get(board).*member = calls;
        const auto source = Logic().template Make<Widget>(id);
        source->AddDragToDropClickCallBack(noStart, noEnd, source->gameObject, true, true);
        Drag(item, edge);
      });
    }
  }
}

TEST_F(WidgetCallbackTest, OfButtonsAndToggles) {
  Try<GameButton>("Board/Item", "click", [&](GameButton& button) {
    button.AddClickCallBack(calls);
    Tap(item);
  });
  Try<GameButton>("Board/Item", "sound", [&](GameButton& button) {
    Hear(Functions::Common::GameButtonPlaySound);
    button.PlaySound = true;
    button.AddClickCallBack([](const auto&) {});
    Tap(item);
  });
  Try<GameImage>("Board/Item", "click", [&](GameImage& image) {
    image.AddClickCallBack(calls);
    Tap(item);
  });
  Try<GameImage>("Board/Item", "sound", [&](GameImage& image) {
    Hear(Functions::Common::GameButtonPlaySound);
    image.AddClickCallBack([](const auto&) {});
    Tap(item);
  });

  const auto toggles = [&]<class Box>(Box*) {
    Try<Box>("Switch", "click", [&](Box& box) {
      box.AddClickCallBack(calls);
      Tap(toggle);
    });
    Try<Box>("Switch", "sound", [&](Box& box) {
      Hear(Functions::Common::GameCheckBoxPlaySound);
      box.PlaySound = true;
      box.AddClickCallBack([](const auto&) {});
      Tap(toggle);
    });
    Try<Box>("Switch", "change by a click", [&](Box& box) {
      box.AddChangeCallBack(calls);
      Tap(toggle);
    });
    Try<Box>("Switch", "change", [&](Box& box) {
      box.AddChangeCallBack(calls);
      box.Checked(true);
    });
    Try<Box>("Switch", "change of another one", [&](Box& box) {
      const auto other = Logic().template Make<GameCheckBox>("Rival");
      const Ref<host::ToggleGroup> group = Logic().RootObj()->template Add<host::ToggleGroup>();
      other->SetGroupOn(group);
      other->Checked(true);
      other->AddChangeCallBack(calls);
      box.SetGroupOn(group);
      box.Checked(true);
    });
    Try<Box>("Switch", "change by joining a group", [&](Box& box) {
      const auto other = Logic().template Make<GameCheckBox>("Rival");
      const Ref<host::ToggleGroup> group = Logic().RootObj()->template Add<host::ToggleGroup>();
      other->SetGroupOn(group);
      other->Checked(true);
      box.Checked(true);
      box.AddChangeCallBack(calls);
      box.SetGroupOn(group);
    });
  };
  toggles(static_cast<GameCheckBox*>(nullptr));
  toggles(static_cast<GameSpecialCheckBox*>(nullptr));
  toggles(static_cast<GameToggleButton*>(nullptr));
}

TEST_F(WidgetCallbackTest, ComeAlsoWhenOthersFail) {
  Try<GameButton>("Board/Item", "click", [&](GameButton& button) {
    Hear(Events::UI::OnOneUIComponentClicked, fails);
    Hear(Functions::Common::GameButtonPlaySound, fails);
    button.PlaySound = true;
    button.AddClickCallBack(calls);
    Tap(item);
  });
  Try<GameUIComponent>("Board/Item", "long press", [&](GameUIComponent& widget) {
    widget.AddPressDownCallBack(fails);
    widget.AddLongPressCallBack(calls);
    Press(item);
  });
  Try<GameCheckBox>("Switch", "change", [&](GameCheckBox& box) {
    const auto other = Logic().Make<GameCheckBox>("Rival");
    const Ref<host::ToggleGroup> group = Logic().RootObj()->Add<host::ToggleGroup>();
    other->SetGroupOn(group);
    other->Checked(true);
    other->AddChangeCallBack(fails);
    box.SetGroupOn(group);
    box.AddChangeCallBack(calls);
    box.Checked(true);
  });
  TakeLog(host::LogKind::Exception);
}

TEST_F(WidgetCallbackTest, OfInputs) {
  using Input = GameInputField;
  Try<Input>("Input", "change", [](Input& input) {
    input.AddChangeCallBack(calls);
    input.Text("a");
  });
  Try<Input>("Input", "typed line", [](Input& input) {
    input.AddChangeCallBack(calls);
    input.EngineInputField()->Type("a\n");
  });
  Try<Input>("Input", "end", [](Input& input) {
    input.MaxCharNum = 1;
    input.AddEndEditCallBack(calls);
    input.EngineInputField()->Type("abc\n");
  });
  Try<Input>("Input", "cut", [](Input& input) {
    input.MaxCharNum = 1;
    input.EngineInputField()->Type("abc");
    input.AddChangeCallBack(calls);
    input.EngineInputField()->End();
  });
}

TEST_F(WidgetCallbackTest, OfPictures) {
  for (const char* name : {"a.png", "b.png"}) {
    Screens::Package(name, host::AssetKind::Picture, host::Picture::Create(2, 1)->Png());
  }
  Try<GameImage>("Icon", "arrival", [&](GameImage& image) {
    image.OnLoad = calls;
    image.Sprite("a.png");
  });
  Try<GameImage>("Icon", "nothing arrives", [&](GameImage& image) {
    image.OnLoad = calls;
    image.Sprite("none.png");
  });
  Try<GameTexture>("Photo", "arrival", [&](GameTexture& texture) {
    texture.TextureName("");
    texture.OnRawImageLoaded(calls);
    texture.TextureName("b.png");
  });
  host::WriteFile(host::Places().persistent + "/ExtraRes/photo.png", host::Picture::Create(2, 1)->Png());
  UITools::GetRawResByKey = [](const std::string&) { return "photo.png"; };
  Try<GameTexture>("Photo", "arrival of a file", [&](GameTexture& texture) {
    texture.TextureName("");
    texture.OnRawImageLoaded(calls);
    texture.ResInStream = true;
    texture.RawResKey("photo");
  });
}

TEST_F(WidgetCallbackTest, OfWhatIsShownAndHidden) {
  const auto hide = [](GameUIComponent& widget) {
    widget.gameObject->Add<TweenAlpha>()->style = UITweener::Style::OnHide;
    widget.Visible(false);
  };
  const auto show = [](GameUIComponent& widget) {
    widget.gameObject->Add<TweenAlpha>()->style = UITweener::Style::OnShow;
    widget.SetActive(false);
    widget.Visible(true);
  };
  Try<Witness<Hidden>>("Panel", "hidden", hide);
  Try<Witness<Shown>>("Panel", "shown", show);
  Try<Witness<Shown>>("Panel", "shown by moving", [](GameUIComponent& widget) {
    widget.NeedEffectByMoveVisible(true);
    widget.MoveVisible(false);
    widget.SetActive(false);
    widget.MoveVisible(true);
  });
  Try<GameUIComponent>("Panel", "child made",
                       [](GameUIComponent& widget) { widget.Make<Witness<Made>>("Backblackimage"); });
  Try<GameUIComponent>("Panel", "neighbour made", [&](GameUIComponent&) { Logic().Make<Witness<Made>>("Board"); });
  Try<GameUIComponent>("Panel", "neighbour made at its first use",
                       [&](GameUIComponent&) { UIExtensions::_LM(Logic().LazyMake<Witness<Made>>("Board")); });
  Try<GameUIComponent>("Panel", "neighbour shown at its first use",
                       [&](GameUIComponent&) { UIExtensions::_LM(Logic().LazyMake<Witness<Shown>>("Board")); });
  Try<GameUIComponent>("Panel", "gives way to its neighbour", [&](GameUIComponent&) {
    const auto neighbour = Logic().Make<GameUIComponent>("Board");
    Hear(Functions::Guide::OnGameUIVisibleChange);
    Logic().ShowPanelExclusively(neighbour);
  });
  Try<Witness<Updated>>("Panel", "updated", [&](GameUIComponent&) { Logic().Update(); });
  Try<GameUIComponent>("Panel", "guide told of it", [&](GameUIComponent& widget) {
    Hear(Functions::Guide::OnGameUIVisibleChange);
    hide(widget);
  });
  Try<GameUIComponent>("Panel", "guide told that it is back", [&](GameUIComponent& widget) {
    Hear(Functions::Guide::OnGameUIVisibleChange);
    show(widget);
  });
  Try<GameUIWithBlackBack>("Panel", "closed by a click behind it", [&](GameUIComponent&) {
    Hear(Functions::Guide::OnGameUIVisibleChange);
    Tap(panel);
  });
}

/// A screen whose logic calls back at one moment of its life, the `left`th time that it comes.
class Witness : public UILogicBase {
 public:
  Witness() { NeedUpdateByFrame = NeedLateUpdateByFrame = true; }
  void OnInit() override {
    UILogicBase::OnInit();
    OnShowTweenFinished = Delegate<void()>::While(this, [this] { At("OnShowTweenFinished"); });
    HideAction += Delegate<void()>::While(this, [this] { At("HideAction"); });
    At("OnInit");
  }
  void OnShow(const Value& param) override {
    UILogicBase::OnShow(param);
    At("OnShow");
  }
  void OnShowRefresh(const Value&) override { At("OnShowRefresh"); }
  void OnFrameOpen() override {
    UILogicBase::OnFrameOpen();
    At("OnFrameOpen");
  }
  void OnHide() override {
    UILogicBase::OnHide();
    At("OnHide");
  }
  void Update() override {
    UILogicBase::Update();
    At("Update");
  }
  void LateUpdate() override { At("LateUpdate"); }
  void Dispose() override {
    UILogicBase::Dispose();
    At("Dispose");
  }

  static inline std::string moment;
  static inline int left = 0;
  static inline Delegate<void()> act;
  static void Hear(const char* now) {
    if (moment == now && --left == 0) act();
  }

 private:
  void At(const char* now) {
    Hear(now);
    ++calls_;  // it goes on after it has closed itself
  }
  int calls_ = 0;
};

class ScreenCallbackTest : public HostTest {
 protected:
  const Screens screens;
};

TEST_F(ScreenCallbackTest, MayOpenAndCloseIt) {
  constexpr const char *screen = "UI-A.prefab", *opener = "UI-B.prefab";
  DescribeAll();
  Describe<Witness>("Test.Witness").Base<UILogicBase>().Note(UILogicHandler{screen});
  UILogicFact::VettoInitialize();
  Screens::AddLayout(screen, R"({"components": [{"$type": "Canvas"}, {"$type": "UIRect"},
      {"$type": "TweenAlpha", "style": 3, "duration": 0.1}, {"$type": "TweenScale", "style": 4, "duration": 0.1}]})");
  Screens::AddLayout(opener, R"({"components": [{"$type": "Canvas", "Order": 2}, {"$type": "UIRect"}]})");
  Events::UI::InitFrame += [](const auto&) { Witness::Hear("InitFrame"); };
  Events::UI::OnUIResLoad += [](const auto&) { Witness::Hear("OnUIResLoad"); };
  Events::UI::OnFrameOpen += [](const auto&) { Witness::Hear("event OnFrameOpen"); };
  Events::UI::OnFrameClose += [](const auto&) { Witness::Hear("event OnFrameClose"); };

  FrameMgr& frames = *FrameMgr::Instance();
  const std::pair<const char*, Delegate<void()>> acts[] = {
      {"close", [&] { frames.HideFrame(screen); }},
      {"close for good", [&] { frames.HideFrame(screen, {}, true, false, 0); }},
      {"open", [&] { frames.ShowFrame(screen); }},
      {"close and open",
       [&] {
         frames.HideFrame(screen, {}, true, false, 0);
         frames.ShowFrame(screen);
       }},
      {"hide all", [&] { frames.HideAllFrames(true); }}};
  for (const char* moment :
       {"OnInit", "InitFrame", "OnUIResLoad", "OnShow", "OnFrameOpen", "event OnFrameOpen", "OnShowTweenFinished",
        "OnShowRefresh", "Update", "LateUpdate", "OnHide", "HideAction", "event OnFrameClose", "Dispose"}) {
    for (const auto& [what, act] : acts) {
      for (int time = 1; time <= 2; ++time) {
        SCOPED_TRACE(std::string(moment) + ", time " + std::to_string(time) + ": " + what);
        Witness::act = act;
        Witness::moment = moment;
        Witness::left = time;
        for (int round = 0; round < 3; ++round) {
          frames.ShowFrame(screen, 1, false, opener);
          Step(6);
          frames.ShowFrame(screen, 2, false, opener);
          Step(6);
          frames.HideFrame(screen, {}, round > 0, false, 0.12f);
          Step(6);
        }
        EXPECT_LE(Witness::left, time - 1) << "nobody called";
        Witness::act = {};
        frames.HideAllFrames(true);
        Step(6);
        EXPECT_EQ(frames.GetVisibleFrames()->Size(), 0u);
        frames.DestroyAllHiddenFrames();
        Step();
        EXPECT_FALSE(frames.GetFrame(screen));
      }
    }
  }
}

}  // namespace
}  // namespace velmora::Game::UI
