#include <gmock/gmock.h>

#include "action/camera/i_camera.h"
#include "app/main.h"
#include "app/startup_scene.h"
#include "core/hub.h"
#include "host/device/device.h"
#include "host/draw/camera.h"
#include "host/draw/texture.h"
#include "host/ui/canvas.h"
#include "host/ui/graphic.h"
#include "host/ui/rect.h"
#include "net/gm_toggles.h"
#include "render/layer_def.h"
#include "support/scene_test.h"
#include "ui/frames/ui_tools.h"
#include "ui/lists/game_ui_container.h"
#include "ui/types.h"
#include "ui_content/head_ui_component.h"
#include "ui_content/head_ui_container_panel.h"
#include "ui_content/types.h"
#include "ui_content/ui_update_position_from_world.h"

namespace velmora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
namespace Hub = Game::Functions::UI;
using Plate = std::shared_ptr<Game::UI::HeadUIComponent>;

constexpr const char* plate = R"({"name": "Plate", "components": [
  {"$type": "UIRect", "AnchorMin": [0, 0], "AnchorMax": [0, 0], "SizeDelta": [100, 20]}, {"$type": "Image"},
  {"$type": "CanvasElement"}, {"$type": "CachedComponents", "canvasRenders": [{"$node": ""}]}]})";

constexpr Vec2 parked{-2000, 2000};
constexpr int kind = 3;

/// A flat camera that sees 20 units of the world in the height of the screen: 54 pixels are one, 36 units of the
/// layout.
class HeadUITest : public SceneTest {
 protected:
  HeadUITest() {
    DescribeUi();
    DescribeUiContent();
    Root::Camera()->Camera(camera);
    camera->Flat(true);
    camera->HalfHeight(10);
    panel.Init(BuildHeadUIPanel());
    Step();
    panel.OnShow({});
  }
  void Run(int frames = 1) {
    for (int i = 0; i < frames; ++i) {
      Step();
      panel.Update();
    }
  }
  /// A head in front of the camera, that far from the middle of the screen.
  static Ref<host::Node> Head(float right = 0, float up = 0) {
    const Ref<host::Node> node = host::Node::Create("head");
    node->Position({right, up, 10});
    return node;
  }
  static Plate NewPlate() {
    const auto widget = std::make_shared<Game::UI::HeadUIComponent>();
    widget->Init(host::Build(plate));
    return widget;
  }
  static Plate Wear(int64_t actor, const Ref<host::Node>& head, int type = kind, int layer = -1) {
    Plate widget = NewPlate();
    Hub::ManageHeadUI.SafeInvoke(actor, head, type, widget, layer);
    return widget;
  }
  static Vec2 At(const Plate& widget) { return widget->Widget()->At(); }
  static bool IsDrawn(const Plate& widget) { return !widget->gameObject->Get<host::CanvasElement>()->culled; }
  static Ref<host::Node> ContainerOf(const Plate& widget) { return widget->gameObject->Parent(); }

  const Ref<host::Camera> camera = host::Node::Create("camera")->Add<host::Camera>();
  HeadUIContainerPanel panel;
};

TEST_F(HeadUITest, FollowsItsActorOnTheScreen) {
  const Ref<host::Node> head = Head();
  const Plate name = Wear(1, head);
  Run();
  EXPECT_EQ(At(name), parked);
  Run();
  EXPECT_EQ(At(name), Vec2(640, 360)) << "in the middle of the layout";

  const auto after = [&](Vec3 place) {
    head->Position(place);
    Run();
    return At(name);
  };
  EXPECT_EQ(after({0.04f, 0, 10}), Vec2(640, 360)) << "hardly any way";
  EXPECT_EQ(after({1, 2, 10}), Vec2(676, 432));
  name->Offset({0, 50});
  Run();
  EXPECT_EQ(At(name), Vec2(676, 482));
  name->BasePosition({0, 0.01f, 0});
  Run();
  EXPECT_NEAR(At(name).y, 482.36f, 0.01f) << "set anew, however near";

  EXPECT_EQ(after({0, 9.9f, 10}).y, 360 + 9.91f * 36 + 50) << "the offset doesn't count for what is on the screen";
  EXPECT_EQ(after({0, 11, 10}), parked);
  EXPECT_EQ(after({0, 0, -10}), parked) << "behind the camera";
  EXPECT_FLOAT_EQ(after({0, -1, 10}).y, 374.36f) << "it comes back";

  camera->Target(host::RenderTarget::Create(960, 540, 24));
  Main::CurrentRTRatio(0.5f);
  name->ForceRefresh = true;
  Run();
  EXPECT_FLOAT_EQ(At(name).y, 374.36f) << "the scene is drawn smaller than the screen";
  Main::CurrentRTRatio(1);
}

