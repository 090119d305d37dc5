#include "core/debug_tools.h"

#include <gmock/gmock.h>

#include "core/hub.h"
#include "host/assets/container.h"
#include "host/device/files.h"
#include "host/ui/canvas.h"
#include "host/ui/graphic.h"
#include "support/host_test.h"

namespace velmora {
namespace {

using DebugToolsTest = HostTest;

TEST_F(DebugToolsTest, MeasureTheFrameRate) {
  host::Node::Create("Tools")->Add<DebugScreen>();
  Step(32);
  EXPECT_EQ(DebugScreen::mLastFps, 0);
  Step();
  EXPECT_EQ(DebugScreen::mLastFps, 33) << "counts the frame that began it";
  Step(32);
  EXPECT_EQ(DebugScreen::mLastFps, 32);
}

TEST_F(DebugToolsTest, CountWhatTheCanvasesBuildAnew) {
  const Ref<host::Node> canvas = host::Node::Create("Main", host::Node::Create("UI Root"));
  canvas->Add<host::Canvas>();
  const Ref<host::Node> panel = host::Node::Create("Panel", canvas);
  const Ref<host::Graphic> badge = host::Node::Create("Badge", panel)->Add<host::Graphic>();
  const Ref<host::Graphic> icon = host::Node::Create("Icon", panel)->Add<host::Graphic>();
  Step();
  const Ref<CanvasRebuildCheck> check = host::Node::Create("Tools")->Add<CanvasRebuildCheck>();
  for (int frame = 0; frame < 3; ++frame) {
    badge->MarkVertices();
    if (frame == 1) icon->MarkVertices();
    Step();
  }
  Step();
  ASSERT_EQ(check->rebuildDict.size(), 2);
  EXPECT_EQ(check->rebuildDict[0].path, "Main/Panel/Badge");
  EXPECT_EQ(check->rebuildDict[0].canvasPath, "Main");
  EXPECT_EQ(check->rebuildDict[0].count, 3);
  EXPECT_EQ(check->rebuildDict[1].count, 1);
}

TEST_F(DebugToolsTest, ShowThePanelForTwoSeconds) {
  host::ContainerWriter bundle;
  bundle.Add(host::AssetKind::Template, "LoginPanel", R"({"name": "LoginPanel"})");
  host::Folders places = host::Places();
  places.data = folder.Path() + "/build/data/client";
  host::Places(places);
  host::WriteFile(places.data + "/here", {});
  host::WriteFile(folder.Path() + "/build/bin/res/LoginPanel.assetbundle", bundle.Take());
  host::Node::Create("Tools")->Add<DebugMain>();
  ASSERT_TRUE(StepUntil([] { return static_cast<bool>(host::FindNode("LoginPanel copy")); }));
  Step(66);
  EXPECT_FALSE(host::FindNode("LoginPanel copy"));
}

TEST_F(DebugToolsTest, InvokeTheTestSlotOnce) {
  int calls = 0;
  Game::Functions::Common::TestSomething += [&calls] { ++calls; };
  host::Node::Create("Tools")->Add<TestSomething>()->bTest = true;
  Step(3);
  EXPECT_EQ(calls, 1);
}

TEST_F(DebugToolsTest, WriteAConverter) {
  TestConvertMSG::Test();
  EXPECT_THAT(TakeLog(host::LogKind::Info),
              testing::ElementsAre(
                  testing::AllOf(testing::HasSubstr(" public static msg.DHpChgOnce Convert(Game.Message.DHpChgOnce t)"),
                                 testing::HasSubstr(" res.attackerId = t.AttackerId;"))));
}

}  // namespace
}  // namespace velmora