TEST_F(HeadUITest, StaysWhereItWasShownWhenItDoesNotFollow) {
  const Ref<host::Node> head = Head(1);
  const Plate damage = NewPlate();
  damage->NeedFollow = false;
  damage->BasePosition({0, 1, 0});
  Hub::ManageHeadUI.SafeInvoke(1, head, kind, damage, -1);
  head->Position({5, 5, 10});
  Run(2);
  EXPECT_EQ(At(damage), Vec2(676, 396));
  host::Destroy(head);
  camera->Self().Position({1, 0, 0});
  Run();
  EXPECT_EQ(At(damage), Vec2(676, 396)) << "until it is taken back";
}

TEST_F(HeadUITest, ACrowdComesInBitByBit) {
  const Ref<host::Node> head = Head();
  std::vector<Plate> names;
  for (int64_t actor = 1; actor <= 101; ++actor) names.push_back(Wear(actor, head));
  const auto moved = [&] { return std::count_if(names.begin(), names.end(), &ContainerOf); };
  Run();
  EXPECT_EQ(moved(), 2);
  Run(49);
  EXPECT_EQ(moved(), 100);
  Run(2);
  EXPECT_EQ(ContainerOf(names[0]), ContainerOf(names[99]));
  EXPECT_NE(ContainerOf(names[0]), ContainerOf(names[100])) << "a hundred fill one container";
  EXPECT_EQ(At(names[100]), Vec2(640, 360));

  Hub::FreeHeadUI.SafeInvoke(50);
  const Plate late = Wear(102, head);
  Run();
  EXPECT_EQ(ContainerOf(late), ContainerOf(names[0])) << "where there is room again";
  EXPECT_EQ(Hub::GetTotalHeadUICount.SafeInvoke(), 101);
}

TEST_F(HeadUITest, AnActorThatGoesLeavesNothingBehind) {
  const Ref<host::Node> head = Head();
  const Plate name = Wear(1, head), bar = Wear(1, head, kind + 1), other = Wear(2, head);
  Run(3);
  host::Destroy(head);
  Run();
  Hub::FreeHeadUI.SafeInvoke(1);
  EXPECT_FALSE(IsDrawn(name) || IsDrawn(bar));
  EXPECT_TRUE(IsDrawn(other));
  EXPECT_EQ(name.use_count(), 2) << "only its store knows it";
  EXPECT_EQ(Hub::GetTotalHeadUICount.SafeInvoke(), 1);

  EXPECT_FALSE(Hub::GetHeadUI.SafeInvoke(kind + 2));
  EXPECT_EQ(Hub::GetHeadUI.SafeInvoke(kind + 1), bar);
  EXPECT_TRUE(IsDrawn(bar));
  EXPECT_EQ(At(bar), parked) << "not seen before it has its place";
  EXPECT_FALSE(Hub::GetHeadUI.SafeInvoke(kind + 1)) << "given out once";
  Hub::ManageHeadUI.SafeInvoke(3, Head(1), kind + 1, bar, -1);
  Run();
  EXPECT_EQ(At(bar), parked) << "it comes in like a new one";
  Run();
  EXPECT_EQ(At(bar), Vec2(676, 360));

  host::Destroy(name->gameObject);
  Step();
  EXPECT_FALSE(Hub::GetHeadUI.SafeInvoke(kind)) << "somebody has destroyed it in the store";
  EXPECT_FALSE(Hub::GetHeadUI.SafeInvoke(-1));
  EXPECT_THAT(TakeLog(host::LogKind::Error), testing::Contains(HasSubstr("HeadUIPool GetPool Error:prefabType is:-1")));
}

TEST_F(HeadUITest, WidgetsAreTakenBackOneByOneOrAllAtOnce) {
  const Ref<host::Node> head = Head(), helmet = Head(1);
  const Plate name = Wear(1, head), bar = Wear(1, head);
  const auto worn = [] { return Hub::GetTotalHeadUICount.SafeInvoke(); };
  Hub::ManageHeadUI.SafeInvoke(1, helmet, kind, name, -1);
  Run(2);
  EXPECT_EQ(At(name), Vec2(676, 360)) << "the same one only gets another point to follow";
  Hub::FreeHeadUIComponent.SafeInvoke(1, name);
  EXPECT_EQ(worn(), 1);
  Hub::FreeHeadUIComponent.SafeInvoke(1, bar);
  EXPECT_EQ(worn(), 0);
  Hub::FreeHeadUIComponent.SafeInvoke(1, bar);
  Hub::FreeHeadUI.SafeInvoke(1);

  for (int64_t actor = 1; actor <= 4; ++actor) Wear(actor, head);
  Hub::ReleaseAllHeadUIExcept.SafeInvoke(3);
  EXPECT_EQ(worn(), 1);
  Hub::FreeHeadUI.SafeInvoke(3);
  EXPECT_EQ(worn(), 0);
  for (int64_t actor = 1; actor <= 4; ++actor) Wear(actor, head);
  Hub::ReleaseAllHeadUIExcept.SafeInvoke(0);
  EXPECT_EQ(worn(), 0);
}

TEST_F(HeadUITest, WidgetsWithoutAStoreStayWithTheirMaker) {
  const Ref<host::Node> head = Head();
  const Plate mark = Wear(1, head, -1), name = Wear(1, head);
  Run(2);
  Hub::FreeHeadUIComponent.SafeInvoke(1, name);
  EXPECT_EQ(Hub::GetTotalHeadUICount.SafeInvoke(), 1);
  Hub::FreeHeadUI.SafeInvoke(1);
  EXPECT_EQ(mark.use_count(), 1);
  EXPECT_TRUE(IsDrawn(mark));
  EXPECT_EQ(At(mark), Vec2(640, 360));
  Hub::ManageHeadUI.SafeInvoke(2, Head(1), -1, mark, -1);
  Run(2);
  EXPECT_EQ(At(mark), Vec2(676, 360)) << "it can be shown again";
}

TEST_F(HeadUITest, TakesPointersOnlyWhereAWidgetNeedsThem) {
  const Ref<host::Node> head = Head();
  const Plate name = Wear(1, head), button = NewPlate();
  Run();
  const Ref<host::Raycaster> raycaster = ContainerOf(name)->Get<host::Raycaster>();
  EXPECT_FALSE(raycaster->Enabled());
  button->NeedRayCaster = true;
  Hub::ManageHeadUI.SafeInvoke(2, head, kind, button, -1);
  EXPECT_TRUE(raycaster->Enabled());
  Hub::FreeHeadUI.SafeInvoke(2);
  EXPECT_FALSE(raycaster->Enabled());
}

TEST_F(HeadUITest, TheFakeArenaHasItsOwnCameraAndLayers) {
  namespace Arena = Game::Functions::FakeArena;
  const Ref<host::Camera> arena = host::Node::Create("arena")->Add<host::Camera>();
  arena->CopyFrom(*camera);
  arena->Self().Position({-1, 0, 0});
  Arena::IsWorking += [] { return true; };
  Arena::GetArenaCamera += [arena] { return arena; };
  const Plate name = Wear(1, Head(), kind, LayerDef::FakeArenaWorld);
  EXPECT_EQ(name->gameObject->Layer(), LayerDef::FakeArenaWorld);
  Run(2);
  EXPECT_EQ(At(name), Vec2(676, 360));
  EXPECT_EQ(ContainerOf(name)->Layer(), LayerDef::FakeArenaUI);
  Hub::ResetAllHeadUILayer.SafeInvoke();
  EXPECT_EQ(name->gameObject->Layer(), LayerDef::UI);
  Arena::IsWorking.Dispose();
}

TEST_F(HeadUITest, IsHiddenAsAWhole) {
  const auto at = [this](const char* child) { return panel.RootObj()->Find(child)->Get<host::UIRect>()->At(); };
  const auto shows = [this] { return panel.RootObj()->Find("PanelNode")->Active(); };
  Wear(1, Head());
  Game::Functions::Scenario::IsWorking += [] { return true; };
  panel.OnShow({});
  EXPECT_EQ(Hub::GetTotalHeadUICount.SafeInvoke(), 0) << "it starts empty";
  EXPECT_FALSE(shows());
  EXPECT_EQ(at("PanelNode"), Vec2(3000));
  Hub::HideAllHeadUI.SafeInvoke(false);
  EXPECT_TRUE(shows());
  EXPECT_EQ(at("PanelNode"), Vec2(0));
  EXPECT_EQ(at("PoolContainer"), Vec2(3000));

  panel.OnHide();
  EXPECT_TRUE(Hub::ManageHeadUI.IsNull() && Hub::GetHeadUI.IsNull() && Game::Events::Common::OnClientGmObject.IsNull());
  EXPECT_FALSE(Game::Events::UI::OnScreenRatioChanged.IsNull());
}

TEST_F(HeadUITest, FollowsTheShapeOfTheScreenAndTellsItsMeasures) {
  host::Screen().Resolution(1600, 1200, true);
  Step();
  const Ref<host::Node> head = Head();
  const Plate name = Wear(1, head);
  Run(2);
  EXPECT_EQ(At(name), Vec2(480, 360));

  Game::Events::UI::OnScreenRatioChanged.SafeInvoke(0);
  Step();
  Game::Events::Common::NextFrameExecute.SafeInvoke();
  Run();
  EXPECT_EQ(At(name), Vec2(640, 480));
  head->Position({9, 0, 10});
  Run();
  EXPECT_EQ(At(name), Vec2(640 + 9 * 48, 480)) << "on the part that the layout has gained";

  TakeLog(host::LogKind::Error);
  const auto toggle = std::make_shared<Game::SetShowHeadUIParam>();
  toggle->ShouldShow = true;
  Game::Events::Common::OnClientGmObject.SafeInvoke(std::make_shared<Game::SetShowNPCSN>());
  Game::Events::Common::OnClientGmObject.SafeInvoke(toggle);
  EXPECT_TRUE(panel.showParamForGM);
  EXPECT_THAT(TakeLog(host::LogKind::Error),
              ElementsAre(HasSubstr("HeadUIContainerPanel:OutputHeadUIParam matchWidthOrHeight=0 "),
                          HasSubstr("参数0 panelSize:1280 960 scaleFactor:1.25")));
}

TEST_F(HeadUITest, ASingleElementFollowsTheObjectThatCarriesIt) {
  camera->Self().Tag("MainCamera");
  const Ref<host::Camera> eye = host::Node::Create("UICamera")->Add<host::Camera>();
  UITools::UICamera = eye;
  const Ref<host::Node> chest = Head(1);
  const Ref<host::Node> root = host::Build(R"({"name": "root", "children": [{"name": "panel", "components": [
      {"$type": "UIRect"}, {"$type": "Canvas"}, {"$type": "CanvasScaler", "match": 1}], "children": [{"name": "hint",
      "components": [{"$type": "UIRect", "AnchorMin": [0, 0], "AnchorMax": [0, 0]},
      {"$type": "UIUpdatePositionFromWorld"}]}]}]})",
                                           chest);
  const Ref<host::UIRect> hint = root->Find("panel/hint")->Get<host::UIRect>();
  Step(2);
  EXPECT_EQ(hint->At(), Vec2(676, 360));
  EXPECT_EQ(root->Position(), Vec3(0));
  EXPECT_EQ(hint->Self().Layer(), LayerDef::UI);
  EXPECT_EQ(root->Find("panel")->Get<host::Canvas>()->Camera(), eye);

  const auto follower = hint->Self().Get<UIUpdatePositionFromWorld>();
  follower->ManualUpdate = true;
  follower->WorldPosition({0, 1, 10});
  Step();
  EXPECT_EQ(hint->At(), Vec2(640, 396));
  follower->WorldPosition({0, 1, -10});
  Step();
  EXPECT_EQ(hint->At(), parked) << "behind the camera";
  follower->WorldPosition({0, 1, 10});
  camera->Target(host::RenderTarget::Create(960, 540, 24));
  Main::CurrentRTRatio(0.5f);
  Step();
  EXPECT_EQ(hint->At(), Vec2(640, 396)) << "the scene is drawn smaller than the screen";
  Main::CurrentRTRatio(1);
}

TEST_F(HeadUITest, AnElementOfACanvasOfItsOwnNeedsNoObject) {
  camera->Self().Tag("MainCamera");
  UITools::UICamera = host::Node::Create("UICamera")->Add<host::Camera>();
  const Ref<host::UIRect> hint = host::Build(R"({"components": [{"$type": "UIRect"}, {"$type": "Canvas"},
      {"$type": "CanvasScaler", "match": 1}], "children": [{"name": "hint", "components": [{"$type": "UIRect",
      "AnchorMin": [0, 0], "AnchorMax": [0, 0]}, {"$type": "UIUpdatePositionFromWorld", "ManualUpdate": true}]}]})")
                                     ->Find("hint")
                                     ->Get<host::UIRect>();
  hint->Self().Get<UIUpdatePositionFromWorld>()->WorldPosition({0, 1, 10});
  Step(2);
  EXPECT_EQ(hint->At(), Vec2(640, 396));
}

}  // namespace
}  // namespace velmora
